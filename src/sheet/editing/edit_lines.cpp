#include "sheet/editing/edit_lines.h"

#include "sheet/links/sheet_links.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

void CheckLinesToDelete(tsTessera& sheet, const tsLineSpan& lines) {
    const tsRange linked = sheet.GetLinkedExtent();
    const tsRange going = linked.Intersection(tsRange::OfLines(lines.axis, lines.first, lines.Last()));
    if (lines.axis != Axis::kRows || going.IsEmpty()) return;

    // As many rows as the records lose move up beneath them.
    const int32_t last = std::max(linked.bottom, lines.Last());
    const tsRange following =
        linked.WithSpan(Axis::kRows, MovedBound(last, 1), MovedBound(last, going.bottom - going.top + 1));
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
