#include "sheet/undo/formula_records.h"

#include <utility>

#include "core/scope_exit.h"
#include "model/cells/cell_move.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

void HandBack(tsTessera& sheet, tsCellPosition cell, const tsRevivalList& revivals) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell));
    if (!formula) return;
    formula->SetPendingRevivals(revivals);
    sheet.Dependencies().NoteRevival(cell);
}

/// The change that killed the references was along the other axis.
void Follow(tsTessera& sheet, tsRevivalList& revivals, const tsLineSpan& inserted) {
    const tsSheetExtent extent = sheet_access::GetExtent(sheet);
    revivals.position = CellAfter(revivals.position, inserted);
    for (tsReferenceList* references : {&revivals.references, &revivals.adjusted}) {
        *references =
            AdjustReferences(*references, revivals.position, tsInsertion{inserted}, extent).references;
    }
}

}  // namespace

bool tsUndoInvalidateRefsInFormula::Follow(tsTessera& sheet, const tsLineSpan& inserted) {
    cell_ = CellAfter(cell_, inserted);
    ::Follow(sheet, revivals_, inserted);
    return true;
}

void tsUndoInvalidateRefsInFormula::Undo(tsTessera& sheet) {
    HandBack(sheet, cell_, revivals_);
}

tsLostReferences::Running tsLostReferences::running_;

void tsLostReferences::Run(tsTessera& sheet, const std::function<void()>& change) {
    for (const auto& [cell, revivals] : std::exchange(formulas_, {})) HandBack(sheet, cell, revivals);
    const Running outer = std::exchange(running_, {&sheet, &formulas_});
    const ScopeExit restore([&] { running_ = outer; });
    change();
}

void tsLostReferences::Follow(tsTessera& sheet, const tsLineSpan& inserted) {
    for (auto& [cell, revivals] : formulas_) {
        cell = CellAfter(cell, inserted);
        ::Follow(sheet, revivals, inserted);
    }
}

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    if (running_.sheet == &sheet) {
        running_.formulas->push_back({cell, std::move(revivals)});
    } else {
        sheet.UndoMgr().Add<tsUndoInvalidateRefsInFormula>(cell, std::move(revivals));
    }
}
