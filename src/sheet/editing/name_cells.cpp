#include "sheet/editing/name_cells.h"

#include "model/cells/cell_names.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/undo_manager.h"

void DeleteCellName(tsTessera& sheet, const VText& name) {
    tsCellNameList& list = sheet.CellNames();
    const std::optional<tsCellPosition> cell = list.FindCellByName(name);
    if (!cell) return;
    sheet.UndoMgr().Add<tsUndoNamesOfCell>(*cell);
    const std::vector<VText> former = list.GetNamesOfCell(*cell);
    list.RemoveNamesOfCell(*cell);
    for (const VText& other : former) {
        if (other.CompareTextNoWildcard(name) != 0) list.Add({*cell, other});
    }
    sheet.MarkChanged();
    sheet.ContentChanged(tsRange::OfCell(*cell));
}

void MoveCellName(tsTessera& sheet, const VText& name, tsCellPosition cell) {
    const StUndoGroup step(sheet.UndoMgr());
    DeleteCellName(sheet, name);
    sheet.AddCellName(cell, name);
    sheet.MarkChanged();
}
