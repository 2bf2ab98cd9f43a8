#include "sheet/editing/replace_columns.h"

#include <algorithm>

#include "sheet/editing/edit_scope.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

namespace {

/// A range in the place of the former one takes over its rows, and covers what stands in its further columns.
tsObstacle WhyNotReplace(const tsTessera& sheet, int32_t first_row, const tsLinkedColumns& columns) {
    const tsEditGate gate(sheet);
    // Whoever may change all of the present list may choose its columns anew.
    const tsRange linked = sheet.GetLinkedExtent();
    if (!linked.IsEmpty() && gate.WhyNotChange({linked}) != tsObstacle::kNone)
        return tsObstacle::kLockedCells;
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

bool MayReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, const tsLinkedColumns& columns) {
    return MayEdit(sheet, WhyNotReplace(sheet, first_row, columns));
}

void ReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table, tsLinkedColumns columns) {
    // Without an `StEdit`, as linking columns is no step of Undo.
    if (!PrepareForCommand(sheet)) return;
    std::erase_if(columns, [&](const auto& column) { return column->GetColumn() > sheet.GetColumnCount(); });
    tsSheetLinks& links = sheet.Links();
    if (!MayReplaceLinkedColumns(sheet, first_row, columns)) return;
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
