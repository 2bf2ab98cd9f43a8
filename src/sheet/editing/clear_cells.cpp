#include "sheet/editing/clear_cells.h"

#include "model/borders/edge_list.h"
#include "model/cells/cell_empty.h"
#include "sheet/content/resize_lines.h"
#include "sheet/editing/user_messages.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

namespace {

void ClearHostValue(tsTessera& sheet, tsCellPosition cell) {
    sheet.UndoMgr().Add<tsUndoHostValue>(cell);
    if (tsCellData* content = sheet.GetContent(cell)) content->StoreValue(sheet, cell, nullptr);
}

/// Adds the rows that may now be too tall to `wrapped_rows`.
void ClearStoredCells(tsTessera& sheet, const tsRange& range, const tsContentFlags& what,
                      std::set<int32_t>& wrapped_rows) {
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        const auto& data = static_cast<const tsCellData&>(*cell);
        if (!IsWorthRecording(sheet, data) || !(data.IsValue() ? what.values : what.other_contents)) continue;
        if (data.IsLinked() && !sheet.IsLinkedCell(position)) ClearHostValue(sheet, position);
        sheet.UndoMgr().Add<tsUndoCellValue>(position, tsMakeCurrent::kNo);
        sheet.SetCell(position, std::make_unique<tsCellEmpty>());
        if (sheet.GetCellStyle(position).wrap == tsFlag::kOn) wrapped_rows.insert(position.row);
        if (what.report) sheet.RecordChangedCell(position);
    }
}

void ClearLinkedValues(tsTessera& sheet, const tsRange& range) {
    const tsRange linked = sheet.GetLinkedExtent().Intersection(range);
    if (linked.IsEmpty()) return;
    for (int32_t column = linked.left; column <= linked.right; ++column) {
        for (int32_t row = linked.top; row <= linked.bottom && sheet.IsLinkedCell({column, row}); ++row) {
            ClearHostValue(sheet, {column, row});
        }
    }
}

void RefitRows(tsTessera& sheet, const std::set<int32_t>& rows) {
    if (rows.empty()) return;
    const StResizeLines batch(sheet, Axis::kRows);
    for (const int32_t row : rows) {
        sheet.UndoMgr().Add<tsUndoLineSize>(Axis::kRows, row);
        sheet.ResizeLine(Axis::kRows, row, sheet.GetDefaultRowHeight(row, 1, kEndOfSheet),
                         tsFrozenLayout::kLeave);
    }
}

}  // namespace

bool ClearCells(tsTessera& sheet, const tsContentFlags& what) {
    if (what.values && !sheet.IsCommandRunning() && !sheet.IsSelectionUnlocked()) {
        AlertUser(sheet, tsMessage::kCellsAreLocked);
        return false;
    }

    tsUndoMgr& undo = sheet.UndoMgr();
    const StUndoGroup step(undo);
    const VCellRangeList selection = sheet.GetSelection();
    if (what.styles) {
        undo.Add<tsUndoStyle>();
        sheet.ClearSelectionStyles();
    }
    if (what.borders) {
        undo.Add<tsUndoBorder>();
        for (const tsRange& range : selection) sheet.Edges().ClearRange(range);
    }
    if (what.values || what.other_contents) {
        std::set<int32_t> wrapped_rows;
        for (const tsRange& range : selection) {
            ClearStoredCells(sheet, range, what, wrapped_rows);
            if (what.values) ClearLinkedValues(sheet, range);
            sheet.RecalcRangeDependents(range);
        }
        sheet.RecalcVolatileCells();
        RefitRows(sheet, wrapped_rows);
    }
    sheet.UpdateEntryBar();
    sheet.MarkChanged();
    return true;
}
