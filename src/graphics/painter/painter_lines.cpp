// The painter's lines and single pixels.
#include <cstdlib>

#include "graphics/painter/painter.h"
#include "graphics/shapes/figures.h"

namespace oldpack {
namespace {

/// The pixel after `to`, at which GDI must be told to stop for `to` to be drawn.
VPoint OnePixelBeyond(VPoint from, VPoint to) {
    const int64_t dx = std::abs(int64_t{to.x} - from.x);
    const int64_t dy = std::abs(int64_t{to.y} - from.y);
    const bool across = dx != 0 && dx >= dy / 2;
    const bool down = dx == 0 || (dy != 0 && dy >= dx / 2);
    return to + VPoint{across ? (to.x < from.x ? -1 : 1) : 0, down ? (to.y < from.y ? -1 : 1) : 0};
}

/// The pixels of a level or upright line, with or without the one at `to`.
VRect PixelsOf(VPoint from, VPoint to, bool with_end) {
    if (!with_end && from == to) return {};
    if (!with_end) to = to - (OnePixelBeyond(from, to) - to);
    return VRect(from, {1, 1}).Union(VRect(to, {1, 1}));
}

void Stroke(HDC dc, VPoint from, VPoint to) {
    const POINT ends[] = {{from.x, from.y}, {to.x, to.y}};
    ::Polyline(dc, ends, std::size(ends));
}

struct PatternPlotter {
    HDC dc;
    const InkState& ink;
};

/// Plots one pixel of a patterned line. The lowest bit of a pattern's row is the leftmost pixel.
void CALLBACK PlotPenPixel(int x, int y, LPARAM context) {
    const auto& [dc, ink] = *reinterpret_cast<const PatternPlotter*>(context);
    constexpr int kLastBit = 7;
    if (ink.pen_pattern[y & kLastBit] >> (x & kLastBit) & 1) {
        ::SetPixel(dc, x, y, ink.pen_color);
    } else if (ink.pen_mode == PenMode::kCopy) {
        ::SetPixel(dc, x, y, ink.back_color);
    }
}

}  // namespace

void VPainter::DrawLine(int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
    DrawDeviceLine(MapLinePoint({x1, y1}), MapLinePoint({x2, y2}), LineEnd::kLast);
}

void VPainter::DrawLine(const VLine& line) {
    DrawDeviceLine(transform_.MapPoint(line.LeftEnd()), transform_.MapPoint(line.RightEnd()), LineEnd::kLast);
}

void VPainter::DrawLines(VPoint start, std::initializer_list<VPoint> steps) {
    VPoint from = MapLinePoint(start);
    for (const VPoint& step : steps) {
        const VPoint to = from + transform_.MapStep(step);
        DrawDeviceLine(from, to, &step + 1 == steps.end() ? LineEnd::kLast : LineEnd::kJoint);
        from = to;
    }
}

void VPainter::DrawBentLineTo(int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t x3, int32_t y3) {
    const VPoint bend = MapLinePoint({x2, y2});
    DrawDeviceLine(MapLinePoint({x1, y1}), bend, LineEnd::kJoint);
    DrawDeviceLine(bend, MapLinePoint({x3, y3}), LineEnd::kLast);
}

void VPainter::DrawDeviceLine(VPoint from, VPoint to, LineEnd end) {
    if (ink_.pen_pattern == kEmptyPatternBits) return;
    SelectDrawMode(DrawMode::kPen);
    if (IsPenByPixels()) {
        const VPoint beyond = OnePixelBeyond(from, to);
        PatternPlotter plotter = {dc_, ink_};
        ::LineDDA(from.x, from.y, beyond.x, beyond.y, PlotPenPixel, reinterpret_cast<LPARAM>(&plotter));
    } else if (DevicePenWidth() <= 1) {
        DrawThinLine(from, to, end);
    } else {
        // A pen of size 1 or less is this wide only on a fine device, where its round end covers the point.
        const StSelectedObject pen(dc_, Pen());
        Stroke(dc_, from, ink_.pen_size > 1.0 ? OnePixelBeyond(from, to) : to);
    }
}

// Whether a thin pen reaches its end point depends on the device; filling the pixels doesn't, and is faster.
// A joint is left to the next segment, so that inverting meets it once.
void VPainter::DrawThinLine(VPoint from, VPoint to, LineEnd end) {
    if (from.x != to.x && from.y != to.y) {
        const StSelectedObject pen(dc_, Pen());
        Stroke(dc_, from, to);
        from = to;
    }
    const VRect pixels = PixelsOf(from, to, end == LineEnd::kLast);
    if (!pixels.IsEmpty()) FillDeviceRect(pixels, PenBrush(), ink_.pen_mode);
}

ColorRef VPainter::SetPixel(int32_t x, int32_t y, ColorRef color) {
    const VPoint pixel = transform_.Origin() + VPoint{x, y};
    return ::SetPixel(dc_, pixel.x, pixel.y, color);
}

ColorRef VPainter::GetPixel(int32_t x, int32_t y) const {
    const VPoint pixel = transform_.Origin() + VPoint{x, y};
    return ::GetPixel(dc_, pixel.x, pixel.y);
}

}  // namespace oldpack
