/*
 * Shows a value beside an arrow button and turns clicks, focus changes and pop-up notices into
 * calls that a subclass answers. A click goes to the edit field if it hits one, gives up the focus
 * if there are no choices, or else may reach `OpenPopup`. Notices from the pop-up's content come
 * back through `Notify`: a new choice leads to `ChoiceChanged`, and a close only clears `open_`,
 * which ends the tracking loop. The text and field rectangles are derived from the arrow's, so a
 * change to `GetArrowRect` moves them too.
 */
#include "text/controls/drop_down.h"

#include "graphics/looks/look_handler.h"
#include "graphics/painter/computing_painter.h"
#include "views/bars/tool_bar.h"
#include "views/controls/press_tracking.h"
#include "views/input/click.h"

namespace oldpack {
namespace {

constexpr int32_t kBorderWidth = 2;

/// Null unless the control lies in a tool bar of an area.
const VFrame* AreaOfBarItem(const VFrame& control) {
    const auto* bar = dynamic_cast<const VToolBar*>(control.GetParent());
    const VFrame* dock = bar ? bar->GetParent() : nullptr;
    return dock && dock->GetKind() == FourCC("PLUG") ? dock : nullptr;
}

}  // namespace

void VDropDown::CopyFrom(const VFrame& model) {
    // The open and pressed states are not taken over, so copying an open drop-down does not open
    // the copy. The cast below needs a model that is a `VDropDown`.
    VListControl::CopyFrom(model);
    const auto& drop_down = static_cast<const VDropDown&>(model);
    editable_ = drop_down.editable_;
    bordered_ = drop_down.bordered_;
}

// Geometry

VRect VDropDown::GetArrowRect() const {
    const int32_t width = GetLookHandler().GetMetric(LookMetric::kDropDownButtonWidth);
    const int32_t top = bordered_ ? kBorderWidth : kBorderWidth - 1;
    // For a control of 100 by 20 and a button metric of 16, this gives left 84, top 2, width 14
    // and height 16 with a border. Without one, top is 1 and height 18.
    return VRect::Signed(GetWidth() - width, top, width - kBorderWidth, GetHeight() - 2 * top);
}

VRect VDropDown::GetTextRect() const {
    const VRect arrow = GetArrowRect();
    VRect text = VRect::Signed(arrow.top, arrow.top, arrow.left - arrow.top, arrow.height);
    // The field is a native window, which the area's edge would not clip.
    if (const VFrame* area = AreaOfBarItem(*this)) {
        const int32_t room = area->GetWidth() - GetLeft();
        // The text starts 2 pixels in when there is a border, so taking 2 off makes it end at the
        // area's edge: room 50 gives width 48, from 2 to 50.
        if (room > 0 && room < text.width) text.width = room - kBorderWidth;
    }
    return text;
}

VRect VDropDown::GetFieldRect() const {
    VComputingPainter painter;
    painter.SetLookFont(LookFont::kField);
    VRect rect = GetTextRect();
    // Half the spare height plus 1. A height of 16 and a line of 12 give 3, so the field moves
    // down by 3 and keeps 13; a line taller than the field gives 0, not a move upwards.
    const int32_t inset = std::max(((rect.height - painter.GetLineHeight()) >> 1) + 1, 0);
    rect.top += inset;
    rect.height -= inset;
    return rect;
}

int32_t VDropDown::GetPopupWidth(int32_t) const {
    return GetWidth() - 2 * kBorderWidth;
}

// Drawing

void VDropDown::Draw(VPainter& painter) {
    const LookState state = IsEnabled() || IsFlat() ? LookState::kNormal : LookState::kDisabled;
    const int32_t inset = bordered_ || IsFlat() ? 0 : -1;
    painter.DrawPart(LookPart::kEditField, state, GetLocalBounds().InsetBy(inset, inset));
    painter.DrawPart(LookPart::kDropDownButton, arrow_pressed_ ? LookState::kPressed : state, GetArrowRect());
    if (!GetField() || IsFlat()) DrawValue(painter, GetTextRect());
}

void VDropDown::DrawWithValue(VPainter& painter) {
    Draw(painter);
    // `Draw` has painted the value in the other cases, so it is painted once either way.
    if (GetField() && !IsFlat()) DrawValue(painter, GetTextRect());
}

void VDropDown::ShowArrowPressed(bool pressed) {
    // The tracking loop calls this again and again, so only a change is drawn.
    if (std::exchange(arrow_pressed_, pressed) != pressed) DrawAtOnce(*this);
}

// Input

bool VDropDown::MouseDown(VClic& click) {
    if (!IsVisible() || !IsEnabled() || !GetCommand()) return true;
    DismissHelpTag();
    validated_ = false;
    // False can also mean that the control is gone, so no member may be touched after it.
    if (!TakeFocus()) return true;

    if (GetField() && GetField()->ContainsParentPoint(click)) {
        PassClickToField(click);
    } else if (!HasChoices()) {
        // What was typed counts, as when the focus leaves in any other way.
        const VWeakRef<VFrame> self(this);
        // `CanLoseFocus` may run a command handler that deletes the control, so `self` has to be
        // tested after it.
        if ((!GetField() || CanLoseFocus()) && self) LoseFocus(nullptr);
    } else if (!GetField() || GetArrowRect().ContainsPoint(click)) {
        OpenPopup(click);
    }
    return true;
}

void VDropDown::GainFocus() {
    const VWeakRef<VFrame> self(this);
    VListControl::GainFocus();
    if (!self) return;
    if (IsEditable()) OpenField();
    cancelled_ = validated_ = false;
}

void VDropDown::Cancel() {
    // `ClosePopup` alone would look like a choice; this flag outlives the loop and tells the two
    // apart.
    cancelled_ = true;
    ClosePopup();
}

bool VDropDown::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code == notice::kCurrentElementChanged) {
        ChoiceChanged();
        DrawAtOnce(*this);
        return true;
    }
    if (code == notice::kClose) {
        ClosePopup();
        return true;
    }
    // An edit command is about to act on the text, so the earlier outcome no longer describes it.
    if (GetField() && command_id::IsEditCommand(code)) cancelled_ = validated_ = false;
    return VListControl::Notify(sender, code, argument);
}

}  // namespace oldpack
