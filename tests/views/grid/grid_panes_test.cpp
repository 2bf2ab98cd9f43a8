/*
 * Checks scrolling, splitting, hit testing and header resizing by calling the grid directly and
 * reading back scroll origins, line numbers and clicked cells. Each test starts with a fresh grid
 * whose cell area is 400 by 200 pixels, and the expected numbers follow from columns of 80 and
 * rows of 20. Clicks are given as points of the whole grid, so the header sizes, 50 and 20, come
 * off before a cell is looked up.
 */
#include "views/grid/test_grid.h"

namespace oldpack {
namespace {

using GridPanes = GridTest;

TEST_F(GridPanes, RoundsScrollStepsToWholeLines) {
    VCellScrolledView& view = grid_.Part();
    grid_.SetLineShown(Axis::kRows, 4, false);
    view.ScrollTo({0, 40}, Relayout::kNo, RedrawMode::kNone);
    const auto step = [&](int32_t delta) { return view.AdjustScrollDelta(Axis::kVertical, delta); };
    // The hidden row takes no room, so the content is 1980 high. Steps round away from zero to a
    // row border, 21 to 40 and -21 to -40, and the extremes stop at the ends of the content: 1980
    // - 40 = 1940.
    const std::pair<int32_t, int32_t> cases[] = {{0, 0},    {1, 20},    {20, 20},         {21, 40},
                                                 {-1, -20}, {-21, -40}, {INT32_MIN, -40}, {INT32_MAX, 1940}};
    for (auto [delta, rounded] : cases) EXPECT_EQ(step(delta), rounded) << delta;

    // Row borders no longer count and the step rounds toward zero: 20, exactly one row, gives 0.
    grid_.Options().scroll_by_cells = false;
    EXPECT_EQ(step(20), 0);
    EXPECT_EQ(step(50), 40);
}

TEST_F(GridPanes, ScrollsTheCurrentCellIntoViewWithTheHeaders) {
    grid_.SetCurrentCell({7, 12}, ScrollIntoView::kYes, RedrawMode::kNone);
    // The grid scrolls no further than needed: column 7 ends at 560 and row 12 at 240, so 560 -
    // 400 = 160 and 240 - 200 = 40.
    EXPECT_EQ(grid_.Part().GetScrollOrigin(), (VPoint{160, 40}));
    EXPECT_EQ(grid_.Part(PanePart::kColumnHeader).GetScrollOrigin(), (VPoint{160, 0}));
    EXPECT_EQ(grid_.Part(PanePart::kRowHeader).GetScrollOrigin(), (VPoint{0, 40}));
    EXPECT_EQ(grid_.GetCellAtPoint({449, 219}), (VCellPosition{7, 12}));
    EXPECT_EQ(grid_.GetCellAtPoint({60, 5}), (VCellPosition{3, 0}));
    EXPECT_EQ(grid_.GetCellAtPoint({5, 5}), kNoCell);

    grid_.ScrollToCurrentCell(ScrollPlacement::kTopLeft, true);
    EXPECT_EQ(grid_.Part().GetScrollOrigin(), (VPoint{480, 220}));
    grid_.LockPaneScrolling(Axis::kRows, 1, true);
    grid_.SetCurrentCell({1, 1}, ScrollIntoView::kYes, RedrawMode::kNone);
    // The locked pane stays at {480, 220} on both axes: column 7 begins at 480, and row 22 at 420,
    // the lower edge of the view.
    EXPECT_EQ(grid_.GetFirstShownLine(Axis::kColumns, 1), 7);
    EXPECT_EQ(grid_.GetLastShownLine(Axis::kRows, 1), 22);
}

TEST_F(GridPanes, TheLastPageStartsOnABorderWhenScrollingByLines) {
    grid_.LineOptions(Axis::kColumns).scroll_by_lines = true;
    grid_.SetSize(400, 220, RedrawMode::kNone);
    grid_.ScrollPanes({INT32_MAX, 0}, kFirstPane, RedrawMode::kNone);
    // With 350 pixels for cells, scrolling could end at 2080 - 350 = 1730. It goes on to the next
    // border, 1760, which leaves 30 pixels empty after the last column.
    EXPECT_EQ(grid_.Part().GetScrollOrigin().x, grid_.GetColumnLeft(23, Zoom::kZoomed));
}

TEST_F(GridPanes, TheBarScrollsFromTheFirstScrolledColumnToTheLast) {
    VCellScrolledView& view = grid_.Part();
    view.SetFirstScrolledColumn(3);
    for (const double zoom : {1.0, 1.5}) {
        SCOPED_TRACE(zoom);
        grid_.SetZoomFactor(zoom);
        grid_.LineSizesChanged(Axis::kColumns, RedrawMode::kNone);
        view.ScrollTo({0, 0}, Relayout::kNo, RedrawMode::kNone);
        const VScrollRange start = view.UpdateScrollBar(Axis::kHorizontal);
        // The bar counts from column 3, so its zero is not the left edge of column 1.
        EXPECT_EQ(start.value, 0);
        EXPECT_EQ(view.GetVisibleRange().left, 3);
        view.ScrollTo({INT32_MAX, 0}, Relayout::kNo, RedrawMode::kNone);
        EXPECT_EQ(view.UpdateScrollBar(Axis::kHorizontal).value, start.maximum);
        EXPECT_EQ(view.GetVisibleRange().right, 26);
    }
}

TEST_F(GridPanes, FittedColumnsFollowThePanesWidthOnce) {
    grid_.SetColumnCount(5);
    grid_.CreateSplit(Axis::kRows, 1, 100);
    grid_.LineOptions(Axis::kColumns).fit_to_view = true;
    grid_.SetSize(500, 220, RedrawMode::kNone);
    grid_.SetLineSize(Axis::kColumns, 2, 40);
    // 500 less the row header. The total holds after column 2 shrinks to 40, so the other columns
    // take up the difference, and the two stacked panes do not each stretch them.
    EXPECT_EQ(grid_.Columns().GetExtent(Zoom::kUnzoomed), 450);
}

TEST_F(GridPanes, HeadersAndFootersStayOnTheOuterPanes) {
    grid_.ShowBand(PanePart::kColumnFooter, true);
    grid_.CreateSplit(Axis::kColumns, 1, 205);
    grid_.CreateSplit(Axis::kRows, 1, 95);
    for (const VSplittedPane* pane : grid_.GetPanes()) {
        EXPECT_EQ(pane->IsBandShown(Band::kTop), pane->GetIndex().row == 1);
        EXPECT_EQ(pane->IsBandShown(Band::kLeft), pane->GetIndex().column == 1);
        EXPECT_EQ(pane->IsBandShown(Band::kBottom), pane->GetIndex().row == 2);
    }
    // The last pane starts out scrolled, so that its cells stand where they would without the
    // splits: its content still begins at the inner corner of the headers.
    EXPECT_EQ(grid_.Part(PanePart::kCells, {2, 2}).GetContentOrigin(), (VPoint{50, 20}));

    grid_.RemoveSplit(Axis::kRows, 1);
    EXPECT_TRUE(grid_.IsBandVisible(PanePart::kColumnFooter));
    // Hiding a band keeps its view, so a reference to it still holds when the band is shown again.
    const VFrame* header = &grid_.Part(PanePart::kRowHeader);
    grid_.ShowBand(PanePart::kRowHeader, false);
    EXPECT_EQ(grid_.Part().GetLeft(), 0);
    grid_.ShowBand(PanePart::kRowHeader, true);
    EXPECT_EQ(&grid_.Part(PanePart::kRowHeader), header);
}

TEST_F(GridPanes, APressMakesItsPaneCurrentAndReachesTheCellUnderIt) {
    grid_.CreateSplit(Axis::kColumns, 1, 205);
    grid_.ScrollPanes({0, 200}, kFirstPane, RedrawMode::kNone);
    // A release reaches its cell, row (25 - 20 + 200) / 20 = 10.25, hence 11, but leaves the
    // current pane alone; only the press below changes that.
    VClic release(60, 25, {.mouse_up = true});
    grid_.DispatchClick(release);
    EXPECT_EQ(grid_.GetCurrentPane()->GetIndex(), (VPaneIndex{2, 1}));
    VClic press(140, 45);
    EXPECT_TRUE(grid_.DispatchClick(press));
    EXPECT_EQ(grid_.GetCurrentPane()->GetIndex(), kFirstPane);
    EXPECT_EQ(grid_.clicked_cells, (Cells{{1, 11}, {2, 12}}));
}

class RoutedGrid : public TestGrid {
public:
    using TestGrid::TestGrid;
    bool ClickHook(VCellScrolledView&, const VClic& click) override {
        // The hook gets the point relative to the cell area: 140 - 50 and 45 - 20.
        EXPECT_EQ(VPoint(click), (VPoint{90, 25}));
        return true;
    }
};

TEST_F(GridPanes, AHookMaySendAClickDownTheOrdinaryRoute) {
    auto& grid = root_.MakeSubFrame<RoutedGrid>(kTestGridSetup);
    grid.SetSize(450, 220, RedrawMode::kNone);
    VClic press(140, 45);
    EXPECT_TRUE(grid.DispatchClick(press));
    EXPECT_EQ(grid.clicked_cells, (Cells{{2, 2}}));
}

TEST_F(GridPanes, TheWheelScrollsByWholeLines) {
    // One notch moves three rows, or one column with shift.
    VClic down(100, 100, {.wheel_delta = -1});
    grid_.DispatchMouseWheel(down);
    VClic right(100, 100, {.keys = {.shift = true}, .wheel_delta = -1});
    grid_.DispatchMouseWheel(right);
    EXPECT_EQ(grid_.Part().GetScrollOrigin(), (VPoint{80, 60}));
}

TEST_F(GridPanes, HeaderBordersShowTheResizeCursorAndAnswerDoubleClicks) {
    VCellScrolledView& header = grid_.Part(PanePart::kColumnHeader);
    for (int32_t x : {77, 80, 83}) EXPECT_EQ(header.GetCursorAt({x, 5}), cursor::kSizeColumn) << x;
    for (int32_t x : {0, 76, 84}) EXPECT_EQ(header.GetCursorAt({x, 5}), cursor::kDefault) << x;

    grid_.SetLineShown(Axis::kColumns, 2, false);
    const auto double_click = [&](int32_t x) {
        return grid_.TrackLineResize(header, VClic(x, 5, {.click_count = 2}));
    };
    // Columns 1 and 2 now both end at 80; the answer is the visible one. Asking twice is harmless,
    // since the call only reports a size and the caller has to set it.
    EXPECT_EQ(double_click(82)->line, 1);
    EXPECT_EQ(double_click(82)->size, kSizeToFit);
    EXPECT_EQ(double_click(120)->line, 3);
    EXPECT_EQ(double_click(120)->size, 80);
    const VClic on_row_title(5, 50, {.click_count = 2});
    EXPECT_EQ(grid_.TrackLineResize(grid_.Part(PanePart::kRowHeader), on_row_title)->size, 20);
    EXPECT_FALSE(grid_.TrackLineResize(header, VClic(120, 5)));
    grid_.LineOptions(Axis::kColumns).resizable = false;
    EXPECT_FALSE(double_click(82));
}

}  // namespace
}  // namespace oldpack
