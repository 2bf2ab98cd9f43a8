// What a frame does with the mouse, keys and the focus.

#include "graphics/painter/painter.h"
#include "views/dragging/drag_drop_properties.h"
#include "views/frames/screen_places.h"
#include "views/frames/view.h"
#include "views/input/click.h"
#include "views/menus/text_menu.h"
#include "views/windows/cursor.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

constexpr int32_t kPixelsPerWheelNotch = 48;
/// Frames up to this height, such as split bars, ignore the wheel.
constexpr int32_t kMaxHeightWithoutWheel = 5;

// Sends the address of a local pointer for a receiver to fill; it stays null if nobody answers.
// Result must be the exact type the receiver writes, since the argument travels as an untyped
// pointer.
template <typename Result>
Result* Query(VFrame& frame, int32_t code) {
    Result* result = nullptr;
    frame.Notify(&frame, code, &result);
    return result;
}

}  // namespace

bool VFrame::DispatchClick(VClic& click) {
    if (click.IsMouseUp()) return click.IsContextClick() ? ContextMouseUp(click) : MouseUp(click);
    return click.IsContextClick() ? ContextMouseDown(click) : MouseDown(click);
}

void VFrame::MouseWheel(VClic& click) {
    if (height_ > kMaxHeightWithoutWheel) SendWheelScroll(click);
}

// The sign is turned round: a delta of 1 sends -48 pixels and a delta of -2 sends 96. Shift
// selects the horizontal direction, and the begin and end notices bracket every scroll, so a
// receiver can pair them.
void VFrame::SendWheelScroll(const VClic& click) {
    Notify(this, notice::kScrollBegins);
    Notify(this, click.IsShiftKeyDown() ? notice::kScrollHorizontally : notice::kScrollVertically,
           -click.GetWheelDelta() * kPixelsPerWheelNotch);
    Notify(this, notice::kScrollEnds);
}

void VFrame::DispatchMouseMoved(VClic& click, bool entered) {
    if (entered) {
        MouseEnter(click);
    } else {
        MouseMove(click);
    }
}

void VFrame::MouseEnter(VClic& click) {
    gCursor->SetCursor(GetCursorAt(click));
}

VPoint VFrame::GetMousePosition() const {
    return FromScreen(*this, GetPointerPosition());
}

VFrame* VFrame::HitTest(const VPoint& point) {
    return VFrame::IsVisible() && GetBounds().ContainsLocalPoint(point) ? this : nullptr;
}

// The point plays no part here: a visible frame answers for itself wherever the point lies, while
// HitTest does check it.
VFrame* VFrame::FindFrameAt(const VPoint&, bool mouse_enabled_only) {
    return VFrame::IsVisible() && (!mouse_enabled_only || IsMouseEnabled()) ? this : nullptr;
}

void VFrame::PopUpMenu(VResourceFile_base* file, int16_t menu_id, const VPoint& point, bool small_font) {
    VTextMenu menu(this, command_id::kNone, file, menu_id);
    // The draw scope lasts only for this statement, so drawing is over before the menu starts
    // tracking.
    if (const VDrawScope painter{*this}) menu.SetLook(painter->GetLook());
    menu.SetSmallFont(small_font);
    menu.TrackPopup(ToScreen(*this, point));
}

// The cheap refusals come first: hidden, no properties, no actions. The drop area is worked out
// from the frame's size alone, so the point must be in the frame's own coordinates. AcceptsDrag
// has the last word.
VFrame* VFrame::FindDropFrame(VDragDropDragger& drag, const VPoint& point) {
    const VDragDropProperties* properties =
        VFrame::IsVisible() ? GetDragDropProperties(drag, point) : nullptr;
    if (!properties || properties->GetActions() == 0) return nullptr;
    return properties->GetDropRect({width_, height_}).ContainsPoint(point) && AcceptsDrag(drag, point)
               ? this
               : nullptr;
}

bool VFrame::AcceptsDrag(VDragDropDragger& drag, const VPoint& point) {
    const VDragDropProperties* properties = GetDragDropProperties(drag, point);
    return properties && properties->CanAccept(drag);
}

// A key this frame does not handle goes on to the next target, which may pass it on in turn. The
// targets must not form a ring, or an unhandled key would circulate forever.
KeyResult VFrame::DispatchKeyDown(VKeySwitch& key) {
    // The key may delete the frame.
    const VWeakRef<VFrame> self(this);
    const KeyResult result = KeyDown(key);
    // The order of the tests matters: the weak reference must be checked before the member next to
    // it is read. The result is a local and can be returned even when the frame is gone.
    if (result != KeyResult::kNotHandled || !self || !next_key_target_) return result;
    return next_key_target_->DispatchKeyDown(key);
}

void VFrame::SetFocusable(bool focusable) {
    if (focusable == focusable_) return;
    // The notice goes out while the field still holds the old value. Since an unchanged flag
    // returns early, joining and leaving the focus chain alternate.
    Notify(this, notice::kSetFocusable, focusable);
    focusable_ = focusable;
}

// A frame that already has the focus succeeds without a notice. Otherwise the answer comes from
// the receiver, and as the frame may be deleted meanwhile, the flag is stored only if it still
// exists.
bool VFrame::RequestFocus() {
    if (has_focus_) return true;
    const VWeakRef<VFrame> self(this);
    const bool granted = Notify(this, notice::kRequestFocus);
    if (self) has_focus_ = granted;
    return granted;
}

void VFrame::GainFocus() {
    has_focus_ = true;
    Notify(this, notice::kGainedFocus);
}

void VFrame::LoseFocus(VFrame* next) {
    // The composition is finished first, while the frame still counts as focused, so pending text
    // is not carried over to the next frame.
    CompleteComposition();
    has_focus_ = false;
    Notify(this, notice::kLostFocus, next);
}

void VFrame::MakeDefaultFocus() {
    Notify(this, notice::kMakeDefaultFocus);
}

VFrame* VFrame::GetDefaultFocus() {
    return Query<VFrame>(*this, notice::kGetDefaultFocus);
}

VFrame* VFrame::GetFocusFrame() {
    return Query<VFrame>(*this, notice::kGetFocusFrame);
}

// Null means that no focus manager answered, so callers need to check.
VFocusMgr* VFrame::GetFocusMgr() {
    return Query<VFocusMgr>(*this, notice::kGetFocusMgr);
}

void VFrame::WatchFocusChanges(bool watch) {
    Notify(this, notice::kWatchFocus, watch);
}

}  // namespace oldpack
