// The host's idle, mouse and key events.

#include "abi/mac_layer/windows.h"
#include "core/scope_exit.h"
#include "forms/area/plug_in.h"
#include "graphics/painter/port_setter.h"
#include "host/engine/current_native_event.h"
#include "host/system/system.h"
#include "host/tasks/native_event.h"
#include "views/controls/popup_input.h"
#include "views/frames/focus_mgr.h"
#include "views/input/click.h"
#include "views/windows/cursor.h"
#include "views/windows/tip.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

constexpr VPoint kNowhere{-1, -1};

/// The event's byte is Mac Roman, while the Windows message has the character as it was typed. The comma is
/// what the host makes of the keypad's decimal key.
void TakeTypedCharacter(VKeySwitch& key, const EventRecord& event) {
    const StCurrentNativeEvent native;
    const MSG typed = native.Get() ? native.Get()->GetCharMessage() : MSG();
    if (typed.message == WM_NULL) return;
    if (static_cast<uint8_t>(event.message) == ',') {
        key.SetCharacter(L',');
    } else if (typed.wParam != 0) {
        key.SetCharacter(static_cast<wchar_t>(typed.wParam));
    }
}

AreaAnswer AnswerFor(KeyResult result) {
    switch (result) {
        case KeyResult::kNotHandled: return AreaAnswer::kNotUsed;
        case KeyResult::kFocusNext: return AreaAnswer::kTabForward;
        case KeyResult::kFocusPrevious: return AreaAnswer::kTabBackward;
        default: return AreaAnswer::kUsed;
    }
}

/// The click is in window coordinates.
VClic InFrame(VClic click, const VFrame& frame) {
    click.SetPoint(click - frame.GetWindowOrigin());
    return click;
}

}  // namespace

void VPlugIn::PrepareForInput() {
    DispatchIdle(true);
    gTip->SetShowing(true);
}

VClic VPlugIn::MakeClick(EventRecord& event) const {
    const VClic click(event, GetPort());
    event.where = {static_cast<int16_t>(click.y), static_cast<int16_t>(click.x)};
    return click;
}

void VPlugIn::OnIdle() {
    if (size_state_ == SizeState::kTooSmall) return;
    if (key_down_) {
        ScheduleRefresh();
        if (VSystem::IsAnyKeyDown(true)) return;
        OnKeyUp();
    }
    if (mouse_frames_.GetUnderMouse() && !GetLocalBounds().Overlaps({GetMousePosition(), {}})) {
        last_mouse_point_ = kNowhere;
        mouse_frames_.MoveTo(nullptr);
        gCursor->SetCursor(cursor::kUnchanged);
    }
    if (TakesKeys()) focus_mgr_->SetInitialFocus();
    DispatchIdle(false);
    RefreshIfDue();
}

void VPlugIn::OnMouseDown(EventRecord& event) {
    if (size_state_ == SizeState::kTooSmall) {
        BeginExpansion();
        return;
    }
    if (VPopupInput::IsSecondPress({event.where.h, event.where.v}, event.when))
        return Answer(event, AreaAnswer::kUsed);
    const StPortSetter port(GetPort());
    VClic click = MakeClick(event);
    click.ComputeClickCount();
    PrepareForInput();
    mouse_frames_.Release();
    click = InFrame(click, *this);
    DispatchClick(click);
    ScheduleRefresh();
    Answer(event, AreaAnswer::kUsed);
}

void VPlugIn::OnMouseUp(EventRecord& event) {
    PrepareForInput();
    const StPortSetter port(GetPort());
    VFrame* receiver = mouse_frames_.GetCapturing();
    if (!receiver && window_) window_->Notify(this, notice::kGetCaptureFrame, &receiver);
    if (!receiver) receiver = this;
    VClic click = InFrame(MakeClick(event), *receiver);
    receiver->DispatchClick(click);
    ScheduleRefresh();
}

bool VPlugIn::DispatchClick(VClic& click) {
    const VPoint in_window = click + GetWindowOrigin();
    if (click.IsMouseDown() && focus_mgr_->RefusesClick(GetNativeWindow(), in_window)) return true;
    return VDockView::DispatchClick(click);
}

void VPlugIn::OnMouseWheel(EventRecord& event) {
    const StPortSetter port(GetPort());
    VClic click = MakeClick(event);
    click.ComputeClickCount();
    DispatchIdle(true);
    click = InFrame(click, *this);
    DispatchMouseWheel(click);
    ScheduleRefresh();
}

void VPlugIn::OnMouseMoved(EventRecord& event) {
    if (size_state_ == SizeState::kTooSmall) return;
    const StPortSetter port(GetPort());
    VClic click = MakeClick(event);
    if (last_mouse_point_ == click) return;

    const VFrame* dragged = click.IsMouseDown() ? mouse_frames_.GetUnderMouse() : nullptr;
    if (dragged && dragged->WantsMouseDrag()) {
        VClic drag = InFrame(click, *dragged);
        DispatchIdle(true);
        if (VFrame* under_mouse = mouse_frames_.GetUnderMouse()) under_mouse->DispatchMouseDrag(drag);
        // The drag has followed the pointer to its end.
        const POINT pointer = VSystem::GetMousePosition();
        event.where = {static_cast<int16_t>(pointer.y), static_cast<int16_t>(pointer.x)};
        event.when = VSystem::GetTicks();
        click = MakeClick(event);
    }
    last_mouse_point_ = click;

    const VWeakRef<VFrame> frame = FindFrameAt(click, false);
    const bool entered = mouse_frames_.MoveTo(frame);
    if (!frame) return;
    click = InFrame(click, *frame);
    frame->DispatchMouseMoved(click, entered);
}

void VPlugIn::OnKeyDown(EventRecord& event) {
    if (!current_key_.SetFromEvent(event, false)) return;
    key_down_ = true;
    if (event.message == 0) return;
    TakeTypedCharacter(current_key_, event);
    PrepareForInput();
    // A field of a bar gives the focus up when it has done its work.
    if (has_focus_) focus_mgr_->SetInitialFocus();

    KeyResult result = focus_mgr_->HandleKey(current_key_, tab_cycles_inside_);
    if (result == KeyResult::kNotHandled && focus_mgr_->GetFocusFrame() != this)
        result = KeyDown(current_key_);
    if (result == KeyResult::kNotHandled) result = RunShortcut();
    Answer(event, AnswerFor(result));
    ScheduleRefresh();
}

void VPlugIn::OnKeyUp() {
    key_down_ = false;
    focus_mgr_->FocusIdle();
}

KeyResult VPlugIn::RunShortcut() {
    const VShortcut* shortcut = shortcuts_.FindByKey(current_key_);
    if (!shortcut) return KeyResult::kNotHandled;
    const ScopeExit clear_hilite([] { mac::ClearMenuHilite(); });
    const CommandID id = shortcut->GetCommandID();
    if (!CanRunCommand(id)) {
        const bool for_host = gEngine->KeepsKeysOfDisabledCommands() && IsUnavailableCommand(id);
        return for_host ? KeyResult::kNotHandled : KeyResult::kHandled;
    }
    if (shortcut->GetFlag()) SetCommandValueLong(id, GetCommandValueLong(id) == command_value::kOff);
    Notify(this, id);
    return KeyResult::kHandled;
}

}  // namespace oldpack
