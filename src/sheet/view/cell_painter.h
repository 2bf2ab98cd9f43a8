#pragma once

#include <set>
#include <unordered_map>

#include "sheet/view/cell_decoration.h"
#include "views/splitters/splitted_pane.h"

/// Draws the contents of cells for one drawing of a pane, a page or a picture.
///
/// An empty cell shows what its nearest neighbours spill over it. No cell is drawn twice, however many of
/// its neighbours ask for it.
class tsCellPainter {
public:
    /// `pane` is null on paper and in pictures.
    tsCellPainter(tsTessera& sheet, VPainter& painter, Zoom zoom, VSplittedPane* pane = nullptr)
        : sheet_(sheet), painter_(painter), zoom_(zoom), pane_(pane) {}

    /// Draws the grid lines of a block, and then its contents. `paper` is the part of the block for which a
    /// page has room.
    void DrawCells(const tsCellSpans& block, const std::optional<VRect>& paper = std::nullopt);

private:
    /// A run of empty cells in a row or a column, by the lines of the occupied cells at its ends.
    struct Gap {
        int32_t before = 0;  ///< 0 when it starts with the sheet.
        int32_t after = 0;   ///< `kEndOfSheet` when it ends with the sheet.
    };

    [[nodiscard]] bool IsOccupied(tsCellPosition cell) const;
    [[nodiscard]] Gap FindGap(tsCellPosition cell, Axis axis) const;
    void DrawContent(tsCellPosition cell, const VRect& rect);
    void DrawNeighbours(tsCellPosition cell, const VRect& rect, Axis axis);

    tsTessera& sheet_;
    VPainter& painter_;
    Zoom zoom_;
    VWeakRef<VSplittedPane> pane_;  ///< A cell's method may remove it.
    /// The part that the pane shows or, on paper and in pictures, that has been asked for.
    std::optional<VRect> part_;
    std::set<tsCellPosition> drawn_;
    /// The gap last found in each row, and in each column.
    std::unordered_map<int32_t, Gap> row_gaps_;
    std::unordered_map<int32_t, Gap> column_gaps_;
};
