#pragma once

#include <cstdint>

#include "graphics/geometry/pixels.h"

namespace oldpack {

/// A position, or a step, in pixels.
struct VPoint {
    int32_t x = 0;
    int32_t y = 0;

    constexpr void MoveBy(int32_t dx, int32_t dy) { *this = *this + VPoint{dx, dy}; }

    friend constexpr VPoint operator+(VPoint a, VPoint b) {
        return {AddPixels(a.x, b.x), AddPixels(a.y, b.y)};
    }
    friend constexpr VPoint operator-(VPoint a, VPoint b) {
        return {SubtractPixels(a.x, b.x), SubtractPixels(a.y, b.y)};
    }
    friend constexpr VPoint operator-(VPoint a) { return VPoint{} - a; }
    friend constexpr bool operator==(VPoint, VPoint) = default;
};

/// A width and a height in pixels.
struct VExtent {
    int32_t width = 0;
    int32_t height = 0;

    friend constexpr bool operator==(VExtent, VExtent) = default;
};

}  // namespace oldpack
