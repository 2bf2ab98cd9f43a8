#pragma once

#include <memory>

#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

/// Makes one step of all that a method of the host does in this scope. What answers an edit belongs to the
/// step of that edit.
class StMethodStep {
public:
    /// Does nothing without a sheet.
    explicit StMethodStep(tsTessera* sheet, tsUndoMgr::GroupOf content = tsUndoMgr::GroupOf::kAnswers) {
        if (!sheet) return;
        tsUndoMgr& undo = sheet->UndoMgr();
        // What a person asks for is no part of what another method has written by itself for the same key.
        const bool may_join = content == tsUndoMgr::GroupOf::kReactions || undo.IsLastForPersons();
        if (!undo.IsInStep() && !(may_join && (undo.HasPresentEdit() || undo.IsAnswer())))
            step_ = std::make_unique<StUndoGroup>(undo, tsUndoAction::kNone, content);
    }

private:
    std::unique_ptr<StUndoGroup> step_;
};
