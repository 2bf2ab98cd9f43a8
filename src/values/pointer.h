#pragma once

#include <cstdint>
#include <memory>

#include "abi/host_pointer.h"
#include "abi/mac_layer/memory.h"
#include "values/value.h"

namespace oldpack {

enum class PointerKind : int16_t { kNil = 0, kVariable = 1, kTable = 2, kField = 3 };

/// A pointer of the host's language: to a variable, an element of one, a table or a field.
class VPointer final : public VValueSingle {
public:
    static constexpr int32_t kWholeVariable = -1;
    static constexpr int16_t kInterprocessScope = kInterprocessPointerScope;

    /// The nil pointer.
    VPointer() = default;
    explicit VPointer(const HostPointer& record) : record_(record) {}
    /// To a field or, without one, to the table.
    explicit VPointer(uint16_t table, uint16_t field = 0);
    /// See SetFromName.
    VPointer(const VString& name, int32_t element, int16_t scope) { SetFromName(name, element, scope); }
    VPointer(const CountedText<31>& name, int32_t element, int16_t scope);

    /// Asks the host for a pointer to the variable. A name that it does not know gives the nil pointer.
    void SetFromName(const VString& name, int32_t element, int16_t scope);

    [[nodiscard]] const HostPointer& GetRecord() const { return record_; }
    [[nodiscard]] PointerKind GetPointerKind() const;
    /// A copy of the record, as the host takes it; null when memory is short.
    [[nodiscard]] mac::OwnedHandle ToHostHandle() const;
    /// Whether two variables are the same is for the host to say.
    [[nodiscard]] static bool IsSamePointer(const HostPointer& a, const HostPointer& b);

    std::unique_ptr<VValue> Clone() const override { return std::make_unique<VPointer>(record_); }
    ValueKind GetKind() const override { return ValueKind::kPointer; }
    bool IsComparable() const override { return false; }
    int32_t CompareTo(const VValue&, CaseMode = CaseMode::kIgnore) const override { return kNotComparable; }

private:
    HostPointer record_;
};

}  // namespace oldpack
