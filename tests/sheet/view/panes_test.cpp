/*
 * Splits a sheet into four panes, freezes the first column and three rows, and checks that the
 * split, the scroll positions and the titles stay in step. Most tests change one thing, such as a
 * size, the zoom, the lines or the headers, and then check the same relation between the end of
 * the frozen lines and the panes after them. Others follow how styles reach frozen cells and what
 * remains once the panes are unfrozen or the document is cleared. The corner between the headers
 * is tested on a sheet without a split.
 */
#include "model/cells/cell_empty.h"
#include "model/cells/cell_value.h"
#include "sheet/content/replacing_document.h"
#include "sheet/editing/clipboard.h"
#include "sheet/view/display_options.h"
#include "support/shown_sheet.h"

namespace {

constexpr VPaneIndex kLastOfFour{2, 2};

class FrozenPanes : public testing::Test {
protected:
    /// Splits a few pixels into column B and row 4, and freezes what lies before them.
    void SetUp() override {
        // A split is placed from the edge of the window, so the header counts, while the end of a
        // line is measured from the first line. The 5 extra pixels make the freezing move the
        // split back to the end of a line.
        ASSERT_TRUE(
            sheet_->CreateSplit(Axis::kColumns, 1, Header(Axis::kColumns) + End(Axis::kColumns, 1) + 5));
        ASSERT_TRUE(sheet_->CreateSplit(Axis::kRows, 1, Header(Axis::kRows) + End(Axis::kRows, 3) + 5));
        sheet_->FreezePanes(false);
    }
    // Columns begin after the titles of the rows, so the size comes from the band of the other
    // axis. It is taken without zoom, unlike the ends of the lines.
    int32_t Header(Axis axis) const { return sheet_->GetBandSize(HeaderOf(Across(axis)), Zoom::kUnzoomed); }
    int32_t End(Axis axis, int32_t line) const { return sheet_->Lines(axis).GetEnd(line, Zoom::kZoomed); }

    /// The split lies on the last frozen pixel, and the panes after it go on with the next one.
    void ExpectFrozen(Axis axis, int32_t count) const {
        // An end is the first pixel after the line. If the frozen rows end at 60, they cover 0 to
        // 59: the split lies at the header plus 59, and the next pane scrolls to 60.
        const int32_t end = End(axis, count);
        EXPECT_EQ(sheet_->Settings().frozen[axis].count, count);
        EXPECT_EQ(sheet_->GetSplitBar().GetSplit(axis, 1), Header(axis) + end - 1);
        EXPECT_TRUE(sheet_->IsPaneScrollLocked(axis, 1));
        for (const VSplittedPane* pane : sheet_->GetPanesAt(axis, 2))
            EXPECT_EQ(pane->GetScrolledView()->GetScrollPosition(axis), end);
        // The titles beside the last panes have to scroll along with them, or they would name
        // other lines.
        EXPECT_EQ(sheet_.View(VPaneIndex::Along(axis, 2, 1), HeaderOf(axis)).GetScrollPosition(axis), end);
    }

    ShownSheet sheet_;
};

TEST_F(FrozenPanes, TheFrozenLinesNeverScrollIntoTheLastPane) {
    ExpectFrozen(Axis::kColumns, 1);
    ExpectFrozen(Axis::kRows, 3);
    // The distance adds to the position after the frozen rows, which is why the result passes 200.
    // Scrolling back by 5000 stops at the end of the frozen lines and not at 0.
    sheet_->ScrollPanes({300, 200}, kLastOfFour, RedrawMode::kInvalidate);
    EXPECT_GT(sheet_.View(kLastOfFour).GetScrollPosition(Axis::kRows), 200);
    sheet_.Paint();
    sheet_.Window().SaveScreenshot("frozen");
    sheet_->ScrollPanes({-5000, -5000}, kLastOfFour, RedrawMode::kInvalidate);
    ExpectFrozen(Axis::kColumns, 1);
    ExpectFrozen(Axis::kRows, 3);

    sheet_->UnfreezePanes();
    EXPECT_EQ(sheet_->GetSplitBarSize(), kSplitBarSize);
    // The border after the titles shows again.
    for (const auto& [axis, count] : {std::pair(Axis::kColumns, 1), {Axis::kRows, 3}})
        EXPECT_EQ(sheet_->GetSplitBar().GetSplit(axis, 1), Header(axis) + End(axis, count));
    EXPECT_FALSE(sheet_->IsPaneScrollLocked(Axis::kRows, 1));
    sheet_->ScrollPanes({-5000, -5000}, kLastOfFour, RedrawMode::kInvalidate);
    EXPECT_EQ(sheet_.View(kLastOfFour).GetScrollOrigin(), VPoint());
}

// Nobody sees that it does not end before the bar.
TEST_F(FrozenPanes, TakeInALineThatEndsUnderTheSplitBar) {
    sheet_->UnfreezePanes();
    VMultiSplitBar& bar = sheet_->GetSplitBar();
    // Row 3 now ends 3 pixels behind the start of the bar, and it must still count as the third
    // frozen row.
    bar.MoveSplit(Axis::kRows, bar.GetSplit(Axis::kRows, 1), Header(Axis::kRows) + End(Axis::kRows, 3) - 3);
    sheet_->LayoutPanes();
    sheet_->FreezePanes(false);
    ExpectFrozen(Axis::kRows, 3);
}

// Whoever writes it, as a program's single values go a shorter way.
TEST_F(FrozenPanes, FollowATitleThatGrowsToFitItsText) {
    for (const tsReport report : {tsReport::kYes, tsReport::kNo}) {
        SCOPED_TRACE(static_cast<int>(report));
        // The second round takes another row, as the first one has already been resized.
        const int32_t row = report == tsReport::kYes ? 1 : 2;
        const int32_t end = End(Axis::kRows, 3);
        sheet_->ReplaceContent({1, row}, std::make_unique<tsCellValue>(std::make_unique<VText>(L"a\rb\rc")),
                               report);
        EXPECT_GT(End(Axis::kRows, 3), end);
        ExpectFrozen(Axis::kRows, 3);

        constexpr int32_t kLow = 6;
        sheet_->ResizeLine(Axis::kRows, row, kLow, tsFrozenLayout::kUpdate);
        // Emptying a cell must not fit its row again: the height of 6 set before has to stay.
        sheet_->ReplaceContent({1, row}, std::make_unique<tsCellEmpty>(), report);
        EXPECT_EQ(sheet_->GetRowHeight(row, Zoom::kUnzoomed), kLow);
    }
}

// A single title does so like two or more.
TEST_F(FrozenPanes, KeepTheLookOfTheirTitlesWhenTheLineBehindThemGetsAnother) {
    constexpr int32_t kLine = 6;
    constexpr uint16_t kSize = 20;
    for (const Axis axis : kBothAxes) {
        SCOPED_TRACE(static_cast<int>(axis));
        sheet_->SetSelection(tsRange::OfLines(axis, kLine, kLine), SelectionChange::kReplace, kChooseCell,
                             RedrawMode::kNone);
        sheet_->ApplyStyleToSelection({.font = {.size = kSize}});
        // A row crosses the frozen columns and a column the frozen rows, so the count comes from
        // the other axis. In row 6 the cell in A keeps its size and B gets 20; in column 6 rows 1
        // to 3 keep theirs and row 4 gets it.
        const int32_t titles = sheet_->Settings().frozen[Across(axis)].count;
        const auto size = [&](int32_t place) {
            return sheet_->GetCellStyle(tsCellPosition::Along(axis, kLine, place)).font.size;
        };
        EXPECT_NE(size(titles), kSize);
        EXPECT_EQ(size(titles + 1), kSize);
    }
}

// As it is cleared and gets its lines.
TEST_F(FrozenPanes, GetTheLookOfABlockThatTheyAreIn) {
    constexpr uint16_t kSize = 20;
    // The block begins within the frozen lines, unlike a line selected behind them, so its style
    // reaches the titles as well.
    sheet_->SetSelection(Block(L"A1:C9"), SelectionChange::kReplace, kChooseCell, RedrawMode::kNone);
    sheet_->ApplyStyleToSelection({.font = {.size = kSize}});
    EXPECT_EQ(sheet_->GetSelectionStyle().font.size, kSize);
    EXPECT_EQ(sheet_->GetSelection(), VCellRangeList{Block(L"A1:C9")});
}

// Who locks the whole sheet means the titles too.
TEST_F(FrozenPanes, AreLockedWithTheRestOfTheSheet) {
    SelectEverything(*sheet_);
    for (const tsFlag locked : {tsFlag::kOn, tsFlag::kOff}) {
        sheet_->ApplyStyleToSelection({.locked = locked});
        // One cell from each pane: frozen both ways, in the frozen column only, in the frozen rows
        // only, and free.
        for (const tsCellPosition cell : {tsCellPosition{1, 1}, {1, 9}, {9, 3}, {9, 9}})
            EXPECT_EQ(sheet_->GetCellStyle(cell).locked, locked) << cell.column << ' ' << cell.row;
    }
}

TEST_F(FrozenPanes, TheSplitFollowsSizesAndZoom) {
    // Row 2 is frozen itself, so the split has to move out with it and back again.
    for (const int32_t height : {60, 5}) {
        sheet_->ResizeLine(Axis::kRows, 2, height);
        ExpectFrozen(Axis::kRows, 3);
    }
    for (const int32_t percent : {50, 150}) {
        sheet_->SetZoom(percent);
        ExpectFrozen(Axis::kColumns, 1);
        ExpectFrozen(Axis::kRows, 3);
    }
    sheet_.Enter(L"B4", L"Zoomed");
    sheet_.Paint();
    sheet_.Window().SaveScreenshot("zoomed");
}

// Whoever looks closer at some cells still sees them.
TEST_F(FrozenPanes, GoOnWithTheSameCellsAtAnyZoom) {
    const auto first_cell = [&](VPaneIndex pane) {
        const VPoint origin = sheet_.View(pane).GetScrollOrigin();
        return sheet_->GetCellAt(origin.x, origin.y, Zoom::kZoomed);
    };
    sheet_->ScrollPanes({3000, 4000}, kLastOfFour, RedrawMode::kInvalidate);
    const tsCellPosition first = first_cell(kLastOfFour);
    // Each zoom starts from the position that the one before left, so errors of rounding would add
    // up to another cell.
    for (const int32_t percent : {150, 50, 100}) {
        sheet_->SetZoom(percent);
        EXPECT_EQ(first_cell(kLastOfFour), first) << percent;
        EXPECT_EQ(first_cell(kFirstPane), At(L"A1")) << percent;
    }

    sheet_->UnfreezePanes();
    // Without frozen lines the first pane scrolls too, and both panes have to keep their own first
    // cell.
    sheet_->ScrollPanes({0, 500}, kFirstPane, RedrawMode::kInvalidate);
    const tsCellPosition first_above = first_cell(kFirstPane);
    sheet_->SetZoom(200);
    EXPECT_EQ(first_cell(kLastOfFour), first);
    EXPECT_EQ(first_cell(kFirstPane), first_above);
}

TEST_F(FrozenPanes, DeletingTheFrozenLinesRemovesTheirSplitAndInTheEndUnfreezes) {
    // Removes two rows from row 2 on, so that only one of the three frozen ones is left.
    sheet_->DeleteLines(Axis::kRows, 2, 2, AdjustSelection::kYes);
    ExpectFrozen(Axis::kRows, 1);

    sheet_->DeleteLines(Axis::kColumns, 1, 1, AdjustSelection::kYes);
    EXPECT_EQ(sheet_->GetPaneCount(Axis::kColumns), 1);
    EXPECT_FALSE(sheet_->IsPaneScrollLocked(Axis::kColumns, 1));
    EXPECT_TRUE(sheet_->HasScrollBars(Axis::kVertical));
    // With the frozen column gone there is one column of panes, and the last pane is the second in
    // it.
    sheet_->ScrollPanes({0, -5000}, {1, 2}, RedrawMode::kInvalidate);
    ExpectFrozen(Axis::kRows, 1);

    // The last frozen line goes, and with it the whole frozen state: the bar has its normal size
    // again, and both axes can be scrolled and split.
    sheet_->DeleteLines(Axis::kRows, 1, 1, AdjustSelection::kYes);
    EXPECT_FALSE(sheet_->IsFrozen());
    EXPECT_EQ(sheet_->GetSplitBarSize(), kSplitBarSize);
    for (const Axis axis : kBothAxes)
        EXPECT_TRUE(sheet_->HasScrollBars(axis) && sheet_->HasSplitArea(axis, 1));
}

TEST_F(FrozenPanes, ClearingTheDocumentLeavesOneFreePaneAtFullSize) {
    sheet_->SetZoom(200);
    // Kept in a variable, so that the checks run before it is destroyed.
    const StReplacingDocument replacing = sheet_->ClearDocument();
    EXPECT_EQ(sheet_->GetPanes().Count(), 1u);
    EXPECT_FALSE(sheet_->IsFrozen());
    EXPECT_EQ(sheet_->GetZoomPercent(), 100);
}

TEST(Corner, AClickSelectsAllAndADoubleClickFitsTheUsedLines) {
    ShownSheet sheet;
    VFrame& corner = *sheet->FindPane(kFirstPane)->GetBand(Band::kTopLeft);
    VClic click(2, 2);
    // Where only one cell may be selected, a click on the corner must not select the sheet.
    sheet->Options().selection_mode = SelectionKind::kOneCell;
    corner.MouseDown(click);
    EXPECT_FALSE(sheet->IsCellSelected(At(L"F9")));
    sheet->Options().selection_mode = SelectionKind::kBlocks;
    corner.MouseDown(click);
    EXPECT_TRUE(sheet->IsRangeSelected(tsRange::WholeSheet()));

    sheet.Enter(L"B2", std::wstring(30, L'W'));
    // The row is too high and the column too narrow for the text, so fitting has to work in both
    // directions.
    sheet->ResizeLine(Axis::kRows, 2, 90);
    VClic double_click(2, 2, {.click_count = 2});
    corner.MouseDown(double_click);
    EXPECT_GT(sheet->GetColumnWidth(2, Zoom::kUnzoomed), 200);
    EXPECT_LT(sheet->GetRowHeight(2, Zoom::kUnzoomed), 30);

    // A slip would otherwise cost every size that somebody has set by hand.
    sheet->UndoMgr().Undo();
    // A single Undo takes back both axes: the column loses its fitted width, and the row is 90
    // high again.
    EXPECT_EQ(sheet->GetColumnWidth(2, Zoom::kUnzoomed), sheet->GetColumnWidth(0, Zoom::kUnzoomed));
    EXPECT_EQ(sheet->GetRowHeight(2, Zoom::kUnzoomed), 90);
    sheet->UndoMgr().Redo();
    EXPECT_GT(sheet->GetColumnWidth(2, Zoom::kUnzoomed), 200);

    // The options for resizing are about borders and titles.
    sheet->ResizeLine(Axis::kRows, 2, 90);
    sheet->LineOptions(Axis::kRows).resizable = false;
    corner.MouseDown(double_click);
    EXPECT_LT(sheet->GetRowHeight(2, Zoom::kUnzoomed), 30);
}

TEST_F(FrozenPanes, FollowTheOptionsForTheHeaders) {
    using enum tsDisplayOption;
    // The steps build on each other: after the second both headers are hidden, and they are back
    // before the height changes.
    for (const auto& [option, value] : {std::pair{kColumnHeadersShown, 0},
                                        {kRowHeadersShown, 0},
                                        {kColumnHeadersShown, 1},
                                        {kRowHeadersShown, 1},
                                        {kColumnHeaderHeight, 44}}) {
        SetDisplayOption(*sheet_, option, value);
        for (const auto& [axis, count] : {std::pair{Axis::kColumns, 1}, {Axis::kRows, 3}}) {
            // A hidden header takes no room, so the split then lies at the end of the frozen lines
            // less one pixel.
            const int32_t header = sheet_->IsBandShown(HeaderOf(Across(axis))) ? Header(axis) : 0;
            EXPECT_EQ(sheet_->GetSplitBar().GetSplit(axis, 1), header + End(axis, count) - 1);
        }
    }
}

}  // namespace
