/*
 * Works out what a step that moves cells makes of each formula, although the step itself runs with
 * the linked lists at former row counts. The constructor notes the formulas and lists before the
 * step, Follow collects its moves translated to the present rows, and Finish corrects the
 * references and records what has changed. That record can be handed to the constructor as `last`
 * when the step runs the other way, so that formulas still as it left them get their earlier
 * references back. Finish moves the noted lists out, so it ends the object's use.
 */
#include "sheet/undo/formula_changes.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <utility>

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"

namespace {

/// Nothing when more has happened to the lists than that. Others may have begun, which are the last to grow.
std::optional<tsSheetChanges> GrowthBetween(const std::vector<tsListRows>& then,
                                            std::vector<tsListRows> now) {
    // Replays the growth list by list, by rising number, and then checks that it leads to the
    // present places. If list 1 goes from 3 rows to 5 and list 2 lies below it at row 10, list 2
    // must now be at row 12; at row 13 something else has happened and there is no answer. The
    // place of an empty list is not compared.
    tsSheetChanges growth;
    std::ranges::sort(now, {}, &tsListRows::number);
    std::map<uint32_t, tsLineSpan> lists;
    for (const auto& [number, rows] : then) lists[number] = rows;
    for (const auto& [number, rows] : now) {
        const tsLineSpan former = lists.try_emplace(number, Axis::kRows, rows.first, 0).first->second;
        if (former.count == rows.count) continue;
        growth.push_back(ResizeOf(former, rows.count));
        for (auto& [other, span] : lists) span = SpanAfter(span, growth.back());
        // Set outright, so that the list's own count does not hang on how SpanAfter takes rows
        // that come at its end.
        lists[number] = {Axis::kRows, former.first, rows.count};
    }
    const bool are_same = std::ranges::all_of(now, [&](const tsListRows& list) {
        const tsLineSpan& grown = lists[list.number];
        return grown.count == list.rows.count && (grown.count == 0 || grown.first == list.rows.first);
    });
    return are_same ? std::optional(growth) : std::nullopt;
}

/// The references of a formula after the changes. It goes along.
tsReferenceList ReferencesAfter(tsTessera& sheet, tsFormulaChanges::Formula& formula,
                                const tsSheetChanges& changes) {
    tsReferenceList references = GetReferences(formula.code);
    for (const tsSheetChange& change : changes) FollowInReferences(sheet, references, formula.cell, change);
    return references;
}

/// Gives the formula in this cell other references.
void Refer(tsTessera& sheet, tsCellFormula& formula, tsCellPosition cell, const tsReferenceList& references) {
    const tsReferenceList present = GetReferences(formula.GetCode());
    if (references.size() != present.size() || references == present) return;
    const tsLineSpan none{Axis::kRows, kEndOfSheet, 0};
    // An insertion of no lines at the end of the sheet shifts nothing. It serves to make the
    // formula take up the pending references, whose mark names a deletion of the same empty span.
    formula.SetPendingRevivals({{tsChangeMark::Kind::kDeletion, none}, cell, references, present});
    formula.InsertLines(sheet, cell, none);
}

}  // namespace

tsStepFormulas::tsStepFormulas(tsTessera& sheet, const tsFormulaChanges* last, const tsListGrowth& growth)
    : sheet_(sheet), growth_(growth), lists_(sheet.Links().GetLists()) {
    for (const auto [position, cell] : sheet.AllCells()) {
        tsCellFormula* formula = AsFormula(cell);
        if (!formula) continue;
        // The map is keyed by address, so the mark is needed as well: it tells a formula noted
        // here from another that is put in its place later.
        formula->Mark();
        formulas_.emplace(formula, Present{{position, formula->GetCode()}});
    }
    const auto grown = last ? GrowthBetween(last->lists_after, lists_) : std::nullopt;
    if (!grown) return;
    former_lists_ = last->lists_before;
    // Carries the state that the last run left over the growth since then. Only a formula that
    // still refers to exactly that counts as untouched and may become again what it was.
    for (auto [before, after] : last->formulas) {
        const tsReferenceList left = ReferencesAfter(sheet, after, *grown);
        const tsCellFormula* formula = AsFormula(sheet.GetCellData(after.cell));
        if (formula && GetReferences(formula->GetCode()) == left) former_.push_back(std::move(before));
    }
}

void tsStepFormulas::Follow(const tsSheetChange& move, const std::vector<tsListRows>& lists) {
    const auto present = ChangesBefore({move}, tsListPlaces(lists), -growth_);
    // A range would not follow cells that move in parts.
    if (!present || present->size() > 1) moves_.reset();
    if (moves_) std::ranges::copy(*present, std::back_inserter(*moves_));
}

void tsStepFormulas::LeaveToStep(const tsCellData* formula) {
    if (const auto found = formulas_.find(formula); found != formulas_.end())
        found->second.is_left_to_step = true;
}

std::shared_ptr<const tsFormulaChanges> tsStepFormulas::Finish() {
    auto changes = std::make_shared<tsFormulaChanges>();
    changes->lists_before = std::move(lists_);
    changes->lists_after = sheet_.Links().GetLists();
    if (const auto grown = GrowthBetween(former_lists_, changes->lists_after)) {
        // These go first and are then left to the step, so that the loop below records them
        // without applying the moves to them.
        for (Formula& former : former_) {
            const tsReferenceList references = ReferencesAfter(sheet_, former, *grown);
            tsCellFormula* formula = AsFormula(sheet_.GetCellData(former.cell));
            if (!formula || !formula->IsMarked()) continue;
            Refer(sheet_, *formula, former.cell, references);
            LeaveToStep(formula);
        }
    }
    for (const auto [position, cell] : sheet_.AllCells()) {
        tsCellFormula* formula = AsFormula(cell);
        const auto found = formulas_.find(formula);
        // A method of the host may have put another formula there.
        if (found == formulas_.end() || !formula->IsMarked()) continue;
        const auto& [before, is_left_to_step] = found->second;
        if (formula->GetCode().IsCopyOf(before.code)) continue;
        // The noted formula is taken through the moves, which changes its cell too. Its references
        // are used only if that leads to the cell where the formula really is. If the moves could
        // not be told, it keeps what it has.
        if (moves_ && !is_left_to_step) {
            Formula moved = before;
            const tsReferenceList references = ReferencesAfter(sheet_, moved, *moves_);
            if (moved.cell == position) Refer(sheet_, *formula, position, references);
        }
        changes->formulas.push_back({before, {position, formula->GetCode()}});
    }
    sheet_.Dependencies().RecalcAdjustedFormulas();
    return changes;
}
