#include "sheet/undo/formula_records.h"

#include <algorithm>
#include <set>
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

void HandBack(tsTessera& sheet, tsCellPosition cell, const tsRevivalList& revivals) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell));
    if (!formula) return;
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

std::vector<tsPlacedReferences> FindLosingFormulas(tsTessera& sheet, const tsDeletion& deletion) {
    std::vector<tsPlacedReferences> found;
    for (const auto [position, cell] : sheet.AllCells()) {
        tsCellFormula* formula = AsFormula(static_cast<tsCellData*>(cell));
        if (!formula) continue;
        tsPlacedReferences present{PositionBefore(position, deletion), GetReferences(formula->GetCode())};
        const auto is_lost = [&](const tsReferenceToken& reference) {
            return LosesCorner(reference, present.cell, deletion.lines);
        };
        if (std::ranges::any_of(present.references, is_lost)) found.push_back(std::move(present));
    }
    return found;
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

void tsLostReferences::Follow(tsTessera& sheet, const tsSheetChange& change, const tsSheetChanges& beyond) {
    std::erase_if(formulas_, [&](Formula& entry) {
        auto& [killer, position, references, adjusted] = entry.revivals;
        if (auto* gone = std::get_if<tsDeletion>(&killer)) {
            for (const tsSheetChange& before : beyond) gone->lines = SpanAfter(gone->lines, before);
        } else if (auto* present = std::get_if<tsInsertion>(&killer)) {
            present->lines = SpanAfter(present->lines, change);
        }
        FollowInReferences(sheet, adjusted, entry.cell, change);
        for (const tsSheetChange& before : beyond) FollowInReferences(sheet, references, position, before);
        return !entry.cell.IsCell() || !position.IsCell();
    });
}

void tsLostReferences::KeepRanges(tsTessera& sheet, const std::vector<tsPlacedReferences>& formulas,
                                  const tsLineSpan& lines, const tsLineSpan& lines_after,
                                  const tsSheetChanges& changes, const tsSheetChanges& beyond) {
    std::set<tsCellPosition> kept;
    for (const Formula& formula : formulas_) kept.insert(formula.cell);
    tsSheetChanges with_lines{tsInsertion{lines}};
    with_lines.insert(with_lines.end(), beyond.begin(), beyond.end());
    for (const tsPlacedReferences& formula : formulas) {
        const tsPlacedReferences narrowed = formula.After(sheet, changes);
        if (!narrowed.cell.IsCell() || kept.contains(narrowed.cell)) continue;
        const tsPlacedReferences whole = formula.After(sheet, with_lines);
        if (narrowed.After(sheet, {tsInsertion{lines_after}}) == whole) continue;
        formulas_.push_back(
            {narrowed.cell, {tsDeletion{lines_after}, whole.cell, whole.references, narrowed.references}});
    }
}

void tsLostReferences::Keep(tsTessera& sheet, const std::vector<tsPlacedReferences>& formulas,
                            const tsDeletion& deletion) {
    for (const tsPlacedReferences& formula : formulas) {
        const tsPlacedReferences left = formula.After(sheet, {deletion});
        if (left.cell.IsCell())
            formulas_.push_back({left.cell, {deletion, formula.cell, formula.references, left.references}});
    }
}

tsPlacedReferences tsLostReferences::GetFormer(tsTessera& sheet, const tsPlacedReferences& formula,
                                               const tsSheetChanges& reverse) const {
    const auto lost = std::ranges::find(formulas_, formula.cell, &Formula::cell);
    if (lost != formulas_.end() && lost->revivals.adjusted == formula.references)
        return {lost->revivals.position, lost->revivals.references};
    return formula.After(sheet, reverse);
}

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    if (running_.sheet == &sheet) {
        running_.formulas->push_back({cell, std::move(revivals)});
    } else if (tsLostReferences* lost = sheet.UndoMgr().LostReferences()) {
        lost->formulas_.push_back({cell, std::move(revivals)});
    }
}
