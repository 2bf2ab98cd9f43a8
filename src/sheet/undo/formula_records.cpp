#include "sheet/undo/formula_records.h"

#include <algorithm>
#include <set>
#include <utility>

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

}  // namespace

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

void tsLostReferences::KeepRanges(tsTessera& sheet, const tsLineSpan& lines, const tsLineSpan& lines_after,
                                  const tsDeletion& deletion, const tsSheetChanges& beyond) {
    std::set<tsCellPosition> kept;
    for (const Formula& formula : formulas_) kept.insert(formula.cell);
    tsSheetChanges with_lines{tsInsertion{lines}};
    with_lines.insert(with_lines.end(), beyond.begin(), beyond.end());
    // The cells have followed the deletion, but not yet what they refer to.
    for (const auto [position, cell] : sheet.AllCells()) {
        const tsCellFormula* formula = AsFormula(static_cast<tsCellData*>(cell));
        if (!formula || kept.contains(position)) continue;
        const tsReferenceList present = GetReferences(formula->GetCode());
        if (std::ranges::none_of(present, [](const auto& token) { return token.count == 2; })) continue;

        const auto follow = [&](const tsSheetChanges& changes) {
            std::pair place(PositionBefore(position, deletion), present);
            for (const tsSheetChange& change : changes)
                FollowInReferences(sheet, place.second, place.first, change);
            return place;
        };
        const auto whole = follow(with_lines);
        if (follow({deletion, tsInsertion{lines_after}}) == whole) continue;
        const tsReferenceList narrowed = follow({deletion}).second;
        formulas_.push_back({position, {tsDeletion{lines_after}, whole.first, whole.second, narrowed}});
    }
}

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    if (running_.sheet == &sheet) {
        running_.formulas->push_back({cell, std::move(revivals)});
    } else if (tsLostReferences* lost = sheet.UndoMgr().LostReferences()) {
        lost->formulas_.push_back({cell, std::move(revivals)});
    } else if (awaiting_ && std::holds_alternative<tsDeletion>(revivals.change)) {
        awaiting_->formulas_.push_back({cell, std::move(revivals)});
    }
}
