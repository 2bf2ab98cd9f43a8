// Points and rectangles seen along one axis, so that layouts are written once for both.
#pragma once

#include <algorithm>

#include "graphics/geometry/rect.h"
#include "views/grid/axis.h"

namespace oldpack {

[[nodiscard]] constexpr int32_t Along(VPoint point, Axis axis) {
    return axis == Axis::kHorizontal ? point.x : point.y;
}

[[nodiscard]] constexpr int32_t Along(VExtent extent, Axis axis) {
    return axis == Axis::kHorizontal ? extent.width : extent.height;
}

[[nodiscard]] constexpr int32_t StartOf(const VRect& rect, Axis axis) {
    return Along(rect.Position(), axis);
}

[[nodiscard]] constexpr int32_t SizeOf(const VRect& rect, Axis axis) {
    return Along(rect.Size(), axis);
}

[[nodiscard]] constexpr int32_t EndOf(const VRect& rect, Axis axis) {
    return AddPixels(StartOf(rect, axis), SizeOf(rect, axis));
}

[[nodiscard]] constexpr VPoint PointAlong(Axis axis, int32_t along, int32_t across = 0) {
    return axis == Axis::kHorizontal ? VPoint{along, across} : VPoint{across, along};
}

/// `rect` with another start and size on one axis. A negative size becomes 0.
[[nodiscard]] constexpr VRect WithSpan(VRect rect, Axis axis, int32_t start, int32_t size) {
    (axis == Axis::kHorizontal ? rect.left : rect.top) = start;
    (axis == Axis::kHorizontal ? rect.width : rect.height) = std::max(size, 0);
    return rect;
}

[[nodiscard]] constexpr VRect RectAlong(Axis axis, int32_t start, int32_t size, int32_t across_start,
                                        int32_t across_size) {
    return WithSpan(WithSpan({}, axis, start, size), Across(axis), across_start, across_size);
}

}  // namespace oldpack
