#pragma once

#include "core/framework.h"
#include "graphics/geometry/rect.h"

namespace oldpack {
class VPainter;
}
class tsFontNameList;
struct tsCellStyle;

/// Draws a cell with a sample text in the middle of an area of this size. The style is a resolved one.
void DrawStyleSample(VPainter& painter, VExtent size, const tsCellStyle& style, const tsFontNameList& fonts,
                     bool even_row);
