/*
 * Places, draws and hits the handles of a picture, and works out the rectangle that dragging one
 * of them gives. Hitting and drawing both take a handle's centre from `PointOf`, so a handle that
 * is left out on a short side can be neither seen nor grabbed. Both axes are treated alike, each
 * with its own place of the handle.
 */
#include "sheet/pictures/picture_handles.h"

#include <cmath>

#include "graphics/painter/painter.h"
#include "views/scrolling/axis_geometry.h"

namespace {

using enum tsHandlePlace;

constexpr int32_t kShortestSideWithHandle = 25;

/// Where handles overlap, the earlier one is hit.
constexpr tsPictureHandle kHandles[] = {{kStart, kMiddle}, {kEnd, kMiddle},  {kMiddle, kStart},
                                        {kMiddle, kEnd},   {kStart, kStart}, {kStart, kEnd},
                                        {kEnd, kStart},    {kEnd, kEnd}};

/// Where the handle is; nothing if the rectangle is too small to have it.
std::optional<VPoint> PointOf(const VRect& rect, tsPictureHandle handle) {
    PerAxis<int32_t> point;
    for (const Axis axis : kBothAxes) {
        const int32_t size = SizeOf(rect, axis);
        if (handle[axis] == kMiddle && size < kShortestSideWithHandle) return std::nullopt;
        // On a side that starts at 10 and is 40 long, the three places are 10, 30 and 50.
        const int32_t distance = handle[axis] == kStart ? 0 : handle[axis] == kEnd ? size : size / 2;
        point[axis] = AddPixels(StartOf(rect, axis), distance);
    }
    return VPoint{point.horizontal, point.vertical};
}

/// The two edges of a rectangle on one axis, while one of them is dragged.
struct Edges {
    double fixed;
    double moved;

    [[nodiscard]] double Length() const { return std::abs(moved - fixed); }
};

}  // namespace

std::optional<tsPictureHandle> FindHandle(const VRect& picture, VPoint point) {
    for (const tsPictureHandle handle : kHandles) {
        const std::optional<VPoint> centre = PointOf(picture, handle);
        // One pixel widened by the reach of 4 on each side makes a square of 9 by 9 pixels around
        // the centre.
        if (centre && VRect(*centre, {1, 1}).InsetBy(-kHandleReach, -kHandleReach).ContainsPoint(point))
            return handle;
    }
    return std::nullopt;
}

void DrawHandles(VPainter& painter, const VRect& picture) {
    painter.SetPenMode(PenMode::kCopy);
    painter.SetFillPattern(Pattern::kSolid);
    painter.SetFillColor(LookColor::kWhite);
    painter.SetPenSize(1);
    painter.SetPenPattern(Pattern::kSolid);
    painter.SetPenColor(LookColor::kBlack);
    painter.FrameRect(picture);
    for (const tsPictureHandle handle : kHandles) {
        if (const std::optional<VPoint> centre = PointOf(picture, handle))
            painter.FrameAndPaintRect(VRect(*centre, {}).InsetBy(-kHandleReach, -kHandleReach));
    }
}

CursorID CursorOf(tsPictureHandle handle) {
    if (handle.horizontal == kMiddle) return cursor::kSizeVertically;
    if (handle.vertical == kMiddle) return cursor::kSizeHorizontally;
    // Equal places on both axes mean top left or bottom right, which lie on the falling diagonal.
    return handle.horizontal == handle.vertical ? cursor::kSizeFalling : cursor::kSizeRising;
}

// A picture of 100 by 50 at the origin, with its bottom right handle dragged to (150, 60), has
// grown by 1.5 and 1.2. With kept proportions the width leads, and the result is 150 by 75.
VRect ResizeByHandle(const VRect& start, tsPictureHandle handle, VPoint point, tsProportions proportions) {
    PerAxis<Edges> edges;
    for (const Axis axis : kBothAxes) {
        // The edge opposite the handle stays fixed. For a middle place the two edges are simply
        // those of the start, so that axis keeps its size unless proportions change it.
        edges[axis].fixed = handle[axis] == kStart ? EndOf(start, axis) : StartOf(start, axis);
        edges[axis].moved = handle[axis] == kMiddle ? EndOf(start, axis) : Along(point, axis);
    }

    if (proportions == tsProportions::kKept && !start.IsEmpty()) {
        // The dragged side leads; at a corner, the one that has grown more.
        const auto growth = [&](Axis axis) {
            // No ratio of lengths is negative, so an axis on which the handle lies in the middle
            // loses to the one that is dragged.
            return handle[axis] == kMiddle ? -1.0 : edges[axis].Length() / SizeOf(start, axis);
        };
        const Axis leading =
            growth(Axis::kHorizontal) <= growth(Axis::kVertical) ? Axis::kVertical : Axis::kHorizontal;
        const Axis following = Across(leading);
        const double length = SizeOf(start, following) * edges[leading].Length() / SizeOf(start, leading);
        // The following edge keeps to the handle's side of the fixed edge, wherever the mouse is.
        // From a middle place, the picture grows to the right or downwards.
        edges[following].moved = edges[following].fixed + (handle[following] == kStart ? -length : length);
    }

    VRect rect;
    for (const Axis axis : kBothAxes) {
        // Once the handle is past the opposite edge, the moved edge is the smaller one. Taking the
        // minimum and an absolute length keeps the size from becoming negative.
        rect = WithSpan(rect, axis, TruncateToPixel(std::min(edges[axis].fixed, edges[axis].moved)),
                        TruncateToPixel(edges[axis].Length()));
    }
    return rect;
}
