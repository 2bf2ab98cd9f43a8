// The eight handles by which the mouse resizes a selected picture.
#pragma once

#include <optional>

#include "core/framework.h"
#include "graphics/geometry/rect.h"
#include "views/grid/axis.h"
#include "views/windows/cursor_id.h"

namespace oldpack {
class VPainter;
}

enum class tsHandlePlace { kStart, kMiddle, kEnd };

/// Where a handle lies along each axis. It moves the edges on which it lies.
using tsPictureHandle = PerAxis<tsHandlePlace>;
inline constexpr tsPictureHandle kBottomRightHandle{tsHandlePlace::kEnd, tsHandlePlace::kEnd};

/// How far a handle reaches from its point.
inline constexpr int32_t kHandleReach = 4;

/// The handle at the point, if there is one. Short sides have none in their middle.
[[nodiscard]] std::optional<tsPictureHandle> FindHandle(const VRect& picture, VPoint point);
void DrawHandles(VPainter& painter, const VRect& picture);
[[nodiscard]] CursorID CursorOf(tsPictureHandle handle);

enum class tsProportions : bool { kFree, kKept };

/// The rectangle once the handle has been dragged to the point, which may be past the opposite edge. An empty
/// rectangle has no proportions to keep.
[[nodiscard]] VRect ResizeByHandle(const VRect& start, tsPictureHandle handle, VPoint point,
                                   tsProportions proportions);
