/*
 * Keeps the references that formulas lose through a change, so that the opposite change can give
 * them back. Run hands what is kept to the formulas before it makes the change, and whatever is
 * lost meanwhile comes in through Record and fills the same map anew. Other changes to the sheet
 * are only queued by Follow. CatchUp applies them before the map is next used, so code that reads
 * or adds entries must call it first.
 */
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

using Kind = tsChangeMark::Kind;

/// Enough for a program that inserts many rows here and there. Undo makes up for it.
constexpr size_t kMostLateChanges = 4096;

/// A program often inserts many rows one by one, each below or above the last. They become one insertion.
void AddLateChange(tsSheetChanges& changes, const tsSheetChange& change) {
    // After an insertion of 3 rows at row 5, one at row 8 continues it, since 8 - 5 is not more
    // than 3, and so does one at row 5. One at row 9 or row 4 stands by itself, and so does one
    // that has a list_start.
    const auto* next = std::get_if<tsInsertion>(&change);
    auto* last = changes.empty() ? nullptr : std::get_if<tsInsertion>(&changes.back());
    const bool continues = next && last && next->list_start == 0 && last->list_start == 0 &&
                           next->lines.axis == last->lines.axis && next->lines.first >= last->lines.first &&
                           next->lines.first - last->lines.first <= last->lines.count;
    continues ? void(last->lines.count += next->lines.count) : changes.push_back(change);
}

/// Whether a step is running that finds each formula where it has left it.
bool FindsItsFormulas(const tsUndoMgr& undo) {
    return undo.IsRunning() && !undo.HasFormerLists() && !undo.RunsBesideOthers() && !undo.HasOtherFormulas();
}

/// Without `adjusted`, whatever the formula refers to by now is replaced.
void HandBack(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell));
    if (!formula) return;
    // Without a record of what the formula refers to by now, its present references stand in, if
    // there are as many and each has as many corners as the kept one. Otherwise `adjusted` stays
    // empty.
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
    // Only corners count, not what lies between them. If rows 5 to 7 go, B3:B6 loses its corner in
    // row 6, while B3:B9 keeps both. The formula's cell is needed to work out which line a corner
    // designates.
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
        // Each deletion has to be tested against the formula as the changes before it have left
        // it. After the last one there is nothing more to test.
        if (&change != &changes.back()) formula = formula.After(sheet, {change});
    }
    return false;
}

tsLosingFormulas FindLosingFormulas(tsTessera& sheet, const tsDeletion& deletion) {
    tsLosingFormulas found;
    for (const auto [position, cell] : sheet.AllCells()) {
        tsCellFormula* formula = AsFormula(cell);
        if (!formula) continue;
        // Takes the cell's position as the one after the deletion and works back to the one before
        // it, which is also the key of the result.
        tsPlacedReferences before{PositionBefore(position, deletion), GetReferences(formula->GetCode())};
        if (LosesReferences(sheet, before, {deletion}))
            found.insert({before.cell, {before, before.After(sheet, {deletion})}});
    }
    return found;
}

// Shared by all records: it names the sheet and the record for which a change is being made, so
// that Record knows where a loss belongs.
tsLostReferences::Running tsLostReferences::running_;

void tsLostReferences::Run(tsTessera& sheet, const tsSheetChange& change, const std::function<void()>& make) {
    // What they refer to by now may depend on the way on which they have come back here.
    if (FindsItsFormulas(sheet.UndoMgr())) {
        for (auto& [cell, revivals] : formulas_) revivals.adjusted.clear();
    }
    CatchUp(sheet);
    // The formulas must have their pending references before make() runs, as the change itself
    // revives them. The map is emptied at the same time, so that afterwards it holds only what
    // this change has cost.
    for (auto& [cell, revivals] : std::exchange(formulas_, {})) HandBack(sheet, cell, std::move(revivals));
    const std::vector<tsListRows> lists = sheet.Links().GetLists();
    {
        // A change may run within another, so the outer one is put back at the end, also if make()
        // throws.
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
    AddLateChange(late_changes_, change);
    for (const tsSheetChange& before : beyond) AddLateChange(late_beyond_, before);
    if (std::max(late_changes_.size(), late_beyond_.size()) >= kMostLateChanges) CatchUp(sheet);
}

void tsLostReferences::CatchUp(tsTessera& sheet) {
    if (late_changes_.empty()) return;
    const tsSheetChanges changes = std::exchange(late_changes_, {});
    const tsSheetChanges beyond = std::exchange(late_beyond_, {});
    // The entries are taken out and put in again because their keys, the cells, move; changed in
    // place, one could overwrite another that is still to come. The cell and `adjusted` follow the
    // changes on the sheet as it is, the former position and references those beyond the kept
    // change. The lines of an insertion belong to the first side, those of a deletion to the
    // second. An entry is dropped once either cell has gone.
    for (auto& [place, revivals] : std::exchange(formulas_, {})) {
        tsCellPosition cell = place;
        auto& [killer, position, references, adjusted] = revivals;
        for (const tsSheetChange& change : changes) {
            if (killer.kind == Kind::kInsertion) killer.lines = SpanAfter(killer.lines, change);
            FollowInReferences(sheet, adjusted, cell, change);
        }
        for (const tsSheetChange& change : beyond) {
            if (killer.kind == Kind::kDeletion) killer.lines = SpanAfter(killer.lines, change);
            FollowInReferences(sheet, references, position, change);
        }
        if (cell.IsCell() && position.IsCell()) formulas_.insert_or_assign(cell, std::move(revivals));
    }
}

void tsLostReferences::Keep(tsTessera& sheet, const tsPlacedReferences& formula,
                            const tsPlacedReferences& former, const tsSheetChange& killer) {
    if (!formula.cell.IsCell() || !former.cell.IsCell()) return;
    // The new entry already describes the sheet as it is now, so changes still waiting must be
    // applied to the older ones before it joins them.
    CatchUp(sheet);
    formulas_.insert_or_assign(formula.cell, tsRevivalList{tsChangeMark::Of(killer), former.cell,
                                                           former.references, formula.references});
}

tsPlacedReferences tsLostReferences::GetFormer(tsTessera& sheet, const tsPlacedReferences& formula,
                                               const tsSheetChanges& reverse) {
    CatchUp(sheet);
    // The kept references are right only while the formula still refers to what it did after the
    // loss. If it has been changed since, or nothing was kept, the reverse changes give the best
    // answer, without what was lost.
    const auto lost = formulas_.find(formula.cell);
    if (lost != formulas_.end() && std::ranges::equal(lost->second.adjusted, formula.references, AreAlike))
        return {lost->second.position, lost->second.references};
    return formula.After(sheet, reverse);
}

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    // A loss during Run goes to the record that is running, if it is for this sheet. Otherwise the
    // undo manager names one, and if there is none the loss is not kept.
    tsLostReferences* lost = running_.sheet == &sheet ? running_.lost : sheet.UndoMgr().LostReferences();
    if (!lost) return;
    lost->CatchUp(sheet);
    lost->formulas_.insert_or_assign(cell, std::move(revivals));
}
