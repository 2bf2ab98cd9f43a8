#pragma once

#include <deque>
#include <string>

#include "core/framework.h"
#include "sheet/undo/undo.h"
#include "views/frames/redraw_mode.h"

/// The undo history of a sheet. It stores, orders and runs records without knowing what they change.
class tsUndoMgr {
public:
    static constexpr int32_t kStandardDepth = 32;

    explicit tsUndoMgr(tsTessera& sheet) : sheet_(sheet) {}

    // Recording.

    /// False while a record runs, while recording is suspended, and with a depth of 0.
    [[nodiscard]] bool IsRecording() const { return !running_ && suspensions_ == 0 && depth_ > 0; }
    /// Adds `Record(sheet, arguments...)`, which is not even built unless the manager is recording.
    template <typename Record, typename... Arguments>
    void Add(Arguments&&... arguments) {
        if (IsRecording()) Add(std::make_unique<Record>(sheet_, std::forward<Arguments>(arguments)...));
    }
    /// Outside a group this is a new step, which ends the redo history.
    void Add(std::unique_ptr<tsUndo> record);

    /// Groups nest, and the outermost one names the step. `StUndoGroup` pairs the two.
    void BeginGroup(tsUndoAction action);
    void EndGroup();

    /// Suspensions nest. `StUndoSuspension` pairs the two.
    void Suspend() { ++suspensions_; }
    void Resume() { suspensions_ -= IsSuspended() ? 1 : 0; }
    [[nodiscard]] bool IsSuspended() const { return suspensions_ > 0; }

    /// The most steps that are kept; the oldest go first.
    [[nodiscard]] int32_t GetDepth() const { return depth_; }
    void SetDepth(int32_t depth);
    /// Forgets every step. One that is running goes on to its end first.
    void Clear();
    /// Steps go by position, so none may outlast a change of positions that is not recorded itself.
    void ClearUnlessRecording() {
        if (!IsRecording()) Clear();
    }

    // Running.

    [[nodiscard]] bool IsRunning() const { return running_; }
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
    /// The newest step comes last.
    using Steps = std::deque<std::unique_ptr<tsUndo>>;

    void Run(Steps& from, Steps& to, void (tsUndo::*operation)(tsTessera&));
    void Trim();

    tsTessera& sheet_;
    Steps done_;
    Steps undone_;
    std::unique_ptr<tsUndoGroup> open_group_;  ///< Made for its first record.
    tsUndoAction group_action_ = tsUndoAction::kNone;
    int32_t nesting_ = 0;
    int32_t depth_ = kStandardDepth;
    int32_t suspensions_ = 0;
    bool running_ = false;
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
