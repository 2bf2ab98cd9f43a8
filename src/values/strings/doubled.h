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

/// For a text that begins with a double quote. Within such quotes, two stand for one.
[[nodiscard]] inline size_t FindClosingQuote(std::wstring_view text) {
    size_t end = text.find(L'"', 1);
    while (end != text.npos && text.substr(end).starts_with(L"\"\"")) end = text.find(L'"', end + 2);
    return end;
}

}  // namespace oldpack
