// The undo records of what cells hold, and the way into a cell.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "model/cells/cell_data.h"
#include "model/cells/cell_names.h"
#include "sheet/content/written_cells.h"
#include "sheet/sheet_types.h"
#include "sheet/undo/undo_manager.h"

/// How an edit gets into a cell: puts content there, or none, and records that. The position keeps its style,
/// and what is being typed there is stored first. False for what would replace something that an Undo has
/// just brought back: see `StPutBackCells`.
bool StoreInSheet(StWrittenCells& written, tsCellPosition cell, std::unique_ptr<tsCellData> content,
                  tsMakeCurrent make_current = tsMakeCurrent::kNo, tsOwnRecord record = tsOwnRecord::kYes);

/// For a formula that follows other cells, and does not keep all its references: what it was.
void RecordFormula(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> former);

class tsUndoSelection final : public tsUndo {
public:
    tsUndoSelection(tsTessera& sheet, tsUndoAction action);
    bool IsWorthAStep() const override { return false; }
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    VCellRangeList ranges_;
    tsCellPosition current_;
};

/// The names of the cells in some ranges.
class tsUndoCellName final : public tsUndo {
public:
    tsUndoCellName(tsTessera& sheet, VCellRangeList ranges);
    tsUndoCellName(tsTessera& sheet, tsCellPosition cell)
        : tsUndoCellName(sheet, VCellRangeList{tsRange::OfCell(cell)}) {}
    void NoteAfter(tsTessera& sheet);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    VCellRangeList ranges_;
    std::vector<tsCellName> former_;
    std::vector<tsCellName> left_;
};
