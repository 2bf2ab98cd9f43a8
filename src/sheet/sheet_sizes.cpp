#include "model/formula/calc_request.h"
#include "sheet/area_command.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/resize_lines.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/line_records.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

void tsTessera::ResizeLine(Axis axis, int32_t line, int32_t size, tsFrozenLayout layout) {
    SetLineSize(axis, line, std::min(size, kLargestLineSize));
    if (layout == tsFrozenLayout::kUpdate) UpdateFrozenArea(axis);
}

void tsTessera::GrowRowToFit(int32_t row, int32_t first_column, int32_t last_column) {
    if (!LineOptions(Axis::kRows).auto_fit || !IsRowShown(row) || HasNoHeight(*this, row)) return;
    const int32_t needed = GetDefaultRowHeight(row, first_column, last_column);
    if (row <= GetRowCount() && needed > GetRowHeight(row, Zoom::kUnzoomed))
        SetLineSize(Axis::kRows, row, needed);
}

void tsTessera::ShowLine(Axis axis, int32_t line, bool shown, tsFrozenLayout layout) {
    SetLineShown(axis, line, shown);
    if (layout == tsFrozenLayout::kUpdate) UpdateFrozenArea(axis);
}

void tsTessera::ShowHeaders(Axis axis, bool show, bool force, tsFrozenLayout layout) {
    ShowBand(HeaderOf(axis), show, force);
    if (layout == tsFrozenLayout::kUpdate) UpdateFrozenArea(Across(axis));
}

void tsTessera::SetSelectedLinesSize(Axis axis, int32_t size) {
    const StUndoGroup step(*undo_, ResizeActionOf(axis));
    const StResizeLines batch(*this, axis);
    tsLineResizer resizer(*this, axis);

    if (HasLineSelection(Across(axis))) {
        // Every line is selected: those without a record follow the default.
        for (const auto [line, record] : Lines(axis).GetRecords()) resizer.Resize(line, size);
        resizer.Resize(0, size);
    } else {
        for (const tsRange& selected : GetSelection())
            RequireManageableLines(*this, selected.First(axis), ClipToGrid(selected).Last(axis));
        for (const tsRange& selected : GetSelection()) {
            const int32_t last = std::min(selected.Last(axis), Lines(axis).GetCount());
            for (int32_t line = selected.First(axis); line <= last; ++line) resizer.Resize(line, size);
        }
    }
    MarkChanged();
    SetRepeatCommand({axis == Axis::kColumns ? area_command::kColumnWidth : area_command::kRowHeight, size});
}

void tsTessera::AutoFitSelectedRows() {
    const StCalcRequest request;
    VCellRangeList measured;
    for (const tsRange& selected : GetSelection())
        measured.push_back(selected.WithSpan(Axis::kColumns, 1, kEndOfSheet));
    ComputeFormulas(*this, std::move(measured));
    std::set<int32_t> rows;
    for (const tsRange& selected : GetSelection()) {
        for (const auto [position, cell] : CellsIn(selected)) rows.insert(position.row);
    }

    const StUndoGroup step(*undo_);
    const StResizeLines batch(*this, Axis::kRows);
    tsLineResizer resizer(*this, Axis::kRows);
    for (const int32_t row : rows) {
        if (!HasNoHeight(*this, row)) resizer.Resize(row, GetDefaultRowHeight(row, 1, kEndOfSheet));
    }
}
