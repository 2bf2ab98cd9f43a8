#pragma once

#include <cstdint>
#include <optional>
#include <set>

#include "host/engine/incoming_call.h"
#include "sheet/undo/changed_places.h"
#include "sheet/undo/reach.h"

class tsUndoStep;

/// Tells what answers the last edit, and what is the edit itself. It goes by the host's calls: an answer
/// comes in a later one, while that of the edit is still under way.
class tsEditAnswers {
public:
    /// The present call has added a step for an edit.
    void BeginEdit(const tsUndoStep& edit);
    /// The step of the edit is no longer the last one.
    void EndEdit();
    [[nodiscard]] bool IsEditUnderWay() const { return edit_call_ && StHostCall::IsUnderWay(*edit_call_); }
    [[nodiscard]] bool IsAnswering() const;

    // What was entered is known wherever it goes. An answer that overwrites it is a step of its own, which
    // the later answers join.

    [[nodiscard]] bool IsEntered(const tsRange& cells) const;
    [[nodiscard]] bool MustStandApart(const tsUndoStep& answer) const;
    void AddAnswer(const tsUndoStep& answer, bool stands_apart);
    [[nodiscard]] bool HasOneApart() const { return has_one_apart_; }
    /// Cells have moved, and no step has recorded that.
    void Follow(const tsSheetChange& change) { entered_ = entered_.After(change); }

    /// The present call has recorded a single change, and makes it next.
    void Announce(const tsReach& change);
    void EndAnnouncement() { announcing_call_.reset(); }
    [[nodiscard]] bool IsAnnounced(tsAspect aspect, const tsRange& range) const;
    [[nodiscard]] bool IsMoveAnnounced() const;

    /// A formula's method writes into this cell. False if such a one was the last to write there.
    [[nodiscard]] bool AddFormulasCell(tsCellPosition cell) { return formulas_cells_.insert(cell).second; }
    /// Somebody else has written there.
    void ForgetFormulasCells(const tsRange& range);
    void ForgetFormulasCells() { formulas_cells_.clear(); }

    // Where methods have written in answer to an Undo or a Redo, and nobody else since. What is there is no
    // person's, though no step tells who has written it.

    void AddStepsCell(tsCellPosition cell) { steps_cells_.insert(cell); }
    [[nodiscard]] const std::set<tsCellPosition>& GetStepsCells() const { return steps_cells_; }
    void FollowStepsCells(const tsSheetChange& change);
    void ForgetStepsCells(const tsRange& range);

private:
    std::optional<uint64_t> edit_call_;
    tsChangedPlaces entered_;
    bool has_one_apart_ = false;
    std::optional<uint64_t> announcing_call_;
    tsReach announced_;
    std::set<tsCellPosition> formulas_cells_;
    std::set<tsCellPosition> steps_cells_;
};
