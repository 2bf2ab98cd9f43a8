#pragma once

#include <span>
#include <string_view>

#include "values/intl/conversion.h"

namespace oldpack {

/// Removes the first character of a text that is not empty: a surrogate pair, or else one unit.
[[nodiscard]] char32_t TakeCodePoint(std::wstring_view& text);

/// Lenient: a stray continuation byte stands for the unit of its value, and only a value beyond Unicode is
/// malformed. A sequence that the source cuts short is left unconsumed.
Conversion Utf8ToUni(std::string_view source, std::span<wchar_t> target);

/// An unpaired surrogate is coded like any other unit; a high one that ends the source is left unconsumed.
Conversion UniToUtf8(std::wstring_view source, std::span<char> target);

}  // namespace oldpack
