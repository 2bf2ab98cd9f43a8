/*
 * Bundles records into one change: its queries combine their answers, and undoing runs through
 * them against the order in which redoing does.
 */
#include "sheet/undo/undo.h"

#include <algorithm>

tsUndoAction tsUndoGroup::GetActionId() const {
    const tsUndoAction own = tsUndo::GetActionId();
    // Without an action of its own, the group goes by its first record; an empty one stays at
    // `kNone`, as `front()` needs a record.
    return own != tsUndoAction::kNone || IsEmpty() ? own : records_.front()->GetActionId();
}

tsReach tsUndoGroup::GetReach() const {
    tsReach reach;
    for (const auto& record : records_) reach.Add(record->GetReach());
    return reach;
}

void tsUndoGroup::ListContents(std::vector<tsRange>& cells) const {
    for (const auto& record : records_) record->ListContents(cells);
}

bool tsUndoGroup::MeetsLockedPicture() const {
    return std::ranges::any_of(records_, [](const auto& record) { return record->MeetsLockedPicture(); });
}

void tsUndoGroup::Undo(tsTessera& sheet) {
    // If two records took a cell from 1 to 2 to 3, going forwards would leave 2, not 1.
    for (auto record = records_.rbegin(); record != records_.rend(); ++record) (*record)->Undo(sheet);
}

void tsUndoGroup::Redo(tsTessera& sheet) {
    for (const auto& record : records_) record->Redo(sheet);
}
