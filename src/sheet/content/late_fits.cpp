#include "sheet/content/late_fits.h"

#include <algorithm>
#include <utility>

#include "model/formula/calc_request.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

StLateFits::StLateFits(tsTessera& sheet)
    : sheet_(sheet), outer_(std::exchange(innermost_, this)), call_(StHostCall::GetCurrent()) {}

bool StLateFits::TakesFormulaOf(const tsTessera& sheet) const {
    return &sheet == &sheet_ && call_ == StHostCall::GetCurrent();
}

void StLateFits::FitRowOf(tsTessera& sheet, tsCellPosition cell) {
    if (!sheet.LineOptions(Axis::kRows).auto_fit) return;
    const tsCellData* data = sheet.GetCellData(cell);
    if (innermost_ && data && data->IsFormula() && innermost_->TakesFormulaOf(sheet))
        return innermost_->formulas_.push_back(cell);
    sheet.GrowRowToFit(cell.row, cell.column, cell.column);
}

void StLateFits::FitRows() {
    // From the top, a running total goes on from the one above.
    std::ranges::sort(formulas_);
    const StCalcRequest request;
    for (const tsCellPosition cell : std::exchange(formulas_, {}))
        sheet_.GrowRowToFit(cell.row, cell.column, cell.column);
}
