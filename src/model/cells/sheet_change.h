#pragma once

// The changes of a sheet that take cells to other positions, and how references follow them.

#include <cstdint>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

#include "model/cells/range.h"

struct tsInsertion {
    tsLineSpan lines;
    /// The first row of a list that has grown at its end, if that is what happens. A range over all of the
    /// list grows with it, unless it ends in the formula's own row, as that of a running total does.
    int32_t list_start = 0;
};

/// References into the lines die, except that a range's relative first or last row retreats to the rows that
/// are left of the range.
struct tsDeletion {
    tsLineSpan lines;
    /// The first row of a list that has lost its last rows, if that is what happens. A range over all of the
    /// list becomes shorter, and goes by the records once no row is left.
    int32_t list_start = 0;
};

struct tsBlockMove {
    tsRange source;
    tsRange destination;
    tsRange overwritten;  ///< References into it die, as do those that the move carries off the sheet.
    /// Set when cells are inserted or deleted, and the others shift along this axis. A range that also has
    /// lines beside them stays where it is.
    std::optional<Axis> shift = std::nullopt;
    /// The linked cells among these. Their records stay where they are, and so does all that refers to them.
    VCellRangeList linked = {};

    /// By how many columns and rows the block moves.
    [[nodiscard]] tsCellPosition Distance() const {
        return {destination.left - source.left, destination.top - source.top};
    }
    /// Whether references leave the cell where it is: it is linked, or would go beneath a linked one.
    [[nodiscard]] bool Spares(tsCellPosition cell) const;
};

/// The lines of a range have changed places, as by a sort. References stay, and read other cells.
struct tsReordering {
    Axis axis = Axis::kRows;
    tsRange range;
    /// For each line its new place, both from 0.
    std::shared_ptr<const std::vector<int32_t>> places;
};

using tsSheetChange = std::variant<tsInsertion, tsDeletion, tsBlockMove, tsReordering>;

/// Where a cell stood before the change that stands at `position` after it. Not for a reordering.
[[nodiscard]] tsCellPosition PositionBefore(tsCellPosition position, const tsSheetChange& change);
/// Where a cell goes that stands at `position` before the change. Nothing when it does not survive that.
[[nodiscard]] std::optional<tsCellPosition> PositionAfter(tsCellPosition position,
                                                          const tsSheetChange& change);
