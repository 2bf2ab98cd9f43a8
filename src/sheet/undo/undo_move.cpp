/*
 * Notes where a finished move has left up to 32 contents and which of its cells were open, then
 * checks both against the sheet later, once the noted places have followed the lines inserted or
 * deleted since.
 */
#include "sheet/undo/undo_move.h"

#include <algorithm>

#include "sheet/content/follow_change.h"
#include "sheet/gate/locks.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

tsUndoMove::tsUndoMove(const tsTessera& sheet, tsUndoAction action, VCellRangeList cells)
    : tsUndo(action), cells_(std::move(cells)) {
    constexpr size_t kEnough = 32;
    for (const tsRange& range : cells_) {
        for (const auto [position, cell] : sheet.CellsIn(range)) {
            if (contents_.size() == kEnough) break;
            if (cell->IsEmpty()) continue;
            contents_.push_back({position, cell->GetContentNumber()});
        }
    }
    const tsUndoMgr& undo = sheet.UndoMgr();
    const tsLocks locks(sheet, undo.GoesPastLocks() ? tsActor::kPerson : tsActor::kProgram);
    for (const tsRange& range : cells_) {
        for (const tsRange& open : locks.FindOpen(range)) open_.Add(open);
        // Counts as open, so that a lock set along with the move can hold back its Undo instead of
        // passing for one that the move got past.
        for (const tsRange& locked : undo.GetNewLocks()) {
            if (const tsRange part = locked.Intersection(range); !part.IsEmpty()) open_.Add(part);
        }
    }
}

bool tsUndoMove::IsLockedSince(const tsTessera& sheet) const {
    // A copy, as the changes are counted from the recording: following them in the member would
    // shift it again at each call.
    tsRangeList open = open_;
    FollowLines(open, sheet.UndoMgr().ChangesSince(*this));
    return tsLocks(sheet).Hold(open.GetRanges());
}

bool tsUndoMove::AreContentsThere(const tsTessera& sheet) const {
    const auto is_there = [&](const auto& content) {
        const auto cell = PositionAfter(content.first, sheet.UndoMgr().ChangesSince(*this));
        const tsCellData* data = cell ? sheet.GetCellData(*cell) : nullptr;
        return data && data->GetContentNumber() == content.second;
    };
    // Half is enough: 3 of 5, or 2 of 4. With no contents noted, 0 >= 0 holds.
    return 2 * std::ranges::count_if(contents_, is_there) >= std::ssize(contents_);
}
