/*
 * Runs a drop-down whose choices and value belong to its command, with an optional field for
 * typing. Keys go to the open list, open the list, or reach the field; Return and Enter send the
 * value and Escape gives it up. While the list is open, ChoiceChanged previews each choice in the
 * command and the field, and OpenPopup afterwards either sends the choice or restores what it
 * saved. The flags validated_, validation_deferred_ and cancelled_ carry the decision between
 * these steps and keep a value from being sent twice.
 */
#include "text/controls/text_drop_down.h"

#include "core/is_one_of.h"
#include "values/arrays/array_value.h"
#include "views/bars/tool_bar.h"
#include "views/controls/drop_down_list.h"
#include "views/controls/drop_window.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

/// Home and End move the caret where there is one.
bool OpensList(KeyCode key, bool has_field) {
    return IsOneOf(key, {key::kPageUp, key::kPageDown, key::kUp, key::kDown}) ||
           (!has_field && IsOneOf(key, {key::kHome, key::kEnd}));
}

}  // namespace

void VTextDropDown::CopyFrom(const VFrame& model) {
    VDropDown::CopyFrom(model);
    const auto& drop_down = static_cast<const VTextDropDown&>(model);
    visible_rows_ = drop_down.visible_rows_;
    lists_fonts_ = drop_down.lists_fonts_;
}

// The value

int32_t VTextDropDown::GetCurrentChoice() const {
    // Choices count from 1, so 0 stands for no choice, also when there is no command or its list
    // is empty.
    return HasChoices() ? GetCommand()->GetChoiceList()->GetCurrentElement() : 0;
}

void VTextDropDown::SetCurrentChoice(int32_t index) {
    if (HasChoices()) GetCommand()->GetChoiceList()->SetCurrentElement(index);
}

VValue* VTextDropDown::GetValue() {
    return GetCommand() ? GetTextValue(GetCommand()->GetChoiceText(GetCurrentChoice())) : nullptr;
}

void VTextDropDown::DrawValue(VPainter& painter, const VRect& rect) {
    const std::wstring text = GetCommand() && !IsFlat() ? GetCommand()->GetValueText() : std::wstring();
    const LookState state = IsEnabled() || IsFlat() ? LookState::kNormal : LookState::kDisabled;
    // A flat drop-down draws its row even without text; otherwise an empty text draws nothing.
    if (IsFlat() || !text.empty()) VTextDropDownList::DrawRow(painter, false, text, rect, state);
}

void VTextDropDown::ShowInField(std::wstring_view text, bool modified) {
    VNatifEditFrame* field = GetField();
    if (!field) return;
    field->SetText(text);
    field->SelectAll();
    // The flag is set last, after the text has been replaced, so that the caller's value is the
    // one that stays. Validate reads it to decide whether there is anything to send.
    field->SetModified(modified);
}

bool VTextDropDown::Validate() {
    DismissHelpTag();
    // The exchange marks the value as dealt with before anything is sent, so a loss of focus
    // caused by the sending does not send it again. KeyDown clears the mark.
    if (!GetParent() || !GetCommand() || std::exchange(validated_, true)) return true;
    GetValue();
    // The command's handler may delete this drop-down or its field, so both are checked again
    // after the call.
    const VWeakRef<VFrame> self(this);
    const VWeakRef<VNatifEditFrame> field = GetField();
    if (field && !field->IsModified()) return true;
    // With a field the typed text is committed; without one the command itself is sent to the
    // parent.
    const bool accepted = field ? CommitField() : GetParent()->Notify(this, GetCommandID());
    if (field) field->SelectAll();
    if (accepted && self) LeaveBar();
    return accepted;
}

// A choice is sent when it is made, so without a field there is nothing left to send.
bool VTextDropDown::CanLoseFocus() {
    return cancelled_ || IsOpen() || !GetField() || Validate();
}

// Input

CursorID VTextDropDown::GetCursorAt(const VPoint& point) {
    return IsEditable() && GetTextRect().ContainsPoint(point) ? cursor::kText : cursor::kDefault;
}

void VTextDropDown::MouseWheel(VClic& click) {
    // The list scrolls by a row at least.
    if (list_) list_->Notify(this, notice::kScrollVertically, -click.GetWheelDelta());
}

KeyResult VTextDropDown::KeyDown(VKeySwitch& key) {
    if (!IsVisible()) return KeyResult::kNotHandled;
    DismissHelpTag();
    // Any key may change the value, so the next Validate has to look again.
    validated_ = false;
    if (key.GetKey() == key::kReturn || key.GetKey() == key::kEnter) {
        // With the list open, Return only closes it and leaves a note. OpenPopup is still waiting
        // in TrackPopup and validates once that returns.
        validation_deferred_ = IsOpen();
        ClosePopup();
        // Also with nothing to send: what is typed next is meant for the sheet.
        const VWeakRef<VFrame> self(this);
        if (!validation_deferred_ && Validate() && self) LeaveBar();
    } else if (key.GetKey() == key::kEscape) {
        // Read before Cancel, which can change it. Escape on an open list gives up only the list,
        // and OpenPopup restores the old state; on a closed one the field shows the command's
        // value again and the bar is left.
        const bool was_open = IsOpen();
        Cancel();
        // What is given up shows no longer, also where the focus stays.
        if (!was_open && GetCommand()) ShowInField(GetCommand()->GetValueText(), false);
        if (!was_open) LeaveBar();
    } else if (list_) {
        return list_->KeyDown(key);
    } else if (OpensList(key.GetKey(), GetField() != nullptr)) {
        if (HasChoices()) OpenPopup(VClic(INT16_MIN, INT16_MIN));
    } else {
        const KeyResult result = GetField() ? GetField()->KeyDown(key) : KeyResult::kNotHandled;
        // What is typed after Escape counts again.
        if (result == KeyResult::kHandled) cancelled_ = false;
        return result;
    }
    return KeyResult::kHandled;
}

// The pop-up

int32_t VTextDropDown::GetPopupHeight(int32_t maximum) const {
    const int32_t row_height = VTextDropDownList::GetStandardRowHeight();
    const int32_t choices = GetCommand() ? GetCommand()->CountChoices() : 0;
    // The smallest of three counts wins. With rows of 16 pixels, 20 choices, 5 visible rows and a
    // maximum of 100, the rows allowed are 20, 5 and 6, giving 80 pixels. A maximum below one row
    // still allows one.
    return std::min({choices, visible_rows_, std::max(maximum / row_height, 1)}) * row_height;
}

void VTextDropDown::BuildPopupContent(VDropWindow& window) {
    auto& scroller = window.MakeSubFrame<VViewScroller>(VScrollerOptions{.bars = {false, true}});
    scroller.SetRedrawOnScroll(false);
    auto& list = *new VTextDropDownList(&scroller, GetCommand(), lists_fonts_);
    scroller.SetScrolledView(&list, Relayout::kYes);
    list.SelectItem(GetCurrentChoice());
    list_ = &list;
}

void VTextDropDown::ChoiceChanged() {
    if (!GetCommand()) return;
    const std::wstring text = GetCommand()->GetChoiceText(GetCurrentChoice());
    // The command takes on the choice at once, though nothing is sent yet. Marking the field
    // modified lets a later Validate send it.
    GetCommand()->SetValueString(this, text);
    ShowInField(text, true);
}

void VTextDropDown::OpenPopup(const VClic& click) {
    if (!GetParent()) return;
    const VWeakRef<VFrame> self(this);
    // The old state is saved before tracking, because ChoiceChanged overwrites the command's value
    // and the field's text. A command without a value starts at the first choice.
    const int32_t old_choice = GetCommand()->GetValue() ? GetCommand()->FindChoice() : 1;
    std::unique_ptr<VValue> old_value =
        GetCommand()->GetValue() ? GetCommand()->GetValue()->Clone() : nullptr;
    const std::wstring old_text = GetField() ? GetField()->GetText() : std::wstring();
    const TextRange old_selection = GetField() ? GetField()->GetSelection() : TextRange();
    const bool was_modified = HasTypedText();
    if (GetField()) GetField()->SelectAll();
    SetCurrentChoice(old_choice);

    TrackPopup(click);
    // Tracking runs until the list closes, and the drop-down or its command may be gone by then.
    if (!self || !GetCommand()) return;
    Invalidate();
    const bool by_return = std::exchange(validation_deferred_, false);
    const bool has_choice = GetCurrentChoice() != 0;
    if (by_return && !cancelled_ && (GetField() || has_choice)) {
        Validate();
    } else if (!cancelled_ && has_choice) {
        SendCurrentChoice();
    } else {
        // What was typed before the list opened still counts, and typing goes on where it was.
        cancelled_ = false;
        SetCurrentChoice(old_choice);
        GetCommand()->SetValue(std::move(old_value));
        ShowInField(old_text, was_modified);
        // Must follow ShowInField, which selects the whole text.
        if (was_modified && GetField()) GetField()->SetSelection(old_selection.start, old_selection.end);
        if (!GetField()) LeaveBar();
    }
}

void VTextDropDown::LeaveBar() {
    if (HasFocus() && dynamic_cast<const VToolBar*>(GetParent())) LoseFocus(nullptr);
}

void VTextDropDown::SendCurrentChoice() {
    // Set before the notice goes out, so that losing the focus during it does not send the choice
    // a second time.
    validated_ = true;
    const std::wstring text = GetCommand()->GetChoiceText(GetCurrentChoice());
    GetCommand()->SetValueString(nullptr, text);
    ShowInField(text, false);
    const VWeakRef<VFrame> self(this);
    if (Notify(this, GetCommandID()) && self) LeaveBar();
}

}  // namespace oldpack
