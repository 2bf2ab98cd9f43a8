#pragma once

#include "graphics/geometry/rect.h"
#include "model/borders/border_line.h"

namespace oldpack {
class VPainter;
}

/// The styles of the lines that meet one end of a border line, and so decide where exactly it ends.
struct tsBorderJoin {
    uint8_t before = kBorderNotSet;  ///< The crossing line that goes up or left.
    uint8_t onward = kBorderNotSet;  ///< The line that continues this one.
    uint8_t after = kBorderNotSet;   ///< The crossing line that goes down or right.
};

/// Draws a line that runs `along` an axis, in the middle of the band between the two points.
void DrawBorderLine(const tsBorderLine& line, VPainter& painter, Axis along, VPoint start, VPoint end,
                    const tsBorderJoin& at_start = {}, const tsBorderJoin& at_end = {});

/// Draws the line across a box, as menus and dialogs show it. Hairlines and the absent lines are labelled.
void DrawBorderSample(const tsBorderLine& line, VPainter& painter, const VRect& box);
