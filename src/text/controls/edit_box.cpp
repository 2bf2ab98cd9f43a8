/*
 * Lets a command's text be edited in a field that opens when the box gains the focus. Clicks and
 * keys are handed to that field, and `Validate` sends what was typed, both on Return and when
 * `CanLoseFocus` asks whether the focus may go. `Draw` paints the value itself while there is no
 * field, and otherwise reloads the field when `needs_refresh_` asks for it.
 */
#include "text/controls/edit_box.h"

#include "graphics/painter/painter.h"
#include "text/controls/input_filter.h"
#include "values/strings/text.h"
#include "views/controls/control_resource.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

constexpr size_t kResourceSize = 56;
constexpr int32_t kBorderWidth = 2;

}  // namespace

VEditBox::VEditBox(VView* parent, CommandID command) : VFieldControl(parent, command) {
    VEditBox::SetFocusable(true);
}

VEditBox::VEditBox(VView* parent, const VControlSource& source) : VEditBox(parent) {
    SetID(source.id);
    const auto resource = BindToSource(*this, source, FourCC("XEDT"), kResourceSize, GetBounds());
    // Without a resource the box keeps its bounds and has no filter.
    if (!resource) return;

    SetBounds(resource->GetBounds(), RedrawMode::kInvalidate);
    SetTitle(resource->Text());
    resource->Skip(sizeof(int16_t));
    // The number is cast unchecked: -1 gives the integer filter, while 0 matches no kind and
    // leaves typing unfiltered.
    SetInputFilter(MakeInputFilter(static_cast<InputFilterKind>(resource->I16())));
}

VRect VEditBox::GetFieldRect() const {
    return GetLocalBounds().InsetBy(kBorderWidth, kBorderWidth);
}

bool VEditBox::Validate() {
    DismissHelpTag();
    if (!GetCommand() || !HasTypedText()) return true;
    const VWeakRef<VFrame> self(this);
    const bool accepted = CommitField();
    // `CommitField` has already put the old value back into the command, so `CopyValue` returns
    // that and not the refused text. Its handler may have deleted the box or the field, hence both
    // tests.
    if (!accepted && self && GetField()) GetField()->SetText(CopyValue());
    if (self) needs_refresh_ = false;
    return accepted;
}

void VEditBox::Draw(VPainter& painter) {
    painter.SetLookFont(LookFont::kField);
    if (IsFlat()) return DrawPart(painter, LookPart::kEditField);
    if (!GetCommand() || !IsEnabled()) return DrawPart(painter, LookPart::kEditField, LookState::kDisabled);

    const VText text{std::wstring_view(CopyValue())};
    // The request is cleared even when there is no field, since a new field loads the current
    // value anyway.
    if (std::exchange(needs_refresh_, false) && GetField()) GetField()->SetText(text);
    DrawPartInRect(painter, LookPart::kEditField, LookState::kNormal, GetLocalBounds(),
                   GetField() ? nullptr : &text);
}

void VEditBox::SetVisible(bool shown) {
    if (shown == IsShown()) return;
    VFieldControl::SetVisible(shown);
    if (HasFocus()) LoseFocus(nullptr);
}

void VEditBox::SetFocusable(bool focusable) {
    VFieldControl::SetFocusable(focusable);
    SetCursor(focusable ? cursor::kText : cursor::kDefault);
}

bool VEditBox::MouseDown(VClic& click) {
    // Taking the focus opens the field, so the click that brought the focus also reaches the text.
    if (IsFocusable() && IsEnabled() && TakeFocus()) PassClickToField(click);
    return true;
}

KeyResult VEditBox::KeyDown(VKeySwitch& key) {
    if (!IsVisible() || !HasFocus() || !GetField()) return KeyResult::kNotHandled;
    DismissHelpTag();
    // The field comes first; Return confirms only if the field leaves it unhandled.
    if (GetField()->KeyDown(key) == KeyResult::kHandled) return KeyResult::kHandled;
    const bool confirms = key.GetKey() == key::kReturn || key.GetKey() == key::kEnter;
    if (!confirms || key.IsControlKeyDown()) return KeyResult::kNotHandled;
    // The key counts as handled even when the value is refused. No member is used afterwards, as
    // the handler may have deleted the box.
    Validate();
    return KeyResult::kHandled;
}

void VEditBox::GainFocus() {
    const VWeakRef<VFrame> self(this);
    VFieldControl::GainFocus();
    if (!self) return;
    OpenField();
    needs_refresh_ = false;
}

}  // namespace oldpack
