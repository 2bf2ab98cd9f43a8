/*
 * Runs the life of the edit field inside a control: `OpenField` makes it and fills it from the
 * command, `CommitField` writes its text back and notifies, and `LoseFocus` closes it. The field's
 * modified flag tells whether there is anything to send. Focus changes and notifications can
 * delete the field or the whole control, so the methods hold weak references across them and test
 * these before going on.
 */
#include "text/controls/field_control.h"

#include "views/input/click.h"

namespace oldpack {

void VFieldControl::SetInputFilter(std::shared_ptr<const VInputFilter> filter) {
    filter_ = std::move(filter);
    if (field_) field_->SetInputFilter(filter_);
}

void VFieldControl::Shutdown() {
    CloseField(nullptr);
    VControl::Shutdown();
}

void VFieldControl::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    filter_ = static_cast<const VFieldControl&>(model).filter_;
    // The copy does not have the focus, so it has no use for a copy of the field.
    DeleteFrame(GetSubFrames().First());
}

void VFieldControl::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    VControl::SetSize(width, height, mode);
    // Comes after the base call, because `GetFieldRect` works from the control's new size.
    if (field_) field_->SetBounds(GetFieldRect(), mode);
}

void VFieldControl::MarkModified() {
    if (field_) field_->MarkModified();
}

bool VFieldControl::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (field_ && command_id::IsEditCommand(code)) return field_->Notify(sender, code, argument);
    return VControl::Notify(sender, code, argument);
}

void VFieldControl::OpenField() {
    if (!field_) {
        field_ = &MakeSubFrame<VNatifEditFrame>(GetFieldRect());
        field_->SetInputFilter(filter_);
        LoadField();
        Invalidate();
    }
    field_->GainFocus();
    // Another window may lose the keyboard by that, and whoever hears of it may take the focus back.
    if (field_) field_->SelectAll();
}

void VFieldControl::CloseField(VFrame* next) {
    if (field_) field_->LoseFocus(next);
    // The member is null before the deletion starts, so code that runs during it finds no field.
    DeleteFrame(std::exchange(field_, nullptr));
}

void VFieldControl::LoadField() {
    if (!field_) return;
    if (GetCommand()) field_->SetText(GetCommand()->GetValueText());
    // Comes after `SetText`, so that loaded text does not count as typed.
    field_->SetModified(false);
}

void VFieldControl::LoseFocus(VFrame* next) {
    const VWeakRef<VFrame> self(this);
    VControl::LoseFocus(next);
    if (!self) return;
    CloseField(next);
    Refresh(RedrawMode::kInvalidate);
}

bool VFieldControl::TakeFocus() {
    const VWeakRef<VFrame> self(this);
    // The order matters: `HasFocus` may only be called once `self` shows that the control survived
    // the request.
    return RequestFocus() && self && HasFocus();
}

void VFieldControl::PassClickToField(VClic click) {
    if (!field_) return;
    // A click at 30, 10 with the field at 2, 2 becomes 28, 8.
    click.SetPoint(click - field_->GetPosition());
    field_->MouseDown(click);
}

bool VFieldControl::CommitField() {
    const VWeakRef<VFrame> self(this);
    const VWeakRef<VCommand> command = GetCommand();
    // The caller must have made sure that there is a command and a field, as `VEditBox::Validate`
    // does. The old text is copied before the next line overwrites it.
    const std::wstring old_text = CopyValue();
    command->SetValueString(nullptr, field_->GetText());
    // A handler that moves the focus must find nothing more to commit.
    field_->SetModified(false);
    const bool accepted = Notify(this, command->GetID());

    // The value is restored even if the control is gone, as long as the command still exists.
    if (!accepted && command) command->SetValueString(nullptr, old_text);
    if (!self || !field_) return accepted;
    if (accepted) {
        // Reads the value back, so the field shows whatever the handler made of it.
        LoadField();
    } else {
        // Undoes the clearing above, so the next attempt to leave sends the text again.
        field_->SetModified(true);
        field_->GainFocus();
    }
    return accepted;
}

}  // namespace oldpack
