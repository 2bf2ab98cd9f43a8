#pragma once

#include "sheet/undo/undo.h"

/// What was selected before a step, which selects that again.
class tsUndoSelection final : public tsUndo {
public:
    tsUndoSelection(tsTessera& sheet, tsUndoAction action);
    bool IsWorthAStep() const override { return false; }
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    VCellRangeList ranges_;
    tsCellPosition current_;
};
