/*
 * Clears the area, sets the font, measures the text, and derives from those measures first the
 * cell and then the pen's position. Places are reckoned along and across the writing direction
 * rather than in x and y, so the same formulas serve every rotation. The font has to be set before
 * the measuring, and the cell painted before the text it would otherwise cover.
 */
#include "dialogs/styles/style_preview.h"

#include "graphics/painter/painter.h"
#include "host/plugin_strings.h"
#include "model/styles/styled_text.h"
#include "views/scrolling/axis_geometry.h"

namespace {

/// What the cell has over the length of its text.
constexpr int32_t kSpareLength = 40;
constexpr int32_t kTextMargin = 2;

/// Where something of `size` begins that keeps `margin` from an end of `room`, or lies in its middle.
int32_t Place(tsTextAnchor anchor, int32_t room, int32_t margin, int32_t size) {
    if (anchor == tsTextAnchor::kStart) return margin;
    return anchor == tsTextAnchor::kMiddle ? (room - size) >> 1 : room - margin - size;
}

// The border lines run through the whole area, so the cell looks like a part of a grid.
void DrawCell(VPainter& painter, VExtent size, const VRect& cell, uint32_t color) {
    painter.SetFillColorRGB(color == kTransparentColor ? kWhiteRGB : color);
    painter.PaintRect(cell);
    for (const int32_t y : {cell.top, cell.Bottom()}) painter.DrawLine(0, y, size.width, y);
    for (const int32_t x : {cell.left, cell.Right()}) painter.DrawLine(x, 0, x, size.height);
}

}  // namespace

void DrawStyleSample(VPainter& painter, VExtent size, const tsCellStyle& style, const tsFontNameList& fonts,
                     bool even_row) {
    painter.SetFillBackColor(LookColor::kWhite);
    painter.EraseRect({0, 0, size.width, size.height});
    SetPainterFromStyle(style.font, fonts, painter, 1.0, even_row);
    const std::wstring text = MessageText(tsMessage::kSampleText);
    const auto length = static_cast<int32_t>(painter.GetStringWidth(text));
    const int32_t line_height = painter.GetLineHeight();
    const int32_t descent = painter.GetFontDescent();

    const Axis writing = style.placement.IsQuarterTurn() ? Axis::kVertical : Axis::kHorizontal;
    const Axis across = Across(writing);
    const int32_t cell_length = length + kSpareLength;
    const int32_t cell_height = 2 * line_height;
    const VRect cell = RectAlong(writing, (Along(size, writing) - cell_length) >> 1, cell_length,
                                 (Along(size, across) - cell_height) >> 1, cell_height);
    DrawCell(painter, size, cell, style.back_color.ForRow(even_row));

    const tsRotation rotation = style.placement.rotation;
    const bool reversed = rotation == tsRotation::kUpsideDown || rotation == tsRotation::kUpwards;
    const bool descent_first = rotation == tsRotation::kDownwards || rotation == tsRotation::kUpsideDown;
    const PerAxis<tsTextAnchor> anchors = AnchorsOf(style.placement, ValueKind::kString);
    // The margin counts from the end of the area, not of the cell; as the cell is centred, it fits
    // both ends. With an area of 200 and a text of 60, the cell is 100 long and begins at 50, so
    // the margin is 52 and the text begins at 52, 70 or 88.
    const int32_t start =
        Place(anchors[writing], Along(size, writing), StartOf(cell, writing) + kTextMargin, length);
    const int32_t line = Place(anchors[across], Along(size, across), StartOf(cell, across), line_height);
    // The pen stands on the baseline where the first letter begins, at the far end when the text
    // runs towards smaller coordinates. With a line height of 16 and a descent of 4, the baseline
    // lies 12 into the line, or 4 where the letters' feet point to smaller coordinates.
    const VPoint pen = PointAlong(writing, start + (reversed ? length : 0),
                                  line + (descent_first ? descent : line_height - descent));
    painter.SetTextAngle(AngleOf(rotation));
    painter.MoveTo(pen.x, pen.y);
    painter.DrawString(text);
}
