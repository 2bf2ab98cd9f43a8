#pragma once

#include "host/system/system.h"

namespace oldpack {

class VFrame;

/// Draws a frame in its window at once, outside an update; invalidates it when no painter can be had.
void DrawAtOnce(VFrame& frame);

/// Calls `pass` until the mouse button is released, and at least once.
template <typename Pass>
void PollWhileMouseDown(Pass pass) {
    do {
        pass();
    } while (VSystem::IsMouseDown());
}

}  // namespace oldpack
