#include "sheet/links/replace_columns.h"

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

void ReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table, tsLinkedColumns columns) {
    sheet.EndEditing(tsEditEnd::kStore);
    std::erase_if(columns, [&](const auto& column) { return column->GetColumn() > sheet.GetColumnCount(); });
    tsSheetLinks& links = sheet.Links();
    const std::shared_ptr<tsLinkedRange> former = links.GetRange();
    const bool keeps_rows =
        former && !columns.empty() && former->GetFirstRow() == first_row && former->GetTable() == table;
    if (keeps_rows) {
        sheet.RecalcLinkedDependents(former->GetFirstColumn(), former->GetLastColumn());
        auto range = std::make_shared<tsLinkedRange>(first_row, table);
        range->SetRecordCount(former->GetRecordCount());
        links.ExchangeRange(std::move(range));
    } else {
        links.RemoveLinkedColumns(1, sheet.GetColumnCount());
    }
    links.RecordsReplaced();
    links.AttachColumns(first_row, table, columns);
    sheet.MarkChanged();
}
