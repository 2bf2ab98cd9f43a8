#pragma once

#include "model/cells/range_list.h"
#include "sheet/undo/undo.h"

/// The print area. A sheet that had none keeps the one that it has been given since.
class tsUndoPrintArea final : public tsUndoSwap {
public:
    explicit tsUndoPrintArea(tsTessera& sheet);
    tsReach GetReach() const override { return tsReach(tsAspect::kPrintArea); }

private:
    void Swap(tsTessera& sheet) override;

    tsRangeList area_;
};
