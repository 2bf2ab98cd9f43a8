#include "sheet/editing/edit_lines.h"

#include "sheet/links/sheet_links.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

void CheckLinesToInsert(tsTessera& sheet, const tsLineSpan& lines) {
    const bool parts_records =
        lines.axis == Axis::kRows && sheet.IsLinkedRow(lines.first - 1) && sheet.IsLinkedRow(lines.first);
    if (parts_records) sheet.RaiseError(kErrorTouchesLinkedRange);
}

void CheckLinesToDelete(tsTessera& sheet, const tsLineSpan& lines) {
    const tsRange deleted = tsRange::OfLines(lines.axis, lines.first, lines.Last());
    if (lines.axis == Axis::kRows && sheet.Links().HasCellsIn(deleted))
        sheet.RaiseError(kErrorTouchesLinkedRange);
}

void InsertLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust) {
    sheet.EndEditing(tsEditEnd::kStore);
    const StUndoGroup step(sheet.UndoMgr());
    sheet.UndoMgr().Add<tsUndoInsertLines>(lines, adjust);
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
}

void DeleteLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines) {
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
}
