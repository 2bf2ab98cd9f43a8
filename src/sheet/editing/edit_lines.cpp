#include "sheet/editing/edit_lines.h"

#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

void InsertLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust) {
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
    sheet.UndoMgr().Add<tsUndoInsertLines>(lines);
    sheet.UndoMgr().ClearUnlessRecording();
}

void DeleteLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines) {
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
    sheet.UndoMgr().ClearUnlessRecording();
}
