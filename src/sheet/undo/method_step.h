#pragma once

#include <optional>

#include "sheet/undo/undo_manager.h"

/// Makes one step of all that a method of the host does in this scope in answer to a click, a key or a
/// command. What answers an edit belongs to the step of that edit.
class StMethodStep {
public:
    explicit StMethodStep(tsUndoMgr& undo) {
        if (!undo.IsInStep() && !undo.HasPresentEdit() && !undo.IsAnswer())
            step_.emplace(undo, tsUndoAction::kNone, tsUndoMgr::GroupOf::kAnswers);
    }

private:
    std::optional<StUndoGroup> step_;
};
