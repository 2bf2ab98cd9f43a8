/*
 * Checks how the grid classifies, clips, walks, drags and edits its selection. The tests set a
 * selection through the grid or through a dragger fed with made-up clicks, then compare the
 * resulting list of ranges and the current cell. Both are state of the one grid, so within a test
 * each step starts from what the last one left. Ranges are written left, top, right, bottom, and
 * kEnd as the last line means a whole row or column.
 */
#include "graphics/shapes/region.h"
#include "views/grid/selection_dragger.h"
#include "views/grid/test_grid.h"

namespace oldpack {
namespace {

using enum SelectionChange;
using enum SelectionKind;
constexpr int32_t kEnd = kEndOfSheet;

class Selection : public GridTest {
protected:
    /// The cells that some moves visit; backward for a negative number.
    Cells Walk(Axis axis, int moves) {
        Cells visited;
        for (int move = 0; move < std::abs(moves); ++move) {
            moves > 0 ? grid_.MoveToNextCell({axis}, RedrawMode::kNone)
                      : grid_.MoveToPreviousCell({axis}, RedrawMode::kNone);
            visited.push_back(grid_.GetCurrentCell());
        }
        return visited;
    }

    /// Presses on one cell, or on its title, and drags to another.
    void Drag(PanePart part, VCellPosition from, VCellPosition to, KeyModifiers keys = {}) {
        const auto point = [&](VCellPosition cell) {
            return grid_.GetCellRect(cell, Zoom::kZoomed).Position();
        };
        // The dragger is a temporary, so the drag is over at the end of this statement.
        VCellSelectionDragger(grid_.Part(part), VClic(point(from).x, point(from).y, {.keys = keys}), from)
            .DragTo(point(to));
    }
};

TEST_F(Selection, IsClassifiedByItsShape) {
    // Whole rows or columns count as such only if every range is one: a column together with a
    // single cell is just kBlocks.
    const std::pair<VCellRangeList, SelectionKind> cases[] = {
        {{}, kNothing},
        {{{1, 2, kEnd, 2}}, kOneRow},
        {{{1, 2, kEnd, 4}}, kRowBlock},
        {{{1, 2, kEnd, 2}, {1, 5, kEnd, 5}}, kRowBlocks},
        {{{3, 1, 3, kEnd}}, kOneColumn},
        {{{3, 1, 4, kEnd}}, kColumnBlock},
        {{{3, 1, 3, kEnd}, {5, 1, 5, kEnd}}, kColumnBlocks},
        {{{3, 4, 3, 4}}, kOneCell},
        {{{3, 4, 3, 5}}, kBlock},
        {{{3, 1, 3, kEnd}, {5, 5, 5, 5}}, kBlocks},
        {{VCellRange::WholeSheet()}, kWholeSheet},
    };
    for (const auto& [ranges, kind] : cases) {
        grid_.SetSelectionList(ranges, kReplace, kChooseCell, RedrawMode::kNow);
        EXPECT_EQ(grid_.ClassifySelection(), kind);
    }
}

TEST_F(Selection, AnswersForAllItsRangesTogether) {
    grid_.SetSelectionList({{1, 3, 10, 4}, {11, 3, kEnd, 3}}, kReplace, kChooseCell, RedrawMode::kNone);
    // Neither range spans row 3 alone, but columns 1 to 10 and 11 to the end do so together. Row 4
    // has only the first ten.
    EXPECT_TRUE(grid_.IsRowSelected(3));
    EXPECT_FALSE(grid_.IsRowSelected(4));
    EXPECT_EQ(grid_.GetSelectionBounds().lefts, (std::vector{11, 1}));
    EXPECT_EQ(grid_.GetLastSelectedLine(Axis::kColumns), 26);
    EXPECT_EQ(grid_.GetFirstSelectedLine(Axis::kRows), 3);
}

TEST_F(Selection, KnowsItsPlaceOnTheGridAndItsEdges) {
    grid_.Select({2, 2, 3, 4});
    // In the coordinates of the grid, headers included: 50 + 80 = 130 and 20 + 20 = 40, then two
    // columns by three rows.
    EXPECT_EQ(grid_.GetSelectionRegion(grid_.Part()).Bounds(), VRect(130, 40, 160, 60));
    const std::optional<VCellEdges> edges = GetCellEdges({3, 2}, {2, 2, 3, 4});
    EXPECT_TRUE(edges->right && edges->top && !edges->left && !edges->bottom);
    EXPECT_FALSE(GetCellEdges({4, 2}, {2, 2, 3, 4}));
}

TEST_F(Selection, KeepsTheCurrentCellInsideIt) {
    grid_.SetSelectionList({{2, 9, 3, 9}, {4, 4, 6, 6}}, kReplace, kChooseCell, RedrawMode::kNone);
    // Left to choose, the grid takes the first cell of the last range.
    EXPECT_EQ(grid_.GetCurrentCell(), (VCellPosition{4, 4}));
    // Inside the selection only the current cell moves; outside it, as with {8, 8} below, the
    // selection is replaced by that cell.
    grid_.SetCurrentCell({5, 5}, ScrollIntoView::kNo, RedrawMode::kNow);
    EXPECT_EQ(grid_.GetCurrentRange(), (VCellRange{4, 4, 6, 6}));
    grid_.SetCurrentCell({8, 8}, ScrollIntoView::kNo, RedrawMode::kNow);
    EXPECT_EQ(grid_.GetSelection(), (VCellRangeList{{8, 8, 8, 8}}));

    grid_.DeselectAll(kChooseCell, RedrawMode::kNow);
    EXPECT_FALSE(grid_.HasSelection() || grid_.HasCurrentCell());
    grid_.SelectAll(kChooseCell, RedrawMode::kNow);
    EXPECT_EQ(grid_.GetCurrentCell(), (VCellPosition{1, 1}));
}

TEST_F(Selection, IsClippedToTheGrid) {
    grid_.Select({20, 90, 40, 200}, kAdd);
    // Lies wholly beyond column 26, so it adds nothing, not even an empty range.
    grid_.Select({30, 1, 31, 1}, kAdd);
    EXPECT_EQ(grid_.GetSelection(), (VCellRangeList{{20, 90, 26, 100}}));
    // kEnd is accepted as the open end of a range, but a line number past the last column is not.
    EXPECT_TRUE(grid_.IsRangeInGrid({20, 90, kEnd, 100}));
    EXPECT_FALSE(grid_.IsRangeInGrid({20, 90, 27, 100}));
}

TEST_F(Selection, TabAndReturnWalkItsRangesAndWrap) {
    grid_.SetSelectionList({{2, 2, 3, 3}, {7, 7, 7, 7}}, kReplace, {3, 2}, RedrawMode::kNone);
    // From {3, 2} the walk finishes the block row by row, goes on to the second range and wraps to
    // the first.
    EXPECT_EQ(Walk(Axis::kColumns, 4), (Cells{{2, 3}, {3, 3}, {7, 7}, {2, 2}}));
    EXPECT_EQ(Walk(Axis::kRows, 2), (Cells{{2, 3}, {3, 2}}));
    EXPECT_EQ(Walk(Axis::kRows, -4), (Cells{{2, 3}, {2, 2}, {7, 7}, {3, 3}}));

    // Around a hidden edge: nobody would see what they type there.
    grid_.SetLineShown(Axis::kRows, 2, false);
    // With row 2 hidden the block is down to {2, 3} and {3, 3}.
    EXPECT_EQ(Walk(Axis::kColumns, 3), (Cells{{7, 7}, {2, 3}, {3, 3}}));
    EXPECT_EQ(Walk(Axis::kRows, -1), (Cells{{2, 3}}));
    // And past a range of which nothing shows.
    grid_.SetLineShown(Axis::kRows, 7, false);
    EXPECT_EQ(Walk(Axis::kColumns, 2), (Cells{{3, 3}, {2, 3}}));
    EXPECT_EQ(Walk(Axis::kColumns, -1), (Cells{{3, 3}}));
}

TEST_F(Selection, ASingleCellWalksTheGridOverHiddenLines) {
    grid_.SetLineShown(Axis::kColumns, 1, false);
    grid_.SetLineShown(Axis::kColumns, 3, false);
    EXPECT_EQ(Walk(Axis::kColumns, 2), (Cells{{2, 1}, {4, 1}}));
    // Going back from the first shown cell wraps to the last cell of the grid, which is scrolled
    // into view.
    EXPECT_EQ(Walk(Axis::kColumns, -2), (Cells{{2, 1}, {26, 100}}));
    EXPECT_TRUE(grid_.IsCellVisible(grid_.GetCurrentPane(), {26, 100}));
    EXPECT_EQ(Walk(Axis::kColumns, 1), (Cells{{2, 1}}));
    EXPECT_EQ(grid_.GetSelection(), (VCellRangeList{{2, 1, 2, 1}}));
}

TEST_F(Selection, AWalkFromBesideItSelectsWholeRowsWhereOnlyTheseCanBeSelected) {
    grid_.Options().selection_mode = kRowBlocks;
    grid_.SetSelectionList({{1, 3, kEnd, 3}}, kReplace, {6, 7}, RedrawMode::kNone);
    // The current cell keeps its column 6, but the selection has to be a whole row, so row 8
    // replaces row 3.
    EXPECT_EQ(Walk(Axis::kRows, 1), (Cells{{6, 8}}));
    EXPECT_EQ(grid_.GetSelection(), (VCellRangeList{{1, 8, kEnd, 8}}));
}

TEST_F(Selection, ADragSelectsWhatTheModeAndThePartAllow) {
    const std::tuple<SelectionKind, PanePart, VCellRangeList> cases[] = {
        {kNothing, PanePart::kCells, {}},
        {kOneCell, PanePart::kCells, {{2, 2, 2, 2}}},
        {kBlock, PanePart::kCells, {{2, 2, 4, 5}}},
        {kOneRow, PanePart::kCells, {{1, 2, kEnd, 2}}},
        {kColumnBlock, PanePart::kCells, {{2, 1, 4, kEnd}}},
        {kBlocks, PanePart::kColumnHeader, {{2, 1, 4, kEnd}}},
        {kBlock, PanePart::kRowHeader, {{1, 2, kEnd, 5}}},
        {kOneCell, PanePart::kRowHeader, {}},
        {kRowBlocks, PanePart::kColumnHeader, {}},
    };
    for (const auto& [mode, part, selection] : cases) {
        // Without this, a case that expects nothing could see the selection of the case before.
        grid_.DeselectAll(kChooseCell, RedrawMode::kNone);
        grid_.Options().selection_mode = mode;
        // A header shows lines along one axis only, so the other coordinate is set to 1: {2, 2}
        // becomes {2, 1} in the column header.
        const auto in_part = [part = part](int32_t column, int32_t row) {
            return VCellPosition{ShowsLines(part, Axis::kColumns) ? column : 1,
                                 ShowsLines(part, Axis::kRows) ? row : 1};
        };
        Drag(part, in_part(2, 2), in_part(4, 5));
        EXPECT_EQ(grid_.GetSelection(), selection);
    }
}

// Anything here that costs the square of the ranges runs for many minutes.
TEST_F(Selection, HoldsTensOfThousandsOfSeparateCells) {
    constexpr int32_t kRows = 60000;
    grid_.SetRowCount(kRows);
    VCellRangeList cells;
    // Every other row is skipped, which gives 30000 ranges that touch nowhere and cannot be
    // joined.
    for (int32_t row = 1; row < kRows; row += 2) cells.push_back(VCellRange::OfCell({2, row}));

    grid_.SelectAll(kChooseCell, RedrawMode::kNone);
    grid_.SetSelectionList(cells, kReplace, kChooseCell, RedrawMode::kNow);
    EXPECT_EQ(grid_.GetSelection(), cells);
    EXPECT_EQ(grid_.GetCurrentCell(), (VCellPosition{2, 1}));
    EXPECT_FALSE(grid_.IsColumnSelected(2));

    // Row 3 moves up to row 2 and joins the cell in row 1, hence one range fewer.
    grid_.DeleteLines(Axis::kRows, 2, 1, AdjustSelection::kYes);
    EXPECT_EQ(grid_.GetSelection().size(), cells.size() - 1);
    EXPECT_TRUE(grid_.IsRangeSelected({2, 1, 2, 2}));

    grid_.DeselectAll(kChooseCell, RedrawMode::kNow);
    EXPECT_FALSE(grid_.HasSelection());
}

TEST_F(Selection, ShiftExtendsAndControlAddsOrRemoves) {
    Drag(PanePart::kCells, {3, 3}, {3, 3});
    // Shift stretches the range from the current cell, which stays at {3, 3} although the range
    // now begins at {1, 1}.
    Drag(PanePart::kCells, {1, 1}, {1, 1}, {.shift = true});
    EXPECT_EQ(grid_.GetCurrentCell(), (VCellPosition{3, 3}));
    Drag(PanePart::kCells, {5, 5}, {5, 6}, {.control = true});
    // These cells are selected already; in this mode the drag neither removes them nor lists them
    // twice.
    Drag(PanePart::kCells, {1, 1}, {1, 3}, {.control = true});
    EXPECT_EQ(grid_.GetSelection(), (VCellRangeList{{1, 1, 3, 3}, {5, 5, 5, 6}}));

    grid_.Options().selection_mode = kWholeSheet;
    Drag(PanePart::kCells, {2, 1}, {3, 3}, {.control = true});
    // In kWholeSheet mode a control drag that starts on a selected cell removes what it covers.
    // The comparison is by cells, so it doesn't matter how the rest is cut into ranges.
    EXPECT_TRUE(SymmetricDifference(grid_.GetSelection(), {{1, 1, 1, 3}, {5, 5, 5, 6}}).empty());
}

}  // namespace
}  // namespace oldpack
