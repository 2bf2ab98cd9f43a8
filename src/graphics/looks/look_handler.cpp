/*
 * Holds what all looks fall back on: the fixed colours, and a plain box that a look can draw in
 * place of a part.
 */
#include "graphics/looks/look_handler.h"

#include "graphics/painter/painter.h"

namespace oldpack {
namespace {

// The trace of green in magenta is intended.
constexpr ColorRef kFixedColors[] = {
    0xFFFFFF, 0xE6E6E6, 0xCCCCCC, 0xB3B3B3, 0x999999, 0x808080, 0x686868, 0x4D4D4D, 0x343434,
    0x1A1A1A, 0x000000, 0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF, 0xFF0FFF, 0xFFFF00,
};

}  // namespace

ColorRef GetFixedLookColor(LookColor index) {
    // A negative index becomes a huge position, so the one comparison covers both ends.
    const auto position = static_cast<size_t>(index);
    return position < std::size(kFixedColors) ? kFixedColors[position] : kUndefinedColor;
}

// Leaves the painter's fill and pen colours changed.
void DrawDefaultBox(VPainter& painter, const VRect& rect) {
    painter.SetFillColor(LookColor::kWhite);
    painter.SetPenColor(LookColor::kBlack);
    painter.FrameAndPaintRect(rect);
}

}  // namespace oldpack
