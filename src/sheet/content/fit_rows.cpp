#include "sheet/content/fit_rows.h"

#include <algorithm>

#include "model/formula/calc_request.h"
#include "model/styles/styled_text.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/resize_lines.h"
#include "sheet/tessera.h"

bool AreEquallyTall(const tsTessera& sheet, int32_t first_row, int32_t last_row) {
    const int32_t height = sheet.GetRowHeight(0, Zoom::kUnzoomed);
    for (const auto [row, stored] : sheet.Rows().GetStoredLines().Between(first_row, last_row)) {
        if (sheet.GetRowHeight(row, Zoom::kUnzoomed) != height) return false;
    }
    return true;
}

int32_t GetTextRowHeight(const tsTessera& sheet) {
    const tsDocumentStyles& styles = sheet.Styles();
    return std::max(GetLineHeightOf(styles.default_cell.font, styles.fonts),
                    GetLineHeightOf(styles.default_header.font, styles.fonts)) +
           kRowPadding;
}

bool IsFitted(tsTessera& sheet, int32_t row) {
    if (row > sheet.GetRowCount() || sheet.HasNoHeight(row)) return false;
    const int32_t height = sheet.GetRowHeight(row, Zoom::kUnzoomed);
    // Blank rows have the default height. Somebody may have chosen that, as for labels.
    const bool is_chosen =
        height == sheet.GetRowHeight(0, Zoom::kUnzoomed) && height > GetTextRowHeight(sheet);
    return !is_chosen && height == sheet.GetDefaultRowHeight(row, 1, kEndOfSheet);
}

void GrowRowsToFit(tsTessera& sheet, VCellRangeList cells) {
    if (!sheet.LineOptions(Axis::kRows).auto_fit) return;
    // To measure a formula is to compute it.
    const StCalcRequest request;
    const StResizeLines batch(sheet, Axis::kRows);
    std::vector<int32_t> rows;
    for (const tsRange& range : ComputeFormulas(sheet, std::move(cells))) {
        rows.clear();
        for (const auto [position, cell] : sheet.CellsIn(range)) {
            if (!cell->IsEmpty()) rows.push_back(position.row);
        }
        if (const tsRange linked = sheet.GetLinkedExtent().Intersection(range); !linked.IsEmpty()) {
            for (int32_t row = linked.top; row <= linked.bottom; ++row) rows.push_back(row);
        }
        if (!std::ranges::is_sorted(rows)) std::ranges::sort(rows);
        rows.erase(std::ranges::unique(rows).begin(), rows.end());
        for (const int32_t row : rows) sheet.GrowRowToFit(row, range.left, range.right);
    }
}
