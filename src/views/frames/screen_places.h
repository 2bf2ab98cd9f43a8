#pragma once

#include "graphics/geometry/rect.h"

namespace oldpack {

class VFrame;

// Conversions between a frame's coordinates and the screen's. In a window that runs from right to left, the
// frame's x grows to the left.

[[nodiscard]] VRect ToScreen(const VFrame& frame, const VRect& part);
[[nodiscard]] VPoint ToScreen(const VFrame& frame, const VPoint& point);
[[nodiscard]] VPoint FromScreen(const VFrame& frame, const VPoint& screen_point);

}  // namespace oldpack
