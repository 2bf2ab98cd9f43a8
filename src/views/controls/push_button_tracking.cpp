// How push buttons follow a press.

#include <algorithm>

#include "values/numbers.h"
#include "views/controls/press_tracking.h"
#include "views/controls/push_button.h"

namespace oldpack {

using command_value::kOff;
using command_value::kOn;
using command_value::kPressed;

bool VPushButton::MouseDown(VClic&) {
    if (!IsEnabled()) return true;
    DismissHelpTag();
    if (group_) {
        if (TrackGroup()) Notify(this, group_->GetID(), group_->GetValueLong());
    } else if (style_.toggle ? TrackToggle() : TrackPress()) {
        SendCommand();
    }
    return true;
}

void VPushButton::StoreValue(int32_t number) {
    if (VValue* value = GetValue()) value->FromLong(number);
}

void VPushButton::ShowValue(int32_t number) {
    StoreValue(number);
    DrawAtOnce(*this);
}

void VPushButton::FollowPointer(bool& inside) {
    if (ContainsPoint(GetMousePosition()) == inside) return;
    inside = !inside;
    ShowValue(inside ? kPressed : kOff);
}

bool VPushButton::TrackPress() {
    if (!GetValue() || !CanDrawAtOnce(*this)) return false;
    // A repeated command may delete the button, and the command must not stay pressed then.
    const VWeakRef<VPushButton> self(this);
    const VWeakRef<VCommand> command(GetCommand());
    const int32_t saved = command->GetValueLong();
    const uint32_t start = VSystem::GetTicks();
    bool inside = true;

    hot_ = true;
    ShowValue(kPressed);
    if (style_.auto_repeat) SendCommand();
    PollWhileMouseDown([&] {
        if (!self) return;
        FollowPointer(inside);
        const bool due = VSystem::GetTicks() - start > VSystem::GetDoubleClickTime();
        if (style_.auto_repeat && inside && due) SendCommand();
    });
    if (!self) {
        if (command) command->SetValueLong(nullptr, saved);
        return false;
    }
    ShowValue(saved);
    SetHot(ContainsPoint(GetMousePosition()));
    return inside && !style_.auto_repeat;
}

bool VPushButton::TrackToggle() {
    if (!GetValue() || !CanDrawAtOnce(*this)) return false;
    const int32_t saved = GetCommand()->GetValueLong();
    bool inside = true;

    hot_ = true;
    toggled_on_ = saved == kOn;
    ShowValue(kPressed);
    PollWhileMouseDown([&] { FollowPointer(inside); });
    toggled_on_ = false;
    const int32_t toggled = saved == kOn ? kOff : kOn;
    ShowValue(inside ? toggled : saved);
    SetHot(ContainsPoint(GetMousePosition()));
    return inside;
}

std::vector<VPushButton*> VPushButton::GroupButtons() {
    VPushButton* first = this;
    while (first->previous_in_group_) first = first->previous_in_group_;
    std::vector<VPushButton*> buttons;
    for (VPushButton* button = first; button; button = button->next_in_group_) buttons.push_back(button);
    return buttons;
}

bool VPushButton::TrackGroup() {
    if (!group_ || !CanDrawAtOnce(*this)) return false;
    const std::vector<VPushButton*> buttons = GroupButtons();
    const auto first_that = [&buttons](auto condition) {
        const auto found = std::ranges::find_if(buttons, condition);
        return found == buttons.end() ? nullptr : *found;
    };
    if (!group_->HasLongValue()) group_->SetValue(std::make_unique<VLong>(buttons.front()->GetCommandID()));
    for (VPushButton* button : buttons) button->GetValue();
    VPushButton* const selected =
        first_that([this](VPushButton* button) { return button->GetCommandID() == group_->GetValueLong(); });
    VPushButton* hit = this;

    hot_ = true;
    ShowValue(kPressed);
    PollWhileMouseDown([&] {
        const VPoint pointer = GetMousePosition() + GetWindowOrigin();
        VPushButton* const under_pointer = first_that([pointer](VPushButton* button) {
            const VCommand* command = button->GetCommand();
            return button->GetWindowBounds().ContainsPoint(pointer) && command && command->IsEnabled();
        });
        if (under_pointer == hit) return;
        if (hit) hit->ShowValue(hit == selected ? kOn : kOff);
        hit = under_pointer;
        if (hit) hit->ShowValue(kPressed);
    });
    if (hit) {
        group_->GetValue()->FromLong(hit->GetCommandID());
        group_->SetValue(*group_->GetValue());
        hit->ShowValue(kOn);
        if (selected && selected != hit) selected->ShowValue(kOff);
    }
    SetHot(ContainsPoint(GetMousePosition()));
    return hit && hit != selected;
}

}  // namespace oldpack
