#include "sheet/undo/formula_records.h"

#include <algorithm>
#include <span>
#include <utility>

#include "core/is_between.h"
#include "core/scope_exit.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/formula_changes.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Enough for a program that inserts many rows one by one. Undo makes up for it.
constexpr size_t kMostLateMoves = 4096;

/// Whether a step is running that finds each formula where it has left it.
bool FindsItsFormulas(const tsUndoMgr& undo) {
    return undo.IsRunning() && !undo.HasFormerLists() && !undo.RunsBesideOthers() && !undo.HasOtherFormulas();
}

/// Without `adjusted`, whatever the formula refers to by now is replaced.
void HandBack(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell));
    if (!formula) return;
    if (revivals.adjusted.empty()) {
        tsReferenceList present = GetReferences(formula->GetCode());
        const auto count = &tsReferenceToken::count;
        if (std::ranges::equal(present, revivals.references, {}, count, count))
            revivals.adjusted = std::move(present);
    }
    formula->SetPendingRevivals(revivals);
    sheet.Dependencies().NoteRevival(cell);
    if (tsStepFormulas* formulas = sheet.UndoMgr().StepFormulas()) formulas->LeaveToStep(formula);
}

/// Whether it has a corner there.
bool LosesCorner(const tsReferenceToken& reference, tsCellPosition cell, const tsLineSpan& lines) {
    const auto corners = std::span(reference.corners).first(reference.count);
    return std::ranges::any_of(corners, [&](const tsTokenCellRef& corner) {
        const tsRefPart& part = corner[lines.axis];
        return part.IsPlain() && IsBetween(part.Designated(cell[lines.axis]), lines.first, lines.Last());
    });
}

}  // namespace

tsPlacedReferences tsPlacedReferences::After(tsTessera& sheet, const tsSheetChanges& changes) const {
    tsPlacedReferences then = *this;
    for (const tsSheetChange& change : changes) FollowInReferences(sheet, then.references, then.cell, change);
    return then;
}

bool LosesReferences(tsTessera& sheet, tsPlacedReferences formula, const tsSheetChanges& changes) {
    for (const tsSheetChange& change : changes) {
        const auto* deletion = std::get_if<tsDeletion>(&change);
        const auto is_lost = [&](const tsReferenceToken& reference) {
            return LosesCorner(reference, formula.cell, deletion->lines);
        };
        if (deletion && std::ranges::any_of(formula.references, is_lost)) return true;
        if (&change != &changes.back()) formula = formula.After(sheet, {change});
    }
    return false;
}

tsLosingFormulas FindLosingFormulas(tsTessera& sheet, const tsDeletion& deletion) {
    tsLosingFormulas found;
    for (const auto [position, cell] : sheet.AllCells()) {
        tsCellFormula* formula = AsFormula(cell);
        if (!formula) continue;
        tsPlacedReferences before{PositionBefore(position, deletion), GetReferences(formula->GetCode())};
        if (LosesReferences(sheet, before, {deletion}))
            found.insert({before.cell, {before, before.After(sheet, {deletion})}});
    }
    return found;
}

tsLostReferences::Running tsLostReferences::running_;

void tsLostReferences::Run(tsTessera& sheet, const tsSheetChange& change, const std::function<void()>& make) {
    // What they refer to by now may depend on the way on which they have come back here.
    if (FindsItsFormulas(sheet.UndoMgr())) {
        for (auto& [cell, revivals] : formulas_) revivals.adjusted.clear();
    }
    CatchUp(sheet);
    for (auto& [cell, revivals] : std::exchange(formulas_, {})) HandBack(sheet, cell, std::move(revivals));
    const std::vector<tsListRows> lists = sheet.Links().GetLists();
    {
        const Running outer = std::exchange(running_, {&sheet, this});
        const ScopeExit restore([&] { running_ = outer; });
        make();
    }
    // Deleted rows may have been the last ones of a list.
    const bool have_gone = std::holds_alternative<tsDeletion>(change);
    if (tsStepFormulas* formulas = sheet.UndoMgr().StepFormulas())
        formulas->Follow(change, have_gone ? lists : sheet.Links().GetLists());
}

void tsLostReferences::Follow(tsTessera& sheet, const tsSheetChange& change, const tsSheetChanges& beyond) {
    if (formulas_.empty()) return;
    late_moves_.push_back({change, beyond});
    if (late_moves_.size() == kMostLateMoves) CatchUp(sheet);
}

void tsLostReferences::CatchUp(tsTessera& sheet) {
    if (late_moves_.empty()) return;
    const std::vector<LateMove> late_moves = std::exchange(late_moves_, {});
    for (auto& [place, revivals] : std::exchange(formulas_, {})) {
        tsCellPosition cell = place;
        auto& [killer, position, references, adjusted] = revivals;
        for (const auto& [change, beyond] : late_moves) {
            if (auto* gone = std::get_if<tsDeletion>(&killer)) {
                for (const tsSheetChange& before : beyond) gone->lines = SpanAfter(gone->lines, before);
            } else if (auto* present = std::get_if<tsInsertion>(&killer)) {
                present->lines = SpanAfter(present->lines, change);
            }
            FollowInReferences(sheet, adjusted, cell, change);
            for (const tsSheetChange& before : beyond)
                FollowInReferences(sheet, references, position, before);
        }
        if (cell.IsCell() && position.IsCell()) formulas_.insert_or_assign(cell, std::move(revivals));
    }
}

void tsLostReferences::Keep(tsTessera& sheet, const tsPlacedReferences& formula,
                            const tsPlacedReferences& former, const tsSheetChange& killer) {
    if (!formula.cell.IsCell() || !former.cell.IsCell()) return;
    CatchUp(sheet);
    formulas_.insert_or_assign(formula.cell,
                               tsRevivalList{killer, former.cell, former.references, formula.references});
}

tsPlacedReferences tsLostReferences::GetFormer(tsTessera& sheet, const tsPlacedReferences& formula,
                                               const tsSheetChanges& reverse) {
    CatchUp(sheet);
    const auto lost = formulas_.find(formula.cell);
    if (lost != formulas_.end() && std::ranges::equal(lost->second.adjusted, formula.references, AreAlike))
        return {lost->second.position, lost->second.references};
    return formula.After(sheet, reverse);
}

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    tsLostReferences* lost = running_.sheet == &sheet ? running_.lost : sheet.UndoMgr().LostReferences();
    if (!lost) return;
    lost->CatchUp(sheet);
    lost->formulas_.insert_or_assign(cell, std::move(revivals));
}
