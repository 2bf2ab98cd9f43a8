// Where a sheet's printed pages end.
#pragma once

#include <vector>

#include "graphics/geometry/rect.h"
#include "model/cells/range.h"
#include "views/grid/line_sizes.h"

namespace oldpack {
class VPainter;
}
class tsTessera;

/// The lines `from` to `last` before which a page ends, when a page has `room` unzoomed pixels on the axis.
/// Line 1 is among them only when it forces a break or fits on no page. Of those that begin at one place, the
/// first stands for all.
[[nodiscard]] std::vector<int32_t> FindPageBreaks(const tsTessera& sheet, Axis axis, int32_t room,
                                                  int32_t last, int32_t from = 1,
                                                  Zoom zoom = Zoom::kUnzoomed);

/// Draws dashed lines across `area` of the sheet's content, while page breaks are shown.
void DrawPageBreaks(tsTessera& sheet, VPainter& painter, const VRect& area, Zoom zoom);
/// Shows the page breaks, or hides them.
void TogglePageBreakDisplay(tsTessera& sheet);
