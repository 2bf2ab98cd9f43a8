#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "sheet/undo/undo.h"

/// Records that run together: undone from the last to the first, and redone from the first to the last. The
/// step also knows what has changed since without a record, and leaves out what would destroy that.
class tsUndoStep {
public:
    /// `action` names the step. Without one, its first record does.
    explicit tsUndoStep(tsUndoAction action = tsUndoAction::kNone) : action_(action) {}

    void Add(std::unique_ptr<tsUndo> record);
    /// Adds what something has overwritten that the other records' change has set off, and would set off
    /// again until they are undone.
    void AddBeneath(std::unique_ptr<tsUndo> record);
    /// Takes over the records of a step that belongs to this one.
    void Add(tsUndoStep step);

    [[nodiscard]] tsUndoAction GetActionId() const { return action_; }
    /// What all its records overwrite.
    [[nodiscard]] const tsReach& GetReach() const { return reach_; }
    [[nodiscard]] bool MovesCells() const { return !moves_.empty(); }

    // Changes that left no record, all at their places just before the step runs.

    /// False when the step cannot run any more.
    [[nodiscard]] bool NoteChange(tsAspect aspect, const tsRange& range);
    /// Whether the changes leave anything to do.
    [[nodiscard]] bool IsOfUse() const;
    /// Treats what the program has done where `is_locked(range)` as if it had left no record: a person cannot
    /// take it back. False when the step cannot run any more.
    [[nodiscard]] bool LeaveToProgram(const std::function<bool(const tsRange&)>& is_locked);
    /// Drops the records that would destroy one of the changes.
    void LeaveOutRecords();
    /// Answers, and forgets, where the changes are once the step has run.
    [[nodiscard]] tsChangedPlaces PassOnChanges();

    // What may keep a person from running it.

    /// The cells that get former contents, each by itself. What the step has locked or unlocked itself is not
    /// among them.
    [[nodiscard]] std::vector<tsRange> ListCellsPutBack() const;
    /// Cells that it moves or takes away, and that have got other styles since.
    [[nodiscard]] VCellRangeList ListRestyledCellsMoved() const;
    [[nodiscard]] bool MeetsLockedPicture() const;

    /// Undoes it and redoes it in turn.
    void Run(tsTessera& sheet);

private:
    /// Calls `visit(pointer to a record)` in the order in which they run.
    template <typename Visitor>
    void ForEachInTurn(Visitor visit);

    std::deque<std::unique_ptr<tsUndo>> records_;
    std::ptrdiff_t beneath_count_ = 0;      ///< Of the first ones, which `AddBeneath` has added.
    std::vector<const tsUndoMove*> moves_;  ///< Those among the records.
    tsUndoAction action_;
    tsWay way_ = tsWay::kUndo;
    tsReach reach_;
    tsReach stakes_;  ///< Of its moves.
    tsChangedPlaces changes_;
};
