#pragma once

#include "views/controls/control.h"

namespace oldpack {

/// Shows its command's value as static text, in columns that tabs separate.
class VTextBox : public VControl {
public:
    explicit VTextBox(VView* parent) : VControl(parent) {}
    /// From an 'XTXT' resource.
    VTextBox(VView* parent, const VControlSource& source);

    VFrame* Clone(VView* parent) const override { return CloneAs<VTextBox>(parent); }
    void CopyFrom(const VFrame& model) override;
    void Draw(VPainter& painter) override;

private:
    uint16_t column_width_ = 0;
};

}  // namespace oldpack
