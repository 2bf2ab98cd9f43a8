#pragma once

#include <memory>

#include "core/framework.h"
#include "core/value.h"
#include "values/strings/text.h"

/// A value as a cell holds it: no value becomes the empty one, and integers become reals. Null for a kind
/// that no cell can hold.
[[nodiscard]] std::unique_ptr<VValue> ConvertToSheetValue(std::unique_ptr<VValue> value);

/// Null, the empty value or an empty text.
[[nodiscard]] bool IsBlank(const VValue* value);

// A long8 is a date with a time here, but its own conversions take it for a mere number of seconds.

/// The day of a date with a time; any other value as it converts itself.
[[nodiscard]] DateRecord GetDateOf(const VValue& value);
/// The time of day of a date with a time, and 0 for a text that is no time; any other value as it converts
/// itself.
[[nodiscard]] int32_t GetTimeOf(const VValue& value);
/// Both parts of a date with a time, and all digits of a whole number; any other value as it converts itself.
[[nodiscard]] VText GetTextOf(const VValue& value);
