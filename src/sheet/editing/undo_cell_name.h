#pragma once

#include <optional>
#include <vector>

#include "model/cells/cell_names.h"
#include "sheet/undo/undo_manager.h"

/// What takes back a change of the names of cells in some ranges.
class tsUndoCellName final : public tsUndo {
public:
    tsUndoCellName(tsTessera& sheet, VCellRangeList ranges);
    tsUndoCellName(tsTessera& sheet, tsCellPosition cell)
        : tsUndoCellName(sheet, VCellRangeList{tsRange::OfCell(cell)}) {}
    void NoteAfter(tsTessera& sheet);
    VCellRangeList GetCells() const override { return ranges_; }
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    VCellRangeList ranges_;
    std::vector<tsCellName> former_;
    std::vector<tsCellName> left_;
};
