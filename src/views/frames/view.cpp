/*
 * Passes drawing, mouse input, searches, idle time and activation from a view on to its
 * sub-frames. Drawing runs through the list forward, bottom to top, while clicks, the wheel and
 * point searches run backward, so that the topmost frame comes first. A point is turned into a
 * sub-frame's coordinates by subtracting that frame's position. Handlers may delete the view
 * itself, so the methods hold a weak reference to it and test that before they touch members
 * again.
 */
#include "views/frames/view.h"

#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/region.h"
#include "views/dragging/dragger.h"
#include "views/input/click.h"

namespace oldpack {
namespace {

/// The first frame that `search` finds in a visible sub-frame, from the top down. It is given the point
/// in that sub-frame's coordinates.
template <typename Search>
VFrame* SearchSubFrames(const VView& view, const VPoint& point, Search search) {
    for (VFrame* frame : view.GetSubFrames().Backward()) {
        if (!frame->IsVisible()) continue;
        // With a point of (30, 20) and a frame at (10, 5), the search gets (20, 15). A frame that
        // answers null lets the search go on to those beneath it.
        if (VFrame* found = search(*frame, point - frame->GetPosition())) return found;
    }
    return nullptr;
}

}  // namespace

VView::~VView() {
    // Frames that outlive the view must not keep a pointer to it.
    for (VFrame* frame : sub_frames_) frame->parent_ = nullptr;
}

// The first frame is fetched anew each time, since deleting one may remove others. The loop ends
// because a frame leaves the list as it is deleted.
void VView::Shutdown() {
    while (VFrame* frame = sub_frames_.First()) DeleteFrame(frame);
    VFrame::Shutdown();
}

VFrame* VView::Clone(VView* parent) const {
    return CloneAs<VView>(parent);
}

void VView::CopyFrom(const VFrame& model) {
    VFrame::CopyFrom(model);
    // The cast requires the model to be a view as well.
    for (const VFrame* frame : static_cast<const VView&>(model).sub_frames_) frame->Clone(this);
}

void VView::RaiseSubFrame(VFrame& frame) {
    // Appending a frame that is still listed would do nothing, so it is removed first. A walk
    // already under way does not meet the frame at its new place.
    if (sub_frames_.Remove(&frame)) sub_frames_.Append(&frame);
}

bool VView::ContainsFrame(const VFrame& frame, bool direct_only) const {
    for (const VView* view = frame.GetParent(); view; view = view->GetParent()) {
        if (view == this) return true;
        if (direct_only) break;
    }
    return false;
}

void VView::SubtractFramesAbove(const VFrame& frame, VRegion& region) const {
    for (const VFrame* above : sub_frames_.After(&frame)) {
        if (region.IsEmpty()) return;
        if (above->IsVisible()) region.SubtractRect(above->GetWindowBounds());
    }
}

void VView::UpdateWindowOrigin() {
    VFrame::UpdateWindowOrigin();
    for (VFrame* frame : sub_frames_) frame->UpdateWindowOrigin();
}

void VView::SetHidden(bool hidden) {
    VFrame::SetHidden(hidden);
    // Showing the view leaves a sub-frame hidden when it is not shown itself; hiding the view
    // hides them all.
    for (VFrame* frame : sub_frames_) frame->SetHidden(hidden || !frame->IsShown());
}

void VView::SetUserVisible(bool visible) {
    VFrame::SetUserVisible(visible);
    Invalidate();
    for (VFrame* frame : sub_frames_) frame->SetUserVisible(visible);
}

// Drawing a cell may run a method of the host, which may delete the views that are being drawn.
void VView::DoDraw(VPainter& painter) {
    if (!NeedsDrawing(painter)) return;
    const LookKind look = GetLook() <= LookKind::kInherited ? painter.GetLook() : GetLook();
    {
        const StClip clip(painter);
        painter.ClipToFrame(*this, nullptr, ClipMode::kIntersect);
        painter.SetLook(look);
        const VWeakRef<VView> self(this);
        Draw(painter);
        // Both calls may delete this view, hence the second test before the active dragger is
        // asked for.
        if (self) DrawSubFrames(painter, look);
        if (!self) return;
    }
    if (VDragger* dragger = GetActiveDragger()) dragger->DrawFeedback(painter);
}

void VView::DrawSubFrames(VPainter& painter, LookKind look) {
    // Only the walk and the arguments are used from here on, so the loop can end properly even
    // when a sub-frame's drawing deletes this view.
    for (VFrame* frame : sub_frames_) {
        if (!frame->IsVisible()) continue;
        const StOrigin origin(painter, frame->GetPosition());
        // Set again for each frame, as the one before may have left another look.
        painter.SetLook(look);
        frame->DoDraw(painter);
    }
    painter.SetLook(look);
}

bool VView::DispatchClick(VClic& click) {
    const VWeakRef<VView> self(this);
    for (VFrame* frame : sub_frames_.Backward()) {
        if (!frame->IsMouseEnabled() || !frame->IsVisible() || !frame->ContainsParentPoint(click)) continue;
        const VPoint point = click;
        click.SetPoint(point - frame->GetPosition());
        if (frame->DispatchClick(click)) return true;
        // A frame that refuses the click must not leave its own coordinates to the next one.
        click.SetPoint(point);
    }
    // If a handler deleted the view, its list was emptied too, which ended the walk above.
    return self && VFrame::DispatchClick(click);
}

void VView::DispatchMouseWheel(VClic& click) {
    if (!PassWheelToSubFrame(click)) MouseWheel(click);
}

bool VView::PassWheelToSubFrame(VClic& click) {
    for (VFrame* frame : sub_frames_.Backward()) {
        if (!frame->IsVisible() || !frame->ContainsParentPoint(click)) continue;
        click.SetPoint(click - frame->GetPosition());
        frame->DispatchMouseWheel(click);
        // The frame is not asked whether it used the wheel, so neither the frames below nor this
        // view get it as well.
        return true;
    }
    return false;
}

VFrame* VView::HitTest(const VPoint& point) {
    if (!VFrame::IsVisible()) return nullptr;
    VFrame* found =
        SearchSubFrames(*this, point, [](VFrame& frame, VPoint local) { return frame.HitTest(local); });
    return found ? found : VFrame::HitTest(point);
}

VFrame* VView::FindFrameAt(const VPoint& point, bool mouse_enabled_only) {
    if (!VFrame::IsVisible()) return nullptr;
    VFrame* found = SearchSubFrames(*this, point, [&](VFrame& frame, VPoint local) {
        // The bounds test needs the point in this view's coordinates, the search inside the frame
        // needs the local one.
        return frame.ContainsParentPoint(point) ? frame.FindFrameAt(local, mouse_enabled_only) : nullptr;
    });
    return found ? found : VFrame::FindFrameAt(point, mouse_enabled_only);
}

VFrame* VView::FindDropFrame(VDragDropDragger& drag, const VPoint& point) {
    if (!VFrame::IsVisible()) return nullptr;
    VFrame* found = SearchSubFrames(
        *this, point, [&](VFrame& frame, VPoint local) { return frame.FindDropFrame(drag, local); });
    return found ? found : VFrame::FindDropFrame(drag, point);
}

void VView::DispatchIdle(bool after_user_event) {
    if (!VFrame::IsVisible()) return;
    const VWeakRef<VView> self(this);
    Idle(after_user_event);
    if (!self) return;
    for (VFrame* frame : sub_frames_) frame->DispatchIdle(after_user_event);
}

void VView::ActivateAll(bool active) {
    const VWeakRef<VView> self(this);
    ActivateChanged(active);
    if (!self) return;
    for (VFrame* frame : sub_frames_) frame->ActivateAll(active);
}

}  // namespace oldpack
