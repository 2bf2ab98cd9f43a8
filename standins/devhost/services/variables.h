#pragma once

#include <map>
#include <string>
#include <string_view>

#include "devhost/encoding.h"
#include "devhost/value.h"

namespace devhost {

class ServiceTable;

/// The host's variables and arrays. Names have no prefix and their case does not matter. All processes
/// share one set of process variables.
class Variables {
public:
    enum class Scope { kProcess, kInterprocess };

    void AddServices(ServiceTable& services);

    /// An unknown name becomes an undefined variable. A variable keeps its address until Clear.
    [[nodiscard]] Value& At(std::wstring_view name, Scope scope = Scope::kProcess);
    /// Null for an unknown name.
    [[nodiscard]] Value* Find(std::wstring_view name, Scope scope = Scope::kProcess);
    void Set(std::wstring_view name, Value value, Scope scope = Scope::kProcess);
    void Clear();

private:
    using Table = std::map<std::wstring, Value, NameOrder>;

    [[nodiscard]] Table& TableOf(Scope scope) { return scope == Scope::kProcess ? process_ : interprocess_; }
    void Lend(std::wstring_view name, Scope scope, HostValue& answer);
    void TakeOver(std::wstring_view name, Scope scope, const HostValue& given, bool release_old);

    Table process_;
    Table interprocess_;
};

}  // namespace devhost
