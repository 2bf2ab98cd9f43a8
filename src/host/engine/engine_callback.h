#pragma once

#include <memory>
#include <span>
#include <string>

#include "core/may_run_host.h"
#include "core/value.h"
#include "values/strings/string_view.h"

namespace oldpack {

/// A method of the host's language, known by its name. The arguments of a call stay the caller's.
/// A name that the host does not know calls nothing, and is asked for again on the next call.
class VEngineCallback : public VObject {
public:
    using Arguments = std::span<const VValue* const>;

    VEngineCallback() = default;
    explicit VEngineCallback(const VStringView& name) { SetMethodName(name); }

    /// Keeps at most 31 characters.
    void SetMethodName(const VStringView& name);
    [[nodiscard]] const std::wstring& GetMethodName() const { return name_; }
    void CopyFrom(const VEngineCallback& other);

    MAY_RUN_HOST void CallProcedureWithList(Arguments arguments);
    /// Null when there is no such method, or its result has no framework value.
    [[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> CallFunctionWithList(Arguments arguments);

    template <typename... Values>
    MAY_RUN_HOST void CallProcedure(const Values&... arguments) {
        CallProcedureWithList(std::initializer_list<const VValue*>{&arguments...});
    }

    template <typename... Values>
    [[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> CallFunction(const Values&... arguments) {
        return CallFunctionWithList(std::initializer_list<const VValue*>{&arguments...});
    }

private:
    bool ResolveMethod();

    std::wstring name_;
    int32_t method_number_ = 0;
};

}  // namespace oldpack
