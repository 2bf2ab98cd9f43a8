#include "sheet/editing/replace_columns.h"

#include <algorithm>

#include "sheet/gate/edit_gate.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

namespace {

/// The linked cells that will show something else, or nothing.
VCellRangeList FindChangedCells(const tsTessera& sheet, int32_t first_row, int16_t table,
                                const tsLinkedColumns& columns) {
    VCellRangeList changed;
    const tsRange linked = sheet.GetLinkedExtent();
    if (linked.IsEmpty()) return changed;
    const bool are_same_records = linked.top == first_row && sheet.Links().GetRange()->GetTable() == table;
    // A copy, as the host is asked for their names.
    const tsLinkedColumns present = sheet.Links().GetRange()->GetColumns();
    for (const auto& former : present) {
        const int32_t place = former->GetColumn();
        const auto stays = [&](const auto& column) {
            return column->GetColumn() == place && column->GetSource() == former->GetSource() &&
                   column->GetSourceName().View() == former->GetSourceName().View();
        };
        if (!are_same_records || std::ranges::none_of(columns, stays))
            changed.push_back(linked.WithSpan(Axis::kColumns, place, place));
    }
    return changed;
}

/// A range in the place of the former one takes over its rows, and covers what stands in its further columns.
tsObstacle WhyNotReplace(const tsTessera& sheet, int32_t first_row, int16_t table,
                         const tsLinkedColumns& columns) {
    const tsEditGate gate(sheet);
    const tsObstacle changed = gate.WhyNotChange(FindChangedCells(sheet, first_row, table, columns));
    if (changed != tsObstacle::kNone) return changed;
    const std::optional<tsLineSpan> rows = sheet.Links().GetRows();
    const bool takes_over = rows && rows->first == first_row && rows->count > 0;
    for (const auto& column : columns) {
        const int32_t place = column->GetColumn();
        if (takes_over && sheet.IsLinkedColumn(place)) continue;
        // A new list pushes on what stands in its place, and its cells are locked like those. Whoever could
        // not take it off again does not make it.
        const tsObstacle obstacle = takes_over ? gate.WhyNotLink({place, rows->first, place, rows->Last()})
                                               : gate.WhyNotChange({tsRange::OfCell({place, first_row})});
        if (obstacle != tsObstacle::kNone) return obstacle;
    }
    return tsObstacle::kNone;
}

}  // namespace

bool MayReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table,
                             const tsLinkedColumns& columns) {
    return MayEdit(sheet, WhyNotReplace(sheet, first_row, table, columns));
}

void ReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table, tsLinkedColumns columns) {
    sheet.EndEditing(tsEditEnd::kStore);
    std::erase_if(columns, [&](const auto& column) { return column->GetColumn() > sheet.GetColumnCount(); });
    tsSheetLinks& links = sheet.Links();
    if (!MayReplaceLinkedColumns(sheet, first_row, table, columns)) return;
    // As when the dialog is confirmed without a choice.
    if (columns.empty() && !links.GetRows()) return;
    if (const std::optional<tsLineSpan> rows = links.GetRows()) {
        sheet.RecalcLinkedDependents(1, kEndOfSheet);
        if (!columns.empty() && rows->first == first_row) {
            links.SucceedRange(table);
        } else {
            links.LeaveRange();
        }
    }
    if (!columns.empty()) links.AttachColumns(first_row, table, columns);
    sheet.MarkChanged();
}
