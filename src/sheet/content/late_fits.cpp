/*
 * Grows rows to fit their cells at once, except for formulas while a scope for the same sheet and
 * the same host call is listed: it collects them, and FitRows measures them all at the end.
 */
#include "sheet/content/late_fits.h"

#include <algorithm>

#include "host/engine/incoming_call.h"
#include "model/formula/calc_request.h"
#include "sheet/tessera.h"

StLateFits::StLateFits(tsTessera& sheet)
    : sheet_(sheet), call_(StHostCall::GetCurrent()), formulas_(sheet, {}) {}

bool StLateFits::TakesFormulaOf(const tsTessera& sheet) const {
    return &sheet == &sheet_ && call_ == StHostCall::GetCurrent();
}

void StLateFits::FitRowOf(tsTessera& sheet, tsCellPosition cell) {
    if (!sheet.LineOptions(Axis::kRows).auto_fit) return;
    const tsCellData* data = sheet.GetCellData(cell);
    if (data && data->IsFormula()) {
        for (StLateFits* fits : GetListed()) {
            // The first scope that accepts the formula takes it alone, and the row is not measured
            // here.
            if (fits->TakesFormulaOf(sheet)) return fits->formulas_.Add(cell);
        }
    }
    sheet.GrowRowToFit(cell.row, cell.column, cell.column);
}

void StLateFits::FitRows() {
    // From the top, a running total goes on from the one above.
    std::vector<tsCellPosition> formulas = formulas_.GetAll();
    std::ranges::sort(formulas);
    const StCalcRequest request;
    for (const tsCellPosition cell : formulas) sheet_.GrowRowToFit(cell.row, cell.column, cell.column);
}
