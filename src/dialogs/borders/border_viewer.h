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
    void SetLeftLine(const tsBorderLine& line) { SetLine(kBorderLeft, line); }
    void SetInnerVerticalLine(const tsBorderLine& line) { SetLine(kBorderInnerVertical, line); }
    void SetRightLine(const tsBorderLine& line) { SetLine(kBorderRight, line); }
    void SetTopLine(const tsBorderLine& line) { SetLine(kBorderTop, line); }
    void SetInnerHorizontalLine(const tsBorderLine& line) { SetLine(kBorderInnerHorizontal, line); }
    void SetBottomLine(const tsBorderLine& line) { SetLine(kBorderBottom, line); }

    void Draw(VPainter& painter) override;

private:
    void SetLine(tsBorderSide side, const tsBorderLine& line);

    tsBorders borders_;
    PerAxis<bool> spans_;
};
