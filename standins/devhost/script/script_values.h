// Between the host's values and the way scripts write and print them.
#pragma once

#include <string>

#include "devhost/script/statement.h"
#include "devhost/value.h"

namespace devhost {

[[nodiscard]] constexpr bool IsNumber(HostKind kind) {
    return kind == HostKind::kLong || kind == HostKind::kReal || kind == HostKind::kInteger ||
           kind == HostKind::kTime || kind == HostKind::kBoolean || kind == HostKind::kFloat;
}

/// For any term but a variable. An empty array is one of reals, unless texts are wanted.
[[nodiscard]] Value ValueOfLiteral(const Term& term, ArgumentKind wanted = ArgumentKind::kNone);

/// What an unset variable becomes when it is passed as that kind.
[[nodiscard]] Value EmptyValueOf(ArgumentKind kind);

/// Appends the value in UTF-8.
void AppendPrinted(const Value& value, std::string& line);

}  // namespace devhost
