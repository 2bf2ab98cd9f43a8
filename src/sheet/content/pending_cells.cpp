/*
 * Carries the positions that edits hold along when cells move.
 */
#include "sheet/content/pending_cells.h"

#include <algorithm>
#include <span>

void StPendingCells::Follow(const tsTessera& sheet, const tsSheetChange& change) {
    for (StPendingCells* pending : GetListed()) {
        if (&pending->sheet_ != &sheet) continue;
        const std::span cells(pending->cells_);
        // Another would take the place of one that has gone.
        const bool are_all_left =
            std::ranges::all_of(cells.subspan(pending->taken_count_),
                                [&](tsCellPosition cell) { return PositionAfter(cell, change).has_value(); });
        // With rows 4, 5 and 6 pending, deleting row 2 makes them 3, 4 and 5; deleting row 5
        // leaves all three as they are, and only cells already taken follow.
        for (tsCellPosition& cell : are_all_left ? cells : cells.first(pending->taken_count_))
            cell = PositionAfter(cell, change).value_or(cell);
    }
}
