// The one order of characters without regard to case, which `VIntlMgr` follows.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace oldpack {

/// Where the characters end that compare by their codes. Lists that are stored sorted rely on that.
inline constexpr wchar_t kSimpleOrderLimit = 192;

/// -1, 0 or 1. Each character that does not compare by its code has one place among those that do: a letter
/// that the system has among A to Z, such as "é", comes right behind the one before it. What the system has
/// before them, such as "’" and "€", comes before the digits, and all others come behind everything. So of
/// any three texts, two comparisons tell the third, unless one ends in the wildcard.
[[nodiscard]] int32_t CompareIgnoringCase(wchar_t a, wchar_t b);

/// A key that two texts share exactly if they are equal in this order, without the wildcard.
[[nodiscard]] std::wstring GetCompareKey(std::wstring_view text);

}  // namespace oldpack
