#pragma once

#include <cstdint>

namespace oldpack {

struct VColorComponents {
    uint8_t red;
    uint8_t green;
    uint8_t blue;
};

/// Takes a colour 0x00BBGGRR apart.
[[nodiscard]] constexpr VColorComponents SplitRGB(uint32_t color) {
    return {static_cast<uint8_t>(color), static_cast<uint8_t>(color >> 8), static_cast<uint8_t>(color >> 16)};
}

}  // namespace oldpack
