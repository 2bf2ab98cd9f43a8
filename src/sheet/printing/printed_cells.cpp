/*
 * Lays out a block of cells for paper and draws it. The constructor does the whole layout: on each
 * axis it strings together a run of repeated titles, where needed, and a run of the block's own
 * lines, with `size_` growing from the header size as the place where the next run starts. `Draw`
 * then crosses the runs into parts and paints these layer by layer. Positions on the page and in
 * the sheet are kept side by side, because pictures and borders are drawn in the sheet's
 * coordinates and cells in the page's.
 */
#include "sheet/printing/printed_cells.h"

#include <utility>

#include "core/is_between.h"
#include "core/scope_exit.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/figures.h"
#include "model/borders/edge_drawing.h"
#include "model/styles/styled_text.h"
#include "sheet/printing/pagination.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/view/cell_painter.h"

namespace {

/// Lines of a pixel, scaled down to a hundredth, would have a page draw billions, for which the printer has
/// no dots.
constexpr uint64_t kMostCellsOnPage = 5'000'000;

/// A line along `axis`; both ends are part of it.
void DrawLineAlong(VPainter& painter, Axis axis, int32_t from, int32_t to, int32_t across) {
    const VPoint start = PointAlong(axis, from, across);
    const VPoint end = PointAlong(axis, to, across);
    painter.DrawLine(start.x, start.y, end.x, end.y);
}

}  // namespace

PerAxis<int32_t> GetPrintedHeaderSizes(const tsTessera& sheet) {
    if (!sheet.Printing().Settings().print_headers) return {};
    // The sheet keeps them as large as they are on the screen.
    return {TruncateToPixel(sheet.GetRowHeaderWidth(Zoom::kUnzoomed) / sheet.GetZoomFactor()),
            TruncateToPixel(sheet.GetColumnHeaderHeight(Zoom::kUnzoomed) / sheet.GetZoomFactor())};
}

tsPrintedCells::tsPrintedCells(tsTessera& sheet, const tsRange& cells, const Options& options)
    : sheet_(sheet), options_(options), size_(options.headers) {
    for (const Axis axis : kBothAxes) {
        const tsTitleSpan titles = options.titles[axis];
        // With titles 1 to 2, a block of rows 1 to 40 gets one run, while rows 41 to 80 get the
        // titles first and then their own run. Only the first title line is tested against the
        // block.
        if (titles.first > 0 && !IsBetween(titles.first, cells.First(axis), cells.Last(axis)))
            AddRun(axis, titles.first, titles.last);
        AddRun(axis, cells.First(axis), cells.Last(axis));
    }
}

// Adds the visible lines from `first` to `last` until the room is used up. With a header of 20, a
// room of 100 and lines of 30, the lines start at 20, 50 and 80. The third keeps its full size,
// but the run stops at 80 pixels, so the part's rectangle ends at 100 and clips the rest.
void tsPrintedCells::AddRun(Axis axis, int32_t first, int32_t last) {
    const VGridLines& lines = sheet_.Lines(axis);
    Run run{{}, size_[axis], 0, lines.GetStart(first, Zoom::kUnzoomed)};
    const int32_t room = options_.room[axis] - run.start;
    // Lines beyond those the sheet shows are dropped, so a range may reach past its end.
    last = std::min(last, lines.GetShownCount());
    for (int32_t line = lines.SkipHidden(first, 1); line <= last && run.size < room;
         line = lines.SkipHidden(line + 1, 1)) {
        run.lines.push_back({line, run.start + run.size, lines.GetSize(line, Zoom::kUnzoomed)});
        run.size = std::min(AddPixels(run.size, run.lines.back().size), room);
    }
    // Without this, a run of hidden lines, or one with no room left, would yield parts without
    // cells.
    if (run.lines.empty()) return;
    size_[axis] += run.size;
    runs_[axis].push_back(std::move(run));
}

// Titles on both axes give four parts: the corner, the two title strips and the block itself. The
// limit holds for each part separately; 2500 rows by 2000 columns just pass.
std::vector<tsPrintedCells::Part> tsPrintedCells::GetParts() const {
    std::vector<Part> parts;
    for (const Run& rows : runs_.vertical) {
        for (const Run& columns : runs_.horizontal) {
            RequireDirectly(uint64_t{rows.lines.size()} * columns.lines.size() <= kMostCellsOnPage,
                            kErrorCommandFailed);
            parts.push_back({{columns.lines, rows.lines},
                             {columns.start, rows.start, columns.size, rows.size},
                             {columns.start_in_sheet, rows.start_in_sheet, columns.size, rows.size}});
        }
    }
    return parts;
}

void tsPrintedCells::Draw(VPainter& painter) const {
    // The parts come first, so that a block with too many cells fails before anything is drawn or
    // the sheet's setting is touched.
    const std::vector<Part> parts = GetParts();
    // The grid option travels through the sheet's own setting for as long as the drawing lasts.
    // The guard puts the old value back on every way out, exceptions included.
    bool& grid_shown = sheet_.Settings().grid_lines_shown;
    const ScopeExit restore([&, shown = std::exchange(grid_shown, options_.grid)] { grid_shown = shown; });

    // Layer by layer, since a border reaches into the next part.
    for (const Part& part : parts) DrawPictures(painter, part, false);
    if (options_.contents) {
        for (const Part& part : parts) DrawBackgrounds(painter, part);
    }
    // Headers close the block at its top and left with their own inner edge; without them, these
    // grid lines have to be drawn separately.
    if (options_.headers == PerAxis<int32_t>()) {
        DrawLeadingGridLines(painter);
    } else {
        const StClip clip(painter, {-1, -1, size_.horizontal + 2, size_.vertical + 2});
        for (const Axis axis : kBothAxes) DrawHeaders(painter, axis);
    }
    if (options_.contents) {
        for (const Part& part : parts) DrawContents(painter, part);
    }
    for (const Part& part : parts) DrawPartBorders(painter, part);
    for (const Part& part : parts) DrawPictures(painter, part, true);
}

// Headers

void tsPrintedCells::DrawHeaderText(VPainter& painter, Axis axis, const VLineSpan& span) const {
    const VRect rect = RectAlong(axis, span.start, span.size, 0, options_.headers[Across(axis)]);
    const tsCellStyle style = sheet_.GetCellStyle(tsCellPosition::Along(axis, span.line, kHeaderLine));
    const VText title = sheet_.GetLineTitle(axis, span.line);
    SetPainterFromStyle(style.font, sheet_.Styles().fonts, painter);
    if (options_.as_band) {
        tsTextLayout(style.placement, false, title, ValueKind::kString, rect, painter).Draw();
    } else if (title.View().find(L'\r') == std::wstring_view::npos) {
        painter.DrawTextBox(title, HorizontalAlign::kCenter, VerticalAlign::kCenter, rect,
                            TextFit::kEllipsis);
    } else {
        // A title with a carriage return gets no ellipsis, so the clip keeps its lines inside the
        // header.
        const StClip clip(painter, rect);
        painter.DrawTextInRect(title, HorizontalAlign::kCenter, VerticalAlign::kCenter, rect, false);
    }
}

void tsPrintedCells::DrawHeaders(VPainter& painter, Axis axis) const {
    // The last pixel that belongs to the header: 19 for a size of 20.
    const int32_t inner_edge = options_.headers[Across(axis)] - 1;
    painter.SetPenMode(PenMode::kCopy);
    painter.SetPenPattern(Pattern::kSolid);
    painter.SetPenColor(LookColor::kBlack);
    painter.SetPenSize(1);
    for (const Run& run : runs_[axis]) {
        for (const VLineSpan& span : run.lines) {
            DrawHeaderText(painter, axis, span);
            DrawLineAlong(painter, Across(axis), 0, inner_edge, span.start + span.size - 1);
        }
    }
    // The two long edges start at 0 and so run along the corner between the headers as well.
    for (const int32_t edge : {0, inner_edge}) DrawLineAlong(painter, axis, 0, size_[axis] - 1, edge);
}

/// The cells draw the lines on their right and below them.
void tsPrintedCells::DrawLeadingGridLines(VPainter& painter) const {
    if (size_.horizontal == 0 || size_.vertical == 0) return;
    // The cells start at 0, so -1 puts the line just outside them, and 0 puts it on the first
    // pixel of a band.
    const int32_t edge = options_.as_band ? 0 : -1;
    for (const Axis axis : kBothAxes) {
        if (SetGridPen(sheet_, painter, Across(axis)))
            DrawLineAlong(painter, axis, edge, size_[axis] - 1, edge);
    }
    painter.SetPenPattern(Pattern::kSolid);
}

// The layers

void tsPrintedCells::DrawPictures(VPainter& painter, const Part& part, bool in_front) const {
    // The clip is given in page coordinates and therefore comes before the origin moves to those
    // of the sheet. If a part starts at 40 on the page and at 800 in the sheet, the shift is -760,
    // and a picture at 810 lands at 50.
    const StClip clip(painter, part.rect);
    const StOrigin origin(painter, part.rect.Position() - part.rect_in_sheet.Position());
    sheet_.Pictures().DrawPictures(painter, part.rect_in_sheet, nullptr,
                                   in_front ? tsPictureLayer::kInFront : tsPictureLayer::kBehindCells,
                                   in_front ? tsShowHandles::kNo : options_.handles_behind, Zoom::kUnzoomed);
}

void tsPrintedCells::DrawBackgrounds(VPainter& painter, const Part& part) const {
    // A fine device centres its thick lines, so that a cell begins and ends in the middle of them.
    const StOrigin origin(painter, painter.IsPrinter() ? VPoint{-1, -1} : VPoint());
    const StClip clip(painter, part.rect);
    // These spans already hold places on the page, so no shift from the sheet is needed here or in
    // `DrawContents`.
    for (const VLineSpan& row : part.cells.vertical) {
        for (const VLineSpan& column : part.cells.horizontal)
            DrawCellBackground(sheet_, painter, {column.line, row.line}, RectOf(column, row));
    }
}

void tsPrintedCells::DrawContents(VPainter& painter, const Part& part) const {
    const StClip clip(painter, part.rect);
    tsCellPainter(sheet_, painter, Zoom::kUnzoomed).DrawCells(part.cells, part.rect);
}

void tsPrintedCells::DrawPartBorders(VPainter& painter, const Part& part) const {
    // One pixel more than borders may reach: a part that starts at 40 is clipped from 36.
    const StClip clip(painter, part.rect.InsetBy(-kBorderMargin - 1, -kBorderMargin - 1));
    const StOrigin origin(painter, part.rect.Position() - part.rect_in_sheet.Position());
    // A recorder cannot tell what its clip lets through.
    const VRoundRect shown(part.rect_in_sheet.InsetBy(-kBorderMargin, -kBorderMargin), {});
    DrawBorders(sheet_.Edges(), sheet_, painter,
                {.rect = part.rect_in_sheet, .zoom = Zoom::kUnzoomed, .whole_cells = true, .update = &shown});
}
