#pragma once

#include <string>
#include <string_view>

namespace oldpack {

/// The text with `mark` twice wherever it has one, for a reader to whom a single one means something else.
[[nodiscard]] inline std::wstring WithDoubled(wchar_t mark, std::wstring_view text) {
    std::wstring doubled;
    for (const wchar_t unit : text) doubled.append(unit == mark ? 2 : 1, unit);
    return doubled;
}

}  // namespace oldpack
