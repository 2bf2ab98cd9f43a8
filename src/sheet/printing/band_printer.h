#pragma once

#include <cstdint>
#include <optional>

#include "core/framework.h"
#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/content/open_document.h"
#include "views/grid/grid_lines.h"

namespace oldpack {
class VPainter;
}
class tsTessera;

/// Prints the part of a sheet that shows something in a form of the host, which does the paging: band after
/// band, each from the row after the last. Of the print settings only the grid and the headers apply. Sizes
/// are in pixels.
class tsBandPrinter {
public:
    explicit tsBandPrinter(tsTessera& sheet) : sheet_(sheet) {}

    /// The height of the rows that are left, with the column headers and the room for borders, which count
    /// also when no row is left. `restart` goes back to row 1.
    [[nodiscard]] MAY_RUN_HOST int32_t GetPrintHeight(bool restart);
    /// Draws the next rows that fit into a frame of that size, from (0, 0) on, and answers the last row
    /// printed so far. A row that does not fit waits for the next band, and is cut off if the last one had no
    /// more room.
    MAY_RUN_HOST int32_t PrintRows(VPainter& painter, VExtent size);

private:
    /// Finds the last printed row again: the host's program may add and delete rows between two bands.
    void FollowRows();
    [[nodiscard]] tsCellPosition GetLastCell() const;

    tsTessera& sheet_;
    /// How far texts run past the used columns and rows.
    PerAxis<int32_t> spill_;
    int32_t last_printed_row_ = 0;
    int32_t former_room_ = kLargestPosition;  ///< Of the last band, for rows.
    std::optional<StCellMoves> moves_;        ///< Since the last band.
};
