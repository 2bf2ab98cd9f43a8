// The grid in a real window, worked with the real mouse.
#include "support/pointer_driver.h"
#include "support/test_window.h"
#include "views/grid/test_grid.h"

namespace oldpack {
namespace {

using enum Axis;

// The points below assume a row header 50 wide, a column header 20 high, columns of 80 and rows of
// 20. Unscrolled, column c starts at x = 50 + 80 * (c - 1) and row r at y = 20 + 20 * (r - 1).
class GridMouse : public testing::Test {
protected:
    static constexpr VGridSetup kSetup{.scroll_bars = {true, true},
                                       .split_areas = {true, true},
                                       .columns = 26,
                                       .rows = 100,
                                       .row_headers = true,
                                       .column_headers = true};

    GridMouse() {
        grid_.Options().highlight_header_titles = true;
        TestWindow::Pump();
    }

    VScrollBar& Bar(Axis axis) const { return *grid_.GetLastPane()->GetScrollBar(axis); }
    void DragSplitArea(Axis axis, int32_t distance) {
        const VPoint step = PointAlong(axis, distance);
        PointerDriver()
            .MoveToCentre(*grid_.GetLastPane()->GetSplitArea(axis))
            .Press()
            .MoveBy(step.x, step.y)
            .Release()
            .Run();
    }

    // Must come before grid_, which is made inside it; members are initialised in the order of
    // their declaration.
    TestWindow window_{600, 360};
    TestGrid& grid_ = window_.Area().MakeSubFrame<TestGrid>(kSetup);
};

TEST_F(GridMouse, ADragSelectsABlockAndScrollsBeyondTheEdge) {
    // x 140 is (140 - 50) / 80 = 1.1 columns in, hence column 2; y 130 is 5.5 rows in, hence row
    // 6.
    PointerDriver().Drag(grid_, {140, 50}, {300, 130}).Run();
    EXPECT_EQ(grid_.GetSelection(), (VCellRangeList{{2, 2, 4, 6}}));
    EXPECT_EQ(window_.PixelAt(grid_, {250, 90}), kBlackRGB);
    EXPECT_EQ(window_.PixelAt(grid_, {400, 90}), kWhiteRGB);
    window_.SaveScreenshot("grid_selection");

    // The drag ends below the cells, so the grid scrolls by one row; y 355 then lies at 355 - 20 +
    // 20 = 355 in the content, inside row 18 (340 to 360).
    PointerDriver().Drag(grid_, {60, 30}, {60, 355}).Run();
    EXPECT_EQ(grid_.Part().GetScrollOrigin(), (VPoint{0, 20}));
    EXPECT_EQ(grid_.GetSelection(), (VCellRangeList{{1, 1, 1, 18}}));
}

TEST_F(GridMouse, TheScrollBarStepsPagesAndFollowsItsThumb) {
    VScrollBar& bar = Bar(kVertical);
    PointerDriver().MoveTo(bar, {5, bar.GetHeight() - 5}).Click().Run();
    const int32_t after_arrow = grid_.Part().GetScrollPosition(kVertical);
    EXPECT_GE(after_arrow, 20);
    EXPECT_EQ(after_arrow % 20, 0);

    const VPoint thumb = bar.GetThumbBounds().Position() + VPoint{5, 5};
    PointerDriver().Drag(bar, thumb, {5, bar.GetHeight()}).Run();
    EXPECT_EQ(grid_.Part().GetVisibleContent().Bottom(), 2000);
    EXPECT_EQ(bar.GetValue(), bar.GetMaximum());

    // Paging repeats until the thumb arrives under the mouse.
    PointerDriver().MoveTo(bar, {5, 100}).Press().Wait(1500).Release().Run();
    EXPECT_EQ(bar.HitTestPart({5, 100}), VScrollBar::Part::kThumb);
    EXPECT_EQ(grid_.Part(PanePart::kRowHeader).GetScrollPosition(kVertical), bar.GetValue());
    window_.SaveScreenshot("grid_scrolled");
}

TEST_F(GridMouse, ABorderInTheHeaderResizesItsColumnWithinTheLimits) {
    // Column 2 ends at 50 + 160 = 210. Its width grows by the distance moved, 80 + 45 = 125, so
    // the pixel by which the press misses the border does not count.
    PointerDriver()
        .MoveTo(grid_, {211, 10})
        .Press()
        .MoveBy(45, 0)
        .Do([this] { window_.SaveScreenshot("grid_resizing"); })
        .Release()
        .Run();
    EXPECT_EQ(grid_.GetColumnWidth(2, Zoom::kUnzoomed), 125);

    grid_.SetLineSizeLimits(kColumns, 1, {30, kNoLimit});
    // Moving by 55 - 128 = -73 would leave 7 pixels, so the lower limit of 30 applies.
    PointerDriver().Drag(grid_, {128, 10}, {55, 10}).Run();
    EXPECT_EQ(grid_.GetColumnWidth(1, Zoom::kUnzoomed), 30);
    EXPECT_FALSE(grid_.HasSelection());

    // Beyond the edge the grid scrolls, and what scrolls by belongs to the column.
    PointerDriver().Drag(grid_, {204, 10}, {598, 10}).Run();
    const int32_t scrolled = grid_.Part().GetScrollPosition(kHorizontal);
    EXPECT_GT(scrolled, 0);
    EXPECT_EQ(grid_.GetColumnWidth(2, Zoom::kUnzoomed), 125 + 394 + scrolled);
}

TEST_F(GridMouse, TheSplitAreasMakeFourPanesAndTheBarsMoveAndRemoveThem) {
    // Since 285 puts the border at 290 further down, 40 would put it at 45, within the row header,
    // and no pane is made.
    DragSplitArea(kColumns, 40);
    EXPECT_EQ(grid_.GetPaneCount(kColumns), 1);
    DragSplitArea(kColumns, 285);
    DragSplitArea(kRows, 155);
    ASSERT_EQ(grid_.GetPanes().Count(), 4u);
    EXPECT_EQ(grid_.GetLastPane()->GetPosition(), (VPoint{290, 160}));

    // The wheel turns over the lower right pane but the lower left one is checked: panes side by
    // side share their vertical position.
    PointerDriver().MoveTo(grid_, {400, 250}).TurnWheel(-2).Drag(grid_, {140, 90}, {220, 130}).Run();
    EXPECT_EQ(grid_.Part(PanePart::kCells, {1, 2}).GetScrollPosition(kVertical), 240);
    EXPECT_EQ(grid_.GetCurrentPane()->GetIndex(), kFirstPane);
    window_.SaveScreenshot("grid_four_panes");

    // The first drag moves the splitter by 50, from 285 to 335. The second pushes the other
    // splitter up into the column header, which removes the split.
    PointerDriver().Drag(grid_, {287, 60}, {337, 60}).Drag(grid_, {100, 157}, {100, 10}).Run();
    EXPECT_EQ(grid_.GetPaneSize(kColumns, 1), 335);
    EXPECT_EQ(grid_.GetPaneCount(kRows), 1);
}

TEST_F(GridMouse, AnInvalidatedCellIsDrawnInThePanesAskedFor) {
    grid_.CreateSplit(kColumns, 1, 300);
    grid_.SetCurrentCell({2, 3}, ScrollIntoView::kYes, RedrawMode::kNow);
    // Outstanding painting has to happen before the list is cleared, or its cells would be counted
    // too.
    TestWindow::Pump();
    for (const auto& [scope, count] : {std::pair(PaneScope::kCurrent, 1), {PaneScope::kAll, 2}}) {
        grid_.drawn_cells.clear();
        grid_.InvalidateCurrentCell(scope, RedrawMode::kNow);
        EXPECT_EQ(grid_.drawn_cells, Cells(count, {2, 3}));
    }
}

TEST_F(GridMouse, ScrollingByMovingPixelsDrawsOnlyWhatItUncovers) {
    grid_.Select({2, 8, 3, 18});
    grid_.drawn_cells.clear();
    grid_.GetLastPane()->SetCopyPixelsOnScroll(true);
    grid_.GetLastPane()->ScrollByDelta({0, 60}, RedrawMode::kNow);

    for (VCellPosition cell : grid_.drawn_cells) ASSERT_GE(cell.row, 17);
    // These are the rows wholly in view after scrolling by three. Those above row 17 were not
    // drawn again, so their colours show whether the copied pixels landed in the right place.
    for (int32_t row = 4; row <= 19; ++row) {
        const VPoint inside = grid_.GetCellRect({3, row}, Zoom::kZoomed).Position() + VPoint{9, 9};
        EXPECT_EQ(window_.PixelAt(grid_, inside + grid_.Part().GetContentOrigin()),
                  row >= 8 && row <= 18 ? kBlackRGB : kWhiteRGB)
            << row;
    }
}

}  // namespace
}  // namespace oldpack
