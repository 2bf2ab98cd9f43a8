#include "sheet/editing/edit_lines.h"

#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

void InsertLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust) {
    sheet.EndEditing(tsEditEnd::kStore);
    const StUndoGroup step(sheet.UndoMgr());
    sheet.UndoMgr().Add<tsUndoInsertLines>(lines, adjust);
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
}

void DeleteLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines) {
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
}
