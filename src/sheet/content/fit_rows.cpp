#include "sheet/content/fit_rows.h"

#include <algorithm>

#include "model/formula/calc_request.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/resize_lines.h"
#include "sheet/tessera.h"

void GrowRowsToFit(tsTessera& sheet, const tsRange& cells) {
    if (!sheet.LineOptions(Axis::kRows).auto_fit) return;
    const StCalcRequest request;
    const tsRange range = ComputeFormulas(sheet, {cells}).front();
    std::vector<int32_t> rows;
    for (const auto [position, cell] : sheet.CellsIn(range)) rows.push_back(position.row);
    if (const tsRange linked = sheet.GetLinkedExtent().Intersection(range); !linked.IsEmpty()) {
        for (int32_t row = linked.top; row <= linked.bottom; ++row) rows.push_back(row);
    }
    if (!std::ranges::is_sorted(rows)) std::ranges::sort(rows);
    rows.erase(std::ranges::unique(rows).begin(), rows.end());

    const StResizeLines batch(sheet, Axis::kRows);
    for (const int32_t row : rows) sheet.GrowRowToFit(row, range.left, range.right);
}

void GrowRowsToFit(tsTessera& sheet, std::vector<tsCellPosition> cells) {
    if (!sheet.LineOptions(Axis::kRows).auto_fit) return;
    std::erase_if(cells, [&](tsCellPosition cell) {
        const tsCellData* content = sheet.GetContent(cell);
        return !content || content->IsEmpty();
    });
    // From the top, a running total goes on from the one above. Most edits go that way.
    const auto row_of = [](tsCellPosition cell) { return cell.row; };
    if (!std::ranges::is_sorted(cells, {}, row_of)) std::ranges::stable_sort(cells, {}, row_of);
    const StCalcRequest request;
    const StResizeLines batch(sheet, Axis::kRows);
    for (const tsCellPosition cell : cells) sheet.GrowRowToFit(cell.row, cell.column, cell.column);
}
