#include "sheet/undo/formula_records.h"

#include <utility>

#include "core/scope_exit.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

void HandBack(tsTessera& sheet, tsCellPosition cell, const tsRevivalList& revivals) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell));
    if (!formula) return;
    formula->SetPendingRevivals(revivals);
    sheet.Dependencies().NoteRevival(cell);
}

}  // namespace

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

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    if (running_.sheet == &sheet) {
        running_.formulas->push_back({cell, std::move(revivals)});
    } else {
        sheet.UndoMgr().Add<tsUndoInvalidateRefsInFormula>(cell, std::move(revivals));
    }
}
