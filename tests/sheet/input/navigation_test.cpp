/*
 * Drives a sheet with keys and the pointer and checks where the current cell, the selection, the
 * scroll position and the editor end up. Key tests call the sheet directly. Pointer tests first
 * show the window and let it settle, then run a driver script and pump the window before they look
 * at the result. Many tests split the sheet and freeze the split, after which pane {1, 1} holds
 * the titles and the last pane holds the cells that scroll.
 */
#include "graphics/pictures/image_data.h"
#include "sheet/input/input_fixture.h"
#include "sheet/pictures/picture_list.h"
#include "support/pointer_driver.h"

namespace {

class Navigation : public InputTest {
protected:
    // Page Down goes to the last pane, which is made current first. Afterwards some rows lie
    // hidden between the titles and the first row that shows below them, which is the case the
    // drag tests need.
    void ShowScrolledBelowTitles() {
        window_.Show();
        window_.Settle();
        sheet_.CreateSplit(Axis::kRows, 1, 60);
        sheet_.FreezePanes(false);
        sheet_.SetCurrentPane(*sheet_.GetLastPane());
        Press(key::kPageDown);
    }
};

// A program hides a column by giving it no width. What is typed there would never be seen again.
TEST_F(Navigation, KeysPassHiddenLinesAndStopAtTheEdge) {
    // Columns B and C are hidden in the two possible ways, so Right has to go from A1 to D1 in one
    // step. Left and Up have nowhere to go from A1.
    sheet_.ShowLine(Axis::kColumns, 2, false);
    sheet_.SetLineSize(Axis::kColumns, 3, 0);
    for (const KeyCode code : {key::kLeft, key::kUp, key::kRight}) Press(code);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"D1"));
    Press(key::kTab, {.shift = true});
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A1"));
    // With A hidden as well, D is the first column that shows, and Select All must put the current
    // cell there.
    sheet_.ShowLine(Axis::kColumns, 1, false);
    sheet_.Notify(nullptr, command_id::kSelectAll);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"D1"));
    sheet_.ShowLine(Axis::kColumns, 1, true);
    Select(L"A1");

    // In this mode a move selects the whole row it arrives in: Right stays in row 1, and Down then
    // leaves row 2 alone selected.
    sheet_.Options().selection_mode = SelectionKind::kOneRow;
    for (const KeyCode code : {key::kRight, key::kDown}) Press(code);
    EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{tsRange::OfLines(Axis::kRows, 2, 2)});
    // To the last used cell too, which is selected with its row.
    Put(L"D5", L"last");
    Press(key::kEnd, kControl);
    EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{tsRange::OfLines(Axis::kRows, 5, 5)});
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"D5"));
}

TEST_F(Navigation, TheAllowedActionsDecide) {
    // The sheet does not move the focus itself here but tells the caller by the result which way
    // it should go.
    EXPECT_EQ(Press(key::kTab, kControl), KeyResult::kFocusNext);
    EXPECT_EQ(Press(key::kTab, {.control = true, .shift = true}), KeyResult::kFocusPrevious);
    sheet_.Settings().allowed_actions = 0;
    // A forbidden key still counts as handled, although the current cell stays where it is.
    EXPECT_EQ(Press(key::kRight), KeyResult::kHandled);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A1"));

    // Tab may still go from B2 to C2 within a selection while allowed_actions is 0, and it stores
    // the typed text on the way.
    Select(L"B2:C2");
    sheet_.Settings().edit_start_actions |= edit_start::kArrival;
    Type(L"x");
    Press(key::kTab);
    EXPECT_EQ(Shown(L"B2"), L"x");
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"C2"));

    sheet_.Settings().allowed_actions = 1;
    // Left is allowed now and goes back to B2. Arrival opens the editor there, so the box shows
    // the x stored before.
    Press(key::kLeft);
    EXPECT_EQ(Box().GetText(), L"x");
}

TEST_F(Navigation, SelectedPicturesTakeTheKeys) {
    tsPictureList& pictures = sheet_.Pictures();
    const tsPicture& picture = *pictures.GetPicture(pictures.AddPictureFromData(At(L"B3"), nullptr));
    pictures.SelectAll();
    // An arrow moves the picture by 1, and with Control by 10, so Right and Control+Down add up to
    // the offset {1, 10}.
    Press(key::kRight);
    Press(key::kDown, kControl);
    EXPECT_EQ(picture.Settings().offset, PerAxis<double>({1, 10}));
    EXPECT_EQ(Press(key::kTab, kControl), KeyResult::kFocusNext);
    EXPECT_EQ(pictures.CountSelected(), 1);
    // Tab goes on from the only picture to none, whereas Control+Tab above left it selected.
    Press(key::kTab);
    EXPECT_EQ(pictures.CountSelected(), 0);

    pictures.SelectAll();
    // Once the picture is deleted, the current cell is the one it was placed at.
    Press(key::kBackspace);
    EXPECT_TRUE(pictures.IsEmpty());
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B3"));
}

TEST_F(Navigation, PagesAndEndsScrollAroundTheFrozenLines) {
    // This makes Z300 the last used cell, to which Control+End goes.
    Put(L"Z300", L"1");
    for (const Axis axis : kBothAxes) sheet_.CreateSplit(axis, 1, 180);
    sheet_.FreezePanes(false);
    sheet_.SetCurrentPane(*sheet_.GetLastPane());
    // The origin is taken after freezing, so that it is the place to which Home must return the
    // scrolling part.
    const VPoint origin = Part().GetScrollOrigin();

    Press(key::kPageDown);
    EXPECT_GT(Part().GetScrollOrigin().y, origin.y + Part().GetHeight() / 2);
    Press(key::kHome);
    EXPECT_EQ(Part().GetScrollOrigin(), origin);
    Press(key::kEnd, kControl);
    EXPECT_TRUE(sheet_.IsCellVisible(sheet_.GetCurrentPane(), At(L"Z300")));
    Press(key::kHome, kControl);
    EXPECT_EQ(Part().GetScrollOrigin(), origin);
}

TEST_F(Navigation, AClickInAFrozenPanePointsOrSelectsALine) {
    window_.Show();
    window_.Settle();
    sheet_.CreateSplit(Axis::kColumns, 1, 180);
    // The formula ends in an operator, so a click on a cell can add a reference to it. The last
    // pane is made current again for each case, because the click goes to the other one.
    const auto click_frozen_cell_in_formula = [&](bool restrict_editing, VPoint point) {
        sheet_.FreezePanes(restrict_editing);
        sheet_.SetCurrentPane(*sheet_.GetLastPane());
        Select(L"C3");
        Type(L"=1+");
        PointerDriver().Drag(*VCellView::GetPartView(sheet_.FindPane({1, 1})), point, point).Run();
        window_.Pump();
    };

    // Without the restriction the click adds A1 to the formula, and the pane in which the formula
    // is typed stays current.
    click_frozen_cell_in_formula(false, {20, 5});
    EXPECT_EQ(Entry().GetText(), L"=1+A1");
    EXPECT_EQ(sheet_.GetCurrentPane(), sheet_.GetLastPane());
    // Escape drops the open formula, so that the second case starts without an editor.
    Press(key::kEscape);

    // With the restriction the same kind of click ends the editing and selects row 1 as a line.
    click_frozen_cell_in_formula(true, {60, 5});
    EXPECT_FALSE(sheet_.IsEditing());
    EXPECT_TRUE(sheet_.IsLineSelected(Axis::kRows, 1));
}

// A search may go on from a title to a cell below.
TEST_F(Navigation, TypingFollowsTheCurrentCellOutOfTheFrozenTitles) {
    sheet_.CreateSplit(Axis::kRows, 1, 100);
    sheet_.FreezePanes(true);
    Select(L"B1");
    Press(key::kDown);
    // Select names a cell but no pane, so the typing itself has to find its way to B20.
    Select(L"B20");
    Type(L"typed");
    Press(key::kReturn);
    EXPECT_EQ(sheet_.GetCellText(At(L"B20")), VText(L"typed"));
}

// An Undo, a search or a name leads there too, and was out of sight after a click on a title.
TEST_F(Navigation, TheSheetScrollsFromAFrozenTitleToTheNewCurrentCell) {
    for (const Axis axis : kBothAxes) sheet_.CreateSplit(axis, 1, 100);
    sheet_.FreezePanes(false);
    // The typed text leaves an undo step far away at Z300, and Control+Home then brings the sheet
    // back to its start.
    Select(L"Z300");
    Type(L"typed");
    Press(key::kReturn);
    Press(key::kHome, kControl);

    const auto click_title = [&] {
        sheet_.SetCurrentPane(*sheet_.FindPane({1, 1}));
        Select(L"A1");
    };
    click_title();
    sheet_.UndoMgr().Undo();
    EXPECT_TRUE(sheet_.IsCellVisible(sheet_.GetCurrentPane(), At(L"Z300")));
    // Undo has left the titles, so they are made current again before the second way out is tried.
    click_title();
    sheet_.SetCurrentCell(At(L"C200"), ScrollIntoView::kYes, RedrawMode::kInvalidate);
    EXPECT_TRUE(sheet_.IsCellVisible(sheet_.GetCurrentPane(), At(L"C200")));
}

TEST_F(Navigation, PointingStopsFollowingBeyondTheLastColumn) {
    sheet_.SetColumnCount(2);
    window_.Show();
    window_.Settle();
    Select(L"B5");
    Type(L"=1+");
    // The drag ends 30 beyond the right edge of column B, where there is no cell, so the reference
    // stays at A1, where it began.
    const int32_t end = sheet_.Columns().GetExtent(Zoom::kZoomed);
    PointerDriver().Drag(Part(), {5, 5}, {end + 30, 5}).Run();
    window_.Pump();
    EXPECT_EQ(Entry().GetText(), L"=1+A1");
}

TEST_F(Navigation, PointingBelowThePaneScrollsToFurtherRows) {
    window_.Show();
    window_.Settle();
    Select(L"B1");
    Type(L"=");
    VCellScrolledView& pane = Part();
    // This is the row at the lower edge before any scrolling. Only a formula that reaches beyond
    // it shows that the drag took in rows that scrolled into view.
    const int32_t shown = sheet_.Rows().LineAt(pane.GetHeight(), Zoom::kZoomed);
    PointerDriver()
        .MoveTo(pane, {5, 5})
        .Press()
        .MoveTo(pane, {5, pane.GetHeight() + 8})
        .Wait(400)
        .Release()
        .Run();
    window_.Pump();
    EXPECT_GT(pane.GetScrollPosition(Axis::kRows), 0);
    const std::wstring formula = Entry().GetText();
    // The first nine characters are fixed, and stoi reads the row after them up to the
    // parenthesis: =SUM(A1:A27) gives 27. The assertion stops the test before stoi could throw on
    // some other text.
    ASSERT_EQ(formula.substr(0, 9), L"=SUM(A1:A");
    EXPECT_GT(std::stoi(formula.substr(9)), shown);
}

// Otherwise the drag would take cells that follow the titles, out of sight above those under the pointer.
TEST_F(Navigation, ADragOutOfTheFrozenTitlesEndsAtTheCellThatShowsThere) {
    ShowScrolledBelowTitles();
    const VCellScrolledView& titles = *VCellView::GetPartView(sheet_.FindPane({1, 1}));
    const VCellScrolledView& below = *VCellView::GetPartView(sheet_.GetLastPane());
    // If row 20 is the first to show below the titles, the drag aims at row 22 and must give
    // A1:A22.
    const tsCellPosition shown{1, below.GetVisibleRange().top + 2};
    // The driver takes points relative to the frame where the drag starts, so the place of the
    // cell in the lower pane is converted to the coordinates of the titles. The 5 added each way
    // keeps the point off the cell's border.
    const VPoint end = sheet_.GetCellRect(shown, Zoom::kZoomed).Position() + VPoint{5, 5} +
                       below.GetContentOrigin() - titles.GetContentOrigin();
    const auto drag = [&] {
        PointerDriver().Drag(titles, {5, 5}, end).Run();
        window_.Pump();
    };

    drag();
    EXPECT_EQ(sheet_.GetSelection(), (VCellRangeList{{1, 1, 1, shown.row}}));
    Select(L"C1");
    Type(L"=");
    drag();
    EXPECT_EQ(Entry().GetText(), L"=SUM(A1:A" + std::to_wstring(shown.row) + L")");
}

// Delete would empty cells out of sight.
TEST_F(Navigation, ADragPastTheEdgeOfAPaneEndsAtTheLastLineThatShows) {
    ShowScrolledBelowTitles();
    const VCellScrolledView& cells = Part();
    PointerDriver().Drag(cells, {5, 50}, {5, -9}).Run();
    window_.Pump();
    // The visible range is read after the drag, since it has to be the one that shows at the end.
    EXPECT_EQ(sheet_.GetSelection().front().top, cells.GetVisibleRange().top);
}

// The second press was a double click on what the wheel had brought there.
TEST_F(Navigation, AClickAfterTheWheelIsASingleOne) {
    window_.Show();
    window_.Settle();
    // The pointer stays in place between the two clicks, so only the turn of the wheel separates
    // them. A scroll position above 0 proves that other cells came under it, and a double click
    // would have opened the editor.
    PointerDriver().MoveTo(Part(), {5, 50}).Click().TurnWheel(-1).Click().Run();
    window_.Pump();
    EXPECT_GT(Part().GetScrollPosition(Axis::kRows), 0);
    EXPECT_FALSE(sheet_.IsEditing());
}

TEST_F(Navigation, TitlesSortAndTheirBordersResize) {
    window_.Show();
    window_.Settle();
    Put(L"A1", L"2");
    Put(L"A2", L"1");
    sheet_.Settings().sort_by_title_click = tsLinkedSortMode::kSort;
    const VFrame& header = Part(PanePart::kColumnHeader);
    const auto drag = [&](VPoint from, VPoint to) {
        PointerDriver().Drag(header, from, to).Run();
        window_.Pump();
    };

    // A press on the title that is released far below it does not sort, so A1 keeps its 2. The
    // click after it, pressed and released at one point, brings the 1 to the top.
    drag({30, 5}, {30, 80});
    EXPECT_EQ(Shown(L"A1"), L"2");
    drag({70, 5}, {70, 5});
    EXPECT_EQ(Shown(L"A1"), L"1");

    // The title was shown as sorted, and the host heard of it.
    Put(L"B2", L"2");
    Put(L"B3", L"1");
    // B1 is locked, so a click on the second title must change neither the cells nor sort_column,
    // which stays at 1 from the click before.
    sheet_.ApplyStyle(Block(L"B1"), {.locked = tsFlag::kOn});
    drag({kStandardColumnWidth + 70, 5}, {kStandardColumnWidth + 70, 5});
    EXPECT_EQ(Shown(L"B2"), L"2");
    EXPECT_EQ(sheet_.Settings().sort_column, 1);

    // The drag starts exactly on the border between the first two columns and widens the first by
    // 20. One Undo takes back the whole drag.
    drag({kStandardColumnWidth, 5}, {kStandardColumnWidth + 20, 5});
    EXPECT_EQ(sheet_.Columns().GetSize(1, Zoom::kUnzoomed), kStandardColumnWidth + 20);
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(sheet_.Columns().GetSize(1, Zoom::kUnzoomed), kStandardColumnWidth);
}

TEST_F(Navigation, AKeyMovesOnPastTheCellsThatTheHostRefuses) {
    // The method captures this by reference, so a later change alters what it refuses. With 3,
    // Right passes B1 and C1 and stops at D1.
    int32_t last_refused = 3;
    const RecordingMethod method(L"OnArrival", [&] {
        if (sheet_.GetCurrentCell().column <= last_refused) sheet_.PersonsPlace().entry_refused = true;
        return devhost::Value();
    });
    sheet_.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCurrentCellChanged), method.Name());
    Press(key::kRight);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"D1"));

    // Both columns of the selection are refused now, so Tab finds no cell to stop at, and typing
    // must not open an editor.
    last_refused = 9;
    Select(L"A1:B2");
    Press(key::kTab);
    Type(L"x");
    EXPECT_FALSE(sheet_.IsEditing());
}

// The method of a sheet that is only to be read may refuse all of its cells, which are many.
TEST_F(Navigation, AKeyDoesNotTryEveryCellOfALargeSheet) {
    int arrivals = 0;
    const RecordingMethod method(L"OnArrival", [&] {
        ++arrivals;
        ::Sleep(10);
        // Each arrival costs at least 10 ms. A key that went on until it was accepted would arrive
        // 2000 times and take some 20 seconds, but the test would still end and then fail on the
        // count.
        sheet_.PersonsPlace().entry_refused = arrivals < 2000;
        return devhost::Value();
    });
    sheet_.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCurrentCellChanged), method.Name());
    Press(key::kReturn);
    EXPECT_LT(arrivals, 1000);
}

TEST_F(Navigation, ArrowsGoByTheCellsPlaceAmongFrozenLines) {
    sheet_.CreateSplit(Axis::kRows, 1, 100);
    sheet_.FreezePanes(false);
    const int32_t frozen = sheet_.Settings().frozen[Axis::kRows].count;
    // Both panes are tried with the same keys from A2: first the scrolling one, then the titles.
    for (const int32_t pane : {2, 1}) {
        SCOPED_TRACE(pane);
        sheet_.SetCurrentPane(*sheet_.FindPane({1, pane}));
        Select(L"A2");
        Press(key::kUp, kShift);
        EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{Block(L"A1")});
        // The current cell is still A2 after Shift+Up. With 4 frozen rows, four times Down leads
        // to row 6 and Up back to row 5, the first below the titles.
        for (int32_t row = 1; row <= frozen; ++row) Press(key::kDown);
        Press(key::kUp);
        EXPECT_EQ(sheet_.GetCurrentCell().row, frozen + 1);
        EXPECT_EQ(sheet_.GetCurrentPane(), sheet_.GetLastPane());
    }
}

TEST_F(Navigation, WalkingBetweenFrozenAndScrollingLinesLeavesTheCellEditable) {
    sheet_.CreateSplit(Axis::kRows, 1, 100);
    sheet_.FreezePanes(false);
    sheet_.SetCurrentPane(*sheet_.GetLastPane());
    const int32_t frozen = sheet_.Settings().frozen[Axis::kRows].count;
    sheet_.SetCurrentCell({1, frozen + 1}, ScrollIntoView::kYes, RedrawMode::kNow);

    // Shift+Return goes up from the first scrolling row into the last frozen one, and Return
    // stores the text and comes back down.
    Press(key::kReturn, kShift);
    Type(L"title");
    Press(key::kReturn);
    EXPECT_EQ(sheet_.GetCellText({1, frozen}).ToWide(), L"title");
    EXPECT_EQ(sheet_.GetCurrentPane(), sheet_.GetLastPane());

    // The selection spans the border of the titles and starts at its lower cell, so the first
    // Return wraps to the frozen row and the second comes back. Each time the current pane must be
    // one that shows the cell.
    sheet_.SetSelection({1, frozen, 1, frozen + 1}, SelectionChange::kReplace, {1, frozen + 1},
                        RedrawMode::kNow);
    for (const int32_t row : {frozen, frozen + 1}) {
        SCOPED_TRACE(row);
        Press(key::kReturn);
        EXPECT_EQ(sheet_.GetCurrentCell().row, row);
        EXPECT_TRUE(sheet_.IsCellVisible(sheet_.GetCurrentPane(), sheet_.GetCurrentCell()));
    }

    // With nothing selected, Down starts at A1 instead of going on from the last current cell.
    sheet_.DeselectAll(kChooseCell, RedrawMode::kNow);
    Press(key::kDown);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A1"));
    EXPECT_TRUE(sheet_.IsCellVisible(sheet_.GetCurrentPane(), At(L"A1")));
}

TEST_F(Navigation, ARowsHeaderOpensNoEditorAndTheCornerRunsSelectAll) {
    window_.Show();
    window_.Settle();
    // Arrival at a cell would now open the editor, so a click on a row header shows that selecting
    // a line does not count as one.
    sheet_.Settings().edit_start_actions |= edit_start::kArrival;
    RecordingMethod method(L"OnSelectAll");
    sheet_.HostHooks().commands.Set(command_id::kSelectAll, method.Name());
    const auto click = [&](const VFrame& frame, VPoint point) {
        PointerDriver().Drag(frame, point, point).Run();
        window_.Pump();
    };

    // The sheet is not scrolled, so the top of A3 serves as a height within the row header too.
    click(Part(PanePart::kRowHeader), {10, sheet_.GetCellRect(At(L"A3"), Zoom::kZoomed).top + 7});
    EXPECT_TRUE(sheet_.IsLineSelected(Axis::kRows, 3));
    EXPECT_FALSE(sheet_.IsEditing());
    // This point is relative to the whole pane, not to one of its parts, and lies in the corner
    // where the headers meet. The click must run the host's method for Select All exactly once.
    click(*sheet_.GetCurrentPane(), {10, 7});
    EXPECT_EQ(method.TakeCalls().size(), 1u);
}

}  // namespace
