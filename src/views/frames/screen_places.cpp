/*
 * Converts through the frame's screen origin, mirroring x when the window runs from right to left.
 */
#include "views/frames/screen_places.h"

#include "views/frames/frame.h"
#include "views/windows/native_window.h"

namespace oldpack {

VRect ToScreen(const VFrame& frame, const VRect& part) {
    // Mirroring swaps the edges: a part from x 10 to 30 covers -30 to -10, so its left is the
    // negated right.
    const int32_t left = IsRightToLeft(frame.GetNativeWindow()) ? -part.Right() : part.left;
    return {frame.GetScreenOrigin() + VPoint{left, part.top}, part.Size()};
}

VPoint ToScreen(const VFrame& frame, const VPoint& point) {
    // An empty rectangle has equal left and right edges, so mirroring simply negates x.
    return ToScreen(frame, VRect(point, {})).Position();
}

VPoint FromScreen(const VFrame& frame, const VPoint& screen_point) {
    const VPoint point = screen_point - frame.GetScreenOrigin();
    return {IsRightToLeft(frame.GetNativeWindow()) ? -point.x : point.x, point.y};
}

}  // namespace oldpack
