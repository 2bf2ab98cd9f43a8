/*
 * Edits the sheet's list of cell names. Moving a name is deleting it and adding it anew, so
 * `MoveCellName` leaves the permission check to `DeleteCellName`.
 */
#include "sheet/editing/name_cells.h"

#include <algorithm>

#include "model/cells/cell_names.h"
#include "sheet/editing/undo_cell_name.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

bool DeleteCellName(tsTessera& sheet, const VText& name) {
    tsCellNameList& list = sheet.CellNames();
    const std::optional<tsCellPosition> cell = list.FindCellByName(name);
    // An unknown name counts as deleted, which lets `MoveCellName` go on with a new one.
    if (!cell) return true;
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotChange({tsRange::OfCell(*cell)}))) return false;
    const StRecorded<tsUndoCellName> recorded(sheet.UndoMgr(), *cell);
    // Removal takes all names of the cell, so the others are added back: of A, B and C, deleting
    // "b" leaves A and C.
    const std::vector<VText> former = list.GetNamesOfCell(*cell);
    list.RemoveNamesOfCell(*cell);
    for (const VText& other : former) {
        if (other.CompareTextNoWildcard(name) != 0) list.Add({*cell, other});
    }
    sheet.MarkChanged();
    sheet.ContentChanged(tsRange::OfCell(*cell));
    return true;
}

bool MoveCellName(tsTessera& sheet, const VText& name, tsCellPosition cell) {
    const std::vector<VText> own = sheet.CellNames().GetNamesOfCell(cell);
    // Names ignore case, but somebody may want to change just that.
    if (std::ranges::find(own, name.View(), &VText::View) != own.end()) return true;
    // Opened before the deletion, so that both halves are undone together.
    const StUndoGroup step(sheet.UndoMgr());
    if (!DeleteCellName(sheet, name)) return false;
    sheet.AddCellName(cell, name);
    sheet.MarkChanged();
    return true;
}
