#pragma once

#include "text/controls/field_control.h"

namespace oldpack {

/// A one-line text field whose value is its command's text. What is typed becomes the value on Return, and
/// when the focus is to leave.
class VEditBox : public VFieldControl {
public:
    explicit VEditBox(VView* parent, CommandID command = command_id::kNone);
    /// Makes the edit box that an 'XEDT' resource describes.
    VEditBox(VView* parent, const VControlSource& source);

    /// Sends the command if the text was changed. False, with the old text back, when its handler refuses.
    bool Validate();

    VFrame* Clone(VView* parent) const override { return CloneAs<VEditBox>(parent); }
    VValue* GetValue() override { return GetTextValue(); }
    void Draw(VPainter& painter) override;
    void SetVisible(bool shown) override;
    void SetFocusable(bool focusable) override;
    bool MouseDown(VClic& click) override;
    void DispatchMouseWheel(VClic&) override {}
    KeyResult KeyDown(VKeySwitch& key) override;
    void GainFocus() override;
    [[nodiscard]] bool CanLoseFocus() override { return Validate(); }

private:
    [[nodiscard]] VRect GetFieldRect() const override;
};

}  // namespace oldpack
