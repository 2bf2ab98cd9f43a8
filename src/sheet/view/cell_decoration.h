// What is drawn of cells apart from their contents: backgrounds and grid lines.
#pragma once

#include <vector>

#include "graphics/geometry/rect.h"
#include "model/cells/range.h"
#include "views/grid/grid_lines.h"

namespace oldpack {
class VPainter;
}
class tsTessera;

/// A block of cells as it is laid out for drawing: its columns and its rows, each side by side.
using tsCellSpans = PerAxis<std::vector<VLineSpan>>;

/// The rectangle in which a column and a row meet.
[[nodiscard]] inline VRect RectOf(const VLineSpan& column, const VLineSpan& row) {
    return {column.start, row.start, column.size, row.size};
}

/// Paints the back colours of a block on the screen, which has been erased. Cells without a colour are left
/// as they are.
void DrawCellBackgrounds(const tsTessera& sheet, VPainter& painter, const tsCellSpans& block);
/// Paints the back colour of a cell on paper or in a picture, where white is not painted either.
void DrawCellBackground(const tsTessera& sheet, VPainter& painter, tsCellPosition cell, const VRect& rect);

/// Takes up the pen of the lines between the columns, or the rows. False when these are not shown.
bool SetGridPen(const tsTessera& sheet, VPainter& painter, Axis axis);
/// Draws the grid lines on the last pixels of each cell, except between cells that are joined.
void DrawGridLines(const tsTessera& sheet, VPainter& painter, const tsCellSpans& block);
