#include "sheet/undo/formula_records.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/scope_exit.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/formula_changes.h"
#include "sheet/undo/undo_manager.h"

namespace {

void HandBack(tsTessera& sheet, tsCellPosition cell, const tsRevivalList& revivals) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell));
    if (!formula) return;
    formula->SetPendingRevivals(revivals);
    sheet.Dependencies().NoteRevival(cell);
    if (tsStepFormulas* formulas = sheet.UndoMgr().StepFormulas()) formulas->LeaveToStep(formula);
}

/// Cells have moved after a deletion or a move that has killed the references. False when nothing can
/// restore them any more.
bool Follow(tsTessera& sheet, tsRevivalList& revivals, const tsSheetChange& change) {
    const std::optional<tsCellPosition> from = PositionAfter(revivals.position, revivals.change);
    const std::optional<tsCellPosition> to = from ? PositionAfter(*from, change) : std::nullopt;
    if (!to) return false;
    // Only a formula that has moved reads other cells after a sort.
    if (std::holds_alternative<tsReordering>(change) && *from == *to) return true;
    auto* deletion = std::get_if<tsDeletion>(&revivals.change);
    tsSheetChanges beyond{change};
    if (deletion) {
        beyond = WithLines(change, deletion->lines);
    } else if (auto* move = std::get_if<tsBlockMove>(&revivals.change)) {
        std::optional<tsFollowingMove> after = MoveAfter(*move, change, tsWay::kUndo);
        if (!after) return false;
        *move = after->move;
        beyond = std::move(after->beyond);
    } else {
        return false;
    }
    // None of them are appended to the grid.
    tsSheetExtent extent = sheet_access::GetExtent(sheet);
    extent.last_cell = {kEndOfSheet, kEndOfSheet};
    revivals.adjusted = AdjustReferences(revivals.adjusted, *from, *to, change, extent).references;
    for (const tsSheetChange& before : beyond) {
        const tsCellPosition former = revivals.position;
        revivals.position = PositionAfter(former, before).value_or(kNoCell);
        revivals.references =
            AdjustReferences(revivals.references, former, revivals.position, before, extent).references;
        if (deletion) deletion->lines = SpanAfter(deletion->lines, before);
    }
    return true;
}

}  // namespace

void tsUndoInvalidateRefsInFormula::Follow(tsTessera& sheet, const tsSheetChange& change) {
    cell_ = PositionAfter(cell_, change).value_or(kNoCell);
    if (!::Follow(sheet, revivals_, change)) cell_ = kNoCell;
}

void tsUndoInvalidateRefsInFormula::Undo(tsTessera& sheet) {
    HandBack(sheet, cell_, revivals_);
}

tsLostReferences::Running tsLostReferences::running_;

void tsLostReferences::Run(tsTessera& sheet, const tsSheetChange& change, const std::function<void()>& make) {
    for (const auto& [cell, revivals] : std::exchange(formulas_, {})) HandBack(sheet, cell, revivals);
    const std::vector<tsListRows> lists = sheet.Links().GetLists();
    {
        const Running outer = std::exchange(running_, {&sheet, &formulas_});
        const ScopeExit restore([&] { running_ = outer; });
        make();
    }
    // Deleted rows may have been the last ones of a list.
    const bool have_gone = std::holds_alternative<tsDeletion>(change);
    if (tsStepFormulas* formulas = sheet.UndoMgr().StepFormulas())
        formulas->Follow(change, have_gone ? lists : sheet.Links().GetLists());
}

void tsLostReferences::Follow(tsTessera& sheet, const tsSheetChange& change) {
    std::erase_if(formulas_, [&](Formula& entry) {
        entry.cell = PositionAfter(entry.cell, change).value_or(kNoCell);
        return !::Follow(sheet, entry.revivals, change);
    });
}

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    if (running_.sheet == &sheet) {
        running_.formulas->push_back({cell, std::move(revivals)});
    } else {
        sheet.UndoMgr().Add<tsUndoInvalidateRefsInFormula>(cell, std::move(revivals));
    }
}
