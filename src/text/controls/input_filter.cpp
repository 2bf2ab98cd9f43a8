/*
 * Stands between the keyboard or mouse and an edit frame, and decides which keys the frame gets.
 * Without a template, a typed character only has to pass `IsCharAccepted`. With one,
 * `EditTemplate` keeps a single place selected, overwrites it and steps over the fixed characters.
 * The current place is read from the frame's selection each time, so a filter holds nothing about
 * a frame and several controls can share it.
 */
#include "text/controls/input_filter.h"

#include "core/is_one_of.h"
#include "host/system/system.h"
#include "text/controls/natif_edit_frame.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

constexpr KeyCode kUnfilteredKeys[] = {key::kTab,  key::kReturn, key::kEnter, key::kUp,
                                       key::kDown, key::kHome,   key::kEnd};
/// Keys that pass too, unless there is a template to keep.
constexpr KeyCode kEditingKeys[] = {key::kLeft, key::kRight, key::kBackspace, key::kDelete};

/// Answers `otherwise` when there is no such place.
KeyResult SelectPlace(VNatifEditFrame& frame, int32_t place, KeyResult otherwise = KeyResult::kNotHandled) {
    if (place == VInputFilter::kNoPlace) return otherwise;
    // With exactly one character selected, the next one typed replaces it and the text keeps its
    // length.
    frame.SetSelection(place, place + 1);
    return KeyResult::kHandled;
}

}  // namespace

void VInputFilter::SetText(std::wstring_view text, VNatifEditFrame& frame) const {
    frame.SetEditorText(text);
}

std::wstring VInputFilter::GetText(const VNatifEditFrame& frame) const {
    return frame.GetEditorText();
}

KeyResult VInputFilter::FilterKeyDown(VKeySwitch& key, VNatifEditFrame& frame) const {
    // Tested before the template, so Home and End can leave a selection that is not a single
    // place; `TypeCharacter` corrects that.
    if (IsOneOf(key.GetKey(), kUnfilteredKeys)) return frame.HandleKey(key);
    if (!GetTemplate().empty()) return EditTemplate(key, frame);
    return IsOneOf(key.GetKey(), kEditingKeys) ? frame.HandleKey(key) : TypeCharacter(key, frame);
}

KeyResult VInputFilter::TypeCharacter(VKeySwitch& key, VNatifEditFrame& frame) const {
    const int32_t place = frame.GetSelection().start;
    wchar_t character = key.GetCharacter();
    if (!IsCharAccepted(character, place)) return KeyResult::kNotHandled;
    // `IsCharAccepted` may have changed the character, for example to a capital, and the frame
    // must get the changed one.
    key.SetCharacter(character);
    // Home, End or a drag may have left another selection, with which the fixed characters would move.
    if (!GetTemplate().empty()) SelectPlace(frame, place);
    return frame.HandleKey(key);
}

KeyResult VInputFilter::EditTemplate(VKeySwitch& key, VNatifEditFrame& frame) const {
    const int32_t start = frame.GetSelection().start;
    // Worked out before typing moves the selection. In `(___) ___-____` the editable places are 1
    // to 3, 6 to 8 and 10 to 13: from 3 the search starts at 4 and finds 6, and from 13 it finds
    // none.
    const int32_t next = NextEditablePosition(start + 1);
    switch (key.GetKey()) {
        case key::kLeft:
            // From 6 the search starts at 5 and finds 3; from 1 there is nothing before, so the
            // focus is asked to move back.
            return SelectPlace(frame, PreviousEditablePosition(start - 1), KeyResult::kFocusPrevious);
        case key::kRight: return SelectPlace(frame, next, KeyResult::kFocusNext);
        case key::kBackspace: return Erase(NextEditablePosition(start) == start ? start : kNoPlace, frame);
        case key::kDelete: return Erase(next, frame);
        default:
            // A refused character leaves the place selected, so the selection moves on only after
            // something was typed.
            if (TypeCharacter(key, frame) != KeyResult::kHandled) return KeyResult::kNotHandled;
            return SelectPlace(frame, next, KeyResult::kFocusNext);
    }
}

KeyResult VInputFilter::Erase(int32_t place, VNatifEditFrame& frame) const {
    // `kNoPlace` ends here, before a placeholder is typed anywhere.
    if (SelectPlace(frame, place) != KeyResult::kHandled) return KeyResult::kNotHandled;
    VKeySwitch placeholder(GetPlaceholder(place), key::kNone);
    // The placeholder goes straight to the frame, because `IsCharAccepted` might refuse it. It
    // takes the character's position, so the fixed characters behind it stay where they are.
    const KeyResult result = frame.HandleKey(placeholder);
    // Typing has moved the selection on; this brings it back to the emptied place.
    SelectPlace(frame, place);
    return result;
}

void VInputFilter::FilterMouseDown(VClic& click, VNatifEditFrame& frame) const {
    frame.HandleClick(click);
    // Starting one back lets a click behind the last character still find a place: in the 14
    // characters of `(___) ___-____`, position 14 searches from 13 and selects it.
    if (!GetTemplate().empty()) SelectPlace(frame, NextEditablePosition(frame.GetSelection().start - 1));
}

VNumberInputFilter::VNumberInputFilter(Sign sign, std::wstring later_characters)
    : sign_(sign), later_characters_(std::move(later_characters) + gSystem->Locale().thousands_separator) {}

std::wstring VNumberInputFilter::DecimalSeparator() {
    return {gSystem->Locale().decimal_separator};
}

bool VNumberInputFilter::IsCharAccepted(wchar_t& character, int32_t place) const {
    if (character >= L'0' && character <= L'9') return true;
    // The minus sign passes only at place 0 and the later characters only after it. With `pPlL`,
    // "12p" can be typed, but a "p" at the start is refused.
    return place > 0 ? IsOneOf(character, later_characters_) : character == L'-' && sign_ == Sign::kAny;
}

std::shared_ptr<const VInputFilter> MakeInputFilter(InputFilterKind kind) {
    switch (kind) {
        case InputFilterKind::kInteger: return std::make_shared<VIntegerInputFilter>();
        case InputFilterKind::kPositiveInteger: return std::make_shared<VPositiveIntegerInputFilter>();
        case InputFilterKind::kReal: return std::make_shared<VRealInputFilter>();
        case InputFilterKind::kPositiveReal: return std::make_shared<VPositiveRealInputFilter>();
        case InputFilterKind::kPositiveIntegerAndUnit:
            return std::make_shared<VPositiveIntegerAndUnitInputFilter>();
    }
    // Reached by numbers outside the enumeration, which a resource can contain; null means no
    // filter.
    return nullptr;
}

}  // namespace oldpack
