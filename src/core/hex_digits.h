#pragma once

#include <cstdint>
#include <string_view>

namespace oldpack {

inline constexpr std::string_view kHexDigits = "0123456789ABCDEF";

/// 0 to 15 for a hexadecimal digit of either case, -1 for any other character.
[[nodiscard]] constexpr int32_t HexDigitValue(int32_t character) {
    if (character >= '0' && character <= '9') return character - '0';
    if (character >= 'A' && character <= 'F') return character - 'A' + 10;
    if (character >= 'a' && character <= 'f') return character - 'a' + 10;
    return -1;
}

}  // namespace oldpack
