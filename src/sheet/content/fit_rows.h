#pragma once

#include "model/cells/range.h"

class tsTessera;

/// What a row has over the height of a line of its text.
inline constexpr int32_t kRowPadding = 3;

/// While the sheet fits its rows to their contents: makes those with content in these cells as tall as that
/// needs, but never lower. Without undo, as heights only follow the contents.
void GrowRowsToFit(tsTessera& sheet, VCellRangeList cells);

/// The height of a row with a line of text in the default fonts.
[[nodiscard]] int32_t GetTextRowHeight(const tsTessera& sheet);

/// Whether the row is as tall as its contents need, and not as somebody has sized it.
[[nodiscard]] bool IsFitted(tsTessera& sheet, int32_t row);

/// Whether all these rows have the default height: what has fitted its row then fits any other.
[[nodiscard]] bool AreEquallyTall(const tsTessera& sheet, int32_t first_row, int32_t last_row);
