#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "sheet/undo/undo.h"

/// The base of the records for edits that give cells other places.
class tsUndoMove : public tsUndo {
public:
    bool MovesCells() const final { return true; }
    uint32_t GetNewestReplacedWork() const final { return newest_work_; }

protected:
    /// The move is complete, and has brought its cells into this range.
    tsUndoMove(const tsTessera& sheet, tsUndoAction action, const tsRange& range);

    /// Whether most contents are still where the move has put them. If a program has moved the same cells
    /// since, to move them back would only mix them up.
    [[nodiscard]] bool AreContentsThere(const tsTessera& sheet) const;

private:
    std::vector<std::pair<tsCellPosition, uint32_t>> contents_;  ///< Some of them, with their numbers.
    uint32_t newest_work_ = 0;
};
