/*
 * Each of the three commands works out a block, a target and a kind of move, and leaves the rest
 * to one call of `MoveCells`.
 */
#include "sheet/editing/move_selection.h"

#include "host/system/system.h"
#include "sheet/area_command.h"
#include "sheet/editing/move_cells.h"
#include "sheet/gate/user_actions.h"
#include "sheet/tessera.h"

bool MoveBlockToCurrentCell(tsTessera& sheet) {
    const VCellRangeList& ranges = sheet.GetSelection();
    const tsCellPosition target = sheet.GetCurrentCell();
    if (ranges.empty() || ranges.size() > 2 || !target.IsCell()) return false;
    // With B2:C3 and E5 selected and E5 current, the block is B2:C3. A single range is both front
    // and back, so it is taken either way.
    const tsRange block = ranges.front().Contains(target) ? ranges.back() : ranges.front();
    MoveCells(sheet, block, target, tsMoveKind::kBlock, tsUndoAction::kMove);
    sheet.SetRepeatCommand({.command = area_command::kMoveCells});
    return true;
}

void DeleteAndShift(tsTessera& sheet, const tsRange& range, Axis along) {
    // Deleting columns 3 to 4 moves column 5 and all behind it to column 3. Clipping comes first
    // because a range may end at `kEndOfSheet`, to which no 1 can be usefully added.
    const tsRange behind = range.WithSpan(along, sheet.ClipToGrid(range).Last(along) + 1, kEndOfSheet);
    const tsMoveKind kind =
        along == Axis::kColumns ? tsMoveKind::kDeleteShiftLeft : tsMoveKind::kDeleteShiftUp;
    MoveCells(sheet, behind, range.TopLeft(), kind, tsUndoAction::kDelete);
}

void InsertAndShift(tsTessera& sheet, const tsRange& range, Axis along) {
    if (range.Last(along) > sheet.Lines(along).GetCount()) return VSystem::Beep();
    // Inserting at columns 3 to 4 moves column 3 and all behind it to column 5, in the same rows.
    const tsCellPosition target =
        VCellPosition::Along(along, range.Last(along) + 1, range.First(Across(along)));
    const tsMoveKind kind =
        along == Axis::kColumns ? tsMoveKind::kInsertShiftRight : tsMoveKind::kInsertShiftDown;
    MoveCells(sheet, range.WithSpan(along, range.First(along), kEndOfSheet), target, kind,
              tsUndoAction::kInsert);
}
