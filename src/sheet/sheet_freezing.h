// Where the panes of a sheet start, and those of its frozen titles.
#pragma once

#include <cstdint>
#include <vector>

#include "views/grid/axis.h"

class tsTessera;

/// The thickness of the split bar beside frozen panes, in pixels.
inline constexpr int32_t kFrozenBarSize = 1;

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
