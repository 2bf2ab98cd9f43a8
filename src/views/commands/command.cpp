/*
 * Holds the state of one command and spreads its changes to the bound controls and menus. The
 * public setters compare or replace `value_` and end in `NotifyChanged`, which refreshes the
 * controls and then the menus. For a group or its member, `SetValue` first runs `ApplyGroupRules`,
 * which brings the related commands into line through `StoreLong`, so that the rules do not call
 * themselves again. The choice list is either owned or borrowed, and `choices_` points to it in
 * both cases.
 */
#include "views/commands/command.h"

#include "values/arrays/array_value.h"
#include "values/numbers.h"
#include "values/strings/text.h"
#include "values/value.h"
#include "views/controls/control.h"

namespace oldpack {
namespace {

constexpr size_t kMaxTitleLength = 255;

}  // namespace

VCommand::VCommand(CommandID id, const VStringView& title, bool is_group)
    : id_(id), title_(title.View().substr(0, kMaxTitleLength)), is_group_(is_group) {}

VCommand::~VCommand() = default;

// Value and owned choices are cloned, while a borrowed list is shared and must outlive both
// commands. Nobody is notified, and this command's own `members_` stay as they were.
VCommand& VCommand::operator=(const VCommand& other) {
    if (&other == this) return *this;
    id_ = other.id_;
    title_ = other.title_;
    enabled_ = other.enabled_;
    is_group_ = other.is_group_;
    value_ = other.value_ ? other.value_->Clone() : nullptr;
    if (other.owned_choices_) {
        std::unique_ptr<VArrayValue> choices(static_cast<VArrayValue*>(other.choices_->Clone().release()));
        // `FindChoice` tries the current element first, so the copy must have the same one.
        choices->SetCurrentElement(other.choices_->GetCurrentElement());
        SetChoiceList(std::move(choices));
    } else {
        BorrowChoiceList(other.choices_);
    }
    group_ = other.group_;
    if (group_) group_->AddMember(*this);
    return *this;
}

void VCommand::SetTitle(const VStringView& title) {
    const std::wstring_view kept = title.View().substr(0, kMaxTitleLength);
    if (kept == title_) return;
    title_ = kept;
    UpdateMenus();
}

void VCommand::SetEnabled(bool enabled, RedrawMode mode) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    // The controls take the new state without drawing, and the one notice below then refreshes
    // them and the menus.
    for (VControl* control : dependents_) control->SetEnabled(enabled, RedrawMode::kNone);
    NotifyChanged(nullptr, mode);
}

int32_t VCommand::GetValueLong() const {
    return value_ ? value_->GetLong() : 0;
}

std::wstring VCommand::GetValueText() const {
    return value_ ? std::wstring(TextOf(*value_).View()) : std::wstring();
}

bool VCommand::IsValueNull() const {
    return !value_ || value_->IsNull();
}

bool VCommand::HasLongValue() const {
    return value_ && value_->GetKind() == ValueKind::kLong;
}

void VCommand::SetValue(std::unique_ptr<VValue> value, RedrawMode mode) {
    NotifyChanged(nullptr, mode);
    // This may change the new value before it is stored: a member given 7 ends up with 1.
    if (value) ApplyGroupRules(*value);
    value_ = std::move(value);
    if (mode != RedrawMode::kNone) NotifyChanged(nullptr, mode);
}

void VCommand::SetValue(const VValue& value, RedrawMode mode) {
    if (&value != value_.get()) {
        SetValue(value.Clone(), mode);
        return;
    }
    NotifyChanged(nullptr, mode);
    if (value_) ApplyGroupRules(*value_);
}

void VCommand::ApplyGroupRules(VValue& value) {
    const int32_t number = value.GetLong();
    if (is_group_) {
        // With members 41, 42 and 43, the number 42 stores 0, 1 and 0. `kMixedGroup` makes them
        // all mixed.
        for (VCommand* member : members_) {
            if (!member) continue;
            const int32_t state = number == member->id_ ? command_value::kOn : command_value::kOff;
            member->StoreLong(number == command_value::kMixedGroup ? command_value::kMixed : state);
        }
    } else if (group_ && number != command_value::kOff) {
        // Any number but 0 switches a member on and the others off. Switching a member off changes
        // neither its siblings nor the group's number.
        value.FromLong(command_value::kOn);
        // Walks a copy, because a notice in the loop may lead to a change of the group's list.
        for (VCommand* other : std::vector(group_->members_)) {
            if (!other || other == this) continue;
            other->StoreLong(command_value::kOff);
            other->NotifyChanged(nullptr);
        }
        // The group is tested again, since it may have gone during the notices.
        if (group_) group_->StoreLong(id_);
    }
}

// Changes the number without notices or group rules, and replaces a value of another kind.
void VCommand::StoreLong(int32_t number) {
    if (HasLongValue()) {
        value_->FromLong(number);
    } else {
        value_ = std::make_unique<VLong>(number);
    }
}

void VCommand::SetValueLong(VControl* sender, int32_t number, RedrawMode mode) {
    if (is_group_ || group_) {
        // The group rules need `SetValue`, which knows no sender, so the sender is refreshed too.
        // A missing value counts as 0, so setting 0 then does nothing.
        if (GetValueLong() != number) SetValue(std::make_unique<VLong>(number), mode);
        return;
    }
    // A null value or one of another kind is replaced even if its number is the same.
    if (HasLongValue() && !IsValueNull() && GetValueLong() == number) return;
    StoreLong(number);
    NotifyChanged(sender, mode);
}

void VCommand::SetValueString(VControl* sender, const VStringView& text, RedrawMode mode) {
    const auto* held = dynamic_cast<const VString*>(value_.get());
    // A null string differs from an empty text, so setting an empty text over null is a change.
    if (held && !held->IsNull() && VStringView(*held).View() == text.View()) return;
    value_ = std::make_unique<VText>(text.View());
    NotifyChanged(sender, mode);
}

void VCommand::ClearValue(VControl* sender, RedrawMode mode) {
    if (IsValueNull()) return;
    // The value object stays and keeps its kind. The test above also covers a missing value.
    value_->SetNull(true);
    NotifyChanged(sender, mode);
}

void VCommand::SetChoiceList(std::unique_ptr<VArrayValue> choices) {
    owned_choices_ = std::move(choices);
    choices_ = owned_choices_.get();
}

void VCommand::BorrowChoiceList(VArrayValue* choices) {
    // Borrowing the list that this command already owns must not delete it.
    if (choices == choices_) return;
    owned_choices_.reset();
    choices_ = choices;
}

int32_t VCommand::CountChoices() const {
    return choices_ ? choices_->GetCount() : 0;
}

std::wstring VCommand::GetChoiceText(int32_t index) const {
    if (index < 1 || index > CountChoices()) return {};
    VText text;
    choices_->GetString(text, nullptr, index);
    return text.ToWide();
}

void VCommand::SetValueFromChoice(VControl* sender, int32_t index, RedrawMode mode) {
    if (!choices_) return;
    // An index out of range gives an empty text here. Listeners are told even if the choice is the
    // same as before.
    if (choices_->GetKind() == ValueKind::kStringArray) {
        value_ = std::make_unique<VText>(std::wstring_view(GetChoiceText(index)));
    } else {
        value_ = NewValueOfKind(choices_->GetElementKind());
        choices_->CopyValueInto(*value_, index);
    }
    NotifyChanged(sender, mode);
}

int32_t VCommand::FindChoice(const VValue* value) const {
    if (!value) value = value_.get();
    if (!choices_ || !value) return 0;
    // The list's own search ignores case and takes "@" for a wildcard, so the very same text comes first.
    if (const auto* string = dynamic_cast<const VString*>(value)) {
        const std::wstring text = string->ToWide();
        const int32_t current = choices_->GetCurrentElement();
        // Equal texts may occur twice: with the same text at 2 and 5, and 5 current, the answer
        // stays 5.
        if (current != 0 && GetChoiceText(current) == text) return current;
        for (int32_t index = 1; index <= CountChoices(); ++index) {
            if (GetChoiceText(index) == text) return index;
        }
    }
    // A negative result of the search becomes 0, which means not found.
    return std::max(choices_->FindValue(*value), 0);
}

void VCommand::AddMember(VCommand& member) {
    if (is_group_) members_.emplace_back(&member);
}

void VCommand::NotifyChanged(VControl* sender, RedrawMode mode) {
    for (VControl* control : dependents_) {
        if (control != sender) control->Refresh(mode);
    }
    UpdateMenus();
}

void VCommand::UpdateMenus() {
    for (ICommandMenu* menu : menus_) menu->UpdateNativeMenu(*this);
}

}  // namespace oldpack
