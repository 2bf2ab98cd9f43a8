#pragma once

#include "sheet/printing/print_settings.h"
#include "sheet/undo/undo.h"

/// The print area and the titles. A sheet that had no print area keeps the one that it has been given since.
class tsUndoPrintArea final : public tsUndoSwap {
public:
    explicit tsUndoPrintArea(tsTessera& sheet);
    tsReach GetReach() const override { return tsReach(tsAspect::kPrintArea); }

private:
    void Swap(tsTessera& sheet) override;

    tsRangeList area_;
    PerAxis<tsTitleSpan> titles_;
};
