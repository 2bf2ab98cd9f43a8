#include "sheet/links/replace_columns.h"

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/undo_manager.h"

namespace {

void DeleteLastBlankRows(tsTessera& sheet, int32_t first, int32_t last) {
    for (const auto [position, cell] : sheet.CellsIn(tsRange::OfLines(Axis::kRows, first, last))) {
        if (IsWorthRecording(sheet, *static_cast<tsCellData*>(cell)))
            first = std::max(first, position.row + 1);
    }
    sheet.DeleteLines(Axis::kRows, first, last - first + 1, AdjustSelection::kYes);
}

}  // namespace

void ReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table, tsLinkedColumns columns) {
    sheet.EndEditing(tsEditEnd::kStore);
    std::erase_if(columns, [&](const auto& column) { return column->GetColumn() > sheet.GetColumnCount(); });
    tsSheetLinks& links = sheet.Links();
    std::shared_ptr<tsLinkedRange> successor;
    if (const std::optional<tsLineSpan> rows = links.GetRows()) {
        if (!columns.empty() && rows->first == first_row) {
            successor = std::make_shared<tsLinkedRange>(first_row, table);
            successor->SetRowCount(rows->count);
        }
        sheet.RecalcLinkedDependents(1, kEndOfSheet);
        links.ExchangeRange(successor);
        if (!successor) DeleteLastBlankRows(sheet, rows->first, rows->first + rows->count - 1);
    }
    links.AttachColumns(first_row, table, columns);
    if (successor && links.GetRange() == successor)
        DeleteLastBlankRows(sheet, first_row + successor->GetLastRecord(), successor->GetLastRow());
    // Its steps go by position, and other records are there now.
    sheet.UndoMgr().Clear();
    sheet.MarkChanged();
}
