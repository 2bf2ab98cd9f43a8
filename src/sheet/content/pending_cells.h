#pragma once

#include <utility>
#include <vector>

#include "core/listed_scope.h"
#include "model/formula/reference_adjustment.h"

class tsTessera;

/// The cells that an edit goes through one by one while the host's methods hear of each. A method may have
/// lines come or go, and the others must not take the place of cells that have moved: they go along.
class StPendingCells : public StListed<StPendingCells> {
public:
    StPendingCells(const tsTessera& sheet, std::vector<tsCellPosition> cells)
        : sheet_(sheet), cells_(std::move(cells)) {}

    void Add(tsCellPosition cell) { cells_.push_back(cell); }
    /// Those in this range are no longer pending. It is often empty, and then there may be many to pass over.
    void LeaveOut(const tsRange& range) {
        if (range.IsEmpty()) return;
        std::erase_if(cells_, [&](tsCellPosition cell) { return range.Contains(cell); });
    }
    /// The next one, where it is now.
    [[nodiscard]] tsCellPosition TakeNext() { return cells_[taken_count_++]; }
    /// Where all of them are now. One that has been deleted is where it was.
    [[nodiscard]] const std::vector<tsCellPosition>& GetAll() const { return cells_; }

    /// For everything that moves cells.
    static void Follow(const tsTessera& sheet, const tsSheetChange& change);

private:
    const tsTessera& sheet_;
    mutable std::vector<tsCellPosition> cells_;
    size_t taken_count_ = 0;
};
