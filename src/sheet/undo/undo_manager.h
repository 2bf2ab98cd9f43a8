#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/framework.h"
#include "sheet/content/sheet_types.h"
#include "sheet/undo/edit_answers.h"
#include "sheet/undo/step_list.h"
#include "views/frames/redraw_mode.h"

class tsStepFormulas;

/// The undo history of a sheet. It stores, orders and runs records without knowing what they change.
///
/// Undo and Redo destroy no later change that left no record. The sheet reports every change, and each step
/// leaves out those of its records that would do so: see `tsStepList` and `tsUndoStep`.
///
/// What the host's program does in answer to a person's edit goes back with that: see `tsEditAnswers`.
///
/// A linked list grows and shrinks at its end as the host's records come and go, and begins and ends as
/// columns are linked. Each step knows by how much it has since, and finds the rows that it had: see
/// `tsFormerList`.
class tsUndoMgr {
public:
    /// What a group records: an edit, or only what methods do in answer to something else.
    enum class GroupOf : bool { kEdit, kAnswers };

    static constexpr int32_t kStandardDepth = 32;

    explicit tsUndoMgr(tsTessera& sheet) : sheet_(sheet) {}

    /// Before the first change of an edit, an Undo or a Redo, all of which begin here. Throws
    /// `kErrorOutOfMemory` if it might have to stop half-way: see `VMemoryReserve`.
    void RequireMemory() const;

    // Recording.

    /// False while a record runs, while recording is suspended, and with a depth of 0.
    [[nodiscard]] bool IsRecording() const { return !running_ && suspensions_ == 0 && depth_ > 0; }
    /// Adds `Record(sheet, arguments...)`, which is not even built while it could make no difference.
    template <typename Record, typename... Arguments>
    void Add(Arguments&&... arguments) {
        if (IsRecording() || HearsOfChanges())
            Add(std::make_unique<Record>(sheet_, std::forward<Arguments>(arguments)...));
    }
    /// Outside a group this is a new step, which may end the redo history, and has to come before its change.
    /// While recording is suspended, the record only tells what is changed. What the host's program does in
    /// answer to a person's edit belongs to the step of that edit, unless it overwrites what was entered.
    void Add(std::unique_ptr<tsUndo> record);
    /// Has the record make its change, and adds it.
    void Make(std::unique_ptr<tsUndo> record);
    /// For a formula's method that is about to write into a cell. It makes no step, as it writes again after
    /// an Undo. But what somebody else has put there comes back with the last step.
    void KeepFromMethod(tsCellPosition cell);
    /// For a method that is about to write into a cell in answer to the Undo or Redo that is running. What is
    /// there comes back with the last step, or else by itself. The method does not hear of it, as it would
    /// write there again, and no Undo would get past that.
    void KeepFromAnswer(tsCellPosition cell);
    /// It writes there now. What it replaces later, in answer to another step, need not come back.
    void NoteAnswer(tsCellPosition cell) { answers_.AddStepsCell(cell); }

    /// Where the move that is just being recorded keeps the references that it kills. Null for none.
    [[nodiscard]] tsLostReferences* LostReferences() const {
        return open_group_ && IsRecording() ? open_group_->LostReferences() : nullptr;
    }

    /// Groups nest, and the outermost one names the step. `StUndoGroup` pairs the two.
    void BeginGroup(tsUndoAction action, GroupOf content = GroupOf::kEdit);
    /// Even when memory runs out, the last step can still be undone if there is any way.
    void EndGroup() noexcept;
    /// What the change records is no part of an open group.
    void RecordApart(const std::function<void()>& change);
    /// So a person's entry is a step of its own, also when the command that ends it has begun one. The rest
    /// of one that a program has stored before joins the last step, if that is still its own.
    void RecordEntry(const std::function<void()>& store, bool joins_last);

    /// Suspensions nest. `StUndoSuspension` pairs the two.
    void Suspend() { ++suspensions_; }
    void Resume() { suspensions_ -= IsSuspended() ? 1 : 0; }
    /// For a new document that starts without undo. One `Resume` ends it, however many came before.
    void StartSuspended() { suspensions_ = std::max(suspensions_, 1); }
    [[nodiscard]] bool IsSuspended() const { return suspensions_ > 0; }

    /// The most steps that are kept; the oldest go first.
    [[nodiscard]] int32_t GetDepth() const { return depth_; }
    void SetDepth(int32_t depth);
    /// Forgets every step. One that is running goes on to its end first.
    void Clear();

    // Hearing of changes, recorded or not. One counts as recorded when it lies within the reach of the open
    // group, or of the last step while the call of the host that has added it is still under way.

    /// Whether a change can make a difference.
    [[nodiscard]] bool HearsOfChanges() const { return !running_ && (HasSteps() || open_group_); }
    void NoteChange(tsAspect aspect, const tsRange& range = tsRange::WholeSheet()) {
        if (aspect == tsAspect::kContents && !IsStepAnswered()) answers_.ForgetStepsCells(range);
        if (HearsOfChanges()) Judge(aspect, range);
    }
    void NoteChange(const tsReach& changes);
    /// Cells have gone to other positions, where lines or cells have come, gone or moved. When that is not
    /// recorded, the steps follow as far as they can, also the one that is running.
    void NoteMove(const tsSheetChange& change);
    /// Calls `make`, which moves cells with all that belongs to them, and notes the move.
    void FollowMove(const tsSheetChange& move, const std::function<void()>& make);
    /// Has rows come (or go, for a negative growth) at the end of a linked list. All steps outlast that.
    void FollowList(const tsListGrowth& growth, const std::function<void()>& resize);

    /// The records that take back a rearrangement: one when older steps run next, one when newer ones do.
    using WaysBack = std::pair<std::unique_ptr<tsUndo>, std::unique_ptr<tsUndo>>;
    /// For a method that answers an Undo or a Redo by rearranging cells, as `make` does. All steps go by the
    /// former places, so it is taken back before another one runs. After a new edit it is a step like others.
    void RearrangeAfterStep(const std::function<WaysBack()>& make);

    // Running.

    [[nodiscard]] bool IsRunning() const { return running_; }
    /// The same, or whether a group is open.
    [[nodiscard]] bool IsInStep() const { return running_ || nesting_ > 0; }
    /// Whether the present call has made the last step. What methods do next answers that.
    [[nodiscard]] bool HasPresentEdit() const { return answers_.IsEditUnderWay() && !answers_.IsAnswering(); }
    /// Whether the program changes something now in answer to the last step.
    [[nodiscard]] bool IsAnswer() const;
    /// Whether a step or an edit is under way, and goes on by the present positions of the cells.
    [[nodiscard]] bool IsChangingCells() const { return running_ || edit_level_ > 0; }
    [[nodiscard]] bool CanUndo() { return FindUndo(); }
    [[nodiscard]] bool CanRedo() { return FindNext(undone_); }
    /// A step that fails half-way leaves the history. Both do nothing while a step runs, or an edit is under
    /// way.
    void Undo() { Run(done_, undone_); }
    void Redo() { Run(undone_, done_); }
    /// Calls it when the step that is running has ended and all rows are in their places again, or at the end
    /// of the edit that is under way, as a part of it.
    void CallAfterStep(std::function<void()> change) { after_step_.push_back(std::move(change)); }

    /// Whether linked lists have the rows of some former time, for a step that runs. No method of the host is
    /// to see them, or to move cells among them.
    [[nodiscard]] bool HasFormerLists() const { return has_former_lists_; }
    /// Has the host hear of something once the present ones are back. Its answer still belongs to the step.
    void CallWithPresentLists(std::function<void()> event) { late_events_.push_back(std::move(event)); }
    /// Whether the step that is running finds other contents beside its own than there were then: some have
    /// changed without a record, or newer steps wait.
    [[nodiscard]] bool RunsBesideOthers() const {
        return (runner_ && runner_->step->RunsBesideOthers()) || done_.HasGuests() || undone_.HasGuests();
    }
    /// Whether formulas' methods have put others in the place of formulas since there is something to redo.
    /// No step is told of that.
    [[nodiscard]] bool HasOtherFormulas() const { return has_other_formulas_; }
    /// Those of the cells whose contents a program has written, as far as the history tells.
    [[nodiscard]] std::set<tsCellPosition> FindProgramsCells(std::set<tsCellPosition> cells);
    /// All cells whose contents have changed, as far as the history tells, and whether it was a person who
    /// has entered the present ones.
    [[nodiscard]] std::map<tsCellPosition, bool> FindWrittenCells();
    /// Null unless a step is running that moves cells beside lists with former rows.
    [[nodiscard]] tsStepFormulas* StepFormulas() { return runner_ ? runner_->formulas.get() : nullptr; }

    /// The step that is running has put contents here whose own place has gone. The steps beyond it leave
    /// them.
    void NoteRescue(tsCellPosition cell) {
        if (runner_) runner_->changes.Add(tsAspect::kRescued, tsRange::OfCell(cell));
    }

    /// The host was to get this back, and has other data there by now.
    void NoteNotPutBack(std::wstring_view text) {
        not_put_back_.append(not_put_back_.empty() ? L"" : L"\t").append(text);
    }
    /// Since the last call. A tab stands between two.
    [[nodiscard]] std::wstring TakeNotPutBack() { return std::exchange(not_put_back_, {}); }

    [[nodiscard]] std::wstring GetUndoText();
    [[nodiscard]] std::wstring GetRedoText();
    /// Sets the titles and the enabled states of the sheet's Undo and Redo commands.
    void UpdateMenuItems(RedrawMode mode);

private:
    friend class StUndoRecording;

    /// The step that runs, which is in neither list.
    struct Runner {
        tsUndoStep* step;
        bool is_redo;
        tsChangedPlaces changes;  ///< Those without a record, where the steps beyond it will find them.
        std::shared_ptr<tsStepFormulas> formulas;  ///< Null where the sheet itself keeps them whole.
    };

    /// What has come of the attempt to run a step.
    enum class Outcome : uint8_t {
        kNone,        ///< It cannot run now, of which the person is told.
        kStillWaits,  ///< The same, but they have been told before.
        kRanInPart,   ///< The rest is locked, of which they have yet to be told.
        kRan,
    };

    /// How many cells an edit, an Undo or a Redo can change at most.
    [[nodiscard]] size_t CountEditable() const;
    /// Whether the program writes something now in answer to an Undo or a Redo.
    [[nodiscard]] bool IsStepAnswered() const;
    [[nodiscard]] bool HasSteps() const { return !done_.IsEmpty() || !undone_.IsEmpty(); }
    /// Adds a step, or gives its records to the one that it belongs to. It keeps them if that fails.
    void Push(tsUndoStep& step);
    /// Adds what the open group has recorded so far.
    void PushGroup() noexcept;
    /// For want of memory: the older steps could not run without the last one, and leave it what they held.
    /// `unpushed` is that step if it is not in the history yet.
    void KeepOnlyLast(std::unique_ptr<tsUndoStep> unpushed) noexcept;
    void CallWaiting();
    /// Whether the program is about to write into this cell without a record, in answer to an edit, over what
    /// only the step of that edit could bring back.
    [[nodiscard]] bool NeedsRecord(tsCellPosition cell) const;
    /// Has all go along that keeps positions beside the steps.
    void TellScopes(const tsSheetChange& change);
    /// Whether a step moves the cells just now.
    [[nodiscard]] bool IsMoveRecorded() const;
    /// Adds what the cell holds to the last step.
    void KeepInLastStep(tsCellPosition cell, tsReport report);
    void Judge(tsAspect aspect, const tsRange& range);
    [[nodiscard]] bool BelongsToLastStep(tsAspect aspect, const tsRange& range) const;
    /// Tells the steps of a change that left no record.
    void Spare(tsAspect aspect, const tsRange& range);

    /// The step to run next, or null. Forgets those for which the changes have left nothing to do.
    const tsUndoStep* FindNext(tsStepList& steps);
    /// The same for Undo, which also takes back what a method has written so far in answer to a key, say.
    const tsUndoStep* FindUndo();
    void Run(tsStepList& from, tsStepList& to);
    /// Passes over the steps that still wait.
    Outcome RunNextThatCan(tsStepList& from, tsStepList& to);
    [[nodiscard]] Outcome RunNext(tsStepList& from, tsStepList& to);
    /// False when it has left the history.
    [[nodiscard]] bool RunWithFormerLists(tsStepList::Entry& next, tsStepList& from, StLateFits& fits);
    /// Has the steps go home that have waited in the other list, as far as they come next there.
    void BringGuestsHome();
    /// Whether what has been undone still can be redone after this new step: a person's work, if a program
    /// has only written into cells since. Forgets what a program had done before.
    [[nodiscard]] bool CanRedoAfter(const tsUndoStep& step);
    /// Ends the redo history, without the guests in it.
    void ForgetUndone();
    /// Takes back how methods have rearranged cells since a step has run. False when nothing can run now.
    [[nodiscard]] bool TakeBackRearrangements(tsStepList& from, tsStepList& to);
    void Trim();

    tsTessera& sheet_;
    tsStepList done_{sheet_};
    tsStepList undone_{sheet_};
    std::unique_ptr<tsUndoStep> open_group_;  ///< Made for its first record.
    tsUndoAction group_action_ = tsUndoAction::kNone;
    tsChangedPlaces group_changes_;  ///< Those beyond the reach that the group had then.
    tsEditAnswers answers_;
    std::optional<bool>
        entry_joins_;  ///< Whether the entry that is about to be recorded joins the last step.
    std::vector<std::function<void()>> after_step_;
    std::vector<std::function<void()>> late_events_;
    std::wstring not_put_back_;
    uint64_t running_in_call_ = 0;
    std::optional<Runner> runner_;  ///< Nothing while rows come and go for it.
    int32_t nesting_ = 0;
    int32_t edit_level_ = 0;  ///< The nesting of the outermost group that is an edit; 0 for none.
    int32_t depth_ = kStandardDepth;
    int32_t suspensions_ = 0;
    bool running_ = false;
    bool has_former_lists_ = false;
    bool has_other_formulas_ = false;
    bool is_following_ = false;    ///< What is noted is a part of something that all steps follow.
    bool step_forgotten_ = false;  ///< The history was cleared while the step ran.
};

/// Makes one step of all that is recorded in a scope.
class StUndoGroup {
public:
    explicit StUndoGroup(tsUndoMgr& undo, tsUndoAction action = tsUndoAction::kNone,
                         tsUndoMgr::GroupOf content = tsUndoMgr::GroupOf::kEdit)
        : undo_(undo) {
        undo.BeginGroup(action, content);
    }
    StUndoGroup(const StUndoGroup&) = delete;
    StUndoGroup& operator=(const StUndoGroup&) = delete;
    ~StUndoGroup() { undo_.EndGroup(); }

private:
    tsUndoMgr& undo_;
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
