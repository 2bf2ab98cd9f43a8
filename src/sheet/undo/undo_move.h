#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "model/cells/range_list.h"
#include "sheet/undo/undo.h"

/// The base of the Undos for edits that give cells other places.
class tsUndoMove : public tsUndo {
public:
    bool MovesCells() const final { return true; }
    VCellRangeList GetCells() const override { return cells_; }

protected:
    /// For a move that has been made. `cells` are all that it may have changed.
    tsUndoMove(const tsTessera& sheet, tsUndoAction action, VCellRangeList cells);

    /// Whether most contents are still where the move has put them. If a program has moved the same cells
    /// since, to move them back would only mix them up.
    [[nodiscard]] bool AreContentsThere(const tsTessera& sheet) const;
    /// Whether whoever acts now is kept from cells that were open then. What got past a lock may be taken
    /// back past it.
    [[nodiscard]] bool IsLockedSince(const tsTessera& sheet) const;

private:
    std::vector<std::pair<tsCellPosition, uint32_t>> contents_;  ///< The numbers of some moved contents.
    VCellRangeList cells_;
    tsRangeList open_;
};
