// The rows of a linked list belong to the document: only their records come and go.

#include <array>
#include <map>
#include <numeric>
#include <random>

#include "devhost/services/alerts.h"
#include "host/engine/engine_object.h"
#include "host/engine/host_call.h"
#include "host/engine/incoming_call.h"
#include "host/scrap/clip_scrap.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "sheet/content/header.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/convert_to_values.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/line_reordering.h"
#include "sheet/editing/move_cells.h"
#include "sheet/editing/move_selection.h"
#include "sheet/editing/replace_columns.h"
#include "sheet/editing/search.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/events/host_hooks.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/host_data_fixture.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/undo/undo_manager.h"
#include "support/exchanged_data.h"
#include "support/test_area.h"
#include "views/grid/a1_notation.h"

namespace {

/// Column A shows the numbers from 1 on.
class ListRows : public HostDataTest {
protected:
    // Record n shows the number n, so a total over all of them is count * (count + 1) / 2: 15 for
    // five records, 10 for four. The notice goes out only if a list is linked. Link() calls this
    // before it has one, and some tests change the numbers while there is none. The count must not
    // be negative, as it becomes the size of the vector.
    void SetCount(int32_t count) {
        std::vector<double> numbers(count);
        std::iota(numbers.begin(), numbers.end(), 1);
        variables_.Set(L"numbers", Value::RealArray(numbers));
        if (links_.GetRange()) host_links_.Notify();
    }
    // The numbers are set first, so that the columns are made over an array that has its length
    // already. The list begins in first_row of column A. Attaching inserts whole rows for the
    // records, so what stood there moves down by count rows in all columns.
    void Link(int32_t first_row, int32_t count) {
        SetCount(count);
        const std::vector<VText> names{VText(L"numbers")};
        links_.AttachColumns(first_row, 0, MakeArrayColumns(*sheet_, 1, names, std::nullopt));
    }
    // Gives 0 for a sheet without a list as well as for an empty list. Tests that must tell the
    // two apart ask links_.GetRange().
    [[nodiscard]] int32_t RowCount() const { return links_.GetRows().value_or(tsLineSpan{.count = 0}).count; }

    // Bound once, when the fixture is made. The tests go on using it after StartNewDocument(), so
    // they rely on the sheet keeping the same links object from one document to the next.
    tsSheetLinks& links_ = sheet_->Links();
};

// The first lines became records, and the others replaced what stood below, where they looked like more of
// them.
TEST_F(ListRows, APasteThatIsLongerThanTheListIsRefusedWhole) {
    // The three rows of the list push this from A1 to A4, where a fourth pasted line would hit it.
    sheet_.Enter(L"A1", L"Total");
    Link(1, 3);
    auto& alerts = TestHost().Get<devhost::Alerts>();
    // Drops what has been shown up to here, so that each paste below answers for its own alerts
    // alone.
    alerts.TakeShown();
    // True if the paste was refused with a single alert, whose text ends with the number of
    // records, 3, and if the whole column is as before. Checking all four rows also catches a
    // paste that wrote the first three lines and gave up at the fourth.
    const auto paste = [&] {
        PasteClipboard(*sheet_, {});
        const std::vector<std::wstring> shown = alerts.TakeShown();
        return shown.size() == 1 && shown[0].ends_with(L" 3") && Column(1, 4) == L"1|2|3|Total";
    };
    // A carriage return ends a line and a tab ends a cell. The first text has four lines for three
    // records. The second has five lines of two columns, and its fourth line has nothing in the
    // first column: a gap right after the last record does not make the rest acceptable.
    for (const wchar_t* lines : {L"7\r8\r9\r10", L"7\t1\r8\t1\r9\t1\r\t1\r10"}) {
        gClipScrap->Clear();
        gClipScrap->PutText(VText(lines));
        sheet_.Select(L"A1");
        EXPECT_TRUE(paste()) << lines;
    }
    // Three copied cells are as many as there are records, yet from A2 they would reach A4, one
    // row below the list. From A1 they cover rows 1 to 3 exactly, so that paste goes through and
    // Total stays in A4.
    for (const wchar_t* cell : {L"C1", L"C2", L"C3"}) sheet_.Enter(cell, L"7");
    sheet_.Select(L"C1:C3");
    CopySelection(*sheet_);
    sheet_.Select(L"A2");
    EXPECT_TRUE(paste());
    sheet_.Select(L"A1");
    PasteClipboard(*sheet_, {});
    EXPECT_EQ(Column(1, 4), L"7|7|7|Total");
}

// A search in the host may find nothing. The notes would go with it, in every sheet that shows the table.
TEST_F(ListRows, ARowInUseStaysWhenItsRecordGoes) {
    // Each entry makes use of row 4 in its own way, by something that stands there or by a
    // reference that ends there. Rows 5 and 6 are left without any use, so they show whether
    // unused rows still go.
    const std::pair<const char*, std::function<void()>> uses[] = {
        {"a note", [&] { sheet_.Enter(L"D4", L"note"); }},
        {"a formula that reads its record", [&] { sheet_.Enter(L"F20", L"=A4*2"); }},
        {"a formula that reads a part of the list", [&] { sheet_.Enter(L"F20", L"=SUM(A2:A4)"); }},
        {"a name", [&] { sheet_->AddCellName(At(L"B4"), L"Fourth"); }},
        {"a title", [&] { sheet_->SetHeaderSettings(Axis::kRows, 4, {.title = VText(L"Fourth")}); }},
        {"a picture", [&] { sheet_->Pictures().AddPicture(At(L"B4"), nullptr); }},
    };
    for (const auto& [what, use] : uses) {
        StartNewDocument(*sheet_);
        sheet_.Enter(L"B1", L"below");
        Link(1, 6);
        use();
        // Taken while all six records are there, to be compared once they are back. It is empty
        // for those uses that enter no formula, and must be empty again then.
        const std::wstring total = sheet_.Shown(L"F20");
        // Without records the list still has rows 1 to 4, since row 4 is in use and the rows above
        // it cannot go without moving it. They show nothing, which the blank A1 stands for.
        SetCount(0);
        EXPECT_EQ(RowCount(), 4) << what;
        EXPECT_EQ(sheet_.Shown(L"A1"), L"") << what;
        SetCount(6);
        // Column() joins the cells of a column with bars, so the last bar comes from the empty A7.
        // B7 must hold the text again that Link() pushed down from B1: the two rows that went have
        // come back in their place, not somewhere below.
        EXPECT_EQ(Column(1, 7) + sheet_.Shown(L"B7"), L"1|2|3|4|5|6|below") << what;
        EXPECT_EQ(sheet_.Shown(L"F20"), total) << what;
    }
}

// A total then has each new record, and those that a search has found.
TEST_F(ListRows, ARangeOverTheWholeListGrowsAndShrinksWithIt) {
    sheet_.Enter(L"A1", L"100");
    Link(2, 3);
    // The list has rows 2 to 4 here, so two of the formulas cover it exactly, with relative and
    // with absolute references. The third also takes in the 100 above it. All three stand two rows
    // below the last record, with a blank row between.
    sheet_.Enter(L"A6", L"=SUM(A2:A4)");
    sheet_.Enter(L"B6", L"=SUM($A$2:$A$4)");
    sheet_.Enter(L"C6", L"=SUM(A1:A4)");
    sheet_->Printing().Settings().print_area.Add(Block(L"A1:C4"));
    for (const auto& [count, sum] : {std::pair(5, 15), {2, 3}, {1, 1}, {4, 10}}) {
        SetCount(count);
        // The formulas move with the end of the list. With three records they stand in row 6, with
        // five in row 8. The print area has to end at the last record, two rows above them: at row
        // 6 for five records.
        const int32_t row = count + 3;
        const auto shown = [&](int32_t column) { return sheet_->GetCellNumber({column, row}); };
        EXPECT_EQ(shown(1), sum) << count;
        EXPECT_EQ(shown(2), sum) << count;
        EXPECT_EQ(shown(3), 100 + sum) << count;
        EXPECT_EQ(sheet_->Printing().Settings().print_area.GetRanges().front().bottom, row - 2);
    }
    // The last count was 4, so the records are in rows 2 to 5 and the formulas in row 7. The text
    // of a formula has to change along with its result, and keep its dollar signs.
    EXPECT_EQ(sheet_.Typed(L"A7") + sheet_.Typed(L"B7"), L"=SUM(A2:A5)=SUM($A$2:$A$5)");
}

// The total goes by the records then, as there is no other row of which it could be the total.
TEST_F(ListRows, WithoutRecordsAListHasNoRow) {
    sheet_.Enter(L"A1", L"Name");
    sheet_.Enter(L"D2", L"below");
    // An empty list takes no row at all, so the text in D2 does not move.
    Link(2, 0);
    EXPECT_EQ(sheet_.Shown(L"D2"), L"below");
    SetCount(3);
    // Both ends of this range lie on the list, rows 2 to 4. The other formula begins at the
    // heading in A1 and only ends on the list. With no records, the first has two references to
    // turn into records, the second one.
    sheet_.Enter(L"E1", L"=SUM($A2:A$4)");
    sheet_.Enter(L"E5", L"=SUM(A1:A4)");
    SetCount(0);
    // {1} and {N} stand in a formula for the first and the last record. The end at A1 is no record
    // and remains a plain cell. Three rows have gone, so what was entered in E5 is in E2.
    EXPECT_EQ(sheet_.Typed(L"E1") + sheet_.Typed(L"E2"), L"=SUM($A{1}:A{N})=SUM(A1:A{N})");
    SetCount(4);
    // Four rows have come in at row 2, which moves the second formula from E2 to E6. Both give 1 +
    // 2 + 3 + 4 = 10, as the text in A1 adds nothing.
    EXPECT_EQ(sheet_.Shown(L"E1") + L' ' + sheet_.Shown(L"E6"), L"10 10");

    // One of notes has those beside the rows that await a record, too, as before the list was empty.
    sheet_.Enter(L"E1", L"=SUM(B{1}:B{N})");
    // Row 5 is that of the fourth record, the last one. The entry keeps the row when the count
    // falls to 1 and to 0, and the range up to {N} must go on reading it there.
    sheet_.Enter(L"B5", L"7");
    for (const int32_t count : {1, 0}) {
        SetCount(count);
        EXPECT_EQ(sheet_.Shown(L"E1"), L"7") << count;
    }
    // A change in a waiting row has to reach the formula even though the list has no record at all
    // at this moment.
    sheet_.Enter(L"B5", L"8");
    EXPECT_EQ(sheet_.Shown(L"E1"), L"8");
}

// The list ended above what had been written there. From then on notes stood beside other records, and totals
// were wrong.
TEST_F(ListRows, NobodyWritesWhereAListAwaitsRecords) {
    Link(1, 5);
    const std::wstring rows = L"12345";
    // Each character is a row number, so the braces build a cell name from two characters: B3 gets
    // =10*A3. The formulas keep all five rows in place when records go.
    for (const wchar_t row : rows) sheet_.Enter(std::wstring{L'B', row}, std::wstring(L"=10*A") + row);
    sheet_.Enter(L"D1", L"=SUM(B1:B20)");
    // Rows 2 to 5 now wait without records, and their formulas add nothing to the total: 10 * 1 is
    // left.
    SetCount(1);
    EXPECT_EQ(sheet_.Shown(L"D1"), L"10");
    // Neither an entry in a waiting row nor a new row among them may succeed. Column A still shows
    // the one record. The next count shows that the rows have not been parted either, as all five
    // formulas stand beside their own records again: 10 + 20 + 30 + 40 + 50 = 150.
    sheet_.Enter(L"A3", L"x");
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 3, 1}, AdjustSelection::kYes);
    EXPECT_EQ(Column(1, 6), L"1|||||");
    SetCount(5);
    EXPECT_EQ(Column(2, 5) + L' ' + sheet_.Shown(L"D1"), L"10|20|30|40|50 150");

    // Once nothing stands beside them, the rows go.
    SetCount(1);
    // Clears B2 to B5 but not B1, whose record is still there. The check comes after Refetch(),
    // which counts the records anew and so finds the four rows without any use.
    for (const wchar_t row : rows.substr(1)) sheet_.Enter(std::wstring{L'B', row}, L"");
    links_.Refetch();
    EXPECT_EQ(RowCount(), 1);
}

// What adds up a record, or all records down to its own, is no total of the list.
TEST_F(ListRows, AFormulaBesideTheLastRecordGoesOnReadingDownToItsOwn) {
    // With a single record, A$1:A$1 is the whole list, while A1:B1 covers its row and a column
    // beside it. These look alike as long as there is one record, and must part ways once there
    // are more.
    Link(1, 1);
    sheet_.Enter(L"B1", L"5");
    sheet_.Enter(L"D1", L"=SUM(A1:B1)");
    sheet_.Enter(L"E1", L"=A1/SUM(A$1:A$1)");
    SetCount(2);
    // When this is entered the list has two records, so the range happens to cover all of it. It
    // ends in the formula's own row, though, which makes it a running total: it has to stay at A2
    // when four records are there.
    sheet_.Enter(L"D2", L"=SUM(A$1:A2)");
    SetCount(4);
    EXPECT_EQ(sheet_.Typed(L"D1") + sheet_.Typed(L"D2"), L"=SUM(A1:B1)=SUM(A$1:A2)");
    // The divisor has grown with the list: 1 / (1 + 2 + 3 + 4). Had it stayed at one row, the
    // result would be 1.
    EXPECT_EQ(sheet_.Shown(L"E1"), L"0.1");

    // The list stops above the row from which this one could no longer follow it.
    sheet_.Enter(L"D2", L"=A2/SUM(A1:A4)");
    // The formula in D2 keeps its row while only one record is left, so it is still beside the
    // second record when four are back. It then divides by the total of them all: 2 / 10.
    SetCount(1);
    SetCount(4);
    EXPECT_EQ(sheet_.Shown(L"D2"), L"0.2");
}

// The range would be one over all of the list when that grows again, and a total of the first three that of
// all.
TEST_F(ListRows, ARangeOverTheFirstRecordsIsNeverWidened) {
    const auto typed = [&] { return sheet_.Typed(L"F20") + sheet_.Typed(L"G20"); };
    // Enters the two formulas without a step, so that undoing and redoing below runs the earlier
    // edit and does not take the formulas away.
    const auto enter = [&] {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_.Enter(L"F20", L"=SUM(A2:A4)");
        sheet_.Enter(L"G20", L"=SUM(A$1:A$4)");
    };
    Link(2, 6);
    enter();
    const std::wstring formulas = typed();
    // The records begin in row 2, so with three of them the list is exactly rows 2 to 4, like the
    // range in F20. At that moment it could be taken for a range over the whole list. The counts
    // of 0 and 2 go below it, and 6 restores the rows that the formulas were written for.
    for (const int32_t count : {3, 0, 2, 6}) SetCount(count);
    EXPECT_EQ(typed(), formulas);

    // A step finds the list with as many rows as the ranges have.
    for (const auto& edit : {std::function([&] { sheet_.Enter(L"C1", L"typed"); }), std::function([&] {
                                 InsertLinesAsEdit(*sheet_, {Axis::kColumns, 3, 1}, AdjustSelection::kYes);
                             })}) {
        StartNewDocument(*sheet_);
        // The edit is recorded while the list has three records, and the formulas come when it has
        // six. To run the step, the list goes back to three rows for a moment, and just then A2:A4
        // covers all of it.
        Link(2, 3);
        edit();
        SetCount(6);
        enter();
        // The inserted column moves the formulas from F and G to E and F in the Undo and back in
        // the Redo. Their texts are therefore compared after both.
        for (const auto run : {&tsUndoMgr::Undo, &tsUndoMgr::Redo}) (sheet_->UndoMgr().*run)();
        EXPECT_EQ(typed(), formulas);
    }
}

// Replacing nothing with nothing has no effect on the sheet, so the steps must still be there
// afterwards. The first check makes sure that there is one to lose.
TEST_F(ListRows, NoLinksInPlaceOfNoneLeaveTheHistoryAlone) {
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 1, 1}, AdjustSelection::kYes);
    ASSERT_TRUE(sheet_->UndoMgr().CanUndo());
    ReplaceLinkedColumns(*sheet_, 1, 0, {});
    EXPECT_TRUE(sheet_->UndoMgr().CanUndo());
}

// Each way to end the last link takes away the rows that only the list needed, and leaves the
// others. With five records and a note in row 2, rows 1 and 2 stay, rows 3 to 5 go, and the text
// below moves from row 6 to row 3.
TEST_F(ListRows, NotesOutlastTheLastLink) {
    const std::function<void()> changes[] = {
        [&] { links_.CloseUpLinkedColumns(1, 1); },
        [&] { ReplaceLinkedColumns(*sheet_, 1, 0, {}); },
        [&] { sheet_->DeleteLines(Axis::kColumns, 1, 1, AdjustSelection::kYes); },
    };
    for (const auto& change : changes) {
        StartNewDocument(*sheet_);
        sheet_.Enter(L"D1", L"below");
        Link(1, 5);
        sheet_.Enter(L"D2", L"note");
        change();
        EXPECT_FALSE(links_.GetRange());
        // Recognised by its address as the third entry, so the order of the list above matters.
        // Deleting column A moves column D to C, and this is the one change of the three that
        // leaves a step to undo.
        const bool is_deleted = &change == &changes[2];
        EXPECT_EQ(Column(is_deleted ? 3 : 4, 3), L"|note|below");
        if (!is_deleted) continue;
        sheet_->UndoMgr().Undo();
        // The step brings the links back, but their records may still have to be fetched before
        // the cells can be read.
        links_.RefreshIfDue();
        // The two columns are joined without a bar between them: the text in D6 is followed by the
        // first record in A1. All five rows are back, with the note in row 2 as before.
        EXPECT_EQ(Column(4, 6) + Column(1, 5), L"|note||||below1|2|3|4|5");
    }
}

// A program may sort other cells without a record. What was typed there stays as it has sorted it.
TEST_F(ListRows, TheEndOfOneOutlastsASortElsewhere) {
    Link(1, 2);
    const wchar_t* const entries[][2] = {{L"B1", L"typed"}, {L"D1", L"b"}, {L"D2", L"a"}};
    for (const auto& [cell, text] : entries) sheet_.Enter(cell, text);
    // The newest recorded step. The sort that follows is not recorded, so undoing this one must
    // bring back the list without putting column D in its former order.
    ConvertToValues(*sheet_);
    {
        const StUndoSuspension unrecorded(sheet_->UndoMgr());
        EXPECT_TRUE(SortLines(*sheet_, Axis::kRows, Block(L"D1:D2"), std::array{tsSortKey{4}}));
    }
    EXPECT_EQ(Column(4, 2), L"a|b");
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(RowCount(), 2);
    while (sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
    // Between the two columns stands the empty B1, whose entry has been undone. The entries in D1
    // and D2 are steps as well, but the cells have been sorted since, and undoing them must not
    // disturb what is there now.
    EXPECT_EQ(Column(1, 2) + Column(2, 1) + Column(4, 2), L"1|2a|b");
}

// Records come and go whenever anybody adds, deletes or sorts some in another window.
TEST_F(ListRows, OlderStepsOutlastRecordsThatComeAndGo) {
    Link(1, 3);
    sheet_.Enter(L"B2", L"beside");
    sheet_.Enter(L"B8", L"below");
    sheet_.Enter(L"C8", L"=SUM(A1:A3)");
    // Three more records push the lower entries from row 8 to row 11. The note beside the fifth
    // record then keeps row 5 when the count falls to 4. Only row 6 goes, which leaves the lower
    // text in B10.
    SetCount(6);
    sheet_.Enter(L"B5", L"note");
    SetCount(4);
    // The same number of records in another order. They are reported as replaced, not just counted
    // anew, and the cells beside them must not follow any of them.
    variables_.Set(L"numbers", Value::RealArray({4, 3, 2, 1}));
    links_.RecordsReplaced();
    links_.Refresh();
    const std::wstring after = L"|beside|||note|||||below";
    ASSERT_EQ(Column(2, 10), after);

    // The entries go in reverse order. The first step takes the note, the second the formula in
    // column C, which leaves column B as it was, then go the text below and the one beside. The
    // text below stays in row 10, as row 5 does not go along with its note.
    const std::wstring_view stages[] = {L"|beside||||||||below", L"|beside||||||||below", L"|beside||||||||",
                                        L"||||||||| "};
    for (const std::wstring_view stage : stages) {
        sheet_->UndoMgr().Undo();
        // A stage counts up to its first blank. Where there is none, find() gives npos and
        // substr() takes the whole text, so this matters to the last stage alone.
        EXPECT_EQ(Column(2, 10), stage.substr(0, stage.find(L' ')));
    }
    EXPECT_FALSE(sheet_->UndoMgr().CanUndo());
    SetCount(7);
    while (sheet_->UndoMgr().CanRedo()) sheet_->UndoMgr().Redo();
    // The entry made in B8 above a list of three belongs four rows further down with seven
    // records, in B12. The sum there has to cover all seven, although it was recorded as A1:A3.
    // The note is again beside the fifth record.
    EXPECT_EQ(Column(2, 12), L"|beside|||note|||||||below");
    EXPECT_EQ(sheet_.Typed(L"C12"), L"=SUM(A1:A7)");
}

// Rows that came back above the last records would leave blank rows behind them.
TEST_F(ListRows, RowsDeletedBelowThemComeBackBelowNewRecords) {
    Link(1, 2);
    // Each cell holds its own name, which tells later where it came from.
    for (const wchar_t* cell : {L"B3", L"B4", L"B5"}) sheet_.Enter(cell, cell);
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 3, 2});
    SetCount(4);
    // The deletion took rows 3 and 4, right below the list, and brought B5 up to row 3. Two new
    // records then pushed it down to row 5.
    ASSERT_EQ(Column(2, 5), L"||||B5");
    sheet_->UndoMgr().Undo();
    // The deleted rows return below the four records, as rows 5 and 6. At their recorded place,
    // row 3, they would part the third record from the second.
    EXPECT_EQ(Column(2, 7), L"||||B3|B4|B5");
}

// The list lost the rows of its new records, which were left as blank ones when it got others.
TEST_F(ListRows, AWaitingRowThatComesBackJoinsThoseOfNewRecords) {
    Link(1, 3);
    sheet_.Enter(L"B1", L"note");
    SetCount(0);
    // Row 1 has no record but waits for one, held by the note. It is deleted as such, and four
    // fresh rows come for the next records.
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 1, 1});
    SetCount(4);
    sheet_.Enter(L"B5", L"below");
    for (int steps = 0; steps < 2; ++steps) sheet_->UndoMgr().Undo();
    // The returning row takes the place of the first record's row and does not add a fifth. The
    // note stands beside record 1 and the row below the list is empty again. Both columns are
    // joined here, five cells each.
    EXPECT_EQ(Column(1, 5) + Column(2, 5), L"1|2|3|4|note||||");
    for (int steps = 0; steps < 2; ++steps) sheet_->UndoMgr().Redo();
    links_.Refetch();
    EXPECT_EQ(Column(1, 5) + Column(2, 5), L"1|2|3|4|||||below");
}

// The rows stay until the next count, as the host may show records in them by the time of a Redo.
TEST_F(ListRows, TheRowsOfANoteComeBackForAnUndo) {
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"the host has fewer records", [&] { SetCount(1); }},
        {"a program unlinks the column", [&] { links_.CloseUpLinkedColumns(1, 1); }},
        {"a program links another list", [&] { ReplaceLinkedColumns(*sheet_, 1, 0, {}), Link(2, 1); }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        StartNewDocument(*sheet_);
        Link(1, 5);
        sheet_.Enter(L"C4", L"beside");
        // Writing and clearing the cell gives two steps and leaves nothing in row 4 that could
        // keep it. Each change below may therefore take the row away, and the second Undo needs it
        // back for the text.
        sheet_.Enter(L"C4", L"");
        sheet_.Enter(L"C7", L"below");
        change();
        for (int times = 0; times < 2; ++times) {
            // The first Undo takes the text below the list, the second brings back the one in C4.
            // This must be the fourth row again, whatever the list has become.
            for (int steps = 0; steps < 2; ++steps) sheet_->UndoMgr().Undo();
            EXPECT_EQ(Column(3, 4), L"|||beside");
            while (sheet_->UndoMgr().CanRedo()) sheet_->UndoMgr().Redo();
            // Only the text in the lower row may be left after the Redo. Where it stands differs
            // between the changes, so its first letter is counted instead: the other text has a b
            // as well, and would make it two.
            const std::wstring after = Column(3, 10);
            EXPECT_EQ(std::ranges::count(after, L'b'), 1) << "below";
        }
    }

    // By then they may show records.
    for (int steps = 0; steps < 2; ++steps) sheet_->UndoMgr().Undo();
    // A new list of six arrives while the rows are back for the note. Redoing clears the note, but
    // its row must not be cut out of the new list.
    Link(2, 6);
    while (sheet_->UndoMgr().CanRedo()) sheet_->UndoMgr().Redo();
    EXPECT_EQ(RowCount(), 6);
}

// What is linked changes nothing that the sheet itself holds.
TEST_F(ListRows, OlderStepsOutlastLinksThatComeAndGo) {
    sheet_.Enter(L"D1", L"first");
    sheet_.Enter(L"D1", L"second");
    sheet_.Enter(L"D2", L"third");
    // The texts of a column from top to bottom, each followed by a blank, without their rows.
    // Links push cells up and down, and what counts here is that texts and their order are the
    // same.
    const auto shown = [&](int32_t column) {
        std::wstring texts;
        for (int32_t row = 1; row <= 20; ++row) {
            const std::wstring text = sheet_->GetCellText({column, row}).ToWide();
            if (!text.empty()) texts += text + L' ';
        }
        return texts;
    };
    const std::vector<VText> names{VText(L"numbers")};
    const auto columns = [&](int32_t first) { return MakeArrayColumns(*sheet_, first, names, std::nullopt); };
    // The document is not started anew between these, so each change meets what the former ones
    // have left. None of them is recorded, and the three entries in column D remain the only steps
    // throughout.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a first link", [&] { Link(1, 3); }},
        {"a program that writes beside and below the list",
         [&] {
             const StUndoSuspension no_undo(sheet_->UndoMgr());
             // One formula stands beside the second record, the other below the list. Undo must
             // leave both alone, with their results, while it runs the older steps around them.
             sheet_.Enter(L"E2", L"=A2*100");
             sheet_.Enter(L"E9", L"=SUM(A1:A3)");
         }},
        {"a second link", [&] { links_.AttachColumns(1, 0, columns(2)); }},
        {"more records", [&] { SetCount(5); }},
        {"one link less", [&] { links_.CloseUpLinkedColumns(1, 1); }},
        {"other links", [&] { ReplaceLinkedColumns(*sheet_, 1, 0, columns(1)); }},
        {"links in another place", [&] { ReplaceLinkedColumns(*sheet_, 3, 0, columns(1)); }},
        {"no link", [&] { links_.CloseUpLinkedColumns(1, 1); }},
        {"a link after that", [&] { Link(1, 2); }},
        {"none again", [&] { ReplaceLinkedColumns(*sheet_, 1, 0, {}); }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        change();
        // What the program and the host show right after the change. Each step below has to leave
        // exactly this, whichever way the change has moved the cells.
        const std::wstring program = shown(5);
        const std::wstring numbers = shown(1);
        ASSERT_EQ(shown(4), L"second third ");
        for (const std::wstring_view stage : {L"second ", L"first ", L""}) {
            sheet_->UndoMgr().Undo();
            links_.RefreshIfDue();
            ASSERT_EQ(shown(4), stage);
            ASSERT_EQ(shown(5) + shown(1), program + numbers);
        }
        while (sheet_->UndoMgr().CanRedo()) sheet_->UndoMgr().Redo();
    }
}

// The list's rows go with it, and come back for the steps that had them.
TEST_F(ListRows, OlderStepsOutlastALinkedColumnThatAProgramDeletes) {
    Link(1, 3);
    sheet_.Enter(L"B8", L"first");
    sheet_.Enter(L"B8", L"second");
    // Pushes the text from B8 to B9, so that there is a step which moves rows and one which does
    // not.
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 6, 1}, AdjustSelection::kYes);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_->DeleteLines(Axis::kColumns, 1, 1, AdjustSelection::kYes);
    }
    // The column has gone, which moves B to A, and with it the three rows of its list: the text is
    // in row 6 instead of 9. Without the inserted row it would be in row 5, which the next stages
    // check.
    ASSERT_EQ(Column(1, 6), L"|||||second");
    for (const std::wstring_view stage : {L"||||second|", L"||||first|", L"|||||"}) {
        sheet_->UndoMgr().Undo();
        EXPECT_EQ(Column(1, 6), stage);
    }
}

// Whatever it moves, and whether anybody can tell what that would have been with fewer records.
TEST_F(ListRows, OlderStepsOutlastWhatAProgramMovesBesideNewRecords) {
    const struct {
        const char* what;
        std::function<void(tsTessera&)> edit;
        std::function<void(tsTessera&)> change;
    } cases[] = {
        {"rows on both sides of a deleted one",
         [](auto& sheet) {
             DeleteLinesAsEdit(sheet, {Axis::kRows, 10, 1});
         },
         [](auto& sheet) { sheet.DeleteLines(Axis::kRows, 9, 2, AdjustSelection::kNo); }},
        {"notes on new records", [](auto& sheet) { sheet.AddCellName(At(L"F1"), L"name"); },
         [](auto& sheet) { MoveCells(sheet, Block(L"B4:B6"), At(L"D4"), tsMoveKind::kBlock); }},
        {"a row above linked columns that have been deleted",
         [](auto& sheet) {
             DeleteLinesAsEdit(sheet, {Axis::kColumns, 1, 1});
         },
         [](auto& sheet) { sheet.InsertLines(Axis::kRows, 1, 1, AdjustSelection::kNo); }},
    };
    for (const auto& [what, edit, change] : cases) {
        SCOPED_TRACE(what);
        StartNewDocument(*sheet_);
        // The list has rows 2 to 4 and gains rows 5 and 6 below, which moves the text in C15 to
        // C17. The other text stands beside the second record and does not move.
        Link(2, 3);
        for (const wchar_t* cell : {L"B3", L"C15"}) sheet_.Enter(cell, L"typed");
        SetCount(5);
        // The edit is recorded, while the change that follows it is not. Every case thus has three
        // steps to undo: the edit and the two entries before it.
        edit(*sheet_);
        {
            const StUndoSuspension unrecorded(sheet_->UndoMgr());
            change(*sheet_);
        }
        const auto count_typed = [&] {
            int32_t count = 0;
            for (const auto [position, cell] : sheet_->AllCells())
                count += sheet_->GetCellText(position).ToWide() == L"typed";
            return count;
        };
        // The first Undo takes back the edit alone, so both texts must still be there. The next
        // two take one text each. Positions are not compared, because the program's change has
        // moved some cells for good.
        for (int32_t left = 2; left >= 0; --left) {
            sheet_->UndoMgr().Undo();
            EXPECT_EQ(count_typed(), left);
        }
        EXPECT_EQ(RowCount(), 5);
    }
}

// What a person has replaced or deleted is worth more than a move which nobody can take back any more.
TEST_F(ListRows, WhatWasTypedComesBackWhereverAProgramPartsTheCellsThatHaveMoved) {
    struct Case {
        const char* what;
        std::function<void()> edit;
        std::function<void()> change;
    };
    // Ends the link but leaves the rows that something beside them still needs.
    const auto unlink = [&] { links_.CloseUpLinkedColumns(1, 1); };
    // The text in C9 is replaced, and three more records come and go. The note in D7 is beside the
    // sixth of them and keeps all their rows, which then stand in the sheet without records.
    const auto new_rows = [&] {
        sheet_.Enter(L"C9", L"later");
        SetCount(6);
        sheet_.Enter(L"D7", L"note");
        SetCount(3);
    };
    const Case cases[] = {
        {"two shifts across new records",
         [&] {
             // An empty cell is moved onto the text and replaces it. Seven records and a shift of
             // cells in column D follow, so the step lies behind several moves before the program
             // adds another one to that column.
             MoveCells(*sheet_, Block(L"D9"), At(L"C9"), tsMoveKind::kBlock);
             SetCount(7);
             InsertAndShift(*sheet_, Block(L"D4"), Axis::kRows);
         },
         [&] { InsertAndShift(*sheet_, Block(L"D3"), Axis::kRows); }},
        {"a row among those of a former list",
         [&] {
             sheet_.Enter(L"D4", L"note");
             unlink();
             DeleteLinesAsEdit(*sheet_, {Axis::kRows, 9, 1});
         },
         [&] { sheet_->InsertLines(Axis::kRows, 3, 1, AdjustSelection::kNo); }},
        {"a row among cells that have moved across a former list",
         [&] {
             sheet_.Enter(L"C9", L"later");
             // Without anything beside them, the rows of the list go with it. The move below then
             // works on cells that have moved up by three rows since they were typed in.
             unlink();
             MoveCells(*sheet_, Block(L"C1:C2"), At(L"C2"), tsMoveKind::kBlock);
         },
         [&] { sheet_->InsertLines(Axis::kRows, 2, 1, AdjustSelection::kNo); }},
        {"a block that has replaced the cell, into such rows",
         [&] {
             MoveCells(*sheet_, Block(L"D9:D10"), At(L"C9"), tsMoveKind::kBlock);
             SetCount(13);
         },
         [&] { DeleteAndShift(*sheet_, Block(L"C2:C6"), Axis::kRows); }},
        {"a row that comes among those of new records",
         [&] {
             new_rows();
             unlink();
         },
         [&] { sheet_->InsertLines(Axis::kRows, 6, 1, AdjustSelection::kNo); }},
        {"a row that goes from among them", new_rows,
         [&] { sheet_->DeleteLines(Axis::kRows, 6, 1, AdjustSelection::kNo); }},
    };
    for (const auto& [what, edit, change] : cases) {
        SCOPED_TRACE(what);
        StartNewDocument(*sheet_);
        Link(2, 3);
        // Every edit above replaces this text or deletes it. The program then moves cells without
        // a record, and Undo has to bring the text back all the same.
        sheet_.Enter(L"C9", L"typed");
        edit();
        {
            const StHostCall call;
            const StUndoSuspension no_undo(sheet_->UndoMgr());
            change();
        }
        // Looks through the whole sheet, since the text may come back in another place than it was
        // typed in. Undo is repeated until it is found or no step is left.
        const auto is_back = [&] {
            bool is_found = false;
            for (const auto [position, cell] : sheet_->AllCells())
                is_found |= sheet_->GetCellText(position).ToWide() == L"typed";
            return is_found;
        };
        while (!is_back() && sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
        EXPECT_TRUE(is_back());
    }
}

// An Undo would take away the host's data that a program shows there now, and a Redo bring back a blank
// column. Older steps go on without that.
TEST_F(ListRows, ALinkedColumnOutlastsTheInsertionOfItsColumn) {
    sheet_.Enter(L"A1", L"first");
    // Two columns come in at A, so the first text moves to C1. The list is linked into one of
    // these new columns, and its three rows push both texts down to row 4.
    InsertLinesAsEdit(*sheet_, {Axis::kColumns, 1, 2}, AdjustSelection::kYes);
    sheet_.Enter(L"D1", L"later");
    Link(1, 3);
    while (sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
    // The columns A, C and D are joined, four cells each. The records are still in A and so the
    // inserted columns have stayed, while both entries have been undone in the places to which
    // they had moved.
    EXPECT_EQ(Column(1, 4) + Column(3, 4) + Column(4, 4), L"1|2|3|||||||");
}

// What a person has just deleted comes back, and the program's cells stay.
TEST_F(ListRows, AStepThatMovesCellsOutlastsWhatAProgramHasPutBesideNewRecords) {
    struct Edit {
        const char* what;
        std::function<void()> run;
        std::wstring rate;  // Where the 10 in G1 is then.
    };
    const Edit edits[] = {
        {"a row below is deleted",
         [&] {
             DeleteLinesAsEdit(*sheet_, {Axis::kRows, 6, 1});
         },
         L"G1"},
        {"a row above is inserted",
         [&] {
             InsertLinesAsEdit(*sheet_, {Axis::kRows, 1, 1}, AdjustSelection::kYes);
         },
         L"G2"},
        {"a column is deleted",
         [&] {
             DeleteLinesAsEdit(*sheet_, {Axis::kColumns, 2, 1});
         },
         L"F1"},
        {"cells shift down",
         [&] { MoveCells(*sheet_, Block(L"B6:B65535"), At(L"B7"), tsMoveKind::kInsertShiftDown); }, L"G1"},
    };
    // Puts together the texts of the cells that the sheet itself holds, column by column. The
    // records are not among them, which is why the expected texts below have no 1, 2 or 3 from
    // column A.
    const auto texts = [&] {
        std::wstring all;
        for (const auto [position, cell] : sheet_->AllCells()) {
            const std::wstring text = sheet_->GetCellText(position).ToWide();
            if (!text.empty()) all += text + L' ';
        }
        return all;
    };
    // Every edit runs twice: index / 2 picks it, and even numbers have the program write beside
    // the last record, too. Odd ones leave that row without anything, and only the formula in J40
    // reads it.
    for (int index = 0; index < 2 * std::ssize(edits); ++index) {
        const auto& [what, edit, rate] = edits[index / 2];
        const bool has_notes = index % 2 == 0;
        SCOPED_TRACE(what);
        StartNewDocument(*sheet_);
        Link(2, 3);
        sheet_.Enter(L"B6", L"typed");
        sheet_.Enter(L"G1", L"10");
        edit();
        SetCount(5);
        const int32_t row_count = sheet_->GetRowCount();
        // The row of the fifth record, which came after the edit. It is row 6, or row 7 where a
        // row has been inserted above. The program's cells go there, beside a record that the step
        // does not know.
        const int32_t last = links_.GetRows()->Last();
        {
            const StUndoSuspension no_undo(sheet_->UndoMgr());
            const std::wstring row = std::to_wstring(last);
            if (has_notes) sheet_.Enter(L"C" + row, L"=A" + row + L"*" + rate);
            if (has_notes) sheet_.Enter(L"H" + row, L"program");
            if (has_notes) sheet_->AddCellName(At(L"H" + row), L"Noted");
            sheet_.Enter(L"J40", L"=A" + row + L"+1000");
            if (has_notes) sheet_.Enter(L"K40", L"=Noted");
        }
        const std::wstring after = texts();
        for (int turn = 0; turn < 2; ++turn) {
            sheet_->UndoMgr().Undo();
            links_.RefreshIfDue();
            // The same for every edit, as Undo leads back to the same sheet: 5 * 10 beside the
            // last record, then the 10 itself, and 5 + 1000 in column J. The name must still lead
            // to its cell as well, or the last text would be missing.
            EXPECT_EQ(texts(), has_notes ? L"typed 50 10 program 1005 program " : L"typed 10 1005 ");
            sheet_->UndoMgr().Redo();
            links_.RefreshIfDue();
            EXPECT_EQ(texts(), after);
            // Rows that are taken out and put back around a step must come out even, or the sheet
            // would grow or shrink with each turn.
            EXPECT_EQ(sheet_->GetRowCount(), row_count);
        }
    }
}

// A range that ended at the heading again, as before the list began, would make a total wrong unseen.
TEST_F(ListRows, OlderStepsLeaveAFormulaTheListThatHasBegunSince) {
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"a row is deleted where the list begins",
         [&] {
             DeleteLinesAsEdit(*sheet_, {Axis::kRows, 3, 1});
         }},
        {"a row is deleted above",
         [&] {
             DeleteLinesAsEdit(*sheet_, {Axis::kRows, 1, 1});
         }},
        {"a row is deleted below",
         [&] {
             DeleteLinesAsEdit(*sheet_, {Axis::kRows, 5, 1});
         }},
        {"a row is inserted above",
         [&] {
             InsertLinesAsEdit(*sheet_, {Axis::kRows, 1, 1}, AdjustSelection::kYes);
         }},
        {"a row is inserted where the list begins",
         [&] {
             InsertLinesAsEdit(*sheet_, {Axis::kRows, 3, 1}, AdjustSelection::kYes);
         }},
        {"a column is inserted",
         [&] {
             InsertLinesAsEdit(*sheet_, {Axis::kColumns, 4, 1}, AdjustSelection::kYes);
         }},
        {"a cell is deleted", [&] { DeleteAndShift(*sheet_, Block(L"D1"), Axis::kRows); }},
    };
    for (const auto& [what, edit] : edits) {
        for (const std::wstring formula :
             {L"=SUM(A2:A5)", L"=SUM($A$2:$A$5)", L"=SUM(A1:A5)+A4", L"=SUM(A$3:A$8)", L"=SUM(A3:A8)"}) {
            SCOPED_TRACE(what);
            StartNewDocument(*sheet_);
            edit();
            // The list takes rows 3 to 5 after the edit has been recorded. To the step, the ranges
            // below would have ended in the row above the list.
            Link(3, 3);
            {
                const StUndoSuspension no_undo(sheet_->UndoMgr());
                // The row above the list counts 100, so a range that loses a record or takes in
                // another row shows it. A2:A5 gives 100 + 1 + 2 + 3 = 106, and A$3:A$8 gives 6.
                sheet_.Enter(L"A2", L"100");
                sheet_.Enter(L"F9", formula);
            }
            // Undoing a line moves the formula by at most one row or column, so it is looked for
            // in F9 and the four cells around it. Only one of them has a text, and joining them
            // gives its result wherever it is.
            const auto total_shown = [&] {
                std::wstring text;
                for (const tsCellPosition cell : {At(L"F8"), At(L"F9"), At(L"F10"), At(L"E9"), At(L"G9")})
                    text += sheet_->GetCellText(cell).ToWide();
                return text;
            };
            const std::wstring total = total_shown();
            for (int turn = 0; turn < 2; ++turn) {
                sheet_->UndoMgr().Undo();
                links_.RefreshIfDue();
                EXPECT_EQ(total_shown(), total);
                sheet_->UndoMgr().Redo();
                links_.RefreshIfDue();
                EXPECT_EQ(sheet_.Typed(L"F9"), formula);
            }
        }
    }
}

// The same holds when other records have come before the Redo.
TEST_F(ListRows, AFormulaGetsBackTheInsertedCellsThatItReads) {
    struct Edit {
        tsLineSpan lines;
        std::wstring formula;
        std::wstring formula_below;  // Once there are two more records.
    };
    // Each formula reads a line that the step has inserted, alone or as the end of a range. In the
    // last one the row inserted at 10 has become row 13 by the three rows of the list, and is row
    // 15 when there are five.
    const Edit edits[] = {
        {{Axis::kColumns, 3, 1}, L"=C3", L"=C3"},
        {{Axis::kColumns, 3, 1}, L"=D2+SUM($A$2:C3)", L"=D2+SUM($A$2:C3)"},
        {{Axis::kColumns, 3, 2}, L"=SUM($C$2:$D$3)", L"=SUM($C$2:$D$3)"},
        {{Axis::kRows, 10, 1}, L"=$G13", L"=$G15"},
    };
    for (const auto& [lines, formula, formula_below] : edits) {
        // The formula is beside the last of three records or far below the list. With two more
        // records before the Redo, the lower one is found in B42 instead of B40.
        for (const bool is_beside : {true, false}) {
            for (const int32_t count : {3, 5}) {
                SCOPED_TRACE(testing::Message() << lines.first << ' ' << is_beside << ' ' << count);
                StartNewDocument(*sheet_);
                InsertLinesAsEdit(*sheet_, lines, AdjustSelection::kYes);
                Link(2, 3);
                {
                    const StUndoSuspension no_undo(sheet_->UndoMgr());
                    sheet_.Enter(is_beside ? L"B4" : L"B40", formula);
                }
                // Takes away the very cells that the formula reads. The reference has to be
                // restored by the Redo, and not just shifted from what Undo has left of it.
                sheet_->UndoMgr().Undo();
                SetCount(count);
                links_.RefreshIfDue();
                sheet_->UndoMgr().Redo();
                EXPECT_EQ(sheet_.Typed(is_beside    ? L"B4"
                                       : count == 3 ? L"B40"
                                                    : L"B42"),
                          count == 3 ? formula : formula_below);
            }
        }
    }
}

// Lines come and go for it as they do beside any list, and Redo gives it back as it was.
TEST_F(ListRows, OlderStepsChangeANewFormulaOnlyByTheirOwnLines) {
    struct Case {
        int32_t start, count;
        std::vector<tsLineSpan> inserted;
        std::vector<int32_t> counts;
        std::wstring cell, formula;
        std::wstring cell_undone, formula_undone;
        int32_t count_between;
        std::wstring cell_redone, formula_redone;
    };
    // In the first case the list has rows 3 to 6 after the last count, and the four inserted rows
    // are 7 to 10. The range ends in the first of them. Undo shortens it to row 6, the last
    // record, and Redo gives it row 7 again.
    const Case cases[] = {
        {3,
         2,
         {{Axis::kRows, 5, 3}, {Axis::kRows, 6, 1}},
         {4, 7, 4},
         L"N4",
         L"=SUM($C4:C7)",
         L"N4",
         L"=SUM($C4:C6)",
         4,
         L"N4",
         L"=SUM($C4:C7)"},
        {4,
         3,
         {{Axis::kRows, 7, 1}},
         {8, 7, 4},
         L"N6",
         L"=SUM(A7:A8)",
         L"N6",
         L"=SUM(A7:A7)",
         4,
         L"N6",
         L"=SUM(A7:A8)"},
        {4,
         1,
         {{Axis::kColumns, 4, 3}},
         {6},
         L"M15",
         L"=SUM(C3:E4)",
         L"J15",
         L"=SUM(C3:#REF!)",
         7,
         L"M16",
         L"=SUM(C3:E4)"},
    };
    // The third case inserts columns D to F. Undo takes them away, so the end of the range at E4
    // has no cell and the formula itself moves from M to J. A seventh record then moves it to row
    // 16, and Redo brings back column M and the whole range.
    for (const Case& edit : cases) {
        SCOPED_TRACE(edit.formula);
        StartNewDocument(*sheet_);
        Link(edit.start, edit.count);
        for (const tsLineSpan& lines : edit.inserted)
            InsertLinesAsEdit(*sheet_, lines, AdjustSelection::kYes);
        // Several counts in turn, so that rows have come and gone between the step and the
        // formula. Only the last count shows in the places given above.
        for (const int32_t count : edit.counts) SetCount(count);
        {
            const StUndoSuspension no_undo(sheet_->UndoMgr());
            sheet_.Enter(edit.cell, edit.formula);
        }
        for (size_t times = edit.inserted.size(); times > 0; --times) sheet_->UndoMgr().Undo();
        EXPECT_EQ(sheet_.Typed(edit.cell_undone), edit.formula_undone);
        SetCount(edit.count_between);
        for (size_t times = edit.inserted.size(); times > 0; --times) sheet_->UndoMgr().Redo();
        EXPECT_EQ(sheet_.Typed(edit.cell_redone), edit.formula_redone);
    }
}

// The total also gets back the row above the list.
TEST_F(ListRows, OlderStepsLeaveATotalAllOfAListThatHasGrownSince) {
    sheet_.Enter(L"A1", L"100");
    Link(2, 3);
    sheet_.Enter(L"B5", L"=SUM(A1:A4)");
    // Deletes the row with the 100 while there are three records. The total then covers the list
    // alone, and grows with it to five.
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 1, 1});
    SetCount(5);
    sheet_->UndoMgr().Undo();
    // The list is in rows 2 to 6 with the returned row above it: 100 + 15. The range gets its
    // first row back from the step, but keeps the two records that the step did not know.
    EXPECT_EQ(sheet_.Typed(L"B7") + sheet_.Shown(L"B7"), L"=SUM(A1:A6)115");

    DeleteAndShift(*sheet_, Block(L"B1"), Axis::kRows);
    sheet_->UndoMgr().Undo();
    SetCount(8);
    // The cell above the total is deleted again, which moves the total from B10 up to B9. By now
    // there are eight records in rows 2 to 9, so it has to show 100 + 36.
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(sheet_.Typed(L"B9") + sheet_.Shown(L"B9"), L"=SUM(A1:A9)136");
}

// The method may also move rows when it hears of the step.
TEST_F(ListRows, AMethodHearsOfAnOlderStepOnceTheNewRecordsAreBack) {
    Link(2, 3);
    for (const wchar_t* text : {L"old", L"new"}) sheet_.Enter(L"C8", text);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 9, 1}, AdjustSelection::kYes);
    SetCount(5);
    // The inserted row was row 9 and has become row 11 with the two new records. Undoing the
    // insertion removes the row of the current cell, which is what calls the method.
    sheet_->SetCurrentCell(At(L"B11"), ScrollIntoView::kNo, RedrawMode::kNone);
    std::vector<tsCellPosition> heard;
    const RecordingMethod method(L"OnArrival", [&] {
        heard.push_back(sheet_->GetCurrentCell());
        EXPECT_EQ(RowCount(), 5);
        const StHostCall call;
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        // The method inserts a row at the top with each call and without a record. Every text is
        // thus one row lower after the Undo than the step has put it.
        sheet_->InsertLines(Axis::kRows, 1, 1, AdjustSelection::kNo);
        return Value();
    });
    sheet_->HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCurrentCellChanged), method.Name());
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Shown(L"C11"), L"new");
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Shown(L"C12"), L"old");
    // The first Undo has removed the current cell together with its row, so there is none. The
    // second has gone to the cell whose text it restored, C11. That is heard before the method
    // moves it on to C12.
    EXPECT_EQ(heard, (std::vector{tsCellPosition(kNoCell), At(L"C11")}));
    // An empty name ends the calls, so the remaining steps run without further rows and the text
    // stays in row 12.
    sheet_->HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCurrentCellChanged), L"");
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Shown(L"C12"), L"");
    for (int step = 0; step < 3; ++step) sheet_->UndoMgr().Redo();
    EXPECT_EQ(sheet_.Shown(L"C12"), L"new");
    EXPECT_FALSE(sheet_->UndoMgr().CanRedo());
}

// To fit a row to a formula that comes back is to compute it.
TEST_F(ListRows, AFormulaThatAnOlderStepBringsBackHasItsMethodFindTheNewRecords) {
    Link(2, 3);
    // Three steps on one cell, with a formula in the middle that calls the method below. Undoing
    // the last entry brings this formula back and has it computed.
    for (const wchar_t* text : {L"typed", L"=Mover", L"newest"}) sheet_.Enter(L"C8", text);
    SetCount(5);
    int32_t calls = 0;
    const RecordingMethod method(L"Mover", [&] {
        EXPECT_EQ(RowCount(), 5);
        const StHostCall call;
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        // A row is inserted at the first call only. The formula may be computed more than once,
        // and further rows would move the cell away from C11, where the checks expect it.
        if (++calls == 1) sheet_->InsertLines(Axis::kRows, 1, 1, AdjustSelection::kNo);
        return Value();
    });
    // Two more records have moved the cell to C10, and the method's row moves it to C11 while the
    // step is still running. The later steps have to find it there.
    sheet_->UndoMgr().Undo();
    EXPECT_GT(calls, 0);
    for (const wchar_t* text : {L"=Mover", L"typed", L""}) {
        EXPECT_EQ(sheet_.Typed(L"C11"), text);
        sheet_->UndoMgr().Undo();
    }
    for (int step = 0; step < 3; ++step) sheet_->UndoMgr().Redo();
    EXPECT_EQ(sheet_.Typed(L"C11"), L"newest");
}

// Nor does a new formula get those of the one whose memory it has been given.
TEST_F(ListRows, AMethodMayWriteTotalsAnewWhileAnOlderStepRuns) {
    constexpr std::array kTotals = {L"E1", L"F1", L"G1"};
    Link(2, 3);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 8, 1}, AdjustSelection::kYes);
    SetCount(6);
    const auto enter = [&](const wchar_t* formula) {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        // Each cell is emptied before it is filled, so that the formulas are new ones and not the
        // old ones with another text.
        for (const wchar_t* cell : kTotals) {
            sheet_->SetCellValue(At(cell), nullptr);
            sheet_.Enter(cell, formula);
        }
    };
    // This range lies below the inserted row, which is row 11 by now, so undoing the insertion
    // would change its references. The one that the method enters meanwhile lies above that row
    // and must come out unchanged.
    enter(L"=SUM(B20:B22)");
    // Selects a cell in the inserted row. Undo removes it, and the event then calls the method in
    // the middle of the step.
    sheet_.Select(L"B11");
    const RecordingMethod method(L"OnArrival", [&] {
        enter(L"=SUM(D1:D2)");
        return Value();
    });
    sheet_->HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCurrentCellChanged), method.Name());
    sheet_->UndoMgr().Undo();
    for (const wchar_t* cell : kTotals) EXPECT_EQ(sheet_.Typed(cell), L"=SUM(D1:D2)") << cell;
}

// What the program cuts off is gone, and steps elsewhere go on.
TEST_F(ListRows, OlderStepsOutlastACutOfTheGridThoughAMethodRefreshesTheListMeanwhile) {
    sheet_->SetRowCount(40);
    Link(2, 3);
    for (const wchar_t* text : {L"typed", L"over it"}) sheet_.Enter(L"C6", text);
    sheet_.Enter(L"C30", L"cut off");
    // The current cell lies in the part that is cut off, so the cut itself causes the event, and
    // the method changes the number of records while it is under way.
    sheet_->SetCurrentCell(At(L"A35"), ScrollIntoView::kNo, RedrawMode::kNone);
    const RecordingMethod method(L"OnArrival", [&] {
        SetCount(5);
        links_.RefreshIfDue();
        return Value();
    });
    sheet_->HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCurrentCellChanged), method.Name());
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_->SetLineCount(Axis::kRows, 20);
    }
    EXPECT_EQ(RowCount(), 5);
    // The first Undo is for the entry in row 30, which no longer exists. The second one still has
    // to work: two new records have moved the cell from C6 to C8, and it gets its former text.
    for (int step = 0; step < 2; ++step) sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Shown(L"C8"), L"typed");
}

// An Undo of the insertion would take that away.
TEST_F(ListRows, ANewColumnStaysWithWhatAProgramHasPutThereBesideNewRecords) {
    for (const bool has_name : {false, true}) {
        for (const bool has_other_step : {false, true}) {
            StartNewDocument(*sheet_);
            InsertLinesAsEdit(*sheet_, {Axis::kColumns, 3, 1}, AdjustSelection::kYes);
            // In half of the cases there is a newer step that can be undone in full. It shows that
            // the column which has to stay does not hold up the other steps.
            if (has_other_step) InsertLinesAsEdit(*sheet_, {Axis::kRows, 20, 1}, AdjustSelection::kYes);
            Link(2, 3);
            {
                const StUndoSuspension no_undo(sheet_->UndoMgr());
                has_name ? sheet_->AddCellName(At(L"C3"), L"Noted") : sheet_.Enter(L"C3", L"program");
            }
            for (int turn = 0; turn < 2; ++turn) sheet_->UndoMgr().Undo();
            // The program has left either a text or a name in C3, beside the second record. A name
            // shows nothing in the cell, so its survival is checked by the number of names.
            EXPECT_EQ(sheet_.Shown(L"C3"), has_name ? L"" : L"program");
            EXPECT_EQ(std::ssize(sheet_->CellNames().GetNames()), has_name ? 1 : 0);
        }
    }
}

// The line above the first record closes the row before the list too.
TEST_F(ListRows, AnInsertedLineStaysWithTheBordersThatAProgramHasDrawnBesideNewRecords) {
    const struct {
        tsLineSpan inserted;
        int32_t list_start;
    } cases[] = {{{Axis::kColumns, 3, 1}, 1}, {{Axis::kRows, 1, 1}, 2}};
    const tsBorderGroup lines{{kBorderThinnest}, {kBorderThinnest}, {kBorderThinnest}};
    for (const auto& [inserted, list_start] : cases) {
        StartNewDocument(*sheet_);
        InsertLinesAsEdit(*sheet_, inserted, AdjustSelection::kYes);
        Link(list_start, 3);
        const tsCellPosition cell{3, list_start};
        {
            const StUndoSuspension no_undo(sheet_->UndoMgr());
            sheet_->ApplyBordersToRange(tsRange::OfCell(cell), {.between = {lines, lines}});
        }
        sheet_->UndoMgr().Undo();
        sheet_->UndoMgr().Redo();
        // Asks for the line between the cell and the one above it. After an Undo and a Redo the
        // line must still be there, whether the inserted line has stayed or has gone and come
        // back.
        EXPECT_TRUE(sheet_->Edges().GetLineAt(Axis::kRows, cell).IsSet()) << cell.row;
    }
}

// The insertion was recorded with three records, between one count that was higher and another
// that was higher again. Both steps have to find their rows: the text goes from C30 to C27, then
// to C28 by the new row, and to C30 with five records. Undoing the insertion leaves it in C29.
TEST_F(ListRows, OlderStepsOutlastWhatAProgramHasPutBesideNewRecords) {
    Link(2, 6);
    sheet_.Enter(L"C30", L"typed");
    SetCount(3);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 20, 1}, AdjustSelection::kYes);
    SetCount(5);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        // Stands beside the fifth record, in a row which was not there when the row below was
        // inserted.
        sheet_.Enter(L"C6", L"program");
    }
    for (const std::wstring_view typed : {L"typed", L""}) {
        sheet_->UndoMgr().Undo();
        EXPECT_EQ(sheet_.Shown(L"C29"), typed);
        EXPECT_EQ(sheet_.Shown(L"C6"), L"program");
    }
}

// The newest step has not had the rows, but the one before it has, and would put blank cells there.
TEST_F(ListRows, AnOlderMoveStaysWhereAProgramHasWrittenInRowsThatHaveComeBack) {
    Link(1, 3);
    // Moves two empty cells. Undoing this would put empty cells into D2 and D3, over what the
    // program writes later.
    MoveCells(*sheet_, Block(L"D2:D3"), At(L"E2"), tsMoveKind::kBlock);
    // Takes rows 2 and 3 away before the next step is recorded, and the count of 3 brings them
    // back after it. The program's text thus stands in rows that the newer step lacks and the
    // older one has.
    SetCount(1);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 10, 1}, AdjustSelection::kYes);
    SetCount(3);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_.Enter(L"D3", L"program");
    }
    while (sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Typed(L"D3"), L"program");
}

// What stands in new rows need not have come without a record: a step that is redone next may have replaced
// it.
TEST_F(ListRows, AnEntryBesideANewRecordIsRedoneAfterAnOlderMove) {
    Link(1, 3);
    MoveCells(*sheet_, Block(L"D2:D3"), At(L"E2"), tsMoveKind::kBlock);
    SetCount(5);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_.Enter(L"D5", L"program");
    }
    // This entry replaces the program's text and is recorded, so the step knows that text. Undoing
    // all must bring it back, past the older move, and redoing all must end with the person's text
    // again.
    sheet_.Enter(L"D5", L"person");
    while (sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Shown(L"D5"), L"program");
    while (sheet_->UndoMgr().CanRedo()) sheet_->UndoMgr().Redo();
    EXPECT_EQ(sheet_.Shown(L"D5"), L"person");
}

// What was replaced in these cells is out of reach. Nothing else is, and what has been typed stays.
TEST_F(ListRows, OlderStepsElsewhereOutlastCellsThatAProgramShiftsBesideNewRecords) {
    const struct {
        void (*shift)(tsTessera&, const tsRange&, Axis);
        const wchar_t* cells;
        Axis axis;
        const wchar_t* entry;  // Before the records come,
        const wchar_t* place;  // and after the change.
    } cases[] = {
        {InsertAndShift, L"C3", Axis::kRows, L"C8", L"C11"},
        {InsertAndShift, L"C3:C12", Axis::kColumns, L"C8", L"D10"},
        {DeleteAndShift, L"C3", Axis::kRows, L"C8", L"C9"},
        {DeleteAndShift, L"B3:B12", Axis::kColumns, L"C8", L"B10"},
    };
    for (const auto& [shift, cells, axis, entry, place] : cases) {
        SCOPED_TRACE(std::wstring(entry) + L" to " + place);
        StartNewDocument(*sheet_);
        Link(2, 3);
        for (const wchar_t* cell : {L"F1", entry}) sheet_.Enter(cell, L"typed");
        SetCount(5);
        {
            const StUndoSuspension no_undo(sheet_->UndoMgr());
            shift(*sheet_, Block(cells), axis);
        }
        while (sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
        // F1 lies outside the shifted cells, so its entry is undone and leaves nothing after the
        // bar. The other text was moved without a record, and it stays where it is.
        EXPECT_EQ(sheet_.Typed(place) + L"|" + sheet_.Typed(L"F1"), L"typed|");
    }
}

// What was typed in the sorted cells stays as well, and older steps there are out of reach.
TEST_F(ListRows, UndoSparesWhatAProgramHasSortedIntoTheRowOfAnEntryFromThatOfANewRecord) {
    Link(1, 3);
    for (const wchar_t* text : {L"replaced", L"typed"}) sheet_.Enter(L"B2", text);
    SetCount(4);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_.Enter(L"B4", L"program");
        // Turns the three rows around: the program's text comes from B4 to B2 and the typed one
        // goes the other way. B4 is beside the fourth record, which came after both entries.
        ReorderLines(*sheet_, Axis::kRows, Block(L"B2:B4"), Block(L"B2:B4"), {2, 1, 0});
    }
    const auto show = [&] {
        return sheet_.Typed(L"B2") + L"|" + sheet_.Typed(L"B3") + L"|" + sheet_.Typed(L"B4");
    };
    EXPECT_EQ(show(), L"program||typed");
    sheet_->UndoMgr().Undo();
    // Restoring the former text of B2 would overwrite what the program has put there, so neither
    // direction may change a cell.
    EXPECT_EQ(show(), L"program||typed");
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(show(), L"program||typed");
}

// The new rows go from those that the list has gained, and only the old one from what the steps had.
TEST_F(ListRows, OlderStepsOutlastThatAProgramDeletesOldAndNewRowsInOneGo) {
    Link(2, 3);
    for (const wchar_t* text : {L"first", L"second"}) sheet_.Enter(L"B9", text);
    SetCount(5);
    // Keeps the rows of all five records when the link ends, as it stands beside the last of them.
    sheet_.Enter(L"C6", L"note");
    links_.CloseUpLinkedColumns(1, 1);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        // Row 4 was there when the texts were entered, and row 5 came with a later record.
        // Together they move the note from C6 to C4 and the text from row 11 back to row 9.
        sheet_->DeleteLines(Axis::kRows, 4, 2, AdjustSelection::kNo);
    }
    EXPECT_EQ(sheet_.Typed(L"C4") + sheet_.Typed(L"B9"), L"notesecond");
    for (const wchar_t* typed : {L"second", L"first", L""}) {
        sheet_->UndoMgr().Undo();
        EXPECT_EQ(sheet_.Typed(L"C4") + sheet_.Typed(L"B9"), typed);
    }
}

// Above the list, right below it and further down, also beyond a row that somebody has inserted since.
TEST_F(ListRows, OlderStepsFollowARowOfAProgramAfterRecordsHaveCome) {
    const struct {
        bool deletes;
        int32_t row;
        std::wstring typed;
    } cases[] = {{true, 1, L"above||||||||below||"},
                 {true, 8, L"|above|||||||below||"},
                 {true, 9, L"|above|||||||below||"},
                 {false, 1, L"||above||||||||below"},
                 {false, 9, L"|above|||||||||below"}};
    for (size_t turn = 0; turn < 2 * std::size(cases); ++turn) {
        const auto& [deletes, row, typed] = cases[turn / 2];
        // Every second turn has a recorded row far below the compared cells. It is the newest step
        // then, and is undone first.
        const bool inserts_below = turn % 2 == 1;
        SCOPED_TRACE((deletes ? "deleted " : "inserted ") + std::to_string(row));
        StartNewDocument(*sheet_);
        Link(3, 3);
        sheet_.Enter(L"C2", L"above");
        sheet_.Enter(L"C8", L"below");
        SetCount(5);
        if (inserts_below) InsertLinesAsEdit(*sheet_, {Axis::kRows, 20, 1}, AdjustSelection::kYes);
        {
            // The edits are the same that a person would make, but leave no step while this object
            // lives.
            const StUndoSuspension no_undo(sheet_->UndoMgr());
            const tsLineSpan line{Axis::kRows, row, 1};
            if (deletes) {
                DeleteLinesAsEdit(*sheet_, line);
            } else {
                InsertLinesAsEdit(*sheet_, line, AdjustSelection::kYes);
            }
        }
        EXPECT_EQ(Column(3, 11), typed);
        if (inserts_below) sheet_->UndoMgr().Undo();
        sheet_->UndoMgr().Undo();
        // Cuts the five letters out of the expected text and leaves its bars, which gives the same
        // column without the lower entry.
        EXPECT_EQ(Column(3, 11), std::wstring(typed).erase(typed.find(L"below"), 5));
        sheet_->UndoMgr().Undo();
        EXPECT_EQ(Column(3, 11), L"||||||||||");
        // Redoes the two entries alone. In the turns with a row inserted at 20 that step is left
        // undone, which does not show in the first eleven rows.
        for (int step = 0; step < 2; ++step) sheet_->UndoMgr().Redo();
        EXPECT_EQ(Column(3, 11), typed);
    }
}

// The step above moves the list, and what the program has written below that goes along.
TEST_F(ListRows, AnInsertedRowStaysWithWhatAProgramHasPutThereThoughTheListHasMoved) {
    Link(2, 3);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 5, 1}, AdjustSelection::kYes);
    // Two rows of the list go, so the inserted row moves from row 5 to row 3. The two rows
    // inserted at the top then move it back to row 5, where the program writes.
    SetCount(1);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 1, 2}, AdjustSelection::kYes);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_.Enter(L"C5", L"program");
    }
    for (int turn = 0; turn < 2; ++turn) sheet_->UndoMgr().Undo();
    // The first Undo takes away the two rows at the top and moves the text to C3. The second would
    // remove the row with the program's text, and leaves it.
    EXPECT_EQ(Column(3, 6), L"||program|||");
}

// A picture beside a record, and the line above the list.
TEST_F(ListRows, AStepThatMovesTheListLeavesWhatIsBesideItInPlace) {
    // A line between D1 and D2. It is above the inserted row, and above the list whenever that row
    // is undone, so it must stay at row 2 while the list moves below it.
    sheet_->Edges().SetEdges(Axis::kRows, Block(L"D2"), {.style = kBorderThinnest});
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 2, 1}, AdjustSelection::kYes);
    Link(3, 5);
    sheet_->Pictures().AddPicture(At(L"D5"), nullptr);
    // The picture goes with its record, the third one, between rows 5 and 4. Two turns show that
    // nothing adds up from one to the next.
    for (int turn = 0; turn < 2; ++turn) {
        sheet_->UndoMgr().Undo();
        EXPECT_EQ(sheet_->Pictures().GetPicture(1)->Settings().anchor, At(L"D4"));
        EXPECT_TRUE(sheet_->Edges().GetLineAt(Axis::kRows, At(L"D2")).IsSet());
        sheet_->UndoMgr().Redo();
        EXPECT_EQ(sheet_->Pictures().GetPicture(1)->Settings().anchor, At(L"D5"));
        EXPECT_TRUE(sheet_->Edges().GetLineAt(Axis::kRows, At(L"D2")).IsSet());
    }
}

// The inserted row and the first record share row 3, so the step works right at the edge of the
// list. After a Redo the list must begin in row 3 again, with the inserted row below it and not
// above or among the records.
TEST_F(ListRows, AListInAnInsertedRowBeginsThereAgain) {
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 3, 1}, AdjustSelection::kYes);
    Link(3, 5);
    for (int turn = 0; turn < 2; ++turn) {
        sheet_->UndoMgr().Undo();
        sheet_->UndoMgr().Redo();
        EXPECT_EQ(Column(1, 8), L"||1|2|3|4|5|");
    }
}

// The former one has no rows left there, and is not a part of the new one.
TEST_F(ListRows, EntriesAreRedoneThoughAListHasBegunWhereAFormerOneWas) {
    Link(5, 3);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 8, 1}, AdjustSelection::kYes);
    sheet_.Enter(L"D8", L"below");
    // The rows 5 to 7 go with the link, which brings the text from D8 to D5. The next list begins
    // right below it in row 6, within the rows of the former one.
    links_.CloseUpLinkedColumns(1, 1);
    Link(6, 3);
    sheet_.Enter(L"C1", L"last");
    while (sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
    while (sheet_->UndoMgr().CanRedo()) sheet_->UndoMgr().Redo();
    EXPECT_EQ(sheet_.Typed(L"D5"), L"below");
    EXPECT_EQ(sheet_.Typed(L"C1"), L"last");
}

// The rows are away when the newest step is recorded and come back before the program writes. The
// older two steps wrote and cleared the very cell that the program uses now, and they must not
// touch its text.
TEST_F(ListRows, OlderStepsSpareWhatAProgramWritesInRowsThatHaveComeBack) {
    Link(1, 5);
    sheet_.Enter(L"C5", L"typed");
    sheet_.Select(L"C5");
    ClearSelection(*sheet_, {});
    SetCount(3);
    sheet_.Enter(L"C1", L"newest");
    SetCount(5);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        sheet_.Enter(L"C5", L"program");
    }
    while (sheet_->UndoMgr().CanUndo()) {
        sheet_->UndoMgr().Undo();
        links_.RefreshIfDue();
        EXPECT_EQ(Column(3, 5), L"||||program");
    }
}

// When rows come back, it neither goes nor stays among the records.
TEST_F(ListRows, TheLineBelowAListStaysBelowIt) {
    // The line is drawn with six, three or five records, after the list has shrunk to three. In
    // the first and third case the rows above it are ones that have come back.
    for (const int32_t count_when_drawn : {6, 3, 5}) {
        StartNewDocument(*sheet_);
        Link(2, 6);
        SetCount(3);
        SetCount(count_when_drawn);
        // The first cell below the list in column D: row 5 with three records. Its upper line is
        // the one right below the last record.
        const tsRange below = tsRange::OfCell({4, 2 + count_when_drawn});
        sheet_->Edges().SetEdges(Axis::kRows, below, {.style = kBorderThinnest});
        for (const int32_t count : {3, 6, 2, 4, 9}) {
            SetCount(count);
            // Checks all rows down to 12, so a line that was left behind or came twice is found,
            // too. With nine records it has to be at row 11.
            for (int32_t row = 2; row <= 12; ++row) {
                EXPECT_EQ(sheet_->Edges().GetLineAt(Axis::kRows, {4, row}).IsSet(), row == 2 + count)
                    << "row " << row << " with " << count;
            }
        }
    }
}

// The recorded step is about a cell far away, G9, and was taken before the list came. Undoing and
// redoing it must not carry off the lines that a program has drawn beside the records since.
TEST_F(ListRows, ABorderAroundNewRecordsOutlastsAnUndo) {
    const tsBorderGroup lines{{kBorderThinnest}, {kBorderThinnest}, {kBorderThinnest}};
    const tsBorders borders{.between = {lines, lines}};
    sheet_->SetSelectionList({Block(L"G9")}, SelectionChange::kReplace, At(L"G9"), RedrawMode::kNone);
    sheet_->ApplyBordersToSelection(borders);
    Link(1, 3);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        for (const wchar_t* framed : {L"C3", L"C1:D2"}) sheet_->ApplyBordersToRange(Block(framed), borders);
    }
    // Gives the name of each cell that has a line above it, and two blanks for the others, so that
    // a difference shows in its place.
    const auto lines_above = [&] {
        std::wstring found;
        for (const wchar_t* cell : {L"C1", L"D1", L"C2", L"D2", L"C3", L"D3", L"C4", L"D4", L"C5", L"D5"})
            found += sheet_->Edges().GetLineAt(Axis::kRows, At(cell)).IsSet() ? cell : L"  ";
        return found;
    };
    const std::wstring before = lines_above();
    sheet_->UndoMgr().Undo();
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(lines_above(), before);
}

// The cells that have been pushed on cannot go back, and their borders stay with them.
TEST_F(ListRows, BordersStayWithCellsThatCannotGoBackBesideAList) {
    Link(2, 3);
    sheet_.Enter(L"E1", L"typed");
    SetCount(2);
    // Puts a new link in place of the old one, so that the list at hand is not the one beside
    // which the text was typed.
    ReplaceLinkedColumns(*sheet_, 1, 0,
                         MakeArrayColumns(*sheet_, 1, std::vector{VText(L"numbers")}, std::nullopt));
    const tsBorderGroup lines{{kBorderThinnest}, {kBorderThinnest}, {kBorderThinnest}};
    // Makes a change as a program would, during a call and without a step.
    const auto meddle = [&](const std::function<void()>& change) {
        const StHostCall call;
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        change();
    };
    meddle([&] { sheet_->ApplyBordersToRange(Block(L"E2:F3"), {.between = {lines, lines}}); });
    InsertAndShift(*sheet_, Block(L"B3"), Axis::kColumns);
    for (int step = 0; step < 2; ++step) sheet_->UndoMgr().Undo();
    for (int step = 0; step < 2; ++step) sheet_->UndoMgr().Redo();
    // The program writes into the cell that was inserted and has been redone. This cell cannot be
    // taken away any more, so those pushed to the right have to stay where they are, and their
    // borders with them.
    meddle([&] { sheet_.Enter(L"B3", L"program"); });
    const auto find_lines = [&] {
        std::wstring found;
        for (int32_t row = 1; row <= 5; ++row) {
            for (int32_t column = 4; column <= 8; ++column) {
                if (sheet_->Edges().GetLineAt(Axis::kRows, {column, row}).IsSet())
                    found += MakeCellName({column, row}) + L' ';
            }
        }
        return found;
    };
    const std::wstring before = find_lines();
    // Neither direction may move a line. The names of the cells in D1 to H5 that have a line above
    // them are compared as a whole.
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(find_lines(), before);
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(find_lines(), before);
}

// The new record has come with the borders of the row above, and loses and gets them together with that row.
TEST_F(ListRows, ANewRecordSharesInTheUndoOfBordersAroundTheLastOne) {
    const tsBorderGroup lines{{kBorderThinnest}, {kBorderThinnest}, {kBorderThinnest}};
    // Shows rows 3 to 7 of column B and then of column E, with a dash for a line above the cell.
    const auto show = [&] {
        std::wstring found;
        for (const wchar_t column : {L'B', L'E'}) {
            for (const wchar_t row : {L'3', L'4', L'5', L'6', L'7'})
                found += sheet_->Edges().GetLineAt(Axis::kRows, At(std::wstring{column, row})).IsSet() ? L'-'
                                                                                                       : L' ';
        }
        return found;
    };
    Link(2, 3);
    for (const wchar_t* framed : {L"B3:B4", L"E3:E4"}) {
        sheet_.Select(framed);
        sheet_->ApplyBordersToSelection({.between = {lines, lines}});
    }
    // The frames cover rows 3 and 4, with lines above rows 3, 4 and 5. The fourth record takes row
    // 5 with the borders of the row above, so that there is one more line, above row 6.
    SetCount(4);
    EXPECT_EQ(show(), L"---- ---- ");
    tsUndoMgr& undo = sheet_->UndoMgr();
    for (int times = 0; times < 2; ++times) {
        // The frame around E3:E4 is the newer one and goes first, including the line that came
        // with the new record. A leftover dash at row 6 would show that the row has kept its own
        // copy.
        for (const wchar_t* left : {L"----      ", L"          "}) {
            undo.Undo();
            EXPECT_EQ(show(), left);
        }
        for (const wchar_t* left : {L"----      ", L"---- ---- "}) {
            undo.Redo();
            EXPECT_EQ(show(), left);
        }
    }
}

// Whoever locks or opens the cells around a list means also those of the rows that are away.
TEST_F(ListRows, RowsComeBackLockedOrOpenAsTheListIsByThen) {
    for (const tsFlag locked : {tsFlag::kOn, tsFlag::kOff}) {
        // All four areas cover C2:D4, the cells beside the three records that are left. They
        // differ in how far they reach beyond, above and below the list or to its sides.
        for (const wchar_t* cells : {L"A1:F20", L"C1:D20", L"C2:D4", L"A2:F4"}) {
            SCOPED_TRACE(testing::PrintToString(cells));
            StartNewDocument(*sheet_);
            Link(2, 6);
            const tsFlag former = locked == tsFlag::kOn ? tsFlag::kOff : tsFlag::kOn;
            // Starts from the opposite state, so that rows which come back as they went would fail
            // the check.
            sheet_->ApplyStyle(Block(L"A1:F20"), {.locked = former});
            SetCount(3);
            sheet_->ApplyStyle(Block(cells), {.locked = locked});
            SetCount(6);
            // Rows 5 to 7 were away when the cells were locked or opened, and have to come back as
            // their neighbours are now.
            for (const wchar_t* cell : {L"C5", L"C6", L"C7", L"D6"})
                EXPECT_EQ(sheet_->GetCellStyle(At(cell)).locked, locked) << int(locked);
        }
    }
}

// Two changes happen while rows 5 to 7 are away: all three columns are locked and then one is
// opened. The rows have to get both, in this order and for each column by itself. Row 6 stands for
// them.
TEST_F(ListRows, RowsComeBackLockedButForTheColumnThatHasBeenOpenedSince) {
    for (const int32_t opened : {1, 2}) {
        StartNewDocument(*sheet_);
        Link(2, 6);
        sheet_->ApplyStyle(Block(L"A1:C20"), {.locked = tsFlag::kOff});
        SetCount(3);
        sheet_->ApplyStyle(Block(L"A1:C20"), {.locked = tsFlag::kOn});
        sheet_->ApplyStyle({opened, 1, opened, 20}, {.locked = tsFlag::kOff});
        SetCount(6);
        for (int32_t column = 1; column <= 3; ++column)
            EXPECT_EQ(sheet_->GetCellStyle({column, 6}).locked == tsFlag::kOn, column != opened) << column;
    }
}

// A search that found nothing opened a locked price, and had a column printed that was left out on purpose.
TEST_F(ListRows, TheFirstRowsOfAnEmptyListAreLikeItsLast) {
    const tsBorderGroup lines{{kBorderThinnest}, {kBorderThinnest}, {kBorderThinnest}};
    const auto insert = [&](Axis axis, int32_t before) {
        InsertLinesAsEdit(*sheet_, {axis, before, 1}, AdjustSelection::kYes);
    };
    // What may happen between the last record and the next one. After each of these, the new rows
    // must look like those that have gone.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"none", [] {}},
        {"lines that come and go",
         [&] {
             for (const auto& [axis, before] : {std::pair(Axis::kRows, 1), {Axis::kColumns, 2}}) {
                 insert(axis, before);
                 // Undone at once, so the sheet is as before, but the empty list has moved down
                 // and up, or has gained and lost a column.
                 sheet_->UndoMgr().Undo();
             }
             sheet_->DeleteLines(Axis::kRows, 3, 1, AdjustSelection::kNo);
             sheet_->InsertLines(Axis::kRows, 3, 1, AdjustSelection::kNo);
         }},
        {"what a program writes below", [&] { sheet_.Enter(L"A2", L"none found"); }},
        {"a row that stays for its note until it is deleted",
         [&] {
             SetCount(2);
             sheet_.Enter(L"C2", L"note");
             SetCount(0);
             // The note beside the first record keeps its row alone. Deleting that row by hand
             // leaves the list without any row, by another way than a lower count.
             EXPECT_EQ(RowCount(), 1);
             sheet_->DeleteLines(Axis::kRows, 2, 1, AdjustSelection::kNo);
         }},
        {"older steps",
         [&] {
             while (sheet_->UndoMgr().CanUndo()) sheet_->UndoMgr().Undo();
             while (sheet_->UndoMgr().CanRedo()) sheet_->UndoMgr().Redo();
         }},
        {"other links",
         [&] {
             ReplaceLinkedColumns(*sheet_, 2, 0,
                                  MakeArrayColumns(*sheet_, 1, std::vector{VText(L"numbers")}, std::nullopt));
         }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        StartNewDocument(*sheet_);
        Link(2, 3);
        for (const wchar_t* text : {L"first", L"second"}) sheet_.Enter(L"D20", text);
        // The rows of the list get a lock, a number format and borders that the rows around them
        // lack. Taking the looks of the heading or of the row below would therefore be noticed.
        sheet_->ApplyStyle(Block(L"A2:A4"), {.locked = tsFlag::kOn});
        sheet_->ApplyStyle(Block(L"B2:J4"), {.formats = {.numeric = 3}});
        sheet_->ApplyBordersToRange(Block(L"A2:B4"), {.between = {lines, lines}});
        tsRangeList& print_area = sheet_->Printing().Settings().print_area;
        // One range goes from the heading to the last record, one lies above the list, and one
        // below it.
        print_area = tsRangeList({Block(L"A1:B4"), Block(L"D1"), Block(L"D5:D9")});
        sheet_->SavedSelection() = tsRangeList({Block(L"A2:A4")});
        // One line of text for each row, from 1 to 6. For each of three cells it has the number
        // format, an L if locked, and a bar for each of its two lines. The rows next to the list
        // are included, as they must not change either.
        const auto looks = [&] {
            std::wstring found;
            for (int32_t row = 1; row <= 6; ++row) {
                for (int32_t column = 1; column <= 3; ++column) {
                    const tsCellPosition cell{column, row};
                    const tsCellStyle style = sheet_->GetCellStyle(cell);
                    found += std::to_wstring(style.formats.numeric);
                    found += style.locked == tsFlag::kOn ? L'L' : L' ';
                    for (const Axis between : kBothAxes)
                        found += sheet_->Edges().GetLineAt(between, cell).IsSet() ? L'|' : L' ';
                }
                found += L'\n';
            }
            return found;
        };
        const std::wstring before = looks();
        SetCount(0);
        // The first range shrinks to the heading, and the last moves up by three rows. D1 and
        // D2:D6 touch each other now but have to stay two ranges, or new rows in between would be
        // printed as well.
        EXPECT_EQ(print_area.GetRanges(), (std::vector{Block(L"A1:B1"), Block(L"D1"), Block(L"D2:D6")}));
        change();
        SetCount(3);
        EXPECT_EQ(looks(), before);
        EXPECT_EQ(print_area.GetRanges(), (std::vector{Block(L"A1:B4"), Block(L"D1"), Block(L"D5:D9")}));
        // This range lay within the list and had no cell left while that was empty. It still has
        // to come back with the records.
        EXPECT_EQ(sheet_->SavedSelection().GetRanges(), std::vector{Block(L"A2:A4")});
    }
}

// Whoever locks whole columns means these rows, too. After a deletion, Undo would bring them back open.
TEST_F(ListRows, AnEmptyListKeepsItsLocksAndGetsThoseOfItsColumns) {
    for (const tsFlag locked : {tsFlag::kOn, tsFlag::kOff}) {
        StartNewDocument(*sheet_);
        Link(2, 3);
        // Columns A to F get the state in question for the rows of the list, which are then taken
        // away by the count of 0.
        sheet_->ApplyStyle(Block(L"A2:F4"), {.locked = locked});
        SetCount(0);
        DeleteLinesAsEdit(*sheet_, {Axis::kColumns, 3, 1});
        // Where the absent rows are locked, the attempt to delete a column leaves no step. Where
        // they are open, it leaves one.
        EXPECT_EQ(sheet_->UndoMgr().CanUndo(), locked == tsFlag::kOff);
        // Locks column A as a whole while the list has no rows. The next records must be locked in
        // A in both cases, and in B as they were before.
        sheet_->ApplyStyle(tsRange::OfLines(Axis::kColumns, 1, 1), {.locked = tsFlag::kOn});
        SetCount(2);
        EXPECT_EQ(sheet_->GetCellStyle(At(L"A3")).locked, tsFlag::kOn);
        EXPECT_EQ(sheet_->GetCellStyle(At(L"B3")).locked, locked);
    }
}

// With nothing left in it, the area would stand for the whole sheet.
TEST_F(ListRows, AnAreaWithNothingButAnEmptyListLetsNothingOut) {
    tsRangeList& print_area = sheet_->Printing().Settings().print_area;
    const auto exported = [&] {
        return Exported(*sheet_, document_kind::kText, tsExportScope::kExportRanges);
    };
    const auto begin = [&] {
        StartNewDocument(*sheet_);
        sheet_.Enter(L"C1", L"heading");
        Link(2, 3);
        // Both the print area and the saved selection consist of the list's rows and nothing else,
        // so that a count of 0 leaves neither with a cell.
        print_area = sheet_->SavedSelection() = tsRangeList({Block(L"A2:A4")});
        SetCount(0);
        // Printing has to report that there is nothing to print, and an export of the ranges gives
        // an empty text. The heading in C1 must not get out by either way.
        EXPECT_THROW(tsSheetPages::RequireContent(*sheet_), tsLanguageError);
        EXPECT_EQ(exported(), "");
    };
    begin();
    SetCount(2);
    // The area has waited for the records and covers the new ones, two instead of three.
    EXPECT_EQ(exported(), "1\t\r\n2\t\r\n");

    begin();
    // Somebody chooses another area while the list is empty. It holds from then on, and the next
    // records must not bring back the former one.
    print_area = sheet_->SavedSelection() = tsRangeList({Block(L"C1")});
    SetCount(2);
    EXPECT_EQ(print_area.GetRanges(), std::vector{Block(L"C1")});
    EXPECT_EQ(exported(), "heading\t\r\n");

    begin();
    // Without a list there are no records to wait for, and the area is simply empty.
    links_.LeaveRange();
    EXPECT_TRUE(print_area.IsEmpty());
}

// The line follows its columns while the list's rows are away, or it would be drawn above the list as well.
TEST_F(ListRows, TheLineBelowAListStaysThereWhenColumnsComeAndGo) {
    // The line is below columns D to F. The deleted column lies to the left of it, at its first or
    // at its last column.
    for (const int32_t deleted : {3, 4, 6}) {
        SCOPED_TRACE(deleted);
        StartNewDocument(*sheet_);
        const auto find_lines = [&] {
            std::wstring found;
            for (int32_t row = 1; row <= 6; ++row) {
                for (int32_t column = 3; column <= 7; ++column) {
                    const bool is_set = sheet_->Edges().GetLineAt(Axis::kRows, {column, row}).IsSet();
                    if (is_set)
                        found += static_cast<wchar_t>(L'A' + column - 1) + std::to_wstring(row) + L' ';
                }
            }
            return found;
        };
        DeleteLinesAsEdit(*sheet_, {Axis::kColumns, 3, 1});
        Link(1, 4);
        sheet_->Edges().SetEdges(Axis::kRows, Block(L"D5:F5"), {.style = kBorderThinnest});
        sheet_->UndoMgr().Undo();
        // Undo brings back a column to the left of the line, which moves on by one. All of it
        // stays in row 5, right below the four records.
        EXPECT_EQ(find_lines(), L"E5 F5 G5 ");
        sheet_->UndoMgr().Redo();
        EXPECT_EQ(find_lines(), L"D5 E5 F5 ");

        // Two rows are away while a column is deleted and comes back. Once the rows return, the
        // line has to be whole and in row 5 only: a part left above the list or at the former end
        // would be found as well.
        SetCount(2);
        DeleteLinesAsEdit(*sheet_, {Axis::kColumns, deleted, 1});
        sheet_->UndoMgr().Undo();
        SetCount(4);
        EXPECT_EQ(find_lines(), L"D5 E5 F5 ");
    }
}

// All of these rows are away while an older step runs.
TEST_F(ListRows, AListStaysAmongTheRowsThatAnOlderOneHasLeft) {
    sheet_.Enter(L"D9", L"typed");
    DeleteLinesAsEdit(*sheet_, {Axis::kColumns, 3, 1});
    Link(1, 5);
    {
        const StUndoSuspension no_undo(sheet_->UndoMgr());
        // Turns the records 1 to 5 into plain cells of the sheet without a step. Their rows no
        // longer belong to a list, but the older steps do not know them either.
        ConvertToValues(*sheet_);
    }
    // The new list of two starts in row 2, among those cells. It pushes the former values 2 to 5
    // down to rows 4 to 7, while the first one stays in row 1.
    Link(2, 2);
    for (const auto run : {&tsUndoMgr::Undo, &tsUndoMgr::Undo, &tsUndoMgr::Redo, &tsUndoMgr::Redo}) {
        (sheet_->UndoMgr().*run)();
        // The same after each of the four steps: the old 1, then the two records, then the old 2
        // to 5. The new list must not slip above or below the rows that it stands among.
        EXPECT_EQ(Column(1, 8), L"1|1|2|2|3|4|5|");
    }
}

/// Edits on all sides of a list whose records change between them, and steps back and forth.
class ListHistory : public ListRows {
protected:
    /// Texts by their distance from the first row of the list or, below it, from its end.
    using Texts = std::map<std::pair<bool, int32_t>, std::wstring>;

    // With a list in rows 2 to 4, a text in C3 gets the key {false, 1} and one in C6 the key
    // {true, 2}. The second remains the same when more records move the cell down, so states can
    // be compared across different counts. There must be a list.
    [[nodiscard]] Texts GetTexts(std::wstring_view column = L"C1:C60") const {
        const tsLineSpan list = *links_.GetRows();
        Texts texts;
        for (const auto [position, cell] : sheet_->CellsIn(Block(column))) {
            const bool is_below = position.row > list.Last();
            const std::wstring text = sheet_->GetCellText(position).ToWide();
            if (!text.empty()) texts[{is_below, position.row - (is_below ? list.Last() : list.first)}] = text;
        }
        return texts;
    }

    // Picks a row from first_row down to the fourth one below the list. With the last record in
    // row 4 and first_row 1, the remainder is 0 to 7 and the row 1 to 8. The counter makes each
    // text unique, so a wrong one cannot pass for the right one.
    void Type(wchar_t column, std::minstd_rand& random, int32_t first_row = 1) {
        const auto row = first_row + random() % (links_.GetRows()->Last() + 5 - first_row);
        sheet_.Enter(column + std::to_wstring(row), L"text " + std::to_wstring(++text_count_));
    }
    // Inserts a row at the top, or deletes the one right below the list. Where a program writes
    // into column D only the former happens, as the row below may hold one of its texts, which
    // would go with it.
    void MoveRows(std::minstd_rand& random, bool has_program) {
        if (has_program || random() % 2 == 0)
            return InsertLinesAsEdit(*sheet_, {Axis::kRows, 1, 1}, AdjustSelection::kYes);
        DeleteLinesAsEdit(*sheet_, {Axis::kRows, links_.GetRows()->Last() + 1, 1});
    }

    int text_count_ = 0;
};

// Keeps its own history beside that of the sheet: states[state] is what the column has to show
// now. The records change at random between the steps. Each seed gives the same run again, and the
// trace names it with the turn that failed.
TEST_F(ListHistory, IsTheSameWhateverTheHostHasMeanwhile) {
    for (unsigned seed = 1; seed <= 60; ++seed) {
        SCOPED_TRACE(seed);
        std::minstd_rand random(seed);
        StartNewDocument(*sheet_);
        // Odd seeds begin with four records, even ones with an empty list.
        Link(2, seed % 2 * 4);
        std::vector<Texts> states{GetTexts()};
        size_t state = 0;
        // In some, a program writes into column D, without Undo, but into none of the inserted rows, which no
        // step could take away then. No step may touch that.
        const bool has_program = seed % 3 == 0;
        Texts written;
        for (int turn = 0; turn < 60; ++turn) {
            if (random() % 2 == 0) SetCount(static_cast<int32_t>(random() % 9));
            if (has_program && random() % 4 == 0) {
                const StUndoSuspension no_undo(sheet_->UndoMgr());
                // From the first row of the list on, so that the text does not get into a row
                // inserted at the top.
                Type(L'D', random, links_.GetRows()->first);
                written = GetTexts(L"D1:D60");
            }
            switch (random() % 4) {
                case 0:
                    // Leaves the turn without a check when there is no step to undo.
                    if (!sheet_->UndoMgr().CanUndo()) continue;
                    sheet_->UndoMgr().Undo();
                    --state;
                    break;
                case 1:
                    if (!sheet_->UndoMgr().CanRedo()) continue;
                    sheet_->UndoMgr().Redo();
                    ++state;
                    break;
                default:
                    random() % 3 > 0 ? Type(L'C', random) : MoveRows(random, has_program);
                    // Drops the states that could have been redone, and then adds the new one. At
                    // state 1 of four, this keeps states 0 and 1, and the new state becomes number
                    // 2.
                    states.resize(++state);
                    states.push_back(GetTexts());
            }
            // The cells and the rows of the list are read right after this, so any change of the
            // records that is still due has to be applied first.
            links_.RefreshIfDue();
            ASSERT_EQ(GetTexts(), states.at(state)) << turn;
            ASSERT_EQ(GetTexts(L"D1:D60"), written) << turn;
        }
    }
}

// The rows are gone while the step runs. Without the ranges, all is printed and exported.
TEST_F(ListHistory, KeepsWhatIsChosenAmongNewRecords) {
    Link(2, 3);
    sheet_.Enter(L"C3", L"typed");
    SetCount(5);
    // The rows of the fourth and fifth record, which have come after the entry in C3. The step
    // runs without them, and the ranges must still be there when they return.
    const std::vector<tsRange> chosen{Block(L"A5:B6")};
    sheet_->SavedSelection() = tsRangeList(chosen);
    sheet_->Printing().Settings().print_area = tsRangeList(chosen);
    for (const auto run : {&tsUndoMgr::Undo, &tsUndoMgr::Redo}) {
        (sheet_->UndoMgr().*run)();
        EXPECT_EQ(sheet_->SavedSelection().GetRanges(), chosen);
        EXPECT_EQ(sheet_->Printing().Settings().print_area.GetRanges(), chosen);
    }

    // The list moves to rows 4 to 8, and reaches row 12 with nine records. The new print area
    // covers the last three of them, and the step that moved the list had none of these.
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 1, 2}, AdjustSelection::kYes);
    SetCount(9);
    sheet_->Printing().Settings().print_area = tsRangeList({Block(L"A10:B12")});
    for (const std::wstring_view place : {L"A8:B10", L"A10:B12", L"A8:B10"}) {
        // Goes back, forth and back again with one step: it redoes if that is possible and undoes
        // if not. The range has to move by the two rows at the top each time.
        sheet_->UndoMgr().CanRedo() ? sheet_->UndoMgr().Redo() : sheet_->UndoMgr().Undo();
        EXPECT_EQ(sheet_->Printing().Settings().print_area.GetRanges(), std::vector{Block(place)});
    }
}

// Like the history above, but here the links themselves come, go and are replaced in each possible
// state. Since there may be no list to measure from, the texts are compared by their order alone,
// without their rows.
TEST_F(ListHistory, IsTheSameWhateverIsLinkedMeanwhile) {
    const auto texts = [&](int32_t column) {
        std::vector<std::wstring> found;
        for (const auto [position, cell] : sheet_->CellsIn({column, 1, column, 200})) {
            const std::wstring text = sheet_->GetCellText(position).ToWide();
            if (!text.empty()) found.push_back(text);
        }
        return found;
    };
    const std::vector<VText> names{VText(L"numbers")};
    for (unsigned seed = 1; seed <= 150; ++seed) {
        SCOPED_TRACE(seed);
        std::minstd_rand random(seed);
        const auto choose = [&](int32_t count) { return static_cast<int32_t>(random() % count); };
        StartNewDocument(*sheet_);
        SetCount(choose(6));
        std::vector<std::vector<std::wstring>> states{texts(3)};
        size_t state = 0;
        std::vector<std::wstring> written;
        for (int turn = 0; turn < 60; ++turn) {
            const int32_t row = 1 + choose(6);
            // The first choice of each turn is the host's or the program's and is not recorded.
            // The second one then steps back or forth, writes without a step, or makes an entry.
            switch (choose(6)) {
                case 0: SetCount(choose(9)); break;
                case 1: links_.CloseUpLinkedColumns(1, 1 + choose(2)); break;
                case 2:
                    links_.AttachColumns(row, 0,
                                         MakeArrayColumns(*sheet_, 1 + choose(2), names, std::nullopt));
                    break;
                case 3:
                    ReplaceLinkedColumns(*sheet_, row, 0, MakeArrayColumns(*sheet_, 1, names, std::nullopt));
                    break;
                default: break;
            }
            switch (choose(5)) {
                case 0:
                case 1: {
                    const bool is_undo = choose(2) == 0;
                    tsUndoMgr& undo = sheet_->UndoMgr();
                    if (is_undo ? !undo.CanUndo() : !undo.CanRedo()) continue;
                    is_undo ? undo.Undo() : undo.Redo();
                    // An Undo adds -1 to an unsigned number, which wraps around and so gives the
                    // number before. It cannot go below 0, as the check above has found a step.
                    state += is_undo ? -1 : 1;
                    break;
                }
                case 2:
                    // In every second run a program writes into column D as well. What it shows
                    // afterwards is noted, and no step may change it.
                    if (seed % 2 == 0) {
                        const StUndoSuspension no_undo(sheet_->UndoMgr());
                        sheet_.Enter(L"D" + std::to_wstring(1 + choose(12)), std::to_wstring(turn));
                        written = texts(4);
                    }
                    break;
                default:
                    sheet_.Enter(L"C" + std::to_wstring(1 + choose(12)), L"text " + std::to_wstring(turn));
                    // A new entry ends what could be redone, so the states after the present one
                    // go before it is added.
                    states.resize(++state);
                    states.push_back(texts(3));
            }
            links_.RefreshIfDue();
            ASSERT_EQ(texts(3), states.at(state)) << turn;
            ASSERT_EQ(texts(4), written) << turn;
        }
    }
}

// The list had forgotten that its rows had had records, and kept blank ones.
TEST_F(ListRows, GoWithRecordsThatHaveGoneWhileTheListWasConverted) {
    Link(2, 5);
    ConvertToValues(*sheet_);
    // There is no list at this moment, so SetCount() sends no notice. The Undo brings back a list
    // of five rows, which has to find out about the three records from the notice that follows.
    SetCount(3);
    sheet_->UndoMgr().Undo();
    host_links_.Notify();
    links_.RefreshIfDue();
    EXPECT_EQ(RowCount(), 3);
}

// The step is recorded with three records and undone, and two more come before it is redone. The
// values that it leaves are the three it was recorded with.
TEST_F(ListRows, ConvertingToValuesCanBeRedoneAfterTheListHasGrown) {
    Link(1, 3);
    ConvertToValues(*sheet_);
    sheet_->UndoMgr().Undo();
    SetCount(5);
    links_.RefreshIfDue();
    EXPECT_EQ(Column(1, 6), L"1|2|3|4|5|");
    // Empties the host's array without a notice. Redo therefore cannot get the numbers from there,
    // and has to bring them along.
    variables_.Set(L"numbers", Value::RealArray({}));
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(Column(1, 4), L"1|2|3|");
}

// Once its cell is open again, it is the next thing to undo, as beside a list that has not changed.
TEST_F(ListRows, AnEntryThatWaitsForALockIsUndoneWhereTheListHasGrownSince) {
    Link(1, 3);
    sheet_.Enter(L"C6", L"older");
    sheet_.Enter(L"C7", L"newer");
    SetCount(5);
    links_.RefreshIfDue();
    // Locks or opens the cell in which the newer text stands now. It was typed in C7 and has been
    // moved to C9 by the two new records.
    const auto lock = [&](tsFlag flag) {
        const StHostCall call;
        const StUndoSuspension unrecorded(sheet_->UndoMgr());
        sheet_->ApplyStyle(Block(L"C9"), {.locked = flag});
    };
    lock(tsFlag::kOn);
    for (int times = 0; times < 2; ++times) sheet_->UndoMgr().Undo();
    // The newer entry is held back by the lock, but the older one in C8 has been undone past it.
    EXPECT_EQ(sheet_.Shown(L"C8") + sheet_.Shown(L"C9"), L"newer");
    lock(tsFlag::kOff);
    // With the cell open again, one Undo is enough to take the entry that had been left out.
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Shown(L"C9"), L"");
    for (int times = 0; times < 2; ++times) sheet_->UndoMgr().Redo();
    EXPECT_EQ(sheet_.Shown(L"C8") + sheet_.Shown(L"C9"), L"oldernewer");
}

// A lock elsewhere guards nothing that comes back with it. Else the person would be refused, and the next
// Undo would give up the column.
TEST_F(ListRows, ADeletedColumnComesBackThoughAProgramHasLockedAnotherCell) {
    Link(1, 3);
    sheet_.Enter(L"A5", L"typed");
    // The list goes together with its column, and so do its three rows. The text that was typed
    // below it is in the deleted column, too.
    DeleteLinesAsEdit(*sheet_, {Axis::kColumns, 1, 1});
    {
        const StHostCall call;
        const StUndoSuspension unrecorded(sheet_->UndoMgr());
        sheet_->ApplyStyle(Block(L"F9"), {.locked = tsFlag::kOn});
    }
    // The step restores the column, the links with their rows, and the text two rows below the
    // last record.
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(Column(1, 5), L"1|2|3||typed");
}

// Neither clearing nor replacing destroys it, nor does the end of the last link.
TEST_F(ListRows, WhatLiesBeneathAFurtherLinkComesBack) {
    // Each of these works on the cell while the second link covers it, or takes the records from
    // above it. The note must not be affected, as it is not what the cell shows.
    const std::function<void()> edits[] = {
        [&] {
            sheet_.Select(L"B2");
            ClearSelection(*sheet_, {});
        },
        [&] {
            ReplaceAll(*sheet_, {.text = tsSearchText{.text = L"note"}}, {.text = L"other", .style = {}});
        },
        [&] { ConvertToValues(*sheet_); },
        [&] { SetCount(0); },
    };
    for (const auto& edit : edits) {
        StartNewDocument(*sheet_);
        Link(1, 3);
        sheet_.Enter(L"B2", L"note");
        const std::vector<VText> names{VText(L"numbers")};
        // The second link takes column B, in which the note has been typed. The cell shows the
        // second record from now on.
        links_.AttachColumns(1, 0, MakeArrayColumns(*sheet_, 2, names, std::nullopt));
        ASSERT_EQ(sheet_.Shown(L"B2"), L"2");
        edit();
        // Ends both links, and with them what covered the cell.
        links_.CloseUpLinkedColumns(1, 2);
        EXPECT_EQ(sheet_.Shown(L"B2"), L"note") << &edit - edits;
    }
}

// The record would get out from under its lock, which would guard another one.
TEST_F(ListRows, APersonSortsNoRecordsOfWhichSomeAreLockedInTheirRows) {
    constexpr int32_t kSingleColumns = 4;
    constexpr int32_t kManyColumns = 8;
    constexpr int32_t kRecords = 3;
    for (int32_t column = 1; column <= kManyColumns; ++column) {
        const std::vector<VText> names{VText(L"a" + std::to_wstring(column))};
        // Each of the eight columns has an array of its own with the same three numbers in no
        // order, so a sort has to move the records.
        variables_.Set(names.front().ToWide(), Value::RealArray({3, 1, 2}));
        links_.AttachColumns(1, 0, MakeArrayColumns(*sheet_, column, names, std::nullopt));
    }
    sheet_->Settings().sort_by_title_click = tsLinkedSortMode::kSort;
    const auto is_locked = [&](int32_t row) { return sheet_->GetCellStyle({1, row}).locked == tsFlag::kOn; };

    // Locks the first record across all of its columns. Sorting is refused, and neither the record
    // nor its lock moves.
    sheet_->ApplyStyle({1, 1, kManyColumns, 1}, {.locked = tsFlag::kOn});
    EXPECT_FALSE(SortByColumn(*sheet_, 1, true));
    EXPECT_TRUE(is_locked(1));
    EXPECT_EQ(sheet_.Shown(L"A1"), L"3");

    sheet_->ApplyStyle({1, 1, kManyColumns, 1}, {.locked = tsFlag::kOff});
    // Only half of the columns are locked in the first row here. The sort takes place, and the
    // lock has to go with the record 3 from the first row to the last.
    sheet_->ApplyStyle({1, 1, kSingleColumns, 1}, {.locked = tsFlag::kOn});
    EXPECT_TRUE(SortByColumn(*sheet_, 1, true));
    EXPECT_TRUE(is_locked(3)) << "with its record";
    EXPECT_EQ(sheet_.Shown(L"A3"), L"3");

    // A whole locked column stays one, whatever colours its rows have.
    sheet_->ApplyStyle({1, 1, kManyColumns, kRecords}, {.locked = tsFlag::kOn});
    // Gives the middle row another style than its neighbours, while all three rows remain locked.
    // The sort must still go through, in descending order this time, which brings the 3 to the
    // top.
    sheet_->ApplyStyle({1, 2, kManyColumns, 2}, {.wrap = tsFlag::kOn});
    EXPECT_TRUE(SortByColumn(*sheet_, 1, false));
    EXPECT_EQ(sheet_.Shown(L"A1"), L"3");
}

}  // namespace
