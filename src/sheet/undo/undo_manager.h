#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <new>
#include <optional>
#include <utility>
#include <vector>

#include "core/framework.h"
#include "core/may_run_host.h"
#include "host/plugin_strings.h"
#include "sheet/turn.h"
#include "sheet/undo/undo.h"

class StRunningStep;

/// Changes that are taken back together, from the last to the first.
struct tsUndoStep {
    [[nodiscard]] tsUndoAction GetActionId() const;
    /// The highest `tsUndo::GetNewestReplacedWork` of the changes.
    [[nodiscard]] uint32_t GetNewestReplacedWork() const;
    /// Whether one of the changes is worth a step: see `tsUndo::IsWorthAStep`.
    [[nodiscard]] bool IsWorthAStep() const;
    /// Whether running this step gives any cells other places.
    [[nodiscard]] bool MovesCells() const;
    /// Whether a program has made this step by itself, and it moves cells but replaces nobody's work.
    [[nodiscard]] bool IsProgramsMove() const;
    /// Whether a method has made this step in answer to `edit`, so that both are undone together.
    [[nodiscard]] bool Answers(const tsUndoStep& edit) const;
    /// Adds the changes of the next step to this one.
    void Append(tsUndoStep next);
    /// Joins the next step to this one if both are one change that is made bit by bit. False if they are not.
    bool TakeOver(tsUndoStep& next);

    std::vector<std::unique_ptr<tsUndo>> undos;
    tsUndoAction action = tsUndoAction::kNone;  ///< Without one, the first change names the step.
    tsOrigin origin;
    uint64_t number = 0;          ///< Later ones have higher numbers.
    uint32_t older_contents = 0;  ///< The highest content number when the step before was complete.
    /// The last call of the host in which this step could not run. In that call it is not tried again, so
    /// that a program which undoes all steps comes to an end.
    std::optional<uint64_t> waited_in_call;
};

/// The undo history of a sheet. It stores, orders and runs steps without knowing what they change.
///
/// - Lines have lasting numbers (`tsLineBook`), so an Undo finds its cells wherever they are by now.
/// - An Undo puts back only where the sheet still holds what its change has left. So nobody has to tell the
///   history of other changes, and a program may write without one.
/// - A step that cannot run now waits in its place, with the older steps in cells that it has moved. If it is
///   the newest, the person is told why. Whoever asks again gets to the newest step that can run.
///
/// A person takes back what persons have done, and what a program has put in the place of their work. A sort
/// of the program's among the cells of their steps goes back with the step before it, so that each content
/// comes back into its own row. What else a program does by itself has a list of its own, which only a
/// program's Undo looks at.
///
///     State     | What becomes of a change          | What leads to the next state
///     ----------|-----------------------------------|---------------------------------------------------
///     Idle      | it is a step                      | a group begins: Grouping. Undo or Redo: Running
///     Grouping  | it joins the step of the group    | the outermost group ends: Idle. An entry that goes
///               |                                   | into its cell meanwhile finds the history Idle
///     Running   | it joins the reverse of the step; | the step has been tried, and methods have heard of
///               | a method's answer is left out     | it: Idle
///     Forgotten | it is left out                    | the group or the step ends: Idle
///
/// `Clear` makes Forgotten of Grouping and of Running: the rest alone would take back a half.
class tsUndoMgr {
public:
    static constexpr int32_t kStandardDepth = 32;

    explicit tsUndoMgr(tsTessera& sheet) : sheet_(sheet) {}

    // Recording.

    /// Whether changes are recorded now: not while recording is suspended, with a depth of 0, or for a method
    /// that answers an Undo or a Redo.
    [[nodiscard]] bool IsRecording() const { return suspensions_ == 0 && depth_ > 0 && !IsAnsweringUndo(); }
    /// Makes the record `Kind(sheet, arguments...)` of a change that is about to begin, without adding it.
    /// Throws `kErrorOutOfMemory`: see `RequireMemory`.
    template <typename Kind, typename... Arguments>
    [[nodiscard]] std::unique_ptr<Kind> Make(Arguments&&... arguments) {
        RequireMemory();
        auto undo = std::make_unique<Kind>(sheet_, std::forward<Arguments>(arguments)...);
        undo->book_ = lines_;
        return undo;
    }
    /// The last change of the step under way, if a further one named `action` can be recorded in it; else
    /// null.
    [[nodiscard]] tsUndo* FindUndoToJoin(tsUndoAction action) const;
    /// Records a change as `Kind(sheet, arguments...)`, which is made only if changes are recorded now.
    template <typename Kind, typename... Arguments>
    void Add(Arguments&&... arguments) {
        static_assert(
            !requires { &Kind::NoteAfter; }, "StRecorded tells it what the change has left");
        if (IsRecording()) Add(Make<Kind>(std::forward<Arguments>(arguments)...));
    }
    /// For a change outside a group that can only be recorded once it has been made: call this before it.
    /// Throws `kErrorOutOfMemory` if the change might have to stop half-way: see `VMemoryReserve`.
    void RequireMemory() const;
    /// Records a change: in the group or the running step, or else as a step of its own. Drops it while
    /// nothing is recorded.
    void Add(std::unique_ptr<tsUndo> undo);

    /// `BeginGroup` and `EndGroup` make one step of what is recorded between them. Groups nest, and the
    /// outermost one names the step. `StUndoGroup` pairs the two. Throws `kErrorOutOfMemory` if a change of
    /// all filled cells might have to stop half-way.
    void BeginGroup(tsUndoAction action);
    void EndGroup() noexcept;
    /// Calls `store`, which puts what somebody has typed into its cell, and records that as a step of its
    /// own, also within a group.
    void RecordEntry(const std::function<void()>& store);

    /// Between `Suspend` and `Resume` nothing is recorded. They nest, and `StUndoSuspension` pairs them.
    void Suspend() { ++suspensions_; }
    void Resume() { suspensions_ -= IsSuspended() ? 1 : 0; }
    /// Suspends recording for a new document that starts without undo. Unlike `Suspend`, this does not add
    /// up: one `Resume` ends it.
    void StartSuspended() { suspensions_ = std::max(suspensions_, 1); }
    [[nodiscard]] bool IsSuspended() const { return suspensions_ > 0; }

    /// The most steps of persons that are kept, and of programs; the oldest go first.
    [[nodiscard]] int32_t GetDepth() const { return depth_; }
    void SetDepth(int32_t depth);
    /// Forgets every step, and what is being recorded. A step that is running still goes on to its end.
    void Clear();

    // Lines.

    /// `LinesInserted` and `LinesDeleted` are for the sheet to call when all else has followed the lines. For
    /// the arguments, see `Insert` and `Delete` of `tsLineBook`.
    void LinesInserted(const tsLineSpan& lines, int32_t list_start);
    void LinesDeleted(const tsLineSpan& lines, bool are_lists);
    /// Brings deleted lines back: calls `insert(lines)` for each run of them, at the place where it belongs
    /// now.
    void BringBack(Axis axis, const std::vector<tsNumberedLines>& lines,
                   const std::function<void(const tsLineSpan&)>& insert);
    [[nodiscard]] bool IsBringingBack() const { return returning_.has_value(); }
    [[nodiscard]] const VRef<tsLineBook>& GetLines() const { return lines_; }
    /// How the sheet's lines have come and gone since `undo` was recorded. The answer is valid until the next
    /// call, and until lines come or go again.
    [[nodiscard]] const tsSheetChanges& ChangesSince(const tsUndo& undo);

    // Running.

    [[nodiscard]] bool IsRunning() const { return running_ != nullptr; }
    /// Whether a method of the host is at work in answer to a person's edit. What it changes is recorded even
    /// if the program has suspended recording, as it may replace what the person has entered.
    [[nodiscard]] bool IsAnsweringEdit() const;
    /// Whether a method of the host is at work in answer to the Undo or Redo that runs. What it changes is
    /// not recorded.
    [[nodiscard]] bool IsAnsweringUndo() const;
    /// Whether a step runs, or a group is open. What changes then is recorded as a part of that.
    [[nodiscard]] bool IsInStep() const { return IsRunning() || nesting_ > 0; }
    /// The step that an Undo or Redo runs now; null for none.
    [[nodiscard]] StRunningStep* GetRunningStep() const { return running_; }
    /// Whether what is recorded now may pass locks, and its Undo as well: a step that runs, and what a method
    /// or the host's menu does for a person. What a program does by itself, no person undoes.
    [[nodiscard]] bool GoesPastLocks() const;
    /// Whether the change that is recorded now goes past a lock in this cell: see `GoesPastLocks`. Locks that
    /// the same method has set do not count.
    [[nodiscard]] bool GoesPastLock(tsCellPosition cell) const;
    /// The cells that the method or command which runs now has locked itself. Those locks have guarded
    /// nothing yet.
    [[nodiscard]] const VCellRangeList& GetNewLocks() const;
    /// Adds cells that are being locked to `GetNewLocks`.
    void NoteNewLock(const tsRange& cells);
    /// The step to run next for whoever asks, a person or the host's program. Null for none.
    [[nodiscard]] const tsUndoStep* GetNextUndo() const { return FindNext(done_); }
    [[nodiscard]] const tsUndoStep* GetNextRedo() const { return FindNext(undone_); }
    [[nodiscard]] bool CanUndo() const { return GetNextUndo() != nullptr; }
    [[nodiscard]] bool CanRedo() const { return GetNextRedo() != nullptr; }
    /// `Undo` and `Redo` run the next step, and do nothing while a step runs or a group is open. A person is
    /// told when the step has to wait. They throw as `BeginGroup` does.
    MAY_RUN_HOST void Undo() { Run(done_, undone_); }
    MAY_RUN_HOST void Redo() { Run(undone_, done_); }
    /// Has `change` called at the end of the open group, or of the step that runs, and recorded as a part of
    /// that.
    void CallAfterEdit(std::function<void()> change) { after_edit_.push_back(std::move(change)); }

private:
    friend class StUndoRecording;
    template <typename Kind>
    friend class StRecorded;

    using Undos = std::vector<std::unique_ptr<tsUndo>>;
    using Steps = std::deque<tsUndoStep>;  ///< The next one to run comes last.
    struct Histories {
        Steps persons;   ///< With what programs have put in the place of their work.
        Steps programs;  ///< What else programs have done by themselves.

        [[nodiscard]] bool IsEmpty() const { return persons.empty() && programs.empty(); }
    };

    /// Throws `kErrorOutOfMemory` if a change of all filled cells might have to stop half-way.
    void RequireMemoryForSheet() const;
    /// The cells that `step` moves, as the lines are numbered now.
    [[nodiscard]] VCellRangeList FindMovedCells(const tsUndoStep& step);
    /// Whether `step` changes or moves any of these cells.
    [[nodiscard]] bool GoesInto(const VCellRangeList& cells, const tsUndoStep& step);
    /// Whether `step` moves cells that a step of a person changes.
    [[nodiscard]] bool MovesPersonsCells(const tsUndoStep& step);
    /// Puts a step where it belongs by its origin.
    void Push(tsUndoStep&& step);
    void MakeLateChanges() noexcept;
    /// Names the open step after a change that begins, as what the change leads to may be recorded before it.
    void NameStep(tsUndoAction action) {
        if (IsInStep() && open_.action == tsUndoAction::kNone && open_.undos.empty()) open_.action = action;
    }
    /// Makes a step of what the open group has recorded so far. Does nothing while a step runs.
    void PushGroup() noexcept;
    [[nodiscard]] bool HasSteps() const { return !done_.IsEmpty() || !undone_.IsEmpty() || IsInStep(); }
    /// The book of lines, to note a change in it; null while there is no step that needs it.
    tsLineBook* OpenLines();

    /// The list, of persons or of programs, from which whoever asks runs the next step.
    [[nodiscard]] Steps Histories::*ChooseSteps(const Histories& histories) const;
    [[nodiscard]] const tsUndoStep* FindNext(const Histories& histories) const;
    MAY_RUN_HOST void Run(Histories& from, Histories& to);
    /// Runs one of `steps`, and adds its reverse to `to`. What has to wait stays in `steps`, and the answer
    /// tells why.
    MAY_RUN_HOST std::optional<tsMessage> RunStep(Steps& steps, size_t index, Steps& to);
    /// Runs changes that belong to no step in the lists, and answers their reverse.
    Undos Reverse(Undos undos);
    /// Runs the changes of a step, from the last to the first, and takes out those that are done. Answers why
    /// others have to wait, if any do.
    std::optional<tsMessage> RunUndos(Undos& undos);
    /// Whether the change that is recorded now counts as the program's.
    [[nodiscard]] bool IsChangePrograms() const;

    tsTessera& sheet_;
    Histories done_;
    Histories undone_;
    /// What methods have sorted in answer to the last Undo or Redo. It is taken back while another one runs,
    /// and belongs to the next edit of a person.
    Undos answers_;
    tsUndoStep open_;  ///< What is being recorded: an edit, or the reverse of the step that runs.
    VRef<tsLineBook> lines_ = MakeRef<tsLineBook>();
    std::optional<tsNumberedLines> returning_;
    VRef<tsLineBook> then_;  ///< The state of the lines since which `changes_` tells the changes.
    tsSheetChanges changes_;
    std::vector<std::function<void()>> after_edit_;
    VCellRangeList new_locks_;
    uint64_t new_locks_call_ = 0;  ///< Of the event with which the method deals.
    uint64_t last_run_ = 0;        ///< The call that asked for the last Undo or Redo.
    uint64_t last_number_ = 0;
    uint32_t last_content_ = 0;  ///< The highest number of a content when the last step was complete.
    int32_t depth_ = kStandardDepth;
    int32_t suspensions_ = 0;

    // The state.
    int32_t nesting_ = 0;  ///< Of groups.
    StRunningStep* running_ = nullptr;
    bool is_forgotten_ = false;
};

/// Makes one step of all that is recorded in a scope.
class StUndoGroup {
public:
    explicit StUndoGroup(tsUndoMgr& undo, tsUndoAction action = tsUndoAction::kNone) : undo_(undo) {
        undo.BeginGroup(action);
    }
    StUndoGroup(const StUndoGroup&) = delete;
    StUndoGroup& operator=(const StUndoGroup&) = delete;
    ~StUndoGroup() { undo_.EndGroup(); }

private:
    tsUndoMgr& undo_;
};

/// Records a change that is made in its scope: `Kind(sheet, arguments...)` knows the state before it, and
/// `Kind::NoteAfter(sheet)` learns what it has left.
template <typename Kind>
class StRecorded {
public:
    template <typename... Arguments>
    explicit StRecorded(tsUndoMgr& undo, Arguments&&... arguments) : undo_(undo) {
        if (!undo.IsRecording()) return;
        made_ = undo.Make<Kind>(std::forward<Arguments>(arguments)...);
        undo.NameStep(made_->GetActionId());
    }
    StRecorded(const StRecorded&) = delete;
    StRecorded& operator=(const StRecorded&) = delete;
    ~StRecorded() {
        if (!made_) return;
        try {
            made_->NoteAfter(undo_.sheet_);
            undo_.Add(std::move(made_));
        } catch (const std::bad_alloc&) {
            // The others of the step can do without this one.
        }
    }

private:
    tsUndoMgr& undo_;
    std::unique_ptr<Kind> made_;
};

/// Nothing is recorded in this scope.
class StUndoSuspension {
public:
    explicit StUndoSuspension(tsUndoMgr& undo) : undo_(undo) { undo.Suspend(); }
    StUndoSuspension(const StUndoSuspension&) = delete;
    StUndoSuspension& operator=(const StUndoSuspension&) = delete;
    ~StUndoSuspension() { undo_.Resume(); }

private:
    tsUndoMgr& undo_;
};

/// No suspension from outside this scope holds in it.
class StUndoRecording {
public:
    explicit StUndoRecording(tsUndoMgr& undo)
        : undo_(undo), suspensions_(std::exchange(undo.suspensions_, 0)) {}
    StUndoRecording(const StUndoRecording&) = delete;
    StUndoRecording& operator=(const StUndoRecording&) = delete;
    ~StUndoRecording() { undo_.suspensions_ += suspensions_; }

private:
    tsUndoMgr& undo_;
    int32_t suspensions_;
};
