#include "sheet/editing/edit_lines.h"

#include "sheet/links/sheet_links.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

void CheckLinesToDelete(tsTessera& sheet, const tsLineSpan& lines) {
    const int32_t count = sheet.Links().CountRowsTakenIn(lines);
    if (count == 0) return;

    // They move up beneath the records.
    const tsRange linked = sheet.GetLinkedExtent();
    const int32_t last = std::max(linked.bottom, lines.Last());
    const tsRange following = linked.WithSpan(Axis::kRows, MovedBound(last, 1), MovedBound(last, count));
    const auto beneath_records = [&](tsCellPosition cell) { return tsCellPosition{cell.column, linked.top}; };
    if (sheet.Links().WouldHide(following, beneath_records)) sheet.RaiseError(kErrorTouchesLinkedRange);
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
