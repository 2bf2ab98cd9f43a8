/*
 * Collects the rows that have content in each range, once the formulas there are computed, and has
 * the sheet grow each of them.
 */
#include "sheet/content/fit_rows.h"

#include <algorithm>

#include "model/formula/calc_request.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/resize_lines.h"
#include "sheet/tessera.h"

void GrowRowsToFit(tsTessera& sheet, VCellRangeList cells) {
    if (!sheet.LineOptions(Axis::kRows).auto_fit) return;
    // To measure a formula is to compute it.
    const StCalcRequest request;
    // Declared after the request and so destroyed before it: the batch ends while the request
    // still stands.
    const StResizeLines batch(sheet, Axis::kRows);
    std::vector<int32_t> rows;
    for (const tsRange& range : ComputeFormulas(sheet, std::move(cells))) {
        rows.clear();
        for (const auto [position, cell] : sheet.CellsIn(range)) {
            if (!cell->IsEmpty()) rows.push_back(position.row);
        }
        // Rows of the linked extent count even where CellsIn yields no filled cell.
        if (const tsRange linked = sheet.GetLinkedExtent().Intersection(range); !linked.IsEmpty()) {
            for (int32_t row = linked.top; row <= linked.bottom; ++row) rows.push_back(row);
        }
        // Only equal neighbours are dropped, so the rows must be in order. Three filled cells in
        // row 5 then cause one measurement.
        if (!std::ranges::is_sorted(rows)) std::ranges::sort(rows);
        rows.erase(std::ranges::unique(rows).begin(), rows.end());
        for (const int32_t row : rows) sheet.GrowRowToFit(row, range.left, range.right);
    }
}
