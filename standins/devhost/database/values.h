#pragma once

// What the database and the expressions do with single values.

#include <compare>

#include "devhost/value.h"

namespace devhost {

[[nodiscard]] bool IsText(const Value& value);
/// Reals and integers; not booleans and times.
[[nodiscard]] bool IsNumber(const Value& value);

/// The value as a field of that type keeps it; zero or empty when its kind does not suit.
[[nodiscard]] Value ForField(Value value, HostKind type);

/// The kind of array in which the values of such a field travel; kUndefined for BLOBs.
[[nodiscard]] HostKind ArrayKindOfField(HostKind type);

/// The order of two values of like kinds. The case of texts does not matter.
[[nodiscard]] std::weak_ordering Compare(const Value& first, const Value& second);

/// All zero for no values.
struct Statistics {
    double sum = 0;
    double smallest = 0;
    double largest = 0;
};

[[nodiscard]] Statistics StatisticsOf(std::span<const Value* const> values);

/// The value as text, in the host's default formats.
[[nodiscard]] std::wstring DisplayText(const Value& value);

}  // namespace devhost
