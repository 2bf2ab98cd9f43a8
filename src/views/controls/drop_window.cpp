/*
 * Places a drop-down's pop-up window beside its anchor, on the monitor nearest to that. An owner
 * asks GetRoomBeside how large the window may be and passes a size to PlaceBeside. Requests to
 * redraw now are met by the window itself, and other notices go on to VWindow.
 */
#include "views/controls/drop_window.h"

#include "views/controls/press_tracking.h"

namespace oldpack {
namespace {

/// Between the window's content and the anchor, or the edge of the screen.
constexpr int32_t kGap = 2;

VRect WorkAreaAround(const VRect& rect) {
    const RECT edges = rect.ToRECT();
    MONITORINFO monitor = {};
    monitor.cbSize = sizeof monitor;
    ::GetMonitorInfoW(::MonitorFromRect(&edges, MONITOR_DEFAULTTONEAREST), &monitor);
    return VRect(monitor.rcWork);
}

}  // namespace

VDropWindow::VDropWindow(VFrame* owner) : VWindow(owner, WindowKind::kPopUp, {}) {
    focusable_ = false;
    SetGuardsClicks(false);
}

VExtent VDropWindow::GetRoomBeside(const VRect& anchor) {
    const VRect screen = WorkAreaAround(anchor);
    // One gap is for the anchor and one for the screen's edge. For a work area from 0 to 1040 and
    // an anchor from 1000 to 1020, the room is 1000 - 4 = 996, and PlaceBeside then puts a window
    // of that height at 2.
    return {screen.width, std::max(screen.Bottom() - anchor.Bottom(), anchor.top - screen.top) - 2 * kGap};
}

void VDropWindow::PlaceBeside(const VRect& anchor, VExtent size) {
    const VRect screen = WorkAreaAround(anchor).InsetBy(kGap, kGap);
    VRect bounds({anchor.left + kGap, anchor.Bottom() + kGap}, size);
    // The left edge wins: a window wider than the screen starts at the screen's left and runs over
    // on the right.
    bounds.left = std::max(std::min(bounds.left, screen.Right() - size.width), screen.left);
    if (bounds.Bottom() > screen.Bottom()) bounds.top = anchor.top - kGap - size.height;
    SetBounds(bounds, RedrawMode::kInvalidate);
}

bool VDropWindow::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    // The host, which redraws areas, does not know what this window holds.
    if (code != notice::kRedrawNow) return VWindow::Notify(sender, code, argument);
    DrawAtOnce(*this);
    return true;
}

}  // namespace oldpack
