// What the headers of a sheet need, in pixels.
#pragma once

#include <cstdint>

#include "core/may_run_host.h"
#include "graphics/geometry/point.h"

class tsTessera;

/// What a row has over the height of a line of its text.
inline constexpr int32_t kRowPadding = 3;

// For whoever lays out headers. Nothing in the sheet does so by these yet.

/// The tallest line among the columns' own titles, as zoomed; 0 without any.
[[nodiscard]] int32_t GetColumnTitlesHeight(const tsTessera& sheet);
/// The width that the column's own title needs, or else the standard width, and the height of a column
/// header, both in the default header font.
[[nodiscard]] MAY_RUN_HOST oldpack::VExtent GetDefaultColumnSize(tsTessera& sheet, int32_t column);
/// The width that the row's header needs, and the height of a row, both in the default header font.
[[nodiscard]] oldpack::VExtent GetDefaultCellSize(const tsTessera& sheet, int32_t row);
