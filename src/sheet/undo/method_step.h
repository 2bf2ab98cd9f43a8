#pragma once

#include <memory>

#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

/// Makes one step of all that a method of the host does in this scope in answer to a click, a key or a
/// command. What answers an edit belongs to the step of that edit.
class StMethodStep {
public:
    /// Does nothing without a sheet.
    explicit StMethodStep(tsTessera* sheet) {
        if (!sheet) return;
        tsUndoMgr& undo = sheet->UndoMgr();
        if (!undo.IsInStep() && !undo.HasPresentEdit() && !undo.IsAnswer())
            step_ = std::make_unique<StUndoGroup>(undo, tsUndoAction::kNone, tsUndoMgr::GroupOf::kAnswers);
    }

private:
    std::unique_ptr<StUndoGroup> step_;
};
