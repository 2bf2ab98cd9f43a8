/*
 * Brings arc angles within one turn, and reduces a line to its rectangle and a choice of diagonal.
 */
#include "graphics/shapes/figures.h"

#include <algorithm>
#include <cmath>

namespace oldpack {
namespace {

constexpr double kFullTurn = 360;

}  // namespace

// A start of -90 becomes -90 + 360 = 270. The outer remainder turns a sum of 360 back into 0.
VArc::VArc(const VRect& bounds, double start_angle, double arc_angle)
    : VShape(bounds),
      start_angle_(std::fmod(std::fmod(start_angle, kFullTurn) + kFullTurn, kFullTurn)),
      arc_angle_(std::fmod(arc_angle, kFullTurn)) {}

VLine::VLine(int32_t x1, int32_t y1, int32_t x2, int32_t y2)
    : VShape({std::min(x1, x2), std::min(y1, y2), SubtractPixels(x2, x1), SubtractPixels(y2, y1)}),
      descends_(x2 >= x1 ? y2 >= y1 : y1 >= y2) {}

void VLine::SetSize(int32_t width, int32_t height) {
    descends_ = height >= 0;
    VShape::SetSize(width, descends_ ? height : SubtractPixels(0, height));
}

}  // namespace oldpack
