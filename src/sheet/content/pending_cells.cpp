#include "sheet/content/pending_cells.h"

#include <utility>

StPendingCells::StPendingCells(const tsTessera& sheet, std::vector<tsCellPosition> cells)
    : sheet_(sheet), outer_(std::exchange(innermost_, this)), cells_(std::move(cells)) {}

void StPendingCells::Follow(const tsTessera& sheet, const tsSheetChange& change) {
    for (StPendingCells* pending = innermost_; pending; pending = pending->outer_) {
        if (&pending->sheet_ != &sheet) continue;
        for (tsCellPosition& cell : pending->cells_) cell = PositionAfter(cell, change).value_or(cell);
    }
}
