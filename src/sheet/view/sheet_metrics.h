// Sizes of the sheet's layout, in pixels.
#pragma once

#include <cstdint>
#include <vector>

#include "graphics/geometry/point.h"
#include "views/grid/axis.h"

class tsTessera;

/// What a row has over the height of a line of its text.
inline constexpr int32_t kRowPadding = 3;

/// The thickness of the split bar beside frozen panes.
inline constexpr int32_t kFrozenBarSize = 1;

/// How many of its first records a linked column is made wide enough for.
inline constexpr int32_t kMeasuredRecords = 21;

/// The room that the other axis's header takes at the start of the first pane.
[[nodiscard]] int32_t HeaderRoom(const tsTessera& sheet, oldpack::Axis axis);

/// The first pane column or pane row of a frozen split, as it is laid out around its lines. Until the next
/// layout, a program may have sized or scrolled it otherwise.
struct tsFrozenStrip {
    int32_t origin;
    int32_t size;
};
[[nodiscard]] tsFrozenStrip GetFrozenStrip(const tsTessera& sheet, oldpack::Axis axis);

/// The lines with which the pane columns or pane rows start.
[[nodiscard]] std::vector<int32_t> GetFirstLines(const tsTessera& sheet, oldpack::Axis axis);
/// Scrolls the pane columns or pane rows so that they start with these lines.
void StartPanesWith(const tsTessera& sheet, oldpack::Axis axis, const std::vector<int32_t>& lines);

/// The tallest line among the columns' own titles, as zoomed; 0 without any.
[[nodiscard]] int32_t GetColumnTitlesHeight(const tsTessera& sheet);
/// The width that the column's own title needs, or else the standard width, and the height of a column
/// header, both in the default header font.
[[nodiscard]] oldpack::VExtent GetDefaultColumnSize(tsTessera& sheet, int32_t column);
/// The width that the row's header needs, and the height of a row, both in the default header font.
[[nodiscard]] oldpack::VExtent GetDefaultCellSize(const tsTessera& sheet, int32_t row);
