#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <optional>
#include <string>

#include "core/framework.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/undo/undo.h"
#include "views/frames/redraw_mode.h"

/// The undo history of a sheet. It stores, orders and runs records without knowing what they change.
///
/// No step outlasts a later change that left no record and that it would destroy: the sheet reports every
/// change, and a step whose `tsReach` meets an unrecorded one is forgotten, with those that lie beyond it.
///
/// The linked list grows and shrinks at its end as the host's records come and go. Each step knows by how
/// much it has since, and finds the rows that it had: see `tsFormerList`.
class tsUndoMgr {
public:
    static constexpr int32_t kStandardDepth = 32;

    /// One call of the host into the plug-in. Calls nest.
    class Call {
    public:
        Call();
        Call(const Call&) = delete;
        Call& operator=(const Call&) = delete;
        ~Call();

    private:
        uint64_t outer_;
    };

    explicit tsUndoMgr(tsTessera& sheet) : sheet_(sheet) {}

    // Recording.

    /// False while a record runs, while recording is suspended, and with a depth of 0.
    [[nodiscard]] bool IsRecording() const { return !running_ && suspensions_ == 0 && depth_ > 0; }
    /// Adds `Record(sheet, arguments...)`, which is not even built while it could make no difference.
    template <typename Record, typename... Arguments>
    void Add(Arguments&&... arguments) {
        if (IsRecording() || (!running_ && HasSteps()))
            Add(std::make_unique<Record>(sheet_, std::forward<Arguments>(arguments)...));
    }
    /// Outside a group this is a new step, which ends the redo history, and has to come before its change.
    /// While recording is suspended, the record only tells what is changed.
    void Add(std::unique_ptr<tsUndo> record);

    /// Groups nest, and the outermost one names the step. `StUndoGroup` pairs the two.
    void BeginGroup(tsUndoAction action);
    void EndGroup();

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
    // group, or of the step that the same call of the host has just added.

    void NoteChange(tsAspect aspect, const tsRange& range = tsRange::WholeSheet()) {
        if (!running_ && HasSteps()) Judge(aspect, range);
    }
    void NoteChange(const tsReach& changes);
    /// Cells go to other positions. Steps go by position, so none outlasts this unless it is recorded.
    void NoteMove();
    /// Has rows come (or go, for a negative `growth`) at the end of the linked list. All steps outlast that.
    void FollowList(int32_t growth, const std::function<void()>& resize);

    // Running.

    [[nodiscard]] bool IsRunning() const { return running_; }
    /// The same, or whether a group is open.
    [[nodiscard]] bool IsInStep() const { return running_ || nesting_ > 0; }
    [[nodiscard]] bool CanUndo() const { return !done_.empty(); }
    [[nodiscard]] bool CanRedo() const { return !undone_.empty(); }
    /// A step that fails half-way leaves the history. Both do nothing while a step runs.
    void Undo() { Run(done_, undone_, &tsUndo::Undo); }
    void Redo() { Run(undone_, done_, &tsUndo::Redo); }

    [[nodiscard]] std::wstring GetUndoText() const;
    [[nodiscard]] std::wstring GetRedoText() const;
    /// Sets the titles and the enabled states of the sheet's Undo and Redo commands.
    void UpdateMenuItems(RedrawMode mode) const;

private:
    struct Step {
        std::unique_ptr<tsUndo> record;
        tsReach reach;
        tsAsker maker;
        /// What the linked list has gained since the step ran or, if it was later, the one that runs before
        /// it.
        int32_t list_growth = 0;
    };
    /// The step to run next comes last.
    using Steps = std::deque<Step>;

    [[nodiscard]] bool HasSteps() const { return CanUndo() || CanRedo(); }
    void Push(std::unique_ptr<tsUndo> record, const tsReach& reach);
    /// The reach of the last step while its change may still be under way; else null.
    [[nodiscard]] const tsReach* FindFreshReach() const;
    void Judge(tsAspect aspect, const tsRange& range);
    void ForgetStepsOver(tsAspect aspect, const tsRange& range);
    void ForgetStepsOver(Steps& steps, tsAspect aspect, tsRange range) const;
    /// What stands in a person's way.
    [[nodiscard]] tsObstacle WhyNotRun(const Step& step) const;
    /// What the host's program has done to cells that a person may not change is not theirs to take back, nor
    /// does it keep them from their own steps before it.
    void PassOverProgramSteps(Steps& steps);
    void Run(Steps& from, Steps& to, void (tsUndo::*operation)(tsTessera&));
    void Trim();

    tsTessera& sheet_;
    Steps done_;
    Steps undone_;
    std::unique_ptr<tsUndoGroup> open_group_;  ///< Made for its first record.
    tsUndoAction group_action_ = tsUndoAction::kNone;
    tsReach group_changes_;
    std::optional<uint64_t> fresh_in_call_;  ///< The call that added the last step, unless that is a group.
    uint64_t running_in_call_ = 0;
    int32_t nesting_ = 0;
    int32_t depth_ = kStandardDepth;
    int32_t suspensions_ = 0;
    bool running_ = false;
    bool following_list_ = false;
    bool step_forgotten_ = false;  ///< The history was cleared while the step ran.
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
