#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "sheet/undo/formula_records.h"
#include "sheet/undo/list_growth.h"
#include "sheet/undo/undo.h"

class StLateFits;
class tsOpenDocument;

/// What an unrecorded move of cells would have been at some time in the history.
struct tsFormerMove {
    tsSheetChanges changes;
    tsListPlaces lists;  ///< After all of them.
    /// What the program has deleted, or moved other cells over, as it was before all of them. What steps
    /// would do in these cells is left out.
    VCellRangeList deleted = {};
    /// For lines that are just going: those that refer to them, with what they would have been before the
    /// changes, and what undoing or redoing all newer steps makes of them.
    tsLosingFormulas losing_formulas = {};
};

/// Records that run together: undone from the last to the first, and redone from the first to the last. The
/// step also knows what has changed since without a record, and leaves out what would destroy that.
class tsUndoStep {
public:
    /// Whether cells that the step reaches are locked now: for contents all of them, for styles any.
    using LockTest = std::function<bool(tsAspect, const tsRange&)>;

    /// `action` names the step. Without one, its first record does. `way` is the one that it runs next.
    explicit tsUndoStep(tsUndoAction action = tsUndoAction::kNone, tsWay way = tsWay::kUndo)
        : action_(action), way_(way) {}

    /// The caller keeps the record if there is no memory for it.
    void Add(std::unique_ptr<tsUndo>&& record);
    /// Adds one that has to run before the others.
    void AddRan(std::unique_ptr<tsUndo> record);
    /// Adds what something has overwritten that the other records' change has set off, and would set off
    /// again until they are undone.
    void AddBeneath(std::unique_ptr<tsUndo> record);
    /// Takes over the records of a step that belongs to this one. It keeps those for which there is no
    /// memory.
    void Add(tsUndoStep&& step);

    /// See `tsUndo::TakeOver`.
    [[nodiscard]] bool TakeOver(const tsUndoStep& next) {
        // One that has been left out is null.
        return records_.size() == 1 && records_.front() && next.records_.size() == 1 &&
               records_.front()->TakeOver(*next.records_.front());
    }

    [[nodiscard]] size_t GetRecordCount() const { return records_.size(); }
    [[nodiscard]] tsUndoAction GetActionId() const { return action_; }
    /// What all its records overwrite.
    [[nodiscard]] const tsReach& GetReach() const { return reach_; }
    [[nodiscard]] bool MovesCells() const { return !moves_.empty(); }
    [[nodiscard]] bool ChangesOnlyContents() const;
    /// Whether a program has made all its changes.
    [[nodiscard]] bool IsPrograms() const;
    /// Those that its last move kills; null for none.
    [[nodiscard]] tsLostReferences* LostReferences() const {
        return moves_.empty() ? nullptr : moves_.back()->LostReferences();
    }
    /// Takes out the cells that one of its records has changed. Those that a program has changed last are
    /// added to the others.
    void TakeWrittenCells(std::set<tsCellPosition>& cells, std::set<tsCellPosition>& programs);
    /// Adds the cells that its records have changed, and whether a person was the last to do so. `unrecorded`
    /// is where a program has done so since without a record; the step adds its own.
    void ListWrittenCells(tsChangedPlaces& unrecorded, std::map<tsCellPosition, bool>& written);
    /// Whether it has at most given cells other places.
    [[nodiscard]] bool KeepsAllCells() const;
    /// Where the places from before it are, now that it has been made or has run.
    [[nodiscard]] tsChangedPlaces CarryAlong(tsChangedPlaces places) const;
    /// How it has moved cells, now that it has been made or has run.
    [[nodiscard]] tsSheetChanges ListMoves(const tsTessera& sheet) const;

    // Changes that left no record, all at their places just before the step runs.

    /// False when the step would have to destroy such a change.
    [[nodiscard]] bool NoteChange(tsAspect aspect, const tsRange& range);
    /// Whether it would have to destroy such a change.
    [[nodiscard]] bool TakesAway(tsAspect aspect, const tsRange& range) const;
    /// Whether the changes leave anything to do.
    [[nodiscard]] bool IsOfUse();
    /// Treats what the program has done in locked cells, or forbids, as if it had left no record: a person
    /// cannot take it back. False when the step cannot run any more.
    [[nodiscard]] bool LeaveToProgram(const tsTessera& sheet, const LockTest& is_locked);
    /// Drops the records that would destroy one of the changes.
    void LeaveOutRecords();
    /// Answers, and forgets, where the changes are once the step has run.
    [[nodiscard]] tsChangedPlaces PassOnChanges();
    /// Whether contents were among those that it has passed on. What it puts back may not fit them, whichever
    /// way it runs.
    [[nodiscard]] bool RunsBesideOthers() const { return runs_beside_others_; }

    /// Cells have moved without a record. The move becomes what it would have been beyond the step. Where
    /// nobody can tell, what the step itself has moved stays, and all beyond it follow that too.
    void Follow(tsTessera& sheet, tsFormerMove& move);
    /// What it has moved stays: all of it, or what it could only take back by destroying such changes.
    /// Answers what all beyond it have to follow for that. The lists are at `lists` now.
    [[nodiscard]] tsFormerMove LeaveMoves(tsTessera& sheet, tsListPlaces lists);
    [[nodiscard]] tsFormerMove LeaveMoves(tsTessera& sheet, tsListPlaces lists,
                                          const tsChangedPlaces& changes);
    /// The same while it runs, for a move at the present positions. `older` becomes what that would have been
    /// beyond the records that have yet to run, and `newer` beyond those that have run. False when there is
    /// no way back from here.
    [[nodiscard]] bool FollowRunning(tsTessera& sheet, tsFormerMove& older, tsFormerMove& newer);

    /// Where the linked lists are once it has run, if it may move them.
    [[nodiscard]] const std::vector<tsListRows>* GetListsBeyond() const;

    // What may keep a person from running it. Cells that the step has locked or unlocked itself do not count.

    /// A lock in none of these cells keeps nobody from anything.
    [[nodiscard]] VCellRangeList ListGuardedCells() const;
    /// Whether it would do no more than put back contents into locked cells, or take off forbidden locks.
    [[nodiscard]] bool IsLocked(const tsTessera& sheet, const LockTest& is_locked);
    /// Parts it from what it would put back into locked cells, if it can do without. That waits in a step of
    /// its own, which is empty if there is none.
    [[nodiscard]] tsUndoStep TakeLocked(const tsTessera& sheet, const LockTest& is_locked);
    /// Whether the person has been told that all of it is locked. Who asks again gets to the older steps.
    [[nodiscard]] bool AwaitsUnlocking() const { return awaits_unlocking_; }
    void AwaitUnlocking() { awaits_unlocking_ = true; }
    /// The cells that get former contents, each by itself, if it has to put back all of them or none.
    [[nodiscard]] std::vector<tsRange> ListCellsPutBack(const tsTessera& sheet);
    /// For a step that moves cells: those that have been locked or unlocked since, and that it would change.
    [[nodiscard]] VCellRangeList ListRelockedCells();
    /// Whether it has moved cells of a person over others, which are lost if the moved ones stay.
    [[nodiscard]] bool HasReplacedCells() const;
    [[nodiscard]] bool MeetsLockedPicture();
    /// Whether the program forbids the person a command that would do the same as some of its records.
    [[nodiscard]] bool IsForbidden(const tsTessera& sheet);

    /// Undoes it and redoes it in turn. False when a method of the host has closed or replaced the document.
    /// Leaves it to the caller to fit the rows.
    [[nodiscard]] bool Run(tsTessera& sheet, StLateFits& fits);
    /// Whether some of its records have done nothing when it was to run, as the host did not let them.
    [[nodiscard]] bool AwaitsHost();
    /// Parts it, once it has run, from these records, which are to run the same way again. Empty for none.
    [[nodiscard]] tsUndoStep TakeWaiting();

private:
    /// Each with the one beside which it runs: just before that.
    using RecordsBeside = std::vector<std::pair<const tsUndo*, std::unique_ptr<tsUndo>>>;

    void AddToReach(tsUndo& record);
    /// In the order in which they run `way`.
    [[nodiscard]] std::vector<tsUndoMove*> ListMovesInTurn(tsWay way) const;
    /// Calls `visit(pointer to a record)` in the order in which they run.
    template <typename Visitor>
    void ForEachInTurn(Visitor visit);
    /// Has contents that have lost their cells come back after all others.
    void RescueLast();
    [[nodiscard]] std::unique_ptr<tsUndo>& GetNext();
    /// Runs one record, which then belongs to those that have run. False when the document is closed.
    [[nodiscard]] bool RunNext(tsTessera& sheet, const tsOpenDocument& document, StLateFits& fits);
    /// For a step that moves cells itself. Each of its moves that passes the test, or cannot follow, stays.
    /// The test may leave a part of one, and tells which.
    template <typename Test>
    void FollowThrough(tsTessera& sheet, tsFormerMove& move, Test has_to_stay);
    /// Has one of its moves follow the changes, and answers what they would have been beyond it. Adds records
    /// that take back those that it cannot follow. Nothing if that is no way out either. `are_left` tells
    /// that the changes are what other moves of the step have done, and leave as it is.
    [[nodiscard]] std::optional<tsSheetChanges> FollowThroughMove(tsTessera& sheet, tsUndoMove& move,
                                                                  const tsFormerMove& former, bool are_left,
                                                                  RecordsBeside& taken_back) const;
    /// For one of the changes that a move of the step cannot follow. The move would have to stay, and cost
    /// the contents that it has replaced. So cells that have been sorted or moved since go back with the
    /// step, and blank lines come back for those that a program has deleted. Null where that is no way out.
    [[nodiscard]] std::unique_ptr<tsUndo> RecordToTakeBack(tsTessera& sheet, const tsFormerMove& former,
                                                           const tsSheetChange& change, bool is_left) const;
    /// Drops the records that have gone, and all of them if none passes the test.
    template <typename Test>
    void KeepIfAny(Test is_worth_it);
    void DropLeftOut();
    /// Has plain cells follow what they have yet to follow. To be called before anything looks at the
    /// records.
    void CatchUp();
    /// False for one that moves cells, or that links or parts them from the host.
    [[nodiscard]] bool CanLeaveOutCells();
    /// Whether it locks or unlocks cells itself, and may do so.
    [[nodiscard]] bool TakesLocksAlong(const tsTessera& sheet);
    /// The cells into which the record puts contents, unless the step has locked or unlocked them itself.
    [[nodiscard]] tsRange FindCellsPutBack(const tsUndo& record, bool takes_locks_along) const;
    /// Whether a lock that is newer than the step guards what a record of the program would overwrite.
    [[nodiscard]] bool MeetsNewerLock(const tsReach& reach, const LockTest& is_locked) const;
    /// Whether a new lock keeps a person from running the record.
    [[nodiscard]] bool IsRecordLocked(const tsUndo& record, const tsTessera& sheet, const LockTest& is_locked,
                                      bool takes_locks_along) const;

    std::deque<std::unique_ptr<tsUndo>> records_;
    std::ptrdiff_t beneath_count_ = 0;  ///< Of the first ones, which `AddBeneath` has added.
    std::vector<tsUndoMove*> moves_;    ///< Those among the records, in the same order.
    /// Plain cells have yet to follow these, each with the cells that it has deleted.
    std::vector<std::pair<tsSheetChanges, VCellRangeList>> late_moves_;
    std::vector<size_t> prompt_;  ///< The other records in turn, which have followed them.
    tsUndoAction action_;
    tsWay way_;
    bool awaits_unlocking_ = false;
    bool has_person_run_ = false;  ///< The last time.
    bool runs_beside_others_ = false;
    std::unique_ptr<tsUndo> running_;  ///< Neither among the records nor among those that have run.
    tsUndoStep* ran_ = nullptr;        ///< While it runs: what would take back what it has done so far.
    tsReach reach_;
    tsChangedPlaces changes_;
};
