#include "sheet/undo/undo_selection.h"

#include <tuple>
#include <utility>

#include "sheet/content/follow_change.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"
#include "sheet/undo/undo_manager.h"

tsUndoSelection::tsUndoSelection(tsTessera& sheet, tsUndoAction action)
    : tsUndo(action), ranges_(sheet.GetSelection()), current_(sheet.GetCurrentCell()) {
    // The lines of the step have already moved what is selected now.
    if (const StRunningStep* step = sheet.UndoMgr().GetRunningStep())
        std::tie(ranges_, current_) = step->GetFormerSelection();
}

std::optional<tsMessage> tsUndoSelection::Run(tsTessera& sheet) {
    sheet.UndoMgr().Add<tsUndoSelection>(GetActionId());
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(*this);
    const tsCellPosition current = PositionAfter(current_, changes).value_or(kNoCell);
    VCellRangeList ranges = RangesAfter(std::move(ranges_), changes);
    // What was selected before a method deletes a row for an entry, no person has chosen.
    if (!ranges.empty() && current.IsCell() && !IsPrograms())
        sheet.UndoMgr().GetRunningStep()->Select(std::move(ranges), current);
    return {};
}
