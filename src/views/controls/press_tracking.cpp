/*
 * Draws frames outside the normal update cycle and looks into the message queue, so that a control
 * can follow a press while it is held.
 */
#include "views/controls/press_tracking.h"

#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/region.h"
#include "views/frames/frame.h"
#include "views/windows/native_window.h"

namespace oldpack {

bool CanDrawAtOnce(VFrame& frame) {
    return static_cast<bool>(VDrawScope(frame));
}

void ForgetPastPresses() {
    // Asking is what clears a past press, so the answers are thrown away.
    static_cast<void>(VSystem::IsLeftButtonDown());
    static_cast<void>(VSystem::IsRightButtonDown());
}

std::optional<VPoint> FindRelease() {
    MSG next = {};
    // Behind another press, it would be the release of that one.
    if (!::PeekMessageW(&next, nullptr, WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, PM_NOREMOVE) ||
        next.message != WM_LBUTTONUP)
        return std::nullopt;
    return MapWindowPoint(
        next.hwnd, nullptr,
        {static_cast<int16_t>(LOWORD(next.lParam)), static_cast<int16_t>(HIWORD(next.lParam))});
}

void DrawAtOnce(VFrame& frame) {
    // The scope gives no painter while it is in use or without a window; the frame then waits for
    // an ordinary update.
    const VDrawScope painter(frame);
    if (!painter) {
        frame.Invalidate();
        return;
    }
    const StClip clip(*painter);
    ClipToVisibleRegion(*painter, frame);
    painter->AttachFrame(frame);
    // The buffer starts blank, and a button need not cover all of its rectangle.
    frame.DrawPart(*painter, LookPart::kBackground);
    frame.DoDraw(*painter);
    painter->FlushOffscreen(AfterFlush::kEndBuffer);
}

// Outside an update nothing else limits the drawing, which could spill over whatever covers the
// frame.
void ClipToVisibleRegion(VPainter& painter, const VFrame& frame) {
    VRegion visible;
    frame.GetVisibleRegion(visible);
    painter.SetClipRegion(visible, ClipMode::kReplace);
}

}  // namespace oldpack
