/*
 * Checks what the grid draws, both as the list of cells and titles it was asked to paint and as
 * the picture left on the canvas. The first cases fix the visiting order, hidden rows, filler rows
 * and subclass hooks. Later ones compare a picture updated step by step with one drawn from
 * scratch, and make sure that work stays limited to what is visible or has changed. The drawing
 * logs accumulate, so a case that counts a single step empties them beforehand.
 */
#include <set>

#include "views/grid/test_grid.h"

namespace oldpack {
namespace {

using GridDrawing = GridTest;

TEST_F(GridDrawing, VisitsTheCellsThatTakeRoomOncePerCellLayer) {
    grid_.SetColumnCount(2);
    grid_.SetRowCount(3);
    grid_.SetLineShown(Axis::kRows, 2, false);
    grid_.Options().layer_count = 3;
    grid_.Options().first_frame_layer = grid_.Options().last_frame_layer = 2;
    root_.Repaint();
    // Three layers are begun, yet each visible cell is recorded once. The hidden row 2 is absent,
    // and the exchange empties the log for the next repaint.
    EXPECT_EQ(grid_.begun_layers, 3);
    EXPECT_EQ(std::exchange(grid_.drawn_cells, {}), (Cells{{1, 1}, {2, 1}, {1, 3}, {2, 3}}));

    grid_.Options().draw_by_columns = true;
    root_.Repaint();
    EXPECT_EQ(grid_.drawn_cells, (Cells{{1, 1}, {1, 3}, {2, 1}, {2, 3}}));
}

TEST_F(GridDrawing, FillsTheViewWithRowsBeyondTheLastWhenAsked) {
    grid_.SetColumnCount(1);
    grid_.SetRowCount(3);
    grid_.SetRowsBeyondLastKeepHeight(true);
    root_.Repaint();
    // The grid has 3 rows; rows 4 to 10 are drawn merely to fill the view.
    EXPECT_EQ(grid_.drawn_cells.back(), (VCellPosition{1, 10}));
}

class HookedGrid : public TestGrid {
public:
    using TestGrid::TestGrid;
    int updated_headers = 0;

protected:
    bool DrawsWholeRow(int32_t row) const override { return row == 2; }
    bool TracksBandView(PanePart band) const override { return band == PanePart::kColumnHeader; }
    void UpdateBandView(VCellScrolledView&) override { ++updated_headers; }
};

TEST_F(GridDrawing, ASubclassMayDrawARowAsOneCellAndFollowsNewColumns) {
    auto& grid = root_.MakeSubFrame<HookedGrid>(kTestGridSetup);
    grid.SetSize(450, 220, RedrawMode::kNone);
    grid.SetColumnCount(2);
    grid.SetRowCount(3);
    root_.Repaint();
    // Row 2 appears once, as cell 1,2, with no entry for its second column.
    EXPECT_EQ(grid.drawn_cells, (Cells{{1, 1}, {2, 1}, {1, 2}, {1, 3}, {2, 3}}));
    grid.AppendLines(Axis::kColumns, 3, AdjustSelection::kNo);
    // The counter runs from construction, so the 3 includes any update made by the earlier calls.
    EXPECT_EQ(grid.updated_headers, 3);
}

TEST_F(GridDrawing, DrawsOnlyWhatIsVisibleAtTheFarEndOfTheLargestGrid) {
    // At a width of 80, this many columns would need about 21 billion units, far beyond int32_t,
    // so positions have to be clamped.
    constexpr int32_t kLargest = 268'435'455;
    grid_.SetColumnCount(kLargest);
    grid_.SetRowCount(kLargest);
    grid_.SetCurrentCell({kLargest, kLargest}, ScrollIntoView::kYes, RedrawMode::kNow);
    grid_.SelectAll(kChooseCell, RedrawMode::kNow);
    root_.Repaint();
    EXPECT_EQ(grid_.Part().GetVisibleContent().Bottom(), kLargestPosition);
    EXPECT_GE(grid_.drawn_cells.size(), 50u);
    // The limit depends on the size of the view, not on the number of lines.
    EXPECT_LE(grid_.drawn_cells.size(), 66u);
}

TEST_F(GridDrawing, ShowingEachChangeGivesTheSamePictureAsDrawingAfresh) {
    grid_.CreateSplit(Axis::kRows, 1, 95);
    // Scrolling one pane makes the two show different columns, so an update has to be right for
    // both.
    grid_.ScrollPanes({80, 0}, kFirstPane, RedrawMode::kNone);
    const Drawing blank = root_.Repaint().Rows();
    const auto expect_up_to_date = [&](const char* change) {
        // The canvas has to be copied before Repaint draws over it.
        const Drawing shown = root_.GetCanvas().Rows();
        EXPECT_TRUE(shown == root_.Repaint().Rows()) << change;
        // Guards against a selection that shows in neither picture, which would make the first
        // check pass for nothing.
        EXPECT_FALSE(shown == blank) << change;
    };

    grid_.Select({2, 2, 4, 7});
    expect_up_to_date("first selection");
    grid_.SetCurrentCell({3, 6}, ScrollIntoView::kNo, RedrawMode::kNow);
    expect_up_to_date("current cell");
    grid_.Select({3, 3, 5, 8}, SelectionChange::kAdd, {5, 8});
    expect_up_to_date("add");
    grid_.Select(VCellRange::OfLines(Axis::kRows, 7, 8), SelectionChange::kRemove);
    expect_up_to_date("remove");
    grid_.Select({1, 1, 3, kEndOfSheet}, SelectionChange::kReplace, {2, 9});
    expect_up_to_date("replace");
    grid_.SetCurrentCellShown(false, ScrollIntoView::kNo);
    expect_up_to_date("no frame");
}

TEST_F(GridDrawing, InvertingARangesFrameTwiceLeavesNoTrace) {
    const Drawing without_footers = root_.Repaint().Rows();
    grid_.ShowBand(PanePart::kColumnFooter, true);
    const Drawing before = root_.Repaint().Rows();
    // Proves that the footer band is really visible, so the frame is tested with footers present.
    EXPECT_FALSE(before == without_footers);
    for (const bool is_back : {false, true}) {
        // Inverting is its own undoing: the first pass must change the picture and the second must
        // restore it.
        grid_.InvertRangeFrame(root_.GetCanvas(), {2, 2, 3, kEndOfSheet}, 2);
        EXPECT_EQ(root_.GetCanvas().Rows() == before, is_back);
    }
}

TEST_F(GridDrawing, RedrawsOnlyTheCellsAndTitlesWhoseHighlightChanges) {
    grid_.Options().highlight_style = HighlightStyle::kRedraw;
    grid_.Options().highlight_header_titles = true;
    grid_.Select(VCellRange::OfLines(Axis::kColumns, 2, 3), SelectionChange::kReplace, {3, 1});
    grid_.drawn_cells.clear();
    grid_.drawn_column_titles.clear();

    grid_.Select(VCellRange::OfLines(Axis::kColumns, 3, 4));
    EXPECT_EQ(grid_.drawn_column_titles, (std::vector{2, 4}));
    // Column 3 is selected before and after, so it is left alone; columns 2 and 4 with ten visible
    // rows each make 20 cells.
    EXPECT_EQ(grid_.drawn_cells.size(), 20u);
}

TEST_F(GridDrawing, NoTwoDrawingsShareAStamp) {
    grid_.CreateSplit(Axis::kColumns, 1, 200);
    std::set<uint32_t> stamps;
    for (int drawing = 0; drawing < 5; ++drawing) {
        root_.Repaint();
        for (const VSplittedPane* pane : grid_.GetPanes())
            stamps.insert(VCellView::GetPartView(pane)->GetDrawStamp());
    }
    // Two panes times five drawings; a stamp used twice would make the set smaller.
    EXPECT_EQ(stamps.size(), 10u);
}

}  // namespace
}  // namespace oldpack
