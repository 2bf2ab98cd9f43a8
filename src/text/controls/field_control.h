#pragma once

#include <memory>

#include "text/controls/natif_edit_frame.h"
#include "views/controls/control.h"

namespace oldpack {

/// A control whose text can be edited in a field, which exists only while the control has the focus and takes
/// the edit commands.
class VFieldControl : public VControl {
public:
    /// Sets the filter for typing, or none. Copies of the control share it.
    void SetInputFilter(std::shared_ptr<const VInputFilter> filter);
    /// The field while there is one, else null. Any notification may delete it.
    [[nodiscard]] VNatifEditFrame* GetField() const { return field_; }

    void Shutdown() override;
    void CopyFrom(const VFrame& model) override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void MarkModified() override;
    void LoseFocus(VFrame* next) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    /// Whether something has been typed and not been sent yet.
    [[nodiscard]] bool HasTypedText() const { return field_ && field_->IsModified(); }
    [[nodiscard]] bool TakesEditCommands() const override { return HasTypedText(); }
    [[nodiscard]] EditFlags GetEditFlags() override { return field_ ? field_->GetEditFlags() : 0; }
    [[nodiscard]] bool AcceptsScrapKind(OSType kind) override {
        return field_ && field_->AcceptsScrapKind(kind);
    }

protected:
    using VControl::VControl;

    [[nodiscard]] virtual VRect GetFieldRect() const = 0;

    /// Makes the field if there is none, gives it the focus and selects its text.
    void OpenField();
    void CloseField(VFrame* next);
    /// Shows the command's value, as unchanged.
    void LoadField();
    /// Asks for the focus unless the control has it. False when that is refused, or has deleted the control.
    [[nodiscard]] bool TakeFocus();
    /// Gives the field a click, which is in the control's coordinates.
    void PassClickToField(VClic click);
    /// Makes the field's text the command's value and sends the command, whose handler may delete the field
    /// or the control. When that refuses, the old value comes back and the field stays changed.
    [[nodiscard]] bool CommitField();

private:
    VWeakRef<VNatifEditFrame> field_;
    std::shared_ptr<const VInputFilter> filter_;
};

}  // namespace oldpack
