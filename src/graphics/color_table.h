#pragma once

#include <vector>

#include "graphics/color.h"

namespace oldpack {

/// A colour with channels of 16 bits.
struct DeepColor {
    uint16_t red = 0;
    uint16_t green = 0;
    uint16_t blue = 0;

    [[nodiscard]] ColorRef ToRGB() const { return MakeRGB(red >> 8, green >> 8, blue >> 8); }
};

/// The plug-in's palette, from its resource file. Empty when that is missing or damaged.
[[nodiscard]] std::vector<DeepColor> LoadColorTable();

}  // namespace oldpack
