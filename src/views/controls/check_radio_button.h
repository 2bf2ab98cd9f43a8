#pragma once

#include "views/controls/control.h"

namespace oldpack {

/// What check boxes and radio buttons share: a titled part whose state is the command's value.
class VCheckRadioButton : public VControl {
public:
    /// A press on a tri-state box that is on makes it mixed.
    void SetTriState(bool tri_state) { tri_state_ = tri_state; }

    void CopyFrom(const VFrame& model) override;
    VValue* GetValue() override { return GetLongValue(); }
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;

protected:
    VCheckRadioButton(VView* parent, LookPart part);
    /// From an 'XCHK' resource.
    VCheckRadioButton(VView* parent, LookPart part, const VControlSource& source);

    [[nodiscard]] virtual bool StaysOnWhenPressed() const = 0;

private:
    [[nodiscard]] int32_t ValueAfterPress(int32_t value) const;
    /// Whether the button was released over the control.
    bool TrackPress(VPainter& painter, int32_t value, int32_t new_value);

    LookPart part_;
    bool tri_state_ = false;
};

class VCheckBox : public VCheckRadioButton {
public:
    explicit VCheckBox(VView* parent) : VCheckRadioButton(parent, LookPart::kCheckBox) {}
    VCheckBox(VView* parent, const VControlSource& source)
        : VCheckRadioButton(parent, LookPart::kCheckBox, source) {}

    VFrame* Clone(VView* parent) const override { return CloneAs<VCheckBox>(parent); }

protected:
    [[nodiscard]] bool StaysOnWhenPressed() const override { return false; }
};

/// A radio button. When it goes on, the others of its group go off through the group command that their
/// commands share.
class VRadioButton : public VCheckRadioButton {
public:
    explicit VRadioButton(VView* parent) : VCheckRadioButton(parent, LookPart::kRadioButton) {}
    VRadioButton(VView* parent, const VControlSource& source)
        : VCheckRadioButton(parent, LookPart::kRadioButton, source) {}

    VFrame* Clone(VView* parent) const override { return CloneAs<VRadioButton>(parent); }

protected:
    [[nodiscard]] bool StaysOnWhenPressed() const override { return true; }
};

}  // namespace oldpack
