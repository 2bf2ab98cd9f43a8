/*
 * Swaps the linked columns in steps whose order matters: a pending edit is stored, dependents are
 * recalculated while the old range still stands, and the new columns are attached after it has
 * gone.
 */
#include "sheet/links/replace_columns.h"

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

void ReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table, tsLinkedColumns columns) {
    sheet.EndEditing(tsEditEnd::kStore);
    std::erase_if(columns, [&](const auto& column) { return column->GetColumn() > sheet.GetColumnCount(); });
    tsSheetLinks& links = sheet.Links();
    std::shared_ptr<tsLinkedRange> successor;
    if (const std::optional<tsLineSpan> rows = links.GetRows()) {
        // Without any columns left, or from another first row, there is no successor, and the old
        // rows end with the range.
        if (!columns.empty() && rows->first == first_row) {
            successor = std::make_shared<tsLinkedRange>(first_row, table);
            successor->SetRowCount(rows->count);
        }
        sheet.RecalcLinkedDependents(1, kEndOfSheet);
        if (successor) {
            links.ExchangeRange(successor);
        } else {
            links.EndRange();
        }
    }
    links.AttachColumns(first_row, table, columns);
    if (successor && links.GetRange() == successor) links.DropIdleRows();
    // Its steps go by position, and other records are there now.
    sheet.UndoMgr().Clear();
    sheet.MarkChanged();
}
