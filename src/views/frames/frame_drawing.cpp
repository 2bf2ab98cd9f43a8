// How a frame is drawn, invalidated and scrolled.

#include <cstdlib>

#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/region.h"
#include "views/frames/redraw_now_param.h"
#include "views/frames/view.h"
#include "views/windows/native_window.h"

namespace oldpack {

void VFrame::Draw(VPainter& painter) {
    if (transparent_) return;
    painter.SetPenSize(1.0);
    painter.SetPenColor(LookColor::kBlack);
    painter.SetFillColor(LookColor::kWhite);
    painter.FrameAndPaintRect(GetLocalBounds());
}

// The qualified call asks VFrame's own visibility test, even where a subclass overrides it.
bool VFrame::NeedsDrawing(VPainter& painter) const {
    return VFrame::IsVisible() && painter.IsFrameRectVisible(*this, nullptr);
}

void VFrame::DoDraw(VPainter& painter) {
    if (!NeedsDrawing(painter)) return;
    const StClip clip(painter);
    // Intersecting can only narrow the clip already set, so a frame cannot draw outside the area
    // its caller allowed.
    painter.ClipToFrame(*this, nullptr, ClipMode::kIntersect);
    painter.SetLook(look_);
    Draw(painter);
}

void VFrame::DrawPart(VPainter& painter, LookPart part, LookState state) const {
    painter.DrawPart(part, state, GetLocalBounds());
}

void VFrame::DrawPartInRect(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                            const VString* text) const {
    painter.DrawPart(part, state, rect, text);
}

// The call climbs to the top first, and each level then pushes its own position on the way back
// down, outermost first. The look left set is that of the frame that asked. A chain that ends in a
// plain frame without a parent gives null, so callers must test the result.
VPainter* VFrame::BeginDraw() {
    VPainter* painter = parent_ ? parent_->BeginDraw() : nullptr;
    if (painter) {
        painter->SetLook(look_);
        painter->PushOrigin(left_, top_);
    }
    return painter;
}

void VFrame::EndDraw() {
    if (parent_) parent_->EndDraw();
}

// Works from the outermost frame inwards: each level cuts the region to its own bounds, then its
// parent takes away what lies above it among its sub-frames. The result is in window coordinates,
// and an empty region ends the work early.
void VFrame::GetVisibleRegion(VRegion& region) const {
    if (!parent_) {
        region.SetFromRect(GetWindowBounds());
        return;
    }
    parent_->GetVisibleRegion(region);
    if (region.IsEmpty()) return;
    region.IntersectRect(GetWindowBounds());
    parent_->SubtractFramesAbove(*this, region);
}

void VFrame::ScrollPixels(int32_t dx, int32_t dy, VRegion& uncovered) {
    const HDC dc = mac::GetPortDC(GetPort());
    // Widening to 64 bits keeps std::abs defined for the lowest 32-bit value. A shift of the full
    // width or height, such as 200 pixels in a frame 200 wide, leaves no pixel to reuse, so the
    // whole frame counts as uncovered.
    if (!dc || std::abs(int64_t{dx}) >= width_ || std::abs(int64_t{dy}) >= height_) {
        uncovered.SetFromRect(GetLocalBounds());
        return;
    }

    VRegion visible;
    GetVisibleRegion(visible);
    const RECT bounds = GetWindowBounds().ToRECT();
    // Saving the state lets the clip be limited to the visible part for this one scroll. Without
    // that clip, pixels of frames lying above this one would be moved too.
    const int saved_state = ::SaveDC(dc);
    ::SelectClipRgn(dc, visible.GetHandle());
    ::ScrollDC(dc, dx, dy, &bounds, &bounds, uncovered.GetHandle(), nullptr);
    ::RestoreDC(dc, saved_state);
    // ScrollDC wrote straight into the region's handle, so the bounds the object holds must be
    // brought up to date before they are read below.
    uncovered.UpdateBounds();

    int32_t left = uncovered.Left();
    // In a mirrored context the region's x runs the other way, so its right edge becomes the left
    // one. If device x 0 maps to logical 800 and the region ends at 30, left becomes 770.
    if (::GetLayout(dc) & LAYOUT_RTL) {
        POINT device_origin = {};
        ::DPtoLP(dc, &device_origin, 1);
        left = device_origin.x - uncovered.Bounds().Right();
    }
    // Moves the region from window to frame coordinates, to match the local bounds given by the
    // early exit above.
    uncovered.SetPosition(SubtractPixels(left, window_x_), SubtractPixels(uncovered.Top(), window_y_));
}

void VFrame::Invalidate(RedrawMode mode) {
    if (mode == RedrawMode::kLater) {
        InvalidateFrameLater(*this);
    } else {
        InvalidateRect(GetLocalBounds(), mode);
    }
}

// The rectangle is in frame coordinates. Only a whole frame can be left for later, so kLater is
// handled here just like kInvalidate.
void VFrame::InvalidateRect(const VRect& rect, RedrawMode mode) {
    if (mode == RedrawMode::kNone) return;
    const HWND window = GetNativeWindow();
    if (!window) return;
    const bool at_once = mode == RedrawMode::kNow;
    // Drawing comes first; the call below then validates the same rectangle, so that the next
    // update does not draw it again.
    if (at_once) RedrawRectNow(rect);
    InvalidateInWindow(window, rect.MovedBy(GetWindowOrigin()), at_once);
}

void VFrame::RedrawRectNow(const VRect& rect) {
    if (!GetNativeWindow()) return;
    VRegion visible;
    GetVisibleRegion(visible);
    if (visible.IsEmpty()) return;
    // The request lives on this stack frame, so a receiver may use the pointer only during the
    // call.
    VRedrawNowParam request{.rect = rect.MovedBy(GetWindowOrigin())};
    Notify(this, notice::kRedrawNow, &request);
}

void VFrame::InvalidateRectLater(const VRect& rect) {
    if (parent_) parent_->InvalidateRectLater(rect);
}

void VFrame::InvalidateFrameLater(VFrame& frame) {
    if (parent_) {
        parent_->InvalidateFrameLater(frame);
    } else {
        // Uses the default mode, which must not be kLater: Invalidate would come straight back
        // here and recurse without end.
        frame.Invalidate();
    }
}

// The rectangle is already in window coordinates, so it passes up the parents unchanged until the
// topmost frame acts on it.
void VFrame::InvalidateInWindow(HWND window, const VRect& rect, bool validate) {
    if (parent_) {
        parent_->InvalidateInWindow(window, rect, validate);
    } else {
        InvalidateWindowRect(window, &rect, validate);
    }
}

}  // namespace oldpack
