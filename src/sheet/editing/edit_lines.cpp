#include "sheet/editing/edit_lines.h"

#include "sheet/editing/content_records.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/line_records.h"

void InsertLinesWithUndo(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust) {
    StEdit edit(sheet);
    lines.first = edit.Follow(tsLineSpan{lines.axis, lines.first, 1}).first;
    if (!edit.Begin(tsEditGate(sheet).WhyNotInsert(lines))) return;
    if (adjust == AdjustSelection::kNo) sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kInsert);
    const StRecorded<tsUndoInsertLines> recorded(sheet.UndoMgr(), lines, adjust);
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
    sheet.MarkChanged();
}

void DeleteLinesWithUndo(tsTessera& sheet, tsLineSpan lines) {
    StEdit edit(sheet);
    lines = edit.Follow(lines);
    if (!edit.Begin(tsEditGate(sheet).WhyNotDelete(lines), tsUndoAction::kDelete)) return;
    sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kSelection);
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
    sheet.MarkChanged();
}

void TogglePageBreak(tsTessera& sheet, Axis axis, int32_t line) {
    if (sheet.Options().selection_mode == SelectionKind::kNothing) return;
    if (line <= 0) line = sheet.GetCurrentCell()[axis];
    if (line < 1 || line > sheet.Lines(axis).GetCount()) return;
    sheet.UndoMgr().Add<tsUndoPageBreak>(axis, line);
    tsHeaderSettings header = sheet.GetHeaderSettings(axis, line);
    header.page_break = !header.page_break;
    sheet.SetHeaderSettings(axis, line, std::move(header));
}
