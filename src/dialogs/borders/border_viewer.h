#pragma once

#include "core/framework.h"
#include "model/borders/border_line.h"
#include "views/frames/view.h"

/// A sketch of one to four cells with a range's borders. Lines that are not set show grey.
class tsBorderViewer : public VView {
public:
    /// `spans` tells whether the range has several columns, and several rows.
    tsBorderViewer(VView* parent, PerAxis<bool> spans) : VView(parent), spans_(spans) {}

    void SetBorders(const tsBorders& borders);
    void Draw(VPainter& painter) override;

private:
    tsBorders borders_;
    PerAxis<bool> spans_;
};
