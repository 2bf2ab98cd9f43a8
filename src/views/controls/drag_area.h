#pragma once

#include "views/controls/control.h"

namespace oldpack {

/// The grip of a tool bar. A press sends `notice::kDragBar`.
class VDragArea : public VControl {
public:
    explicit VDragArea(VView* parent) : VControl(parent) {}

    VFrame* Clone(VView* parent) const override { return CloneAs<VDragArea>(parent); }
    void Draw(VPainter& painter) override { DrawPart(painter, LookPart::kGripper); }
    bool MouseDown(VClic& click) override { return Notify(this, notice::kDragBar, &click); }
    [[nodiscard]] CursorID GetCursorAt(const VPoint&) override { return cursor::kMove; }
};

}  // namespace oldpack
