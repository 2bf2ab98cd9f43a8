#pragma once

#include "views/grid/grid_lines.h"
#include "views/grid/grid_types.h"
#include "views/scrolling/scrolled_view.h"

namespace oldpack {

class VCellView;

/// The topmost sub-frame of a view that takes clicks at a point, or null.
[[nodiscard]] VFrame* FindClickedSubFrame(const VView& view, VPoint point);

/// One part of one pane of a grid: its cells, a header or the footer. It decides what is drawn where, and
/// leaves the drawing, the clicks and the cursors to the grid's hooks. Its sub-frames are the views
/// attached over cells.
class VCellScrolledView : public VScrolledView {
public:
    /// `pane` is a pane of the grid.
    VCellScrolledView(VView* pane, VCellView& grid, PanePart part);

    [[nodiscard]] VCellView& GetGrid() const { return grid_; }
    [[nodiscard]] PanePart GetPart() const { return part_; }
    [[nodiscard]] VSplittedPane& GetPane() const;
    /// Where the point (0, 0) of the content lies in the grid's coordinates.
    [[nodiscard]] VPoint GetContentOrigin() const;
    /// Where a drag from this view has got to, in content coordinates: at the last line that shows, while the
    /// pointer is beyond it. Beyond the end of a frozen pane, which does not scroll along, that is what the
    /// next pane shows there.
    [[nodiscard]] VPoint FollowDrag(VPoint point) const;

    /// Tells one drawing from every other, of this view or of any.
    [[nodiscard]] uint32_t GetDrawStamp() const { return draw_stamp_; }
    /// The columns before this one cannot be scrolled into view.
    void SetFirstScrolledColumn(int32_t column) { first_scrolled_column_ = column; }

    /// The columns and rows under the view.
    [[nodiscard]] VCellRange GetVisibleRange() const;
    /// The part of a range that is laid out, in content coordinates. Across a band it is the whole band.
    [[nodiscard]] VRect GetRangeRect(const VCellRange& range) const;
    /// What the view shows of a range, in content coordinates; empty when that is nothing.
    [[nodiscard]] VRect GetVisibleRangeRect(const VCellRange& range) const;
    [[nodiscard]] VRegion ComputeRangesRegion(const VCellRangeList& ranges) const;

    /// `DrawContent` and `DrawRanges` draw in content coordinates. `region`, which may be null, tells what
    /// needs drawing.
    void DrawContent(VPainter& painter, const VRegion* region);
    void DrawRanges(VPainter& painter, const VCellRangeList& ranges, const VRegion* region);

    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    void RemoveSubFrame(VFrame& frame) override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void Draw(VPainter& painter) override;
    void ScrollBy(VPainter& painter, VPoint step) override;
    [[nodiscard]] int32_t GetLineStep(Axis axis, ScrollDirection direction) const override;
    [[nodiscard]] int32_t AdjustScrollDelta(Axis axis, int32_t step) const override;
    VScrollRange UpdateScrollBar(Axis axis) override;

    bool DispatchClick(VClic& click) override;
    void MouseWheel(VClic& click) override;
    [[nodiscard]] bool WantsMouseDrag() const override { return true; }
    void MouseDrag(VClic& click) override;
    [[nodiscard]] CursorID GetCursorAt(const VPoint& point) override;

private:
    /// The lines that one drawing visits.
    using Spans = PerAxis<std::vector<VLineSpan>>;
    /// Only a drawing of the whole view lets a row be one cell and tests cells against the region.
    enum class Coverage { kWholeView, kRange };

    void NewDrawStamp();
    [[nodiscard]] std::vector<VLineSpan> GetSpans(Axis axis, int32_t first, int32_t last) const;
    [[nodiscard]] std::vector<VLineSpan> GetVisibleSpans(Axis axis) const;
    void DrawLayers(VDrawPass pass, const VRect& bounds, const Spans& spans, Coverage coverage);
    void DrawCells(const VDrawPass& pass, const Spans& spans, Coverage coverage);

    VCellView& grid_;
    PanePart part_;
    int32_t first_scrolled_column_ = 1;
    uint32_t draw_stamp_ = 0;
};

}  // namespace oldpack
