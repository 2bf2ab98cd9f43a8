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
#include "host/plugin_strings.h"
#include "sheet/turn.h"
#include "sheet/undo/undo.h"

class StRunningStep;

/// Changes that are taken back together, from the last to the first.
struct tsUndoStep {
    [[nodiscard]] tsUndoAction GetActionId() const;
    /// See `tsUndo::GetNewestReplacedWork`.
    [[nodiscard]] uint32_t GetNewestReplacedWork() const;
    [[nodiscard]] bool IsWorthAStep() const;
    /// Whether it gives any cells other places.
    [[nodiscard]] bool MovesCells() const;
    /// Whether it gives cells other places and replaces nobody's work, and a program has made it by itself.
    [[nodiscard]] bool IsProgramsMove() const;
    /// Whether it is what a method does in answer to that edit, and so a part of it.
    [[nodiscard]] bool Answers(const tsUndoStep& edit) const;
    /// Takes in the next step, as one that goes on with this one.
    void Append(tsUndoStep next);
    /// See `tsUndo::TakeOver`.
    bool TakeOver(tsUndoStep& next);

    std::vector<std::unique_ptr<tsUndo>> undos;
    tsUndoAction action = tsUndoAction::kNone;  ///< Without one, the first change names the step.
    tsOrigin origin;
    uint64_t number = 0;          ///< Later ones have higher numbers.
    uint32_t older_contents = 0;  ///< The highest content number when the step before was complete.
    /// Set once it could not run: to the last call in which that was so. There it is not tried again, so that
    /// a program which undoes all steps comes to an end.
    std::optional<uint64_t> waited_in_call;
};

/// The undo history of a sheet. It stores, orders and runs steps without knowing what they change.
///
/// - Lines have lasting numbers (`tsLineBook`), so an Undo finds its cells wherever they are by now.
/// - It puts back only where the sheet still holds what its change has left. So nobody has to tell the
///   history of other changes, and a program may write without one.
/// - What cannot run now waits in its place, with the older steps in cells that it has moved. If that is the
///   newest step, the person is told why. Whoever asks again gets to the newest step that can run.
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

    /// False while recording is suspended, with a depth of 0, and for methods that answer an Undo.
    [[nodiscard]] bool IsRecording() const { return suspensions_ == 0 && depth_ > 0 && !IsAnsweringUndo(); }
    /// Makes `Kind(sheet, arguments...)` for a change that is about to begin.
    template <typename Kind, typename... Arguments>
    [[nodiscard]] std::unique_ptr<Kind> Make(Arguments&&... arguments) {
        RequireMemory();
        auto undo = std::make_unique<Kind>(sheet_, std::forward<Arguments>(arguments)...);
        undo->book_ = lines_;
        return undo;
    }
    /// The last one of the step under way, if a further change that was named like this can join it.
    [[nodiscard]] tsUndo* FindUndoToJoin(tsUndoAction action) const;
    /// Adds one, which is not even made while nothing is recorded.
    template <typename Kind, typename... Arguments>
    void Add(Arguments&&... arguments) {
        static_assert(
            !requires { &Kind::NoteAfter; }, "StRecorded tells it what the change has left");
        if (IsRecording()) Add(Make<Kind>(std::forward<Arguments>(arguments)...));
    }
    /// Before a change outside a group that can only be recorded once it has been made. Throws
    /// `kErrorOutOfMemory` if it might have to stop half-way: see `VMemoryReserve`.
    void RequireMemory() const;
    /// Outside a group this is a step.
    void Add(std::unique_ptr<tsUndo> undo);

    /// Groups nest, and the outermost one names the step. `StUndoGroup` pairs the two.
    void BeginGroup(tsUndoAction action);
    void EndGroup() noexcept;
    /// What somebody has typed is a step of its own, also when the command that ends it has begun one.
    void RecordEntry(const std::function<void()>& store);

    /// Suspensions nest. `StUndoSuspension` pairs the two.
    void Suspend() { ++suspensions_; }
    void Resume() { suspensions_ -= IsSuspended() ? 1 : 0; }
    /// For a new document that starts without undo. One `Resume` ends it, however many came before.
    void StartSuspended() { suspensions_ = std::max(suspensions_, 1); }
    [[nodiscard]] bool IsSuspended() const { return suspensions_ > 0; }

    /// The most steps of persons that are kept, and of programs; the oldest go first.
    [[nodiscard]] int32_t GetDepth() const { return depth_; }
    void SetDepth(int32_t depth);
    /// Forgets every step. One that is running goes on to its end first.
    void Clear();

    // Lines, which the sheet reports when all has followed them. `are_lists` tells that they go with the
    // records of a linked list.

    /// `list_start`: see `tsLineBook::Insert`.
    void LinesInserted(const tsLineSpan& lines, int32_t list_start);
    void LinesDeleted(const tsLineSpan& lines, bool are_lists);
    /// For lines that have gone: calls `insert(lines)` for each part, where it belongs.
    void BringBack(Axis axis, const std::vector<tsNumberedLines>& lines,
                   const std::function<void(const tsLineSpan&)>& insert);
    [[nodiscard]] bool IsBringingBack() const { return returning_.has_value(); }
    [[nodiscard]] const VRef<tsLineBook>& GetLines() const { return lines_; }
    /// What has come and gone since that was made.
    [[nodiscard]] const tsSheetChanges& ChangesSince(const tsUndo& undo);

    // Running.

    [[nodiscard]] bool IsRunning() const { return running_ != nullptr; }
    /// Whether a method of the host changes something now in answer to a person's edit. That is recorded even
    /// if the program has suspended recording: it would cost what the edit has replaced, or entered.
    [[nodiscard]] bool IsAnsweringEdit() const;
    /// The same for the step that runs, where nothing is recorded.
    [[nodiscard]] bool IsAnsweringUndo() const;
    /// Whether a step runs, or an edit is under way. Both go on by the present positions of the cells.
    [[nodiscard]] bool IsInStep() const { return IsRunning() || nesting_ > 0; }
    /// Null while none runs.
    [[nodiscard]] StRunningStep* GetRunningStep() const { return running_; }
    /// Whether the change that is recorded now may be taken back past the locks that it meets: what these
    /// have guarded comes back under them. Nobody has asked for what a program does there by itself, and a
    /// person does not undo it.
    [[nodiscard]] bool GoesPastLocks() const;
    /// Whether it meets one in this cell.
    [[nodiscard]] bool GoesPastLock(tsCellPosition cell) const;
    /// The cells that the method which runs now has locked itself. They have guarded nothing yet.
    [[nodiscard]] const VCellRangeList& GetNewLocks() const;
    void NoteNewLock(const tsRange& cells);
    /// The step to run next for whoever asks, a person or the host's program. Null for none.
    [[nodiscard]] const tsUndoStep* GetNextUndo() const { return FindNext(done_); }
    [[nodiscard]] const tsUndoStep* GetNextRedo() const { return FindNext(undone_); }
    [[nodiscard]] bool CanUndo() const { return GetNextUndo() != nullptr; }
    [[nodiscard]] bool CanRedo() const { return GetNextRedo() != nullptr; }
    /// Both do nothing while a step runs, or an edit is under way.
    void Undo() { Run(done_, undone_); }
    void Redo() { Run(undone_, done_); }
    /// Calls it at the end of the edit that is under way, as a part of it, or else of the step that runs.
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
    };

    /// `RequireMemory`, for as much as a change of all filled cells takes.
    void RequireMemoryForSheet() const;
    /// Those to which it gives their former places, as the lines are now.
    [[nodiscard]] VCellRangeList FindMovedCells(const tsUndoStep& step);
    /// Whether it would put something into these, or move them.
    [[nodiscard]] bool GoesInto(const VCellRangeList& cells, const tsUndoStep& step);
    /// Whether it moves cells into which the steps of persons would put something.
    [[nodiscard]] bool MovesPersonsCells(const tsUndoStep& step);
    /// Puts a step where it belongs by its origin.
    void Push(tsUndoStep&& step);
    void MakeLateChanges() noexcept;
    /// For a change that begins: what it leads to may be recorded before it.
    void NameStep(tsUndoAction action) {
        if (IsInStep() && open_.action == tsUndoAction::kNone && open_.undos.empty()) open_.action = action;
    }
    /// Adds what the open group has recorded so far.
    void PushGroup() noexcept;
    [[nodiscard]] bool HasSteps() const;
    /// For a change of lines. Null while no Undo goes by them.
    tsLineBook* OpenLines();

    /// The steps at the end of which is the one to run next, for whoever asks.
    [[nodiscard]] Steps Histories::*ChooseSteps(const Histories& histories) const;
    [[nodiscard]] const tsUndoStep* FindNext(const Histories& histories) const;
    void Run(Histories& from, Histories& to);
    /// Answers as `tsUndo::Run` does. What waits stays where it was, and what has been taken back can come
    /// again.
    std::optional<tsMessage> RunStep(Steps& steps, size_t index, Steps& to);
    /// Runs these beside a step, and answers their reverse.
    Undos Reverse(Undos undos);
    /// Takes out all that need not wait.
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
    VRef<tsLineBook> then_;  ///< For which `changes_` were found.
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
