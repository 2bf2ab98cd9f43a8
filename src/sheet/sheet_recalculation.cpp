/*
 * Keeps formula results up to date when cells change or move, or when a recalculation is asked
 * for. Changes go to the dependency manager, and the steps of one pass share a calculation stamp.
 * While automatic recalculation is off, changed cells are only noted as dirty, and a later pending
 * recalculation works them off. A full one instead drops the results and leaves computing to the
 * next drawing, except in an off-screen area, where it evaluates at once.
 */
#include <utility>

#include "core/scope_exit.h"
#include "host/package/area_object.h"
#include "model/formula/calc_request.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/content/entered_text.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"

namespace {

/// `visit` may change the sheet.
template <typename Visitor>
void ForEachFormula(tsTessera& sheet, Visitor visit) {
    for (const auto [position, cell] : sheet.AllCells()) {
        if (tsCellFormula* formula = AsFormula(cell)) visit(position, *formula);
    }
}

}  // namespace

// Null tells the caller that the text is no formula. Otherwise the caller owns the new cell
// content, which is not yet in the sheet.
std::unique_ptr<tsCellData> tsTessera::MakeFormulaCell(tsCellPosition cell, const VString& text) {
    const VStringView typed = text;
    if (!IsFormulaText(typed)) return nullptr;
    auto formula = std::make_unique<tsCellFormula>();
    formula->SetText(*this, typed, cell);
    return formula;
}

void tsTessera::ContentChanged(const tsRange& range) {
    const tsCalcStamp stamp = NextCalcStamp();
    // Volatile cells are computed in both modes; the switch below decides only about the
    // dependents of the range.
    dependencies_->RecalcVolatileCells(stamp);
    if (auto_recalc_) {
        dependencies_->RecalcDependentsOfRange(range, stamp);
    } else {
        dependencies_->AddDirtyCells(range, stamp);
    }
}

void tsTessera::RecalcVolatileCells() {
    dependencies_->RecalcVolatileCells(NextCalcStamp());
}

void tsTessera::RecalcRangeDependents(const tsRange& range) {
    dependencies_->RecalcDependentsOfRange(range, NextCalcStamp());
}

void tsTessera::RecalcLineDependents(const tsLineSpan& lines) {
    dependencies_->RecalcDependentsOfLines(lines.axis, lines.first, lines.Last(), NextCalcStamp());
}

void tsTessera::RecalcLinkedDependents(int32_t first_column, int32_t last_column) {
    dependencies_->RecalcDependentsOfLinkedColumns(first_column, last_column, NextCalcStamp());
    RecalcVolatileCells();
}

// Formulas that moved and formulas found through their dependencies both have to follow the move.
// Positions are gathered before any formula is altered.
void tsTessera::AdjustFormulasForMove(const tsBlockMove& move) {
    std::vector<tsCellPosition> cells;
    for (const auto [position, cell] : CellsIn(move.destination)) cells.push_back(position);
    dependencies_->CollectFormulasToAdjust(move, cells);
    // A formula may be in both groups. Following twice could shift a reference by 4 rows for a
    // move of 2, so duplicates go, and they have to be sorted next to each other for that.
    std::ranges::sort(cells);
    const auto repeated = std::ranges::unique(cells);
    cells.erase(repeated.begin(), repeated.end());
    for (const tsCellPosition position : cells) {
        if (tsCellData* cell = GetCellData(position)) cell->Follow(*this, position, move);
    }
    // Computing waits until all formulas have followed, so none reads through a reference that is
    // still to be adjusted.
    dependencies_->RecalcAdjustedFormulas();
}

void tsTessera::Recalculate(tsRecalculation what) {
    if (what == tsRecalculation::kAll) {
        RecalculateAll();
    } else {
        RecalculatePending();
    }
    // Pictures come after the cells, whose results may have just changed.
    pictures_->RefreshFromSources();
}

void tsTessera::RecalculatePending() {
    // Automatic mode is on for the length of this pass and is put back however the pass ends. When
    // SetAutoRecalc has just turned it on, the former value is already true, so it stays on.
    const bool was_automatic = std::exchange(auto_recalc_, true);
    const ScopeExit restore([&] { auto_recalc_ = was_automatic; });
    const tsCalcStamp stamp = NextCalcStamp();
    dependencies_->RecalcVolatileCells(stamp);
    dependencies_->RecalcDirtyCells(stamp);
}

void tsTessera::RecalculateAll() {
    // A method may fill the column.
    if (const auto& range = links_->GetRange()) range->ForgetValues();
    // All results are dropped before the first formula is evaluated. Otherwise an early formula
    // could read the old result of a later one.
    ForEachFormula(*this, [](tsCellPosition, tsCellFormula& formula) { formula.ForgetResult(); });
    dependencies_->Memos().Clear();
    dependencies_->RecalcReadersInOtherAreas(NextCalcStamp());

    // Drawing computes the formulas again, but an off-screen area is never drawn.
    if (RoleOfReference(GetAreaReference()) != AreaRole::kOffScreen) return Invalidate();
    const StCalcRequest request;
    ForEachFormula(
        *this, [&](tsCellPosition position, tsCellFormula& formula) { formula.Evaluate(*this, position); });
}

void tsTessera::SetAutoRecalc(bool automatic) {
    // Setting the present mode again does nothing. Turning it on first catches up with the cells
    // noted as dirty meanwhile.
    if (std::exchange(auto_recalc_, automatic) == automatic) return;
    if (automatic) return Recalculate(tsRecalculation::kPending);
    // Turning it off clears the followers, then has the manager note the outcome of each formula
    // afresh, without evaluating here.
    dependencies_->ForgetFollowers();
    ForEachFormula(*this, [&](tsCellPosition position, tsCellFormula& formula) {
        dependencies_->NoteOutcome(position, formula);
    });
}
