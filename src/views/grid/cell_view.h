#pragma once

#include <array>
#include <memory>
#include <optional>

#include "core/containers/disposal.h"
#include "views/grid/attached_views.h"
#include "views/grid/cell_scrolled_view.h"
#include "views/grid/cell_store.h"
#include "views/grid/grid_types.h"
#include "views/splitters/pane_splitter.h"

namespace oldpack {

/// The generic grid: sparse cells in sized columns and rows, with a selection, shown in panes with headers.
///
/// Its bases answer the questions (`VCellStore` about cells, sizes and positions, `VCellSelection` about
/// the selection); this class makes the changes and shows them. What a cell looks like and what a click
/// means is left to a subclass's hooks. A *line* is a column or a row, by its axis.
class VCellView : public VPaneSplitter, public VCellStore, public VCellSelection {
public:
    explicit VCellView(VView* parent, const VGridSetup& setup = {});
    ~VCellView() override;
    /// Disposes of every cell and data object, then of the panes.
    void Shutdown() override;

    [[nodiscard]] VGridOptions& Options() { return options_; }
    [[nodiscard]] const VGridOptions& Options() const { return options_; }
    [[nodiscard]] VLineOptions& LineOptions(Axis axis) { return line_options_[axis]; }
    [[nodiscard]] const VLineOptions& LineOptions(Axis axis) const { return line_options_[axis]; }

    // Cells and data objects

    /// Stores a cell, or none, telling it and the one it replaces, which is handed back if it is kept.
    /// Storing none leaves the column to `PurgeCell`.
    std::unique_ptr<VCell> SetCell(VCellPosition position, std::unique_ptr<VCell> cell,
                                   Disposal old_cell = Disposal::kDispose);
    /// The stored object of a cell or a line, which is made when it is missing, without a call of its hooks.
    VCell& MakeCell(VCellPosition position) { return MakeObjectAt(position); }
    VCell& MakeLineData(Axis axis, int32_t line) {
        return MakeObjectAt(VCellPosition::Along(axis, line, kHeaderMark));
    }
    VCell& MakeColumnData(int32_t column) { return MakeLineData(Axis::kColumns, column); }
    VCell& MakeRowData(int32_t row) { return MakeLineData(Axis::kRows, row); }
    VCell& MakeColumnFooterData(int32_t column) { return MakeObjectAt({column, kFooterMark}); }

    // Inserting and deleting lines. Each change also sets the shown count to the count.

    /// A `before` past the end appends.
    virtual void InsertLines(Axis axis, int32_t before, int32_t count, AdjustSelection adjust);
    /// Stops at the last line. The cells and data objects are disposed of, with the views over them.
    virtual void DeleteLines(Axis axis, int32_t first, int32_t count, AdjustSelection adjust);
    /// `DeleteLines` with a choice about the views. Those over row titles, if kept, stay in their panes.
    void DeleteColumns(int32_t first, int32_t count, ViewRemoval cell_views, AdjustSelection adjust);
    void DeleteRows(int32_t first, int32_t count, Disposal title_views, AdjustSelection adjust);
    void AppendLines(Axis axis, int32_t count, AdjustSelection adjust) {
        InsertLines(axis, Lines(axis).GetCount() + 1, count, adjust);
    }
    void SetLineCount(Axis axis, int32_t count);
    void SetColumnCount(int32_t count) { SetLineCount(Axis::kColumns, count); }
    void SetRowCount(int32_t count) { SetLineCount(Axis::kRows, count); }
    /// `SetShownLineCount` and `SetRowsBeyondLastKeepHeight` lay nothing out: the caller follows with
    /// `LineSizesChanged`.
    void SetShownLineCount(Axis axis, int32_t count) { MutableLines(axis).SetShownCount(count); }
    void SetRowsBeyondLastKeepHeight(bool keep) { MutableLines(Axis::kRows).SetKeepSizeBeyondLast(keep); }

    // Sizes of lines, unzoomed. Line 0 stands for the default.

    void SetLineSize(Axis axis, int32_t line, int32_t size, RedrawMode mode = RedrawMode::kInvalidate);
    void SetLineShown(Axis axis, int32_t line, bool shown, RedrawMode mode = RedrawMode::kInvalidate);
    void SetLineSizeLimits(Axis axis, int32_t line, VSizeLimits limits) {
        MutableLines(axis).SetSizeLimits(line, limits);
    }
    /// Carries the sizes to the panes and the attached views. The setters call it unless refreshing is
    /// suspended; then whoever suspended it does, after resuming.
    virtual void LineSizesChanged(Axis axis, RedrawMode mode = RedrawMode::kInvalidate);
    void SuspendRefresh() { ++refresh_suspend_count_; }
    void ResumeRefresh() { refresh_suspend_count_ -= IsRefreshSuspended() ? 1 : 0; }
    [[nodiscard]] bool IsRefreshSuspended() const { return refresh_suspend_count_ > 0; }
    /// The size that suits a line's content between two lines across it; here the default size.
    [[nodiscard]] virtual int32_t GetDefaultColumnWidth(int32_t column, int32_t first_row, int32_t last_row);
    [[nodiscard]] virtual int32_t GetDefaultRowHeight(int32_t row, int32_t first_column, int32_t last_column);
    [[nodiscard]] virtual VRect GetCellRect(VCellPosition cell, Zoom zoom) const;
    /// The left edge and the width that a view over the cell is given; here those of its column.
    [[nodiscard]] virtual int32_t GetColumnPosition(VCellPosition cell, Zoom zoom) const {
        return GetColumnLeft(cell.column, zoom);
    }
    [[nodiscard]] virtual int32_t GetColumnSize(VCellPosition cell, Zoom zoom) const {
        return GetColumnWidth(cell.column, zoom);
    }

    // Headers and footers: the parts other than `PanePart::kCells`

    /// The band's thickness.
    [[nodiscard]] int32_t GetBandSize(PanePart band, Zoom zoom) const;
    [[nodiscard]] int32_t GetColumnHeaderHeight(Zoom zoom) const {
        return GetBandSize(PanePart::kColumnHeader, zoom);
    }
    [[nodiscard]] int32_t GetRowHeaderWidth(Zoom zoom) const {
        return GetBandSize(PanePart::kRowHeader, zoom);
    }
    void SetBandSize(PanePart band, int32_t size);
    /// Makes the views that are missing; hiding keeps them. Without `force`, only a change does anything.
    void ShowBand(PanePart band, bool show, bool force = false);
    /// Whether the band is switched on, and whether it can be seen, which it cannot in a hidden grid.
    [[nodiscard]] bool IsBandShown(PanePart band) const { return bands_[static_cast<size_t>(band)].shown; }
    [[nodiscard]] bool IsBandVisible(PanePart band) const;
    [[nodiscard]] bool AreColumnHeadersShown() const { return IsBandShown(PanePart::kColumnHeader); }
    [[nodiscard]] bool AreRowHeadersShown() const { return IsBandShown(PanePart::kRowHeader); }

    // Panes

    /// Null when there is no pane, or it has no such part.
    [[nodiscard]] static VCellScrolledView* GetPartView(const VSplittedPane* pane,
                                                        PanePart part = PanePart::kCells);
    [[nodiscard]] VSplitInsets GetPaneInsets(Axis axis, int32_t index) const override;
    /// The lines at the two ends of a pane column or row, by unzoomed positions; 0 when there is none.
    [[nodiscard]] int32_t GetFirstShownLine(Axis axis, int32_t pane_index) const;
    [[nodiscard]] int32_t GetLastShownLine(Axis axis, int32_t pane_index) const;
    [[nodiscard]] bool IsCellVisible(const VSplittedPane* pane, VCellPosition cell,
                                     CellVisibility visibility = CellVisibility::kWhole) const;
    /// The cell at a point in the grid's own coordinates. A header or a footer gives only its line.
    [[nodiscard]] VCellPosition GetCellAtPoint(VPoint point) const;
    /// Rounds a wish to scroll to whole lines.
    [[nodiscard]] virtual int32_t GetScrollStep(const VCellScrolledView& view, Axis axis,
                                                int32_t delta) const;
    /// Scrolls the current pane unless it is locked or, without `force`, shows the whole cell already.
    void ScrollToCurrentCell(ScrollPlacement placement = ScrollPlacement::kLeastMove, bool force = false,
                             RedrawMode mode = RedrawMode::kInvalidate);

    // Views over cells. A place is a cell's position, or a data object's with its mark.

    /// Puts a view over a cell, in the current pane or in all of them, where the others get clones. The pane
    /// owns the view. One that it replaces, if kept, is hidden and left without a parent. Null only detaches.
    void AttachCellView(VCellPosition cell, VFrame* view, PaneScope scope, Disposal old_view,
                        RedrawMode mode = RedrawMode::kInvalidate);
    /// Puts a view over a cell, a title or a footer in one part of one pane. `old_view` tells what becomes of
    /// a view that it replaces. Null only detaches.
    void AttachViewInPart(VCellScrolledView& part, VCellPosition place, VFrame* view, Disposal old_view,
                          RedrawMode mode = RedrawMode::kInvalidate);
    /// Puts a view over a cell, a title or a footer in one part of one pane, and over any that it has there.
    void LayViewInPart(VCellScrolledView& part, VCellPosition place, VFrame& view,
                       RedrawMode mode = RedrawMode::kInvalidate);
    /// The uppermost one. Without a part: in the cells of the current pane.
    [[nodiscard]] VFrame* GetAttachedView(VCellPosition place, const VCellScrolledView* part = nullptr) const;
    /// `kNoCell` unless the view is attached over a cell.
    [[nodiscard]] VCellPosition FindCellOfAttachedView(const VFrame* view) const;
    /// Forgets an attached view, and purges what it was attached to.
    void DetachViewFromRecords(VFrame& view);

    // Changing the selection. `current` is the new current cell, or `kChooseCell`. Only `RedrawMode::kNow`
    // draws a change of the selection; any mode but `kNone` draws a move of the current cell within it.

    virtual void SetSelection(const VCellRange& range, SelectionChange change, VCellPosition current,
                              RedrawMode mode);
    virtual void SetSelectionList(VCellRangeList ranges, SelectionChange change, VCellPosition current,
                                  RedrawMode mode);
    void SelectCell(VCellPosition cell, SelectionChange change, VCellPosition current, RedrawMode mode) {
        SetSelection(VCellRange::OfCell(cell), change, current, mode);
    }
    void SelectLines(Axis axis, int32_t first, int32_t count, SelectionChange change, VCellPosition current,
                     RedrawMode mode);
    void SelectAll(VCellPosition current, RedrawMode mode);
    void DeselectAll(VCellPosition current, RedrawMode mode);
    /// A cell that is not selected becomes the selection. `kNoCell` leaves none current.
    void SetCurrentCell(VCellPosition cell, ScrollIntoView scroll, RedrawMode mode);
    /// Walk the selection or, when that is just the current cell, the whole grid, wrapping at the ends.
    void MoveToNextCell(const VCellMove& move, RedrawMode mode) { MoveCurrentCell(move, 1, mode); }
    void MoveToPreviousCell(const VCellMove& move, RedrawMode mode) { MoveCurrentCell(move, -1, mode); }
    /// 0 without a selection. The last is the line count for a range that reaches the end of the sheet.
    [[nodiscard]] int32_t GetFirstSelectedLine(Axis axis) const { return GetSelectionExtent().First(axis); }
    [[nodiscard]] int32_t GetLastSelectedLine(Axis axis) const;

    // Showing the selection

    [[nodiscard]] bool IsSelectionShown() const { return selection_shown_; }
    void SetSelectionShown(bool show, RedrawMode mode);
    [[nodiscard]] bool IsCurrentCellShown() const { return current_cell_shown_; }
    void SetCurrentCellShown(bool show, ScrollIntoView scroll);
    /// Empty unless the selection is shown and the cell lies under the view.
    [[nodiscard]] VRect GetVisibleCellRect(const VCellScrolledView& view, VCellPosition cell,
                                           Zoom zoom) const;
    /// What the selection covers in a view, in the grid's coordinates.
    [[nodiscard]] VRegion GetSelectionRegion(const VCellScrolledView& view) const;
    /// Inverts a frame astride the range's border in every pane. The painter's origin is the grid's.
    void InvertRangeFrame(VPainter& painter, const VCellRange& range, int32_t thickness) const;

    // Redrawing

    void InvalidateCell(VCellPosition cell, PaneScope scope = PaneScope::kAll,
                        RedrawMode mode = RedrawMode::kInvalidate);
    void InvalidateCurrentCell(PaneScope scope, RedrawMode mode);
    /// `RedrawRange` and `RedrawRanges` draw at once, without invalidating.
    void RedrawRange(const VCellRange& range, VPaneParts parts, PaneScope scope) {
        RedrawRanges({range}, parts, scope);
    }
    void RedrawRanges(const VCellRangeList& ranges, VPaneParts parts, PaneScope scope);

    // The mouse. A click that comes with a part's view is in that view's content coordinates.

    bool DispatchClick(VClic& click) override;
    /// Selects from the click on, as the selection mode allows, until the button is released. `pressed` is
    /// what the click means, which may have moved since, or in a header the line alone.
    void TrackSelection(VCellScrolledView& view, const VClic& click, VCellPosition pressed,
                        VDragger::ScrollSpeed speed = VDragger::ScrollSpeed::kPlain);
    /// For a click in a header: follows the drag of a border, or answers a double click with `kSizeToFit`
    /// (on a border) or the content's size (in a title). None for any other click. It changes no size.
    [[nodiscard]] std::optional<VLineResize> TrackLineResize(VCellScrolledView& header, const VClic& click);

protected:
    // Hooks for the model

    [[nodiscard]] virtual std::unique_ptr<VCell> CreateCell() { return std::make_unique<VCell>(); }
    [[nodiscard]] virtual std::unique_ptr<VCell> CreateColumnData() { return std::make_unique<VCell>(); }
    [[nodiscard]] virtual std::unique_ptr<VCell> CreateColumnFooterData() {
        return std::make_unique<VCell>();
    }
    [[nodiscard]] virtual std::unique_ptr<VCell> CreateRowData() { return std::make_unique<VCell>(); }
    /// Records a new current cell, without drawing.
    virtual void StoreCurrentCell(VCellPosition cell) { current_cell_ = cell; }
    /// Called while frozen, before the current pane scrolls to the current cell, which only another one may
    /// be able to show.
    virtual void ChoosePaneOfCurrentCell() {}
    /// Called with each new header or footer view and, for a tracked band, after each line inserted.
    virtual void UpdateBandView(VCellScrolledView&) {}
    [[nodiscard]] virtual bool TracksBandView(PanePart) const { return false; }

    // Hooks for drawing. Each layer of a drawing begins, may visit the cells or titles, and ends.

    /// Whether the row is drawn as one cell, that of column 1, across the visible columns.
    [[nodiscard]] virtual bool DrawsWholeRow(int32_t /*row*/) const { return false; }
    virtual void BeginDrawCellArea(const VDrawPass& pass, const VRect& bounds);
    virtual void DrawCellFrame(const VDrawPass& pass, VCellPosition cell, const VRect& rect);
    /// Ends a layer. The last one shows the selection and the current cell.
    virtual void EndDrawCellArea(const VDrawPass& pass, const VRect& bounds);
    virtual void BeginDrawBand(const VDrawPass&, PanePart, const VRect& /*bounds*/) {}
    virtual void DrawColumnTitle(const VDrawPass& pass, int32_t column, const VRect& rect);
    virtual void DrawRowTitle(const VDrawPass& pass, int32_t row, const VRect& rect);
    virtual void DrawColumnFooter(const VDrawPass& pass, int32_t column, const VRect& rect);
    virtual void EndDrawBand(const VDrawPass&, PanePart, const VRect& /*bounds*/) {}
    /// Shows that the ranges, which cover `region`, were selected or deselected.
    virtual void DrawSelectionHighlight(VCellScrolledView& view, VPainter& painter,
                                        const VCellRangeList& ranges, const VRegion& region);
    /// Draws the frame by inverting, so that a second call erases it.
    virtual void DrawCurrentCellFrame(VPainter& painter, VCellPosition cell, const VRect& rect);

    // Hooks for the mouse. `cell` is what the click's point hits, with 0 for a miss.

    /// True sends a click in any part down the toolkit's ordinary route instead of the grid's.
    virtual bool ClickHook(VCellScrolledView&, const VClic&) { return false; }
    virtual void ClickCell(VCellScrolledView&, VCellPosition /*cell*/, VClic&) {}
    virtual void ClickColumnHeader(VCellScrolledView&, VCellPosition /*cell*/, VClic&) {}
    virtual void ClickRowHeader(VCellScrolledView&, VCellPosition /*cell*/, VClic&) {}
    virtual void ClickColumnFooter(VCellScrolledView&, VCellPosition /*cell*/, VClic&) {}
    virtual void DragHook(VCellScrolledView&, VClic&) {}
    [[nodiscard]] virtual CursorID GetCellAreaCursor(VCellScrolledView&, VPoint) { return cursor::kDefault; }
    /// The cursor at a point of a header: the resize cursor on the borders that can be dragged.
    [[nodiscard]] virtual CursorID GetHeaderCursor(VCellScrolledView& header, VPoint point);
    [[nodiscard]] virtual CursorID GetColumnFooterCursor(VCellScrolledView&, VPoint) {
        return cursor::kDefault;
    }

private:
    friend class VCellScrolledView;

    struct BandState {
        int32_t size = 0;
        bool shown = false;
    };

    BandState& StateOf(PanePart band) { return bands_[static_cast<size_t>(band)]; }

    VCell& MakeObjectAt(VCellPosition place);
    void ReleaseObject(VCell* object, VCellPosition place, Disposal disposal);
    void DisposeLines(Axis axis, int32_t first, int32_t count);
    void GrowLineCount(Axis axis, int32_t count);
    void LineResized(Axis axis, int32_t line, int32_t old_size, RedrawMode mode);
    [[nodiscard]] int32_t GetScrollExtent(Axis axis) const;
    void CellAreaResized(Axis axis, int32_t change);

    [[nodiscard]] std::vector<VSplittedPane*> GetPanesIn(PaneScope scope) const;
    [[nodiscard]] std::vector<VSplittedPane*> GetPanesWithBand(PanePart band) const;
    [[nodiscard]] VRect GetPlaceRect(VCellPosition place) const;
    void MoveAttachedViews(Axis axis, RedrawMode mode);

    void ChooseCurrentCell(VCellPosition cell);
    void ChangeCurrentCell(VCellPosition cell, RedrawMode mode);
    void ReplaceSelection(const VCellRange& range, VCellPosition current, bool draw);
    void AddToSelection(const VCellRange& range, VCellPosition current, bool draw);
    void RemoveFromSelection(const VCellRange& range, VCellPosition current, bool draw);
    void MergeSelection();
    void ClipSelectionToGrid();
    void MoveCurrentCell(const VCellMove& move, int32_t step, RedrawMode mode);
    void SelectStart(VCellPosition start, RedrawMode mode);
    void ChoosePaneShowing(VCellPosition cell);

    void DrawPartCell(const VDrawPass& pass, const VCellScrolledView& view, VCellPosition cell,
                      const VRect& rect);
    void DrawTitle(const VDrawPass& pass, Axis axis, int32_t line, std::wstring_view title,
                   const VRect& rect);
    void FrameCell(VPainter& painter, const VCellScrolledView& view, VCellPosition cell, Zoom zoom);
    void HighlightRanges(VPainter& painter, VCellScrolledView& view, const VCellRangeList& ranges);
    /// Shows that cells were selected or deselected, and that the current cell is no longer `old_cell`.
    void RedrawSelectionChange(const VCellRangeList& changed, VCellPosition old_cell,
                               PaneScope scope = PaneScope::kAll);

    std::optional<bool> ClickInPane(VSplittedPane& pane, const VClic& click);
    void ClickPart(VCellScrolledView& view, VClic& click);

    VGridOptions options_;
    PerAxis<VLineOptions> line_options_;
    std::array<BandState, 4> bands_;  ///< By `PanePart`.
    VAttachedViews attached_views_;
    int32_t refresh_suspend_count_ = 0;
    bool selection_shown_ = false;
    bool current_cell_shown_ = false;
};

}  // namespace oldpack
