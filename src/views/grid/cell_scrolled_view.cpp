/*
 * Turns scroll positions into lines, lines into pixel spans, and spans into calls on the grid that
 * draw cells. `DrawContent` and `DrawRanges` both take a new stamp and give their spans to
 * `DrawLayers`, which runs `DrawCells` between the grid's begin and end hooks. Rectangles and
 * spans are in content coordinates, so `DispatchClick` converts a click before it looks for a
 * target, and `FollowDrag` translates between panes. Drawing runs the grid's hooks, during which
 * the view may cease to exist, so weak references are tested before drawing goes on.
 */
#include "views/grid/cell_scrolled_view.h"

#include <functional>

#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/region.h"
#include "host/system/system.h"
#include "views/grid/cell_view.h"

namespace oldpack {
namespace {

/// Every drawing of every view takes the next stamp, so that no two are ever alike.
uint32_t gLastDrawStamp = 0;

}  // namespace

// Later sub-frames lie over earlier ones, so the walk goes backward. Hidden and disabled frames
// are passed over, which lets a click reach what lies beneath them.
VFrame* FindClickedSubFrame(const VView& view, VPoint point) {
    for (VFrame* frame : view.GetSubFrames().Backward()) {
        if (frame->IsMouseEnabled() && frame->IsVisible() && frame->ContainsParentPoint(point)) return frame;
    }
    return nullptr;
}

VCellScrolledView::VCellScrolledView(VView* pane, VCellView& grid, PanePart part)
    : VScrolledView(pane), grid_(grid), part_(part) {
    NewDrawStamp();
}

VSplittedPane& VCellScrolledView::GetPane() const {
    // The cast is unchecked and relies on the parent being the pane that the constructor was
    // given.
    return static_cast<VSplittedPane&>(*GetParent());
}

VPoint VCellScrolledView::GetContentOrigin() const {
    // In a pane at x 200, a view at 30 that is scrolled by 50 has its origin at 180, so content x
    // 60 lies at grid x 240.
    return GetPane().GetPosition() + GetPosition() - GetScrollOrigin();
}

VPoint VCellScrolledView::FollowDrag(VPoint point) const {
    PerAxis<int32_t> reached{point.x, point.y};
    for (const Axis axis : kBothAxes) {
        const VCellScrolledView* view = this;
        VPaneIndex next = GetPane().GetIndex();
        ++next[axis];
        // Each axis is settled on its own, so a drag past a corner may take x from one pane and y
        // from another. Without a next pane this view keeps the drag.
        if (grid_.IsFrozen() && reached[axis] >= EndOf(GetVisibleContent(), axis)) {
            if (const VCellScrolledView* found = VCellView::GetPartView(grid_.FindPane(next), part_))
                view = found;
        }
        // Goes from this view's content to the other's by way of the grid's coordinates. With
        // origins at 0 and -200, a pointer at 120 becomes 320; within one view the difference is
        // 0.
        reached[axis] += Along(GetContentOrigin() - view->GetContentOrigin(), axis);
        const VRect shown = view->GetVisibleContent();
        // The start is applied last, so an area without pixels yields its start. `std::clamp`
        // would be undefined there, as its upper bound would be below the lower.
        reached[axis] = std::max(std::min(reached[axis], EndOf(shown, axis) - 1), StartOf(shown, axis));
    }
    return {reached[Axis::kHorizontal], reached[Axis::kVertical]};
}

VFrame* VCellScrolledView::Clone(VView* parent) const {
    return CloneAs<VCellScrolledView>(parent, std::ref(grid_), part_);
}

void VCellScrolledView::CopyFrom(const VFrame& model) {
    const auto& view = static_cast<const VCellScrolledView&>(model);
    first_scrolled_column_ = view.first_scrolled_column_;
    CopyScrollState(view);
    VFrame::CopyFrom(model);
    for (const VFrame* attached : view.GetSubFrames()) {
        // Only sub-frames that the grid has on record at a cell are cloned; others stay with the
        // model.
        const VCellPosition place = grid_.attached_views_.GetPlace(attached);
        if (place != kNoCell) grid_.AttachViewInPart(*this, place, attached->Clone(this), Disposal::kKeep);
    }
}

void VCellScrolledView::RemoveSubFrame(VFrame& frame) {
    VScrolledView::RemoveSubFrame(frame);
    grid_.DetachViewFromRecords(frame);
}

void VCellScrolledView::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // Measured before the base class runs, since the old size is gone afterwards.
    const VPoint change{width - GetWidth(), height - GetHeight()};
    VScrolledView::SetSize(width, height, mode);
    if (part_ != PanePart::kCells) return;
    // A width change is reported from pane row 1 and a height change from pane column 1. When pane
    // column 2 grows from 300 to 340, its pane in row 1 reports 40 and the one below reports
    // nothing.
    for (Axis axis : kBothAxes) {
        // The panes of a pane column change width together; the grid hears of it once.
        if (Along(change, axis) != 0 && GetPane().GetIndex()[Across(axis)] == 1) {
            grid_.CellAreaResized(axis, Along(change, axis));
        }
    }
}

// Scrolling

int32_t VCellScrolledView::GetLineStep(Axis axis, ScrollDirection direction) const {
    if (!grid_.LineOptions(axis).scroll_by_lines) return 1;
    const VGridLines& lines = grid_.Lines(axis);
    // A backward step is as long as the line that ends at the position, so it looks one pixel
    // earlier. With lines of 20, 50 and 30 and position 70, forward gives 30 and backward 50.
    const int32_t position = GetScrollPosition(axis) - (direction == ScrollDirection::kBackward ? 1 : 0);
    return lines.GetSize(lines.LineAt(position, Zoom::kUnzoomed), Zoom::kUnzoomed);
}

int32_t VCellScrolledView::AdjustScrollDelta(Axis axis, int32_t step) const {
    return grid_.GetScrollStep(*this, axis, step);
}

VScrollRange VCellScrolledView::UpdateScrollBar(Axis axis) {
    if (axis == Axis::kVertical || first_scrolled_column_ <= 1) return VScrolledView::UpdateScrollBar(axis);
    constexpr int32_t kEndMargin = 2;
    const int32_t fixed = grid_.GetColumnLeft(first_scrolled_column_, Zoom::kZoomed);
    // The bar counts from the first scrollable column. With content 1000 wide, `fixed` 200 and a
    // view of 300, the maximum is 498, and position 350 shows as 150. The lower limit of 0 also
    // keeps the bounds of the clamp below in order.
    const int32_t maximum = std::max(GetContentWidth() - fixed - kEndMargin - GetWidth(), 0);
    if (FitsView(axis)) SetContentWidth(GetWidth(), Relayout::kNo, RedrawMode::kInvalidate);
    const int32_t value = FitsView(axis) ? 0 : std::clamp(GetScrollPosition(axis) - fixed, 0, maximum);
    // Writing the position back pushes a view that stands before `fixed` forward to it: position
    // 120 with `fixed` 200 becomes 200.
    ScrollAlongTo(axis, fixed + value, Relayout::kNo, RedrawMode::kInvalidate);
    return {value, maximum, GetWidth()};
}

void VCellScrolledView::ScrollBy(VPainter& painter, VPoint step) {
    ShiftOrigin(step);
    UpdateWindowOrigin();
    VRegion uncovered;
    // The picture moves against the scroll step, and only the strip this uncovers is drawn below.
    // The origin has to be shifted first, so that the strip is drawn with its new content.
    ScrollPixels(-step.x, -step.y, uncovered);

    const StClip clip(painter);
    painter.SetClipRegionMapped(uncovered, ClipMode::kIntersect);
    painter.SetLook(GetLook());
    // Read before the content is drawn, so the sub-frames get this look even if a cell leaves
    // another one in the painter.
    const LookKind look = painter.GetLook();
    const VWeakRef<VView> self(this);
    DrawContent(painter, &uncovered);
    if (self) DrawSubFrames(painter, look);
    VPainter::FlushGDI();
}

// What the view shows

VCellRange VCellScrolledView::GetVisibleRange() const {
    VCellRange range;
    for (Axis axis : kBothAxes) {
        const VGridLines& lines = grid_.Lines(axis);
        range.First(axis) = lines.LineAt(GetScrollPosition(axis), Zoom::kZoomed);
        range.Last(axis) = lines.LineAt(EndOf(GetVisibleContent(), axis), Zoom::kZoomed);
        // `LineAt` gives 0 when the lines stop short of the view's end, and the last shown line
        // stands in. With no lines that is 0 too, which makes the range empty.
        if (range.Last(axis) == 0) range.Last(axis) = lines.GetShownCount();
    }
    return range;
}

VRect VCellScrolledView::GetRangeRect(const VCellRange& range) const {
    // An axis without lines keeps this extent, which is what makes a band count in full.
    VRect rect = GetVisibleContent();
    for (Axis axis : kBothAxes) {
        if (!ShowsLines(part_, axis)) continue;
        const VGridLines& lines = grid_.Lines(axis);
        const int32_t first = std::max(range.First(axis), 1);
        // Of 10 shown columns, a range from 3 to `kEndOfSheet` is cut to 3 to 10, while 12 to 15
        // leaves nothing and gives an empty rectangle.
        const int32_t last = std::min(range.Last(axis), lines.GetShownCount());
        if (last < first) return {};
        const int32_t start = lines.GetStart(first, Zoom::kZoomed);
        rect = WithSpan(rect, axis, start, lines.GetEnd(last, Zoom::kZoomed) - start);
    }
    return rect;
}

VRegion VCellScrolledView::ComputeRangesRegion(const VCellRangeList& ranges) const {
    VRegion region;
    for (const VCellRange& range : ranges) {
        if (const VRect rect = GetVisibleRangeRect(range); !rect.IsEmpty()) region.UnionRect(rect);
    }
    return region;
}

VRect VCellScrolledView::GetVisibleRangeRect(const VCellRange& range) const {
    return GetRangeRect(range).Intersect(GetVisibleContent());
}

/// A band has one line of its own across it.
std::vector<VLineSpan> VCellScrolledView::GetSpans(Axis axis, int32_t first, int32_t last) const {
    if (ShowsLines(part_, axis)) return grid_.Lines(axis).GetSpans(first, last);
    const int32_t size = GetViewSize(axis);
    if (size <= 0) return {};
    return {{1, 0, size}};
}

std::vector<VLineSpan> VCellScrolledView::GetVisibleSpans(Axis axis) const {
    if (!ShowsLines(part_, axis)) return GetSpans(axis, 1, 1);
    const VGridLines& lines = grid_.Lines(axis);
    const int32_t view_end = EndOf(GetVisibleContent(), axis);
    std::vector<VLineSpan> spans = lines.GetSpansAt(GetScrollPosition(axis), view_end);
    if (axis == Axis::kColumns && grid_.Options().last_column_fills_view && !spans.empty()) {
        // A last column at 250 that is 50 wide becomes 150 wide in a view ending at 400. A column
        // cut by the view's edge already reaches that far and keeps its size.
        spans.back().size = std::max(spans.back().size, view_end - spans.back().start);
    }
    return spans;
}

// Drawing

void VCellScrolledView::NewDrawStamp() {
    draw_stamp_ = ++gLastDrawStamp;
}

void VCellScrolledView::Draw(VPainter& painter) {
    DrawContent(painter, nullptr);
}

void VCellScrolledView::DrawContent(VPainter& painter, const VRegion* region) {
    NewDrawStamp();
    DrawLayers({painter, region, &GetPane()}, GetVisibleContent(),
               {GetVisibleSpans(Axis::kColumns), GetVisibleSpans(Axis::kRows)}, Coverage::kWholeView);
}

// The list is walked by reference while hooks run, so it must not change meanwhile; pass a copy of
// the selection.
void VCellScrolledView::DrawRanges(VPainter& painter, const VCellRangeList& ranges, const VRegion* region) {
    const VCellRange visible = GetVisibleRange();
    const VWeakRef<VView> self(this);
    for (const VCellRange& listed : ranges) {
        if (!self) return;
        NewDrawStamp();
        // This also brings `kEndOfSheet` down to the lines under the view, so spans are built for
        // those alone.
        const VCellRange range = listed.Intersection(visible);
        if (range.IsEmpty()) continue;
        const StClip clip(painter, GetVisibleRangeRect(range));
        DrawLayers({painter, region, &GetPane()}, GetRangeRect(range),
                   {GetSpans(Axis::kColumns, range.left, range.right),
                    GetSpans(Axis::kRows, range.top, range.bottom)},
                   Coverage::kRange);
    }
}

void VCellScrolledView::DrawLayers(VDrawPass pass, const VRect& bounds, const Spans& spans,
                                   Coverage coverage) {
    const VGridOptions& options = grid_.Options();
    const bool is_band = part_ != PanePart::kCells;
    const VWeakRef<VView> self(this);
    for (pass.layer = 1; pass.layer <= options.layer_count; ++pass.layer) {
        if (is_band) {
            grid_.BeginDrawBand(pass, part_, bounds);
        } else {
            grid_.BeginDrawCellArea(pass, bounds);
        }
        if (!self) return;
        // Layers outside these bounds still get both hooks. With 3 layers and both bounds at 2,
        // layers 1 and 3 draw no cells.
        if (pass.layer >= options.first_frame_layer && pass.layer <= options.last_frame_layer)
            DrawCells(pass, spans, coverage);
        if (is_band) {
            grid_.EndDrawBand(pass, part_, bounds);
        } else {
            grid_.EndDrawCellArea(pass, bounds);
        }
    }
}

void VCellScrolledView::DrawCells(const VDrawPass& pass, const Spans& spans, Coverage coverage) {
    const std::vector<VLineSpan>& columns = spans.horizontal;
    const std::vector<VLineSpan>& rows = spans.vertical;
    // `front` and `back` below need at least one column.
    if (columns.empty()) return;
    const bool whole_view = coverage == Coverage::kWholeView;
    const auto draw = [&](const VLineSpan& column, const VLineSpan& row) {
        const VRect rect(column.start, row.start, column.size, row.size);
        if (whole_view && pass.region ? pass.region->Overlaps(rect) : pass.painter.IsRectVisible(rect)) {
            grid_.DrawPartCell(pass, *this, {column.line, row.line}, rect);
        }
    };

    if (grid_.Options().draw_by_columns) {
        for (const VLineSpan& column : columns) {
            for (const VLineSpan& row : rows) draw(column, row);
        }
        return;
    }
    // Columns at 100 and 140, 40 and 60 wide, make one cell from 100 that is 100 wide. The grid
    // receives it as column 1.
    const VLineSpan all_columns{1, columns.front().start,
                                columns.back().start + columns.back().size - columns.front().start};
    for (const VLineSpan& row : rows) {
        if (whole_view && part_ != PanePart::kColumnHeader && grid_.DrawsWholeRow(row.line)) {
            draw(all_columns, row);
        } else {
            for (const VLineSpan& column : columns) draw(column, row);
        }
    }
}

// The mouse

bool VCellScrolledView::DispatchClick(VClic& click) {
    MoveIntoContent(click);
    if (VFrame* attached = FindClickedSubFrame(*this, click)) {
        click.MoveBy(-attached->GetLeft(), -attached->GetTop());
        return attached->DispatchClick(click);
    }
    grid_.ClickPart(*this, click);
    return true;
}

void VCellScrolledView::MouseWheel(VClic& click) {
    gSystem->EndClickSeries();
    SendWheelScroll(click);
}

void VCellScrolledView::MouseDrag(VClic& click) {
    grid_.DragHook(*this, click);
}

CursorID VCellScrolledView::GetCursorAt(const VPoint& point) {
    if (part_ == PanePart::kCells) return grid_.GetCellAreaCursor(*this, point);
    // The remaining parts are treated as headers, so a new kind of part needs its own case here.
    if (part_ == PanePart::kColumnFooter) return grid_.GetColumnFooterCursor(*this, point);
    return grid_.GetHeaderCursor(*this, point);
}

}  // namespace oldpack
