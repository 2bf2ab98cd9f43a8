/*
 * Paints a small sketch of a cell range from a set of borders. Each draw builds, per axis, an
 * ordered list of two or three lines with their positions. Guides come first and borders over
 * them; both walk the lines of one axis and take the end and crossing points from the other. The
 * setters only store borders and invalidate, so the sketch itself is never kept between draws.
 */
#include "dialogs/borders/border_viewer.h"

#include <vector>

#include "graphics/painter/painter.h"
#include "model/borders/border_drawing.h"
#include "views/scrolling/axis_geometry.h"

namespace {

constexpr int32_t kMargin = 10;
constexpr int32_t kGuideLength = 5;
constexpr double kNotSetPenSize = 3;

struct SketchLine {
    int32_t position;
    tsBorderLine border;
};

/// The lines that are met along each axis, in their order.
using Sketch = PerAxis<std::vector<SketchLine>>;

/// Of a line that is met along `axis`, and so runs across it.
void DrawStretch(VPainter& painter, Axis axis, const SketchLine& line, int32_t from, int32_t to) {
    const VPoint start = PointAlong(axis, line.position, from);
    const VPoint end = PointAlong(axis, line.position, to);
    painter.DrawLine(start.x, start.y, end.x, end.y);
}

/// Each line is hinted at beyond the frame, and the frame where an inner line meets it.
void DrawGuides(VPainter& painter, const Sketch& sketch, Axis axis) {
    // Both lists must be filled, as the first and last entries are read unchecked; `Draw` puts at
    // least the two outer lines into each.
    const std::vector<SketchLine>& crossing = sketch[Across(axis)];
    const int32_t first = crossing.front().position;
    const int32_t last = crossing.back().position;
    painter.SetPenSize(1);
    for (const SketchLine& line : sketch[axis]) {
        DrawStretch(painter, axis, line, first - kGuideLength, first);
        DrawStretch(painter, axis, line, last, last + kGuideLength);
    }
    // Three crossing lines mean that an inner one lies at index 1. The two outer lines then get a
    // stretch of 5 to either side of the point where it meets them.
    if (crossing.size() > 2) {
        const int32_t middle = crossing[1].position;
        for (const SketchLine& line : {sketch[axis].front(), sketch[axis].back()})
            DrawStretch(painter, axis, line, middle - kGuideLength, middle + kGuideLength);
    }
    painter.SetPenSize(kNotSetPenSize);
    for (const SketchLine& line : sketch[axis]) {
        if (!line.border.IsSet()) DrawStretch(painter, axis, line, first, last);
    }
}

/// From crossing to crossing, so that each piece joins the lines that it meets.
void DrawBorders(VPainter& painter, const Sketch& sketch, Axis axis) {
    const std::vector<SketchLine>& crossing = sketch[Across(axis)];
    const auto style_unless = [](bool absent, const SketchLine& line) {
        return absent ? uint8_t{kBorderNone} : line.border.style;
    };
    for (const SketchLine& line : sketch[axis]) {
        // Tells the border drawing which lines meet at a crossing. The first line of an axis has
        // nothing before it and the last nothing after it; addresses can decide this because
        // `line` refers into the list itself. With three crossings, the line goes onward only at
        // index 1, as it ends at 0 and 2.
        const auto join_at = [&](size_t index) {
            return tsBorderJoin{.before = style_unless(&line == &sketch[axis].front(), crossing[index]),
                                .onward = style_unless(index == 0 || index + 1 == crossing.size(), line),
                                .after = style_unless(&line == &sketch[axis].back(), crossing[index])};
        };
        // Two crossings give one piece and three give two, which share the join at the inner
        // crossing.
        for (size_t end = 1; end < crossing.size(); ++end) {
            DrawBorderLine(line.border, painter, Across(axis),
                           PointAlong(axis, line.position, crossing[end - 1].position),
                           PointAlong(axis, line.position, crossing[end].position), join_at(end - 1),
                           join_at(end));
        }
    }
}

}  // namespace

void tsBorderViewer::SetBorders(const tsBorders& borders) {
    borders_ = borders;
    Invalidate();
}

void tsBorderViewer::SetLine(tsBorderSide side, const tsBorderLine& line) {
    borders_[side] = line;
    Invalidate();
}

void tsBorderViewer::Draw(VPainter& painter) {
    Sketch sketch;
    for (const Axis axis : kBothAxes) {
        const int32_t size = SizeOf(GetLocalBounds(), axis);
        const tsBorderGroup& group = borders_.between[axis];
        // The order matters, since the helpers take the front and back entries as the outer lines.
        // A size of 100 gives the positions 10, 50 and 90, or just 10 and 90 without an inner
        // line.
        sketch[axis].push_back({kMargin, group.first});
        if (spans_[axis]) sketch[axis].push_back({size >> 1, group.inner});
        sketch[axis].push_back({size - kMargin, group.last});
    }

    painter.SetFillBackColor(LookColor::kWhite);
    painter.EraseRect(GetLocalBounds());
    // `DrawGuides` sets only the pen's size, so its colour and pattern are chosen here.
    painter.SetPenColor(LookColor::kGray5);
    painter.SetPenPattern(Pattern::kGray);
    for (const Axis axis : kBothAxes) DrawGuides(painter, sketch, axis);
    painter.SetPenPattern(Pattern::kSolid);
    // The lines of `kColumns` are drawn last and so lie on top where the two directions cross.
    for (const Axis axis : {Axis::kRows, Axis::kColumns}) DrawBorders(painter, sketch, axis);
}
