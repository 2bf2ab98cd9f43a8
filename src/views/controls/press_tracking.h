#pragma once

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

/// Calls `pass` until the mouse button is released, and at least once.
template <typename Pass>
void PollWhileMouseDown(Pass pass) {
    do {
        pass();
    } while (VSystem::IsMouseDown());
}

}  // namespace oldpack
