// How a window routes events and answers notifications.

#include "graphics/painter/painter_guards.h"
#include "host/system/system.h"
#include "views/frames/focus_mgr.h"
#include "views/input/click.h"
#include "views/windows/task.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

constexpr int32_t kSizeBoxSide = 16;

}  // namespace

VCommand* VWindow::FindCommand(CommandID id) const {
    // With a task the owner is not asked, even if the task finds nothing. `Notify` goes the other
    // way and prefers the owner.
    if (task_) return task_->FindCommand(id);
    return owner_ ? owner_->FindCommand(id) : nullptr;
}

bool VWindow::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (notice::IsForFocusMgr(code)) return focus_mgr_->HandleMessage(sender, code, argument);
    if (mouse_frames_.HandleMessage(sender, code, argument)) return true;
    switch (code) {
        case notice::kFrameLeaves:
            // Both the mouse tracking and the focus manager may know the frame, so both are told
            // that it leaves.
            ForgetFrame(sender);
            return focus_mgr_->HandleMessage(sender, code, argument);
        case notice::kDeactivate:
            LoseFocus(nullptr);
            // `LoseFocus` returns early when the window had no focus, so the frames are
            // deactivated here in any case.
            ActivateAll(false);
            return true;
        case notice::kActivate:
            ActivateAll(true);
            GainFocus();
            return true;
        case notice::kIsActive: return has_focus_;
        case notice::kDrawSizeBox:
            if (IsResizable()) DrawSizeBox(argument.As<VPainter>());
            return true;
        default:
            return owner_ ? owner_->Notify(sender, code, argument)
                          : task_ && task_->Notify(sender, code, argument);
    }
}

void VWindow::DrawSizeBox(VPainter* given_painter) {
    std::optional<VDrawScope> own_painter;
    VPainter* painter = given_painter ? given_painter : own_painter.emplace(*this).Get();
    if (!painter) return;
    const StClip clip(*painter);
    // Cancels the painter's offset, so that what follows is in window coordinates. In a window of
    // 400 by 300 the box starts at 384, 284.
    const StOrigin origin(*painter, -painter->GetOrigin());
    painter->SetClipRect(GetLocalBounds(), ClipMode::kReplace);
    painter->DrawGrowBox(width_ - kSizeBoxSide, height_ - kSizeBoxSide);
}

bool VWindow::DispatchClick(VClic& click) {
    // A refused press counts as handled, and so does not reach the frames.
    if (guards_clicks_ && click.IsMouseDown() && focus_mgr_->RefusesClick(native_, click)) return true;
    return VView::DispatchClick(click);
}

VFrame* VWindow::HitTest(const VPoint& point) {
    if (!VFrame::IsVisible()) return nullptr;
    // Of overlapping frames the last in the list wins. If none is hit, the window itself is
    // tested.
    for (VFrame* frame : GetSubFrames().Backward()) {
        if (!frame->IsVisible()) continue;
        const VPoint origin = frame->IsWindow() ? frame->GetPosition() : frame->GetWindowOrigin();
        if (VFrame* found = frame->HitTest(point - origin)) return found;
    }
    return VFrame::HitTest(point);
}

void VWindow::MouseMoved(VClic& click) {
    const VFrame* under_mouse = mouse_frames_.GetUnderMouse();
    if (under_mouse && under_mouse->WantsMouseDrag() && VSystem::IsMouseDown()) DragFrameUnderMouse(click);
    last_mouse_point_ = click;

    const bool inside = GetLocalBounds().Overlaps({click, {}});
    // The reference is weak because `MoveTo` may run frame code that deletes the target, which is
    // why it is tested afterwards.
    const VWeakRef<VFrame> target = inside ? FindFrameAt(click, false) : nullptr;
    const bool entered = mouse_frames_.MoveTo(target);
    if (!target) return;
    click.SetPoint(click - target->GetWindowOrigin());
    target->DispatchMouseMoved(click, entered);
}

void VWindow::DragFrameUnderMouse(VClic& click) {
    VClic drag = click;
    // The drag is reported at the previous point, which `MouseMoved` replaces only afterwards.
    // Idle work may remove the frame, so it is looked up again, and the click then gets the
    // pointer's present place.
    drag.SetPoint(last_mouse_point_ - mouse_frames_.GetUnderMouse()->GetWindowOrigin());
    DispatchIdle(true);
    if (VFrame* under_mouse = mouse_frames_.GetUnderMouse()) under_mouse->DispatchMouseDrag(drag);
    click.SetPoint(GetMousePosition());
}

KeyResult VWindow::KeyDown(VKeySwitch& key) {
    return focus_mgr_->HandleKey(key, true);
}

void VWindow::DispatchIdle(bool after_user_event) {
    if (!after_user_event && has_focus_) focus_mgr_->FocusIdle();
    VView::DispatchIdle(after_user_event);
}

void VWindow::GainFocus() {
    if (has_focus_) return;
    // Set first, so that a nested call returns at once.
    has_focus_ = true;
    if (!borrows_focus_mgr_) focus_mgr_->Activate();
    ActivateAll(true);
}

void VWindow::LoseFocus(VFrame*) {
    if (!has_focus_) return;
    // The reverse of `GainFocus`: the frames first, then the manager, and the flag last.
    ActivateAll(false);
    if (!borrows_focus_mgr_) focus_mgr_->Deactivate();
    has_focus_ = false;
}

void VWindow::SetFocusMgr(std::shared_ptr<VFocusMgr> manager) {
    // Has to come before the assignment, which may destroy the old manager.
    manager->Absorb(*focus_mgr_);
    focus_mgr_ = std::move(manager);
}

void VWindow::BorrowFocusMgr(VFocusMgr& manager) {
    // This pointer owns nothing, so the lent manager must outlive its use here.
    SetFocusMgr({std::shared_ptr<VFocusMgr>(), &manager});
    borrows_focus_mgr_ = true;
}

}  // namespace oldpack
