#pragma once

// The little of the host's language that plug-ins have it run:
//
//     statement   name := expression | [Table]Field := expression | expression
//     operators   = # < > <= >=, then + -, then * /, then a leading minus
//     constants   12.5   "a \"text\""   !3/5/2024!   ?9:30:00?   9:30:00
//     data        name   <>name   array{index}   [Table]Field
//     calls       Name   Name(first;second)      a command, or else a method
//
// Numbers and dates are written as in the user's country, here the US.

#include <optional>
#include <string_view>

#include "devhost/value.h"

namespace devhost {

class Host;

/// Nothing for an error; undefined for a statement without a value.
[[nodiscard]] std::optional<Value> RunStatement(std::wstring_view text, Host& host);

/// Checks the form only: names need not exist yet.
[[nodiscard]] bool IsStatement(std::wstring_view text, Host& host);

}  // namespace devhost
