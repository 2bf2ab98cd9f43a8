// Digits and letters that are the same in every language and character set. VIntlMgr knows the others.
#pragma once

namespace oldpack {

[[nodiscard]] constexpr bool IsAsciiDigit(wchar_t unit) {
    return unit >= L'0' && unit <= L'9';
}

[[nodiscard]] constexpr bool IsAsciiUpper(wchar_t unit) {
    return unit >= L'A' && unit <= L'Z';
}

[[nodiscard]] constexpr bool IsAsciiLower(wchar_t unit) {
    return unit >= L'a' && unit <= L'z';
}

[[nodiscard]] constexpr bool IsAsciiLetter(wchar_t unit) {
    return IsAsciiUpper(unit) || IsAsciiLower(unit);
}

[[nodiscard]] constexpr wchar_t ToAsciiUpper(wchar_t unit) {
    return IsAsciiLower(unit) ? static_cast<wchar_t>(unit - L'a' + L'A') : unit;
}

[[nodiscard]] constexpr wchar_t ToAsciiLower(wchar_t unit) {
    return IsAsciiUpper(unit) ? static_cast<wchar_t>(unit - L'A' + L'a') : unit;
}

}  // namespace oldpack
