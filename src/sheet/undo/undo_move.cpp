#include "sheet/undo/undo_move.h"

#include <algorithm>

#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

tsUndoMove::tsUndoMove(const tsTessera& sheet, tsUndoAction action, const tsRange& range) : tsUndo(action) {
    constexpr size_t kEnough = 32;
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        if (cell->IsEmpty()) continue;
        contents_.push_back({position, cell->GetContentNumber()});
        if (cell->GetAuthor() == tsAuthor::kPerson)
            newest_work_ = std::max(newest_work_, cell->GetContentNumber());
        if (contents_.size() == kEnough) return;
    }
}

bool tsUndoMove::AreContentsThere(const tsTessera& sheet) const {
    const auto is_there = [&](const auto& content) {
        const auto cell = PositionAfter(content.first, sheet.UndoMgr().ChangesSince(*this));
        const tsCellData* data = cell ? sheet.GetCellData(*cell) : nullptr;
        return data && data->GetContentNumber() == content.second;
    };
    return 2 * std::ranges::count_if(contents_, is_there) >= std::ssize(contents_);
}
