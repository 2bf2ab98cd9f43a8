// An area's geometry, its drawing, and the updates that it collects.

#include "abi/mac_layer/windows.h"
#include "core/scope_exit.h"
#include "forms/area/plug_in.h"
#include "graphics/painter/offscreen_painter.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/screen_painter.h"
#include "host/system/system.h"
#include "text/frame_text_edit.h"
#include "views/windows/native_window.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

/// An area without a window paints only to measure.
constexpr int32_t kMeasuringSurfaceSide = 16;

}  // namespace

void VPlugIn::SetPosition(int32_t left, int32_t top, RedrawMode mode) {
    if (GetWindowOrigin() == VPoint{left, top}) return;
    left_ = window_x_ = left;
    top_ = window_y_ = top;
    UpdateWindowOrigin();
    Invalidate(mode);
}

bool VPlugIn::ContainsParentPoint(const VPoint& point) const {
    return GetWindowBounds().ContainsPoint(point);
}

VFrame* VPlugIn::FindFrameAt(const VPoint& point, bool /*mouse_enabled_only*/) {
    return VDockView::FindFrameAt(point - GetWindowOrigin(), false);
}

bool VPlugIn::FollowHostBounds(const HostRect& bounds) {
    // The last column and row of pixels lie under the window's border.
    const int32_t extra = DrawsSizeBox() && !GetStatusBar() ? 1 : 0;
    const int32_t width = bounds.right - bounds.left + extra;
    const int32_t height = bounds.bottom - bounds.top + extra;
    if (GetWindowOrigin() == VPoint{bounds.left, bounds.top} && width == GetWidth() &&
        height == GetHeight()) {
        return false;
    }
    if (window_) window_->UpdateWindowOrigin();
    SetPosition(bounds.left, bounds.top, RedrawMode::kInvalidate);
    SetSize(width, height, RedrawMode::kInvalidate);
    UpdateSizeState();
    return true;
}

void VPlugIn::DrawUpdate(const HostRect& bounds) {
    const mac::Port port = mac::GetPort();
    if (window_) window_->UpdateWindowOrigin();
    if (FollowHostBounds(bounds)) {
        if (const HWND window = GetNativeWindow()) InvalidateWindowRect(window, nullptr, true);
        pending_region_.SetEmpty();
    }
    if (size_state_ == SizeState::kTooSmall) {
        CoverEditors(*this);
    } else {
        UncoverEditors();
    }
    {
        VScreenPainter painter(mac::GetPortDC(port));
        pending_region_.Subtract(painter.GetClipRegion());
        const bool within_update = std::exchange(drawing_update_, true);
        const ScopeExit drawn([&] { drawing_update_ = within_update; });
        // The update around it began with an older state, and will cover this one.
        if (within_update) Invalidate(RedrawMode::kLater);

        const StClip clip(painter);
        const StOrigin origin(painter, GetWindowOrigin());
        painter.SetLook(GetLook());
        BufferUpdate(painter);
        DoDraw(painter);
        if (DrawsSizeBox()) Notify(this, notice::kDrawSizeBox, static_cast<VPainter*>(&painter));
        painter.FlushOffscreen(AfterFlush::kEndBuffer);
    }
    mac::FlushPort(port);
}

void VPlugIn::BufferUpdate(VScreenPainter& painter) const {
    // A buffer begins without the window's pixels, and these leave some of them as they are.
    if (IsFlat() || size_state_ == SizeState::kTooSmall) return;
    if (!::WindowFromDC(painter.GetDC())) return;
    const VRect drawn = painter.GetClipBounds().Intersect(GetLocalBounds());
    if (!drawn.IsEmpty()) painter.BeginBuffer(drawn.MovedBy(GetWindowOrigin()));
}

void VPlugIn::CoverEditors(const VView& view) {
    for (VFrame* frame : view.GetSubFrames()) {
        if (const auto* inner = dynamic_cast<const VView*>(frame)) CoverEditors(*inner);
        auto* editor = dynamic_cast<VFrameTextEdit*>(frame);
        if (!editor || !editor->GetOption(text_option::kShown)) continue;
        editor->SetOption(text_option::kShown, false);
        covered_editors_.emplace_back(editor);
    }
}

void VPlugIn::UncoverEditors() {
    for (VFrameTextEdit* editor : std::exchange(covered_editors_, {})) {
        if (editor) editor->SetOption(text_option::kShown, editor->IsVisible());
    }
}

void VPlugIn::Draw(VPainter& painter) {
    if (IsFlat()) return;
    if (look_background_) {
        DrawPart(painter, LookPart::kBackground);
    } else {
        painter.SetFillBackColor(LookColor::kWhite);
        painter.EraseRect(GetLocalBounds());
    }
}

void VPlugIn::DoDraw(VPainter& painter) {
    if (size_state_ == SizeState::kTooSmall) {
        DrawPlaceholder(painter);
    } else {
        VDockView::DoDraw(painter);
    }
}

VPainter* VPlugIn::BeginDraw() {
    if (painter_) return nullptr;
    if (window_) {
        painter_ = std::make_unique<VScreenPainter>(mac::GetPortDC(GetPort()));
    } else {
        painter_ = std::make_unique<VOffscreenPainter>(kMeasuringSurfaceSide, kMeasuringSurfaceSide);
    }
    painter_->SetLook(GetLook());
    painter_->PushOrigin(window_x_, window_y_);
    return painter_.get();
}

void VPlugIn::EndDraw() {
    if (!painter_) return;
    painter_->EndDraw();
    painter_.reset();
    mac::FlushPort(GetPort());
}

void VPlugIn::GetVisibleRegion(VRegion& region) const {
    region.SetFromRect(visible_rect_);
}

void VPlugIn::InvalidateRectLater(const VRect& rect) {
    if (!window_) return;
    pending_region_.UnionRect(rect);
    ScheduleRefresh();
}

void VPlugIn::InvalidateFrameLater(VFrame& frame) {
    InvalidateRectLater(frame.GetWindowBounds());
}

void VPlugIn::ScheduleRefresh() {
    refresh_deadline_ = VSystem::GetTicks() + refresh_delay_;
}

void VPlugIn::RefreshIfDue() {
    if (!refresh_deadline_ || VSystem::GetTicks() < *refresh_deadline_) return;
    if (has_focus_) UpdateEditCommands(RedrawMode::kInvalidate);
    if (const HWND window = GetNativeWindow(); window && !pending_region_.IsEmpty()) {
        InvalidateWindowRegion(window, &pending_region_, false);
    }
    pending_region_.SetEmpty();
    refresh_deadline_.reset();
}

}  // namespace oldpack
