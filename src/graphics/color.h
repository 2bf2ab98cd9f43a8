#pragma once

#include <cstdint>

namespace oldpack {

/// 0x00BBGGRR: red in the low byte, as GDI has it.
using ColorRef = uint32_t;

inline constexpr ColorRef kWhiteRGB = 0xFFFFFF;
inline constexpr ColorRef kBlackRGB = 0x000000;
inline constexpr ColorRef kUndefinedColor = 0xFFFFFFFF;
inline constexpr ColorRef kRGBMask = 0xFFFFFF;

constexpr ColorRef MakeRGB(uint8_t red, uint8_t green, uint8_t blue) {
    return ColorRef{red} | ColorRef{green} << 8 | ColorRef{blue} << 16;
}
constexpr uint8_t RedOf(ColorRef color) {
    return static_cast<uint8_t>(color);
}
constexpr uint8_t GreenOf(ColorRef color) {
    return static_cast<uint8_t>(color >> 8);
}
constexpr uint8_t BlueOf(ColorRef color) {
    return static_cast<uint8_t>(color >> 16);
}

/// `alpha` parts in 255 of `over` and the rest of `under`. With `keep_white`, a white `under` leaves
/// `over` as it is.
ColorRef BlendColors(ColorRef over, ColorRef under, uint8_t alpha, bool keep_white);

}  // namespace oldpack
