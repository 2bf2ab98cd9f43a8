/*
 * Turns a range of the sheet into a recorded picture, without zoom and with a white margin around
 * it. Each axis is first laid out as a list of lines, cut off near a longest side. If that would
 * lose content, the answer is null instead of a partial picture. Otherwise the origin is moved and
 * the block is painted in layers, from the pictures behind the cells to those in front.
 */
#include "sheet/view/range_picture.h"

#include <algorithm>

#include "graphics/painter/painter_guards.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/shapes/region.h"
#include "model/borders/edge_drawing.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"
#include "sheet/view/cell_painter.h"

namespace {

constexpr int32_t kLongestSide = 2048;
/// Leaves room for the borders of the outer cells.
constexpr int32_t kMargin = 3;

/// The range's lines that go into the picture, at their unzoomed places in the sheet.
std::vector<VLineSpan> LayOutLines(const VGridLines& lines, int32_t first, int32_t last) {
    // The line that holds the limit is still taken whole, so a side may pass 2048: with lines of
    // 100 pixels, the one from 2000 to 2100 is the last.
    const int32_t limit = AddPixels(lines.GetStart(first, Zoom::kUnzoomed), kLongestSide);
    last = std::min(last, lines.LineAtClamped(limit, Zoom::kUnzoomed));
    std::vector<VLineSpan> spans;
    // Going by position passes over any number of lines that take no room.
    for (int32_t start = lines.GetStart(first, Zoom::kUnzoomed);; start += spans.back().size) {
        const int32_t line = lines.LineAt(start, Zoom::kUnzoomed);
        if (line == 0 || line < first || line > last) return spans;
        spans.push_back({line, start, lines.GetSize(line, Zoom::kUnzoomed)});
    }
}

/// The cells draw the lines on their right and below them.
void DrawLeadingGridLines(const tsTessera& sheet, VPainter& painter, const VRect& area) {
    const VPoint corner = area.Position() - VPoint{1, 1};
    if (SetGridPen(sheet, painter, Axis::kRows)) painter.DrawLineBy(corner.x, corner.y, area.width, 0);
    if (SetGridPen(sheet, painter, Axis::kColumns)) painter.DrawLineBy(corner.x, corner.y, 0, area.height);
}

void DrawBlock(tsTessera& sheet, VPainter& painter, const tsCellSpans& block, const VRect& area) {
    const auto draw_pictures = [&](tsPictureLayer layer, tsShowHandles handles) {
        // The last pixel column and row are left out, as they hold the grid lines that the outer
        // cells draw on their right and below.
        const StClip clip(painter, {area.left, area.top, area.width - 1, area.height - 1});
        sheet.Pictures().DrawPictures(painter, area, nullptr, layer, handles, Zoom::kUnzoomed);
    };
    draw_pictures(tsPictureLayer::kBehindCells, tsShowHandles::kYes);
    DrawLeadingGridLines(sheet, painter, area);
    // Backgrounds go down before the contents, or a cell's background would cover text that runs
    // into it from a neighbour.
    for (const VLineSpan& row : block.vertical) {
        for (const VLineSpan& column : block.horizontal)
            DrawCellBackground(sheet, painter, {column.line, row.line}, RectOf(column, row));
    }
    {
        // This clip ends before the borders are drawn, because those may reach into the margin.
        const StClip clip(painter, area);
        tsCellPainter(sheet, painter, Zoom::kUnzoomed).DrawCells(block);
    }
    const VRegion with_margin(
        VRect{area.left - kMargin, area.top - kMargin, area.width + kMargin, area.height + kMargin});
    DrawBorders(sheet.Edges(), sheet, painter,
                {.rect = area, .zoom = Zoom::kUnzoomed, .whole_cells = true, .update = &with_margin});
    draw_pictures(tsPictureLayer::kInFront, tsShowHandles::kNo);
}

/// Whether the range holds something to show beyond the block.
bool CutsContent(const tsTessera& sheet, const tsCellSpans& block, const tsRange& range) {
    const tsCellPosition content = sheet.GetContentExtent(&range).value_or(tsCellPosition{0, 0});
    return std::ranges::any_of(kBothAxes, [&](Axis axis) {
        const int32_t last = std::min(content[axis], range.Last(axis));
        const auto& [line, start, size] = block[axis].back();
        // A later line counts only if it ends beyond the block: hidden lines after the last one
        // laid out take no room.
        return last > line && sheet.Lines(axis).GetEnd(last, Zoom::kUnzoomed) > start + size;
    });
}

}  // namespace

std::unique_ptr<VImageData> GetRangePicture(tsTessera& sheet, tsRange range) {
    tsCellSpans block;
    VRect area;
    for (const Axis axis : kBothAxes) {
        const auto& spans = block[axis] = LayOutLines(sheet.Lines(axis), range.First(axis), range.Last(axis));
        if (spans.empty()) continue;
        area = WithSpan(area, axis, spans.front().start,
                        spans.back().start + spans.back().size - spans.front().start);
    }

    // The test for an empty area has to come first, as `CutsContent` reads the last span of both
    // axes.
    if (!area.IsEmpty() && CutsContent(sheet, block, range)) return nullptr;

    const VRect bounds(0, 0, area.width + 2 * kMargin, area.height + 2 * kMargin);
    VPictureRecorder recorder(nullptr, bounds, true);
    recorder.SetFillBackColor(LookColor::kWhite);
    recorder.EraseRect(bounds);
    if (!area.IsEmpty()) {
        // An area at (200, 50) gets the origin (-197, -47), so that its corner lands at (3, 3) in
        // the picture.
        const StOrigin origin(recorder, VPoint{kMargin, kMargin} - area.Position());
        DrawBlock(sheet, recorder, block, area);
    }
    return recorder.GetPictureData();
}
