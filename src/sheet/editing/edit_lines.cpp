#include "sheet/editing/edit_lines.h"

#include "sheet/editing/edit_gate.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

void InsertLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust) {
    sheet.EndEditing(tsEditEnd::kStore);
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotInsert(lines))) return;
    const StUndoGroup step(sheet.UndoMgr());
    if (adjust == AdjustSelection::kNo) sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kInsert);
    // Without a record, the older steps follow the lines. They are not to spare what those push on.
    if (sheet.UndoMgr().IsRecording()) sheet.UndoMgr().Add<tsUndoInsertLines>(lines, adjust);
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
    sheet.MarkChanged();
}

void DeleteLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines) {
    sheet.EndEditing(tsEditEnd::kStore);
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotDelete(lines))) return;
    const StUndoGroup step(sheet.UndoMgr(), tsUndoAction::kDelete);
    sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kSelection);
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
    sheet.MarkChanged();
}
