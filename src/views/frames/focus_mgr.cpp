/*
 * Moves the keyboard focus between the frames of a tree and keeps the chain that Tab walks. Frames
 * send their wishes and reports through `HandleMessage`, which answers queries from its own state
 * and passes the rest to `HandleFrameMessage`. A move tells the watchers first, then takes the
 * focus from the old frame, changes `focus_` and gives the focus to the new frame. Watchers and
 * frames may delete frames while they are being told, so a move holds both ends in weak
 * references.
 */
#include "views/frames/focus_mgr.h"

#include "graphics/painter/port_setter.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

VFocusMgr* gActiveFocusMgr = nullptr;

void SetMembership(VWalkList<VFrame>& list, VFrame& frame, bool member) {
    if (member) {
        list.Append(&frame);
    } else {
        list.Remove(&frame);
    }
}

void MoveAll(VWalkList<VFrame>& from, VWalkList<VFrame>& to) {
    for (VFrame* frame : from) to.Append(frame);
    from.Clear();
}

}  // namespace

VFocusMgr::~VFocusMgr() {
    if (gActiveFocusMgr == this) gActiveFocusMgr = nullptr;
}

VFocusMgr* VFocusMgr::GetActive() {
    return gActiveFocusMgr;
}

bool VFocusMgr::HandleMessage(VObject* sender, int32_t code, VNoticeArgument argument) {
    switch (code) {
        case notice::kGetFocusMgr: argument.Answer(this); return true;
        case notice::kGetDefaultFocus: argument.Answer(default_focus_.Get()); return true;
        case notice::kGetFocusFrame: argument.Answer(focus_.Get()); return true;
        default:
            // The queries above are answered for a sender of any class, but the remaining codes
            // act on the sender itself, so it has to be a frame.
            auto* frame = dynamic_cast<VFrame*>(sender);
            return frame && HandleFrameMessage(*frame, code, argument);
    }
}

bool VFocusMgr::HandleFrameMessage(VFrame& sender, int32_t code, VNoticeArgument argument) {
    switch (code) {
        case notice::kFrameLeaves: Forget(sender); return true;
        case notice::kSetFocusable: SetMembership(chain_, sender, argument.Flag()); return true;
        case notice::kWatchFocus: SetMembership(watchers_, sender, argument.Flag()); return true;
        case notice::kMakeDefaultFocus: default_focus_ = &sender; return true;
        // The answer is that of the request, so false can also mean that the focus was refused.
        case notice::kRequestFocus: return Request(sender);
        case notice::kGainedFocus: FrameGainedFocus(sender); return true;
        case notice::kLostFocus: FrameLostFocus(sender); return true;
        default: return false;
    }
}

void VFocusMgr::Absorb(VFocusMgr& other) {
    // Without this test `MoveAll` would append to the list it is walking and then clear it.
    if (&other == this) return;
    MoveAll(other.chain_, chain_);
    MoveAll(other.watchers_, watchers_);
}

// An owner that is gone counts as a no, so `Request` then refuses the focus.
bool VFocusMgr::NotifyOwner(int32_t code) {
    return owner_ && owner_->Notify(this, code);
}

bool VFocusMgr::Request(VFrame& frame) {
    const VWeakRef<VFrame> candidate(&frame);
    NotifyOwner(notice::kFocusWillChange);
    // The candidate is tested after the owner has answered, because the owner's handler may delete
    // it.
    if (!NotifyOwner(notice::kMayTakeFocus) || !candidate) return false;
    if (focus_ == &frame) return true;
    if (!CanLoseFocus()) return false;
    MoveFocusTo(candidate);
    return candidate != nullptr;
}

void VFocusMgr::MoveFocusTo(VFrame* frame) {
    const VWeakRef<VFrame> next(frame);
    NotifyFocusChange(focus_, next);
    if (focus_) focus_->LoseFocus(next);
    // Set before `GainFocus`, so that a `kGainedFocus` sent from there finds the move done and
    // does not tell the watchers again.
    focus_ = next;
    if (next) next->GainFocus();
}

// For a frame that reports the focus as already gained: `CanLoseFocus` is not asked, since there
// is nothing left to refuse.
void VFocusMgr::FrameGainedFocus(VFrame& frame) {
    const VWeakRef<VFrame> next(&frame);
    NotifyOwner(notice::kFocusWillChange);
    if (focus_ && focus_ != next) {
        NotifyFocusChange(focus_, next);
        if (focus_) focus_->LoseFocus(next);
    }
    gActiveFocusMgr = this;
    focus_ = next;
}

void VFocusMgr::FrameLostFocus(VFrame& frame) {
    NotifyOwner(notice::kFocusWillChange);
    // A late report from a frame that has already been replaced must not clear its successor's
    // focus.
    if (focus_ != &frame) return;
    NotifyFocusChange(&frame, nullptr);
    focus_ = nullptr;
}

// Also reached from the destructor of `VFrame`, where overrides of derived classes no longer run.
void VFocusMgr::Forget(VFrame& frame) {
    if (focus_ == &frame) FrameLostFocus(frame);
    if (default_focus_ == &frame) default_focus_ = nullptr;
    chain_.Remove(&frame);
    watchers_.Remove(&frame);
}

// Leaves `focus_` alone; `FrameGainedFocus` sets it when the frame reports back. Callers come here
// only without a focus frame, hence the null.
void VFocusMgr::FocusDefault() {
    NotifyFocusChange(nullptr, default_focus_);
    if (default_focus_) default_focus_->GainFocus();
}

void VFocusMgr::Activate() {
    gActiveFocusMgr = this;
    if (!focus_ && default_focus_) FocusDefault();
}

void VFocusMgr::Deactivate() {
    gActiveFocusMgr = nullptr;
    if (focus_) NotifyFocusChange(focus_, nullptr);
    // Tested again because a watcher may have deleted the frame.
    if (focus_) focus_->LoseFocus(nullptr);
}

void VFocusMgr::SetInitialFocus() {
    if (focus_) return;
    if (default_focus_) {
        FocusDefault();
    } else {
        FocusNext();
    }
}

void VFocusMgr::FocusNext() {
    // Only compared, not dereferenced. If the frame is deleted, `focus_` turns null and the test
    // below ends the step.
    const VFrame* leaving = focus_;
    // What the frame sends before it goes may already have moved the focus.
    if (!CanLoseFocus() || focus_ != leaving) return;
    // A focus frame may answer to another manager, which then makes the step in its own chain.
    VFocusMgr* serving = focus_ ? focus_->GetFocusMgr() : nullptr;
    if (serving && serving != this) {
        serving->FocusNext();
    } else if (VFrame* next = NextInChain(); next != focus_) {
        MoveFocusTo(next);
    }
}

// The first pass looks behind the focus frame, the second through the whole chain. With A, B, C
// and the focus on B, it tries C, then A, B, C, so B comes back only if no other frame can take
// the focus.
VFrame* VFocusMgr::NextInChain() const {
    for (const VFrame* start : {focus_.Get(), static_cast<VFrame*>(nullptr)}) {
        for (VFrame* frame : chain_.After(start)) {
            if (frame->CanTakeFocus()) return frame;
        }
    }
    return nullptr;
}

bool VFocusMgr::CanLoseFocus() const {
    return !focus_ || focus_->CanLoseFocus();
}

bool VFocusMgr::RefusesClick(HWND window, const VPoint& point) const {
    if (!focus_) return false;
    // The bounds are in the coordinates of the focus frame's own window, so they mean nothing for
    // a press in another one.
    const bool inside = focus_->GetNativeWindow() == window && focus_->GetWindowBounds().ContainsPoint(point);
    return !inside && !CanLoseFocus();
}

KeyResult VFocusMgr::HandleKey(VKeySwitch& key, bool tab_stays_inside) {
    KeyResult result = KeyResult::kNotHandled;
    if (focus_) {
        const StPortSetter port(focus_->GetPort());
        result = focus_->DispatchKeyDown(key);
    }
    if (result != KeyResult::kNotHandled || key.GetKey() != key::kTab) return result;

    if (tab_stays_inside) {
        const VFrame* previous = focus_;
        FocusNext();
        // A Tab that moved nothing is left to the caller.
        return focus_ == previous ? KeyResult::kNotHandled : KeyResult::kHandled;
    }
    if (!CanLoseFocus()) return KeyResult::kNotHandled;
    Deactivate();
    // Shift matters only here, where the focus leaves the tree; inside it, Shift+Tab steps forward
    // too.
    return key.IsShiftKeyDown() ? KeyResult::kFocusPrevious : KeyResult::kFocusNext;
}

void VFocusMgr::FocusIdle() {
    if (!focus_ || !focus_->GetPort()) return;
    const StPortSetter port(focus_->GetPort());
    focus_->FocusIdle();
}

void VFocusMgr::MarkFocusModified() {
    if (focus_) focus_->MarkModified();
}

void VFocusMgr::NotifyFocusChange(VFrame* previous, VFrame* next) {
    // One watcher may delete a frame that the next would hear of.
    const VWeakRef<VFrame> from(previous);
    const VWeakRef<VFrame> to(next);
    for (VFrame* watcher : watchers_) watcher->FocusChanged(from, to);
}

}  // namespace oldpack
