#include "sheet/editing/edit_lines.h"

#include "sheet/content/cell_moves.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/input/user_actions.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

// A method that hears of what was being typed may move the lines that are meant.

void InsertLinesWithUndo(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust) {
    const StCellMoves moves(sheet);
    if (!StoreEntry(sheet)) return;
    lines.first = moves.Follow({lines.axis, lines.first, 1}).first;
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotInsert(lines))) return;
    const StUndoGroup step(sheet.UndoMgr());
    if (adjust == AdjustSelection::kNo) sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kInsert);
    // Without a record, the older steps follow the lines. They are not to spare what those push on.
    if (sheet.UndoMgr().IsRecording()) sheet.UndoMgr().Add<tsUndoInsertLines>(lines, adjust);
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
    sheet.MarkChanged();
}

void DeleteLinesWithUndo(tsTessera& sheet, tsLineSpan lines) {
    const StCellMoves moves(sheet);
    if (!StoreEntry(sheet)) return;
    lines = moves.Follow(lines);
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotDelete(lines))) return;
    const StUndoGroup step(sheet.UndoMgr(), tsUndoAction::kDelete);
    sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kSelection);
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
    sheet.MarkChanged();
}
