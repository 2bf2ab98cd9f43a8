/*
 * Goes by the numbers of the host's calls to tell an edit from the answers to it. BeginEdit notes
 * the call and the places entered, AddAnswer carries these places along with each further step,
 * and MustStandApart checks an answer against them. Two sets of cells also remember where methods
 * have written.
 */
#include "sheet/undo/edit_answers.h"

#include <utility>

#include "sheet/undo/undo_step.h"

namespace {

void Forget(std::set<tsCellPosition>& cells, const tsRange& range) {
    if (range.IsSingleCell()) {
        cells.erase(range.TopLeft());
    } else {
        std::erase_if(cells, [&](tsCellPosition cell) { return range.Contains(cell); });
    }
}

}  // namespace

void tsEditAnswers::BeginEdit(const tsUndoStep& edit) {
    edit_call_ = StHostCall::GetCurrent();
    has_one_apart_ = false;
    entered_ = {};
    // What has only been moved is in its former place after one Undo.
    if (!edit.MovesCells()) entered_.Add(tsAspect::kContents, edit.GetReach()[tsAspect::kContents]);
}

void tsEditAnswers::EndEdit() {
    edit_call_.reset();
    announcing_call_.reset();
}

bool tsEditAnswers::IsAnswering() const {
    return IsEditUnderWay() && edit_call_ != StHostCall::GetCurrent();
}

bool tsEditAnswers::IsEntered(const tsRange& cells) const {
    return entered_.Meet(tsAspect::kContents, cells);
}

bool tsEditAnswers::MustStandApart(const tsUndoStep& answer) const {
    return !has_one_apart_ && !answer.KeepsAllCells() &&
           entered_.Meet(tsAspect::kContents, answer.GetReach()[tsAspect::kContents]);
}

void tsEditAnswers::AddAnswer(const tsUndoStep& answer, bool stands_apart) {
    // Once set, this stays until the next BeginEdit, so later answers no longer stand apart.
    has_one_apart_ |= stands_apart;
    entered_ = answer.CarryAlong(std::move(entered_));
}

void tsEditAnswers::Announce(const tsReach& change) {
    announcing_call_ = StHostCall::GetCurrent();
    announced_ = change;
}

bool tsEditAnswers::IsAnnounced(tsAspect aspect, const tsRange& range) const {
    // An empty announcing_call_ equals no call number, so nothing counts as announced after
    // EndAnnouncement.
    return announcing_call_ == StHostCall::GetCurrent() && announced_.Covers(aspect, range);
}

bool tsEditAnswers::IsMoveAnnounced() const {
    return announcing_call_ == StHostCall::GetCurrent() && !announced_.GetMovedCells().IsEmpty();
}

void tsEditAnswers::ForgetFormulasCells(const tsRange& range) {
    Forget(formulas_cells_, range);
}

void tsEditAnswers::FollowStepsCells(const tsSheetChange& change) {
    // The set is emptied before it is refilled. If row 3 moved to 4 within the set being walked,
    // the loop could meet it again and move it to 5.
    for (const tsCellPosition cell : std::exchange(steps_cells_, {})) {
        if (const std::optional<tsCellPosition> now = PositionAfter(cell, change)) steps_cells_.insert(*now);
    }
}

void tsEditAnswers::ForgetStepsCells(const tsRange& range) {
    Forget(steps_cells_, range);
}
