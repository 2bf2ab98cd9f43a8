/*
 * Finds the back colour that a cell shows and paints it, and draws the grid lines. For the screen,
 * the colour is put together from the cell, its range style, their style sheets and the default,
 * and neighbouring cells of a row that come out alike are filled as one rectangle. Grid lines go
 * through the same run finder, so that one long line can stand for many cells. For paper and
 * pictures, one cell at a time is filled in the colour of the style that the sheet returns.
 */
#include "sheet/view/cell_decoration.h"

#include "graphics/painter/painter.h"
#include "sheet/tessera.h"

namespace {

// Neither value fills anything, but they differ in rank: an unset colour lets a weaker source
// show, a transparent one does not.
bool IsPaint(uint32_t color) {
    return color != kColorNotSet && color != kTransparentColor;
}

/// The back colour of a style, and that of the style sheet which it names.
struct BackColors {
    uint32_t own = kColorNotSet;
    uint32_t named = kColorNotSet;

    BackColors(const tsDocumentStyles& styles, const tsCellStyle* style, bool even_row) {
        if (!style) return;
        own = style->back_color.ForRow(even_row);
        if (const tsCellStyle* sheet = styles.style_sheets.GetStyle(style->style_sheet))
            named = sheet->back_color.ForRow(even_row);
    }

    // An own transparent colour counts as set, so it hides the named one.
    [[nodiscard]] uint32_t Resolved() const { return own != kColorNotSet ? own : named; }
};

/// The strongest source comes first: the cell, its range style, the cell's style sheet, the range style's
/// style sheet, the default. "No colour" in one of them keeps the weaker ones from showing.
uint32_t BackColorOnScreen(const tsTessera& sheet, tsCellPosition cell) {
    const tsDocumentStyles& styles = sheet.Styles();
    const bool even = IsEvenRow(cell.row);
    // Below the last row only the column's style counts, and its odd colour serves for all rows
    // there, so no stripes appear.
    if (cell.row > sheet.GetRowCount()) {
        const tsStyleObject* column = styles.line_styles[Axis::kColumns].GetStyleObject(cell.column);
        return column ? column->GetStyle().back_color.odd : kTransparentColor;
    }

    const tsCellData* data = sheet.GetCellData(cell);
    const tsStyleObject* object = data ? data->GetStyleObject().Get() : nullptr;
    const tsRangeStyle* covering = styles.range_styles.FindAt(cell);
    const BackColors of_cell(styles, object ? &object->GetStyle() : nullptr, even);
    const BackColors of_range(styles, covering ? &covering->style : nullptr, even);

    if (of_cell.own != kColorNotSet) return of_cell.own;
    // The cell's style sheet gives way to a colour of the range style's own. With red named by the
    // cell and blue set in the range, this test fails and the next line answers blue.
    if (IsPaint(of_cell.named) && of_range.own == kColorNotSet) return of_cell.named;
    if (IsPaint(of_range.Resolved()) && of_cell.named != kTransparentColor) return of_range.Resolved();

    const uint32_t standard = styles.default_cell.back_color.ForRow(even);
    if (!IsPaint(standard)) return kTransparentColor;
    // The default shows unless the style without defaults is explicitly transparent, so that style
    // is asked for this one value.
    const uint32_t chosen =
        styles.EffectiveStyle(cell, object, tsStyleDefaults::kWithout).back_color.ForRow(even);
    return chosen == kTransparentColor ? chosen : standard;
}

/// Calls `draw(value, start, end)` for each run of neighbouring lines for which `value_at(line)` is the same.
template <typename ValueAt, typename Draw>
void ForEachRun(const std::vector<VLineSpan>& spans, ValueAt value_at, Draw draw) {
    if (spans.empty()) return;
    auto value = value_at(spans.front().line);
    int32_t start = spans.front().start;
    for (const VLineSpan& span : std::span(spans).subspan(1)) {
        const auto next = value_at(span.line);
        if (next == value) continue;
        // A run ends where the next value starts. Spans at 0, 10 and 25 with the values a, a, b
        // draw a from 0 to 25 here, and b after the loop.
        draw(value, start, span.start);
        value = next;
        start = span.start;
    }
    draw(value, start, spans.back().start + spans.back().size);
}

bool IsJoinedToNext(const tsTessera& sheet, tsCellPosition cell, Axis axis) {
    // Both cells have to be set to join. The neighbour is asked without the defaults, so a join
    // that only those would give it does not count.
    if (sheet.GetCellStyle(cell).grid_join != tsFlag::kOn) return false;
    cell[axis] = MovedBound(cell[axis], 1);
    return sheet.GetCellStyle(cell, tsStyleDefaults::kWithout).grid_join == tsFlag::kOn;
}

}  // namespace

void DrawCellBackgrounds(const tsTessera& sheet, VPainter& painter, const tsCellSpans& block) {
    for (const VLineSpan& row : block.vertical) {
        ForEachRun(
            block.horizontal,
            [&](int32_t column) {
                return BackColorOnScreen(sheet, {column, row.line});
            },
            [&](uint32_t color, int32_t left, int32_t right) {
                if (!IsPaint(color)) return;
                painter.SetFillBackColorRGB(color);
                painter.EraseRect({left, row.start, right - left, row.size});
            });
    }
    // Erasing uses the back colour, so it must not stay at that of the last run.
    painter.SetFillBackColor(LookColor::kWhite);
}

void DrawCellBackground(const tsTessera& sheet, VPainter& painter, tsCellPosition cell, const VRect& rect) {
    if (rect.IsEmpty()) return;
    const uint32_t color = sheet.GetCellStyle(cell).back_color.ForRow(IsEvenRow(cell.row));
    if (!IsPaint(color) || color == kWhiteRGB) return;
    painter.SetPenMode(PenMode::kCopy);
    painter.SetFillPattern(Pattern::kSolid);
    painter.SetFillColorRGB(color);
    // A picture leaves out the last pixel each way, where the grid lines lie: a cell of 50 by 20
    // is filled as 49 by 19.
    const int32_t spared = painter.IsPictureRecorder() ? 1 : 0;
    painter.PaintRect({rect.left, rect.top, rect.width - spared, rect.height - spared});
}

bool SetGridPen(const tsTessera& sheet, VPainter& painter, Axis axis) {
    const tsGridLines& lines = sheet.Settings().grid_lines[axis];
    // This comes before any change to the painter, so a refusal leaves it as it was.
    if (!sheet.Settings().grid_lines_shown || !lines.shown) return false;
    painter.SetPenMode(PenMode::kCopy);
    painter.SetPenSize(1);
    painter.SetFillBackColor(LookColor::kWhite);
    painter.SetPenPattern(Pattern{lines.pattern});
    painter.SetPenColorRGB(lines.color);
    return true;
}

void DrawGridLines(const tsTessera& sheet, VPainter& painter, const tsCellSpans& block) {
    for (const Axis axis : {Axis::kRows, Axis::kColumns}) {
        if (!SetGridPen(sheet, painter, axis)) continue;
        for (const VLineSpan& span : block[axis]) {
            const int32_t edge = span.start + span.size - 1;
            ForEachRun(
                block[Across(axis)],
                [&](int32_t across) {
                    return IsJoinedToNext(sheet, tsCellPosition::Along(axis, span.line, across), axis);
                },
                [&](bool joined, int32_t start, int32_t end) {
                    const VPoint from = PointAlong(axis, edge, start);
                    // The end of a run is already the first pixel of the next one, hence the step
                    // back: a run from 0 to 60 is drawn from 0 to 59.
                    const VPoint to = PointAlong(axis, edge, end - 1);
                    if (!joined) painter.DrawLine(from.x, from.y, to.x, to.y);
                });
        }
    }
    // Only the pattern goes back; pen mode, size and colour stay as the last axis set them.
    painter.SetPenPattern(Pattern::kSolid);
}
