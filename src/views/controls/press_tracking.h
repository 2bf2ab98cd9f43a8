#pragma once

#include <optional>

#include "graphics/geometry/point.h"
#include "host/system/system.h"

namespace oldpack {

class VFrame;
class VPainter;

/// False while the frame's painter is in use, or when it has no window: a press is then not tracked.
[[nodiscard]] bool CanDrawAtOnce(VFrame& frame);

/// Draws a frame in its window at once, outside an update; invalidates it when no painter can be had.
void DrawAtOnce(VFrame& frame);

/// Replaces the painter's clip with the part of the window in which the frame can be seen.
void ClipToVisibleRegion(VPainter& painter, const VFrame& frame);

/// Forgets presses that have ended. A mouse button counts as down once more after its release; after this
/// call only a button that is held does.
void ForgetPastPresses();

/// Where the left button has been released, on the screen, if the event for it is still to come.
[[nodiscard]] std::optional<VPoint> FindRelease();

/// Calls `pass` until the mouse button is released: not at all when it has been released already, as after a
/// click that had to wait for a calculation. By then the pointer may be anywhere, and a button that is held
/// belongs to the next press.
template <typename Pass>
void PollWhileMouseDown(Pass pass) {
    ForgetPastPresses();
    if (FindRelease()) return;
    while (VSystem::IsMouseDown()) pass();
}

}  // namespace oldpack
