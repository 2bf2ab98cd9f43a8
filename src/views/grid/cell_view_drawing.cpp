// The grid's plain drawing hooks, and the drawing that shows a change at once.
#include <string>

#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/region.h"
#include "values/strings/text.h"
#include "views/grid/a1_notation.h"
#include "views/grid/cell_view.h"

namespace oldpack {
namespace {

/// Turns a painter whose origin is the grid's to the content of one part, clipped to what shows of it.
class StPartContent {
public:
    // The clip is replaced only here in the body, once both guards exist, so the visible region is
    // set under the content origin and the guards can undo both changes.
    StPartContent(VPainter& painter, const VCellScrolledView& view)
        : clip_(painter), origin_(painter, view.GetContentOrigin()) {
        VRegion visible;
        view.GetVisibleRegion(visible);
        painter.SetClipRegion(visible, ClipMode::kReplace);
    }

private:
    // The order of these two members matters: the clip guard is built before the origin moves and
    // destroyed after the origin guard, so the changes are undone in reverse.
    StClip clip_;
    StOrigin origin_;
};

/// For a walk that draws cells, whose methods may remove panes.
std::vector<VWeakRef<VSplittedPane>> Watched(const std::vector<VSplittedPane*>& panes) {
    // Each raw pointer becomes a weak reference, so a loop can test a pane just before using it.
    return {panes.begin(), panes.end()};
}

/// Inverts the outer `thickness` pixels of a rectangle.
void InvertRing(VPainter& painter, const VRect& outer, int32_t thickness) {
    const VRect inner = outer.InsetBy(thickness, thickness);
    // A rectangle too small for a hole, such as 3 by 3 with a thickness of 2, is inverted once as
    // a whole. Four overlapping strips would invert some pixels twice and so restore them.
    if (inner.IsEmpty()) return painter.InvertRect(outer);
    for (int32_t top : {outer.top, inner.Bottom()})
        painter.InvertRect({outer.left, top, outer.width, thickness});
    // The side strips span only the inner height, so the corners are not inverted a second time.
    // For 10 by 6 at the origin and a thickness of 2, the top and bottom strips start at 0 and 4,
    // and the sides cover rows 2 and 3.
    for (int32_t left : {outer.left, inner.Right()})
        painter.InvertRect({left, inner.top, thickness, inner.height});
}

void AddCell(VCellRangeList& ranges, VCellPosition cell) {
    if (cell.IsCell()) VCellRange::OfCell(cell).AddToRangeList(ranges);
}

}  // namespace

// The hooks

void VCellView::DrawPartCell(const VDrawPass& pass, const VCellScrolledView& view, VCellPosition cell,
                             const VRect& rect) {
    // Titles and footers keep the cell's extent along their own axis only. Across it they follow
    // the size of the part, not that of a cell.
    const VRect in_column_band = WithSpan(rect, Axis::kVertical, rect.top, view.GetHeight());
    switch (view.GetPart()) {
        case PanePart::kCells: return DrawCellFrame(pass, cell, rect);
        case PanePart::kColumnHeader: return DrawColumnTitle(pass, cell.column, in_column_band);
        case PanePart::kColumnFooter: return DrawColumnFooter(pass, cell.column, in_column_band);
        case PanePart::kRowHeader:
            return DrawRowTitle(pass, cell.row,
                                WithSpan(rect, Axis::kHorizontal, rect.left, view.GetWidth()));
    }
}

// DrawCellFrame sets no pen or colours itself and relies on this state. The gray pattern lasts
// until EndDrawCellArea makes the pen solid again.
void VCellView::BeginDrawCellArea(const VDrawPass& pass, const VRect&) {
    pass.painter.SetFillBackColor(LookColor::kWhite);
    pass.painter.SetPenPattern(Pattern::kGray);
    pass.painter.SetPenColor(LookColor::kBlack);
    pass.painter.SetPenSize(1);
}

void VCellView::DrawCellFrame(const VDrawPass& pass, VCellPosition, const VRect& rect) {
    pass.painter.EraseRect(rect);
    // Only the bottom and right edges are drawn; the neighbours supply the others. A cell of 50 by
    // 20 at the origin gets a line from (0, 19) to (49, 19) and up to (49, 0).
    pass.painter.DrawBentLine(rect.left, rect.Bottom() - 1, rect.width - 1, 0, 0, 1 - rect.height);
}

void VCellView::EndDrawCellArea(const VDrawPass& pass, const VRect&) {
    pass.painter.SetPenPattern(Pattern::kSolid);
    VCellScrolledView* view = GetPartView(pass.pane);
    // The highlight waits for the layer whose number equals the layer count. Inverting it in two
    // layers would cancel it out.
    if (!view || pass.layer != options_.layer_count) return;
    // With kRedraw, highlighting means drawing the ranges again through DrawRanges, so this pass
    // leaves it out.
    if (selection_shown_ && options_.highlight_style != HighlightStyle::kRedraw) {
        HighlightRanges(pass.painter, *view, selection_);
    }
    if (IsCurrentPane(*pass.pane) && current_cell_shown_)
        FrameCell(pass.painter, *view, current_cell_, pass.zoom);
}

void VCellView::DrawColumnTitle(const VDrawPass& pass, int32_t column, const VRect& rect) {
    DrawTitle(pass, Axis::kColumns, column, MakeColumnName(column), rect);
}

void VCellView::DrawRowTitle(const VDrawPass& pass, int32_t row, const VRect& rect) {
    DrawTitle(pass, Axis::kRows, row, std::to_wstring(row), rect);
}

void VCellView::DrawTitle(const VDrawPass& pass, Axis axis, int32_t line, std::wstring_view title,
                          const VRect& rect) {
    const bool highlighted = options_.highlight_header_titles && IsLineSelected(axis, line);
    const VText text(title);
    pass.painter.DrawPart(LookPart::kGridHeader, highlighted ? LookState::kPressed : LookState::kNormal, rect,
                          &text);
}

void VCellView::DrawColumnFooter(const VDrawPass& pass, int32_t, const VRect& rect) {
    pass.painter.DrawPart(LookPart::kEditField, LookState::kNormal, rect);
}

void VCellView::DrawSelectionHighlight(VCellScrolledView& view, VPainter& painter,
                                       const VCellRangeList& ranges, const VRegion& region) {
    // Inverting is its own undo: a second call with the same region takes the highlight away,
    // which RedrawSelectionChange relies on.
    if (options_.highlight_style == HighlightStyle::kInvert) painter.InvertRegion(region);
    if (options_.highlight_style == HighlightStyle::kRedraw) view.DrawRanges(painter, ranges, &region);
}

void VCellView::DrawCurrentCellFrame(VPainter& painter, VCellPosition, const VRect& rect) {
    // The frame is also inverted, so drawing it twice at the same place removes it.
    InvertRing(painter, rect, options_.highlight_style == HighlightStyle::kRedraw ? 1 : 2);
}

// Showing the selection

void VCellView::HighlightRanges(VPainter& painter, VCellScrolledView& view, const VCellRangeList& ranges) {
    const VRegion region = view.ComputeRangesRegion(ranges);
    if (!region.IsEmpty()) DrawSelectionHighlight(view, painter, ranges, region);
}

void VCellView::FrameCell(VPainter& painter, const VCellScrolledView& view, VCellPosition cell, Zoom zoom) {
    const VRect rect = GetVisibleCellRect(view, cell, zoom);
    if (!rect.IsEmpty()) DrawCurrentCellFrame(painter, cell, rect);
}

// The result is empty when the selection is not shown, the position is no cell or the cell is
// outside the visible range. FrameCell then draws nothing.
VRect VCellView::GetVisibleCellRect(const VCellScrolledView& view, VCellPosition cell, Zoom zoom) const {
    const bool visible = selection_shown_ && cell.IsCell() && view.GetVisibleRange().Contains(cell);
    return visible ? GetCellRect(cell, zoom) : VRect{};
}

VRegion VCellView::GetSelectionRegion(const VCellScrolledView& view) const {
    VRegion region = view.ComputeRangesRegion(selection_);
    // The ranges' region is relative to the content, so it is moved by the content origin into the
    // grid's coordinates.
    const VPoint origin = view.GetContentOrigin();
    if (!region.IsEmpty()) region.MoveBy(origin.x, origin.y);
    return region;
}

// Call this after the current cell has been updated, since `current_cell_` is read as the new one.
// When the style inverts, `changed` must hold only cells whose selection state flipped; an
// unchanged selected cell in it would lose its highlight.
void VCellView::RedrawSelectionChange(const VCellRangeList& changed, VCellPosition old_cell,
                                      PaneScope scope) {
    if (!selection_shown_ || !IsVisible()) return;
    const VDrawScope painter(*this);
    if (!painter) return;

    const bool cell_moved = current_cell_shown_ && old_cell != current_cell_;
    const bool redraws_cells = options_.highlight_style == HighlightStyle::kRedraw;
    VCellRangeList ranges = changed;
    // When cells are redrawn, no frame is inverted away, so the old and new current cells join the
    // ranges to draw.
    if (cell_moved && redraws_cells) {
        AddCell(ranges, old_cell);
        AddCell(ranges, current_cell_);
    }
    for (const VWeakRef<VSplittedPane>& pane : Watched(GetPanesIn(scope))) {
        VCellScrolledView* view = pane ? GetPartView(pane.Get()) : nullptr;
        if (!view) continue;
        const StPartContent content(*painter, *view);
        // The frame belongs to the current pane alone; other panes only get the changed ranges.
        const bool moves_frame = cell_moved && !redraws_cells && IsCurrentPane(*pane.Get());
        // Inverting the frame again at the old cell erases it.
        if (moves_frame) FrameCell(*painter, *view, old_cell, Zoom::kZoomed);
        HighlightRanges(*painter, *view, ranges);
        if (moves_frame) FrameCell(*painter, *view, current_cell_, Zoom::kZoomed);
    }
}

void VCellView::InvertRangeFrame(VPainter& painter, const VCellRange& range, int32_t thickness) const {
    for (const VSplittedPane* pane : GetPanes()) {
        const VCellScrolledView* view = GetPartView(pane);
        if (!view) continue;
        // A side that lies outside the view stays outside, but near enough for the device's coordinates.
        const VRect surroundings = view->GetVisibleContent().InsetBy(-thickness, -thickness);
        // With visible content from 100 to 400 across and a thickness of 4, a range from -5000 to
        // 200 is cut to 96 to 200. Its left edge still falls outside the clip and stays unseen.
        const VRect rect = view->GetRangeRect(range).Intersect(surroundings);
        if (rect.IsEmpty()) continue;
        // The origin must move before the clip is set, because the clip rectangle is in content
        // coordinates.
        const StOrigin origin(painter, view->GetContentOrigin());
        const StClip clip(painter, view->GetVisibleContent());
        // Growing the rectangle by half the thickness centres the band on the range's edge: of 4
        // pixels, 2 lie outside and 2 inside.
        InvertRing(painter, rect.InsetBy(-HalfOf(thickness), -HalfOf(thickness)), thickness);
    }
}

// Redrawing

void VCellView::InvalidateCell(VCellPosition cell, PaneScope scope, RedrawMode mode) {
    if (mode == RedrawMode::kNone || !GetNativeWindow()) return;
    // The rectangle is relative to the content, so one computation serves all panes, however each
    // is scrolled.
    const VRect rect = GetCellRect(cell, Zoom::kZoomed);
    for (const VSplittedPane* pane : GetPanesIn(scope)) {
        if (VScrolledView* view = pane->GetScrolledView()) view->InvalidateRect(rect, mode);
    }
}

void VCellView::InvalidateCurrentCell(PaneScope scope, RedrawMode mode) {
    if (HasCurrentCell()) InvalidateCell(current_cell_, scope, mode);
}

// Unlike InvalidateCell, this draws immediately, and does nothing when no painter can be had.
void VCellView::RedrawRanges(const VCellRangeList& ranges, VPaneParts parts, PaneScope scope) {
    if (ranges.empty()) return;
    const VDrawScope painter(*this);
    if (!painter) return;
    for (const VWeakRef<VSplittedPane>& pane : Watched(GetPanesIn(scope))) {
        const auto redraw = [&](PanePart part) {
            // The view is looked up anew for each part, since drawing the previous part may have
            // removed the pane.
            VCellScrolledView* view = pane ? GetPartView(pane.Get(), part) : nullptr;
            if (!view || !view->IsVisible()) return;
            const StPartContent content(*painter, *view);
            view->DrawRanges(*painter, ranges, nullptr);
        };
        if (parts.cells) redraw(PanePart::kCells);
        if (parts.column_headers) redraw(PanePart::kColumnHeader);
        if (parts.row_headers) redraw(PanePart::kRowHeader);
    }
}

}  // namespace oldpack
