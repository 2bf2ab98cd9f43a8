/*
 * Ties a view to one command and runs its help tag. Bind alone sets command_: it takes the control
 * off the old command's dependents and puts it on the new one's, and the destructor takes it off
 * again. The value stays in the command, which gets a default one when a getter first finds none.
 * For the help tag, MouseEnter arms, MouseMove restarts the wait, and Idle both shows and retires,
 * all by way of help_tag_ and rest_start_.
 */
#include "views/controls/control.h"

#include "host/system/system.h"
#include "values/numbers.h"
#include "values/strings/string.h"
#include "views/commands/shortcut.h"
#include "views/windows/tip.h"

namespace oldpack {
namespace {

constexpr uint32_t kHelpTagDelay = VSystem::GetHoverTime();
constexpr uint32_t kHelpTagLifetime = 10 * kHelpTagDelay;

}  // namespace

VControl::VControl(VView* parent, CommandID command) : VView(parent) {
    SetCommand(command);
}

VControl::~VControl() {
    if (command_) command_->RemoveDependent(*this);
}

void VControl::SetCommand(CommandID id) {
    Bind(id == command_id::kNone ? nullptr : FindCommand(id));
}

void VControl::Bind(VCommand* command) {
    // The old tie goes first, so binding to the same command again does not register the control
    // twice. With null the control keeps the enabled flag it had. During construction the virtual
    // SetEnabled reaches only the classes already built.
    if (command_) command_->RemoveDependent(*this);
    command_ = command;
    if (!command) return;
    command->AddDependent(*this);
    SetEnabled(command->IsEnabled(), RedrawMode::kInvalidate);
}

CommandID VControl::GetCommandID() const {
    return command_ ? command_->GetID() : command_id::kNone;
}

VValue* VControl::GetValue() {
    if (!command_) return nullptr;
    if (!command_->GetValue()) command_->SetValueLong(nullptr, 0);
    return command_->GetValue();
}

VValue* VControl::GetLongValue() {
    if (!command_) return nullptr;
    if (!command_->HasLongValue()) {
        auto number = std::make_unique<VLong>();
        if (const VValue* old_value = command_->GetValue()) number->FromValue(*old_value);
        command_->SetValue(std::move(number));
    }
    return command_->GetValue();
}

VValue* VControl::GetTextValue(const std::wstring& initial) {
    if (!command_) return nullptr;
    const VValue* old_value = command_->GetValue();
    // A null value fails the cast too, so this covers a command without a value as well as one of
    // another kind.
    if (!dynamic_cast<const VString*>(old_value)) {
        command_->SetValueString(nullptr, old_value ? command_->GetValueText() : initial);
    }
    return command_->GetValue();
}

LookState VControl::GetValueState() const {
    return command_ && enabled_ ? static_cast<LookState>(command_->GetValueLong()) : LookState::kDisabled;
}

std::wstring VControl::CopyValue() {
    // Called only for its effect: a command without a value gets one first, of the kind that the
    // derived class makes.
    GetValue();
    return command_ ? command_->GetValueText() : std::wstring();
}

void VControl::Refresh(RedrawMode mode) {
    // Set even while the control is hidden, so that a cached picture is known to be stale when it
    // shows again.
    needs_refresh_ = true;
    if (VFrame::IsVisible() && IsUserVisible()) Invalidate(mode);
}

void VControl::SetEnabled(bool enabled, RedrawMode mode) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    if (VFrame::IsVisible()) Invalidate(mode);
}

void VControl::CopyFrom(const VFrame& model) {
    VView::CopyFrom(model);
    Bind(static_cast<const VControl&>(model).command_);
}

void VControl::SetVisible(bool shown) {
    if (shown == IsShown()) return;
    VView::SetVisible(shown);
    Refresh(RedrawMode::kInvalidate);
}

void VControl::SendCommand() {
    if (command_ && GetParent()) Notify(this, command_->GetID());
}

bool VControl::MouseDown(VClic&) {
    // The tag's state is settled before the command goes out: the handler may delete the control,
    // so nothing after that may touch a member.
    DismissHelpTag();
    SendCommand();
    return true;
}

void VControl::DismissHelpTag() {
    if (HelpTagsEnabled()) help_tag_ = HelpTag::kDone;
}

void VControl::MouseEnter(VClic& click) {
    VView::MouseEnter(click);
    rest_start_ = VSystem::GetTicks();
    if (!gTip->IsShowing()) rest_start_ -= kHelpTagDelay;
    if (HelpTagsEnabled() && help_tag_ != HelpTag::kShown) help_tag_ = HelpTag::kArmed;
}

void VControl::MouseMove(VClic& click) {
    VView::MouseMove(click);
    if (help_tag_ == HelpTag::kArmed) rest_start_ = VSystem::GetTicks();
}

void VControl::MouseLeave() {
    if (help_tag_ == HelpTag::kShown) gTip->SetShowing(false);
    if (HelpTagsEnabled()) help_tag_ = HelpTag::kIdle;
}

void VControl::Idle(bool after_user_event) {
    if (help_tag_ == HelpTag::kShown) {
        RetireHelpTag();
    } else if (help_tag_ == HelpTag::kArmed && !after_user_event) {
        ShowHelpTagIfRested();
    }
}

void VControl::ShowHelpTagIfRested() {
    if (!command_ || !Notify(this, notice::kIsActive)) return;
    if (VSystem::GetTicks() - rest_start_ < kHelpTagDelay) return;

    std::wstring text = command_->GetTitle();
    if (const VShortcut* shortcut = FindShortcut(command_->GetID())) {
        text += L" (" + shortcut->GetText() + L")";
    }
    if (text.empty()) return;
    gTip->Show(text, *this);
    help_tag_ = HelpTag::kShown;
}

void VControl::RetireHelpTag() {
    const VPoint pointer = GetMousePosition();
    const bool outside = !GetLocalBounds().Overlaps({pointer, {}});
    // The lifetime counts from rest_start_, not from when the tag appeared. With a delay of 400
    // ticks it is 4000, so a tag that came up after 400 has about 3600 left.
    if (!outside && VSystem::GetTicks() - rest_start_ <= kHelpTagLifetime) return;
    gTip->SetShowing(false);
    help_tag_ = outside ? HelpTag::kIdle : HelpTag::kDone;
}

}  // namespace oldpack
