/*
 * Checks how SortLines orders cells of mixed kinds and what it leaves in place, how Search and
 * FindNext go through values, formulas and looks, and how Replace and ReplaceAll change what they
 * find. The sheets are small and are read back as shown, as typed or by the kind of their values.
 * Formulas beside the data show whether results are computed anew, and Undo shows what makes up
 * one step.
 */
#include "model/formula/formula_cell.h"
#include "model/host_refusals.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/fill_selection.h"
#include "sheet/editing/paste_text.h"
#include "sheet/editing/search.h"
#include "sheet/editing/sort_cells.h"
#include "support/sample_database.h"
#include "support/test_host.h"
#include "support/test_sheet.h"
#include "values/date.h"
#include "values/numbers.h"

namespace {

TEST(Sort, PutsEmptyCellsFirstAndTextsLast) {
    const TestSheet sheet;
    PasteText(*sheet, L"3\t1\r\t2\rb\t3\r1\t4\ra\t5\r3\t6");
    sheet.Enter(L"D1", L"=B1*10");
    EXPECT_EQ(sheet.Shown(L"D1"), L"10");
    const tsRange columns = tsRange::OfLines(Axis::kColumns, 1, 2);

    // Column A ascending gives the empty cell, 1, both 3s, a and b. The second key, descending,
    // puts the 3 beside 6 before the 3 beside 1. D1 lies outside the sorted columns, so it keeps
    // its reference to B1 and now shows 2 * 10.
    SortLines(*sheet, Axis::kRows, columns, std::vector<tsSortKey>{{1, true}, {2, false}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"B1:B6")), L"2\r4\r6\r1\r5\r3\r");
    EXPECT_EQ(sheet.Shown(L"D1"), L"20");

    // The key column C is empty, so the rows keep their order. The sort of columns then takes row
    // 2 alone and turns 1, 4 into 4, 1, leaving row 1 as it was.
    SortLines(*sheet, Axis::kRows, columns, std::vector<tsSortKey>{{3, true}});
    SortLines(*sheet, Axis::kColumns, Block(L"A2:B2"), std::vector<tsSortKey>{{2, false}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:B2")), L"\t2\r4\t1\r");
}

TEST(Sort, EqualRowsKeepTheirOrderSoThatOneSortRefinesAnother) {
    const TestSheet sheet;
    PasteText(*sheet, L"north\t3\rsouth\t1\rnorth\t2\r\t9\rsouth\t4\rnorth\t1\r\t8\rsouth\t2");
    // The minor key is sorted first and the major one last, so the second sort must leave equal
    // names in the order of their numbers.
    for (const int32_t column : {2, 1}) {
        SortLines(*sheet, Axis::kRows, Block(L"A1:B8"), std::vector<tsSortKey>{{column, true}});
    }
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:B8")),
              L"\t8\r\t9\rnorth\t1\rnorth\t2\rnorth\t3\rsouth\t1\rsouth\t2\rsouth\t4\r");
    // A descending sort reverses the names but not the rows within one name, so south still runs
    // 1, 2, 4.
    SortLines(*sheet, Axis::kRows, Block(L"A1:B8"), std::vector<tsSortKey>{{1, false}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:B8")),
              L"south\t1\rsouth\t2\rsouth\t4\rnorth\t1\rnorth\t2\rnorth\t3\r\t8\r\t9\r");
}

TEST(Sort, OfAWholeColumnLeavesItsFrozenTitleWhoeverMayChangeThat) {
    const TestSheet sheet;
    PasteText(*sheet, L"Name\rOak\rElm\rAsh");
    // The frozen row is the title. Sorted along with the others, Name would come between Elm and
    // Oak.
    sheet->CreateSplit(Axis::kRows, 1, 30);
    sheet->FreezePanes(false);
    SortLines(*sheet, Axis::kRows, tsRange::OfLines(Axis::kColumns, 1, 1), std::vector<tsSortKey>{{1, true}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:A4")), L"Name\rAsh\rElm\rOak\r");
}

TEST(Sort, KeepsNumbersInOrderAmongDatesAndBooleans) {
    const TestSheet sheet;
    PasteText(*sheet, L"5\r12/31/2020\r3\r1/1/2020\r9\rTrue\r10:30:00\r7\r09:30:00");
    SortLines(*sheet, Axis::kRows, Block(L"A1:A9"), std::vector<tsSortKey>{{1, true}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:A9")),
              L"True\r3\r5\r7\r9\r09:30:00\r10:30:00\r1/1/2020\r12/31/2020\r");
}

// Who has no marks yet has an average that is no number, and the others stayed out of order.
TEST(Sort, PutsTheAverageOfNothingBeforeAllNumbers) {
    const TestSheet sheet;
    // The dollar signs hold the formulas to the empty C1:C2 wherever the sort puts them. Their
    // three results fill A1:A3 in ascending and A6:A8 in descending order, so the checks read the
    // other five cells only.
    PasteText(*sheet, L"=AVERAGE(C$1:C$2)\r5\r=AVERAGE(C$1:C$2)\r1/1/2020\r-7\r18\r=AVERAGE(C$1:C$2)\r3");
    SortLines(*sheet, Axis::kRows, Block(L"A1:A8"), std::vector<tsSortKey>{{1, true}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A4:A8")), L"-7\r3\r5\r18\r1/1/2020\r");
    SortLines(*sheet, Axis::kRows, Block(L"A1:A8"), std::vector<tsSortKey>{{1, false}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:A5")), L"1/1/2020\r18\r5\r3\r-7\r");
}

// 100A once came after all numbers that are kept as texts, as those have an apostrophe that nobody sees.
TEST(Sort, PutsArticleNumbersInTheOrderThatTheyShow) {
    const TestSheet sheet;
    PasteText(*sheet, L"'101\r100A\r'007\r'100\r20B\r5");
    // The number 5 precedes the texts, which compare character by character without their
    // apostrophe: 100 is the beginning of 100A, and 101 comes before 20B as 1 is less than 2.
    SortLines(*sheet, Axis::kRows, Block(L"A1:A6"), std::vector<tsSortKey>{{1, true}});
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:A6")), L"5\r'007\r'100\r100A\r'101\r20B\r");
}

TEST(Sort, CellsKeepTheirLookAndUndoRestoresHiddenOnes) {
    const TestSheet sheet;
    PasteText(*sheet, L"3\r2\r1");
    sheet->ApplyStyle(Block(L"A1:G1"), {.font = {.size = 7}});
    sheet->ShowLine(Axis::kRows, 3, false);
    // The 3 takes its size 7 along from A1 to A3, although row 3 is hidden, and A1 gets the
    // default look.
    SortLines(*sheet, Axis::kRows, Block(L"A1:A3"), std::vector<tsSortKey>{{1, true}});
    EXPECT_EQ(sheet->GetCellStyle(At(L"A3")).font.size, 7);
    EXPECT_EQ(sheet->GetCellStyle(At(L"A1")), sheet->Styles().default_cell);

    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"A3"), L"1");
    // Undo must give the look back to the range A1:G1 as a whole, with no cell keeping a style of
    // its own.
    EXPECT_TRUE(sheet->SaveCellStyles().empty());
}

// A program has hidden it so, and no edit across it may bring it to light.
TEST(Sort, AndOtherEditsLeaveARowWithoutHeightHidden) {
    const TestSheet sheet;
    PasteText(*sheet, L"1\r2\r3");
    sheet->ApplyStyle(Block(L"A1:A3"), {.wrap = tsFlag::kOn});
    sheet->SetLineSize(Axis::kRows, 2, 0);
    sheet.Select(L"A1:A3");
    SortLines(*sheet, Axis::kRows, Block(L"A1:A3"), std::vector<tsSortKey>{{1, false}});
    FillCurrentRange(*sheet, Axis::kRows);
    sheet->AutoFitSelectedRows();
    ClearSelection(*sheet, {});
    EXPECT_EQ(sheet->GetRowHeight(2, Zoom::kUnzoomed), 0);
}

TEST(Sort, LeavesRowsAsTallAsTheyAreWhichFillMakesFitTheirTexts) {
    const TestSheet sheet;
    PasteText(*sheet, L"1\tb\r2\ta");
    sheet->ApplyStyle(Block(L"B1:B3"), {.wrap = tsFlag::kOn});
    sheet.Enter(L"B1", std::wstring(L"a text of several lines ") + std::wstring(60, L'w'));
    const auto height = [&](int32_t row) { return sheet->GetRowHeight(row, Zoom::kUnzoomed); };
    const int32_t one_line = height(2);
    ASSERT_GT(height(1), one_line);
    // The long text goes to row 2, which keeps the height of one line. Fill then copies it from B2
    // to B3 and makes that row as tall as row 1 still is.
    SortLines(*sheet, Axis::kRows, Block(L"A1:B2"), std::vector<tsSortKey>{{1, false}});
    EXPECT_EQ(height(2), one_line);
    sheet.Select(L"B2:B3");
    FillCurrentRange(*sheet, Axis::kRows);
    EXPECT_EQ(height(3), height(1));
}

TEST(Search, FindsValuesOrFormulasInColumnOrder) {
    const TestSheet sheet;
    PasteText(*sheet, L"12\t=A1+A2\r123\t12");
    using Cells = std::vector<tsCellPosition>;
    // Column A holds 12 and 123, column B shows 135 and 12. Without the last flag of tsSearchText
    // a text has to match the whole cell, so 123 is no match for 12.
    const tsSearch twelve{tsSearchText{L"12"}};
    EXPECT_EQ(Search(*sheet, twelve).cells, Cells({At(L"A1"), At(L"B2")}));
    EXPECT_EQ(Search(*sheet, {tsSearchText{L"3", false, true}}).cells, Cells({At(L"A2"), At(L"B1")}));
    // With the second flag the text of the formula counts. It matches without its equals sign and
    // in small letters as well.
    EXPECT_EQ(Search(*sheet, {tsSearchText{L"a1+a2", true}}).cells, Cells({At(L"B1")}));
    EXPECT_EQ(FindNext(*sheet, twelve, At(L"A1"), false), At(L"B2"));
    // The last argument lets the search go on from the start of the sheet. Without it, nothing
    // follows B2.
    EXPECT_EQ(FindNext(*sheet, twelve, At(L"B2"), false), std::nullopt);
    EXPECT_EQ(FindNext(*sheet, twelve, At(L"B2"), true), At(L"A1"));
}

// Random numbers are new after every change, and a sheet may have very many of them.
TEST(Search, ComputesNoFormulaBehindTheNextMatch) {
    const TestSheet sheet;
    PasteText(*sheet, L"bolt\rnut\r=RANDOM\rnut");
    sheet.Enter(L"C1", L"a change");
    const tsSearch search{.text = tsSearchText{.text = VText(L"nut")}};
    EXPECT_EQ(FindNext(*sheet, search, At(L"A1"), true), At(L"A2"));
    // Looks at the formula itself, as asking the cell for its value could compute it and spoil the
    // check.
    const auto state = [&] { return AsFormula(sheet->GetCellData(At(L"A3")))->GetState(); };
    EXPECT_NE(state(), tsFormulaState::kSettled);
    EXPECT_EQ(FindNext(*sheet, search, At(L"A2"), true), At(L"A4"));
    EXPECT_EQ(state(), tsFormulaState::kSettled);
}

// A program finds it also by what it has read from the cell.
TEST(Search, FindsAnArticleNumberThatIsKeptAsText) {
    const TestSheet sheet;
    sheet.Enter(L"A2", L"'007");
    for (const wchar_t* text : {L"007", L"'007"})
        EXPECT_EQ(FindNext(*sheet, {tsSearchText{text}}, {1, 1}, false), At(L"A2")) << text;
    // The apostrophe alone is no match, as only a search for the whole entry may include it.
    // Otherwise the replacement would write x007.
    EXPECT_TRUE(ReplaceAll(*sheet, {tsSearchText{L"'", false, true}}, {L"x"}).cells.empty());
    ReplaceAll(*sheet, {tsSearchText{L"007"}}, {L"008"});
    // As a number this would show 8, so the cell has stayed a text.
    EXPECT_EQ(sheet.Shown(L"A2"), L"008");
}

TEST(Search, AColourOfEvenRowsMatchesThoseRowsOnly) {
    const TestSheet sheet;
    sheet->ApplyStyle(Block(L"A1:B5"), {.back_color = {1, 2}});
    const tsSearch search{
        .style = tsSearchStyle{{.back_color = {1, 9}}, {.even_back_color = true, .odd_back_color = true}}};
    // Even rows have colour 1 and odd ones 2. The search asks for 1 and 9, so no odd row fits.
    EXPECT_EQ(Search(*sheet, search).ranges, VCellRangeList({Block(L"A2:B2"), Block(L"A4:B4")}));
    EXPECT_EQ(Replace(*sheet, search, {.style = {.back_color = {5, 5}}}, At(L"A1")), At(L"A2"));
    EXPECT_EQ(sheet->GetCellStyle(At(L"A2")).back_color.even, 5u);

    // Without a colour for the odd rows, nothing in them would differ.
    const auto even_rows = [](uint32_t color) {
        return tsSearch{.style = tsSearchStyle{{.back_color = {color, 0}}, {.even_back_color = true}}};
    };
    // A2 shows colour 5 by now, but ranges still names the rows of the range style whole, even
    // where a cell has a look of its own.
    EXPECT_EQ(Search(*sheet, even_rows(1)).ranges, VCellRangeList({Block(L"A2:B2"), Block(L"A4:B4")}));
    EXPECT_TRUE(Search(*sheet, even_rows(7)).ranges.empty());
    EXPECT_EQ(FindNext(*sheet, even_rows(1), At(L"A2"), false), At(L"A4"));

    // The odd rows take the colour too, as they would show the former one once they have been moved down.
    ReplaceAll(*sheet, even_rows(1), {.style = {.back_color = {3, 3}}});
    EXPECT_EQ(sheet->GetCellStyle(At(L"A3")).back_color, (tsColorPair{3, 2}));
    EXPECT_EQ(sheet->Styles().range_styles.GetCount(), 1);
}

TEST(Search, AStyleIsFoundInEveryCellThatShowsIt) {
    const TestSheet sheet;
    sheet->ApplyStyle(Block(L"B2:C5"), {.back_color = {1, 1}});
    sheet->ApplyStyle(Block(L"B3:C4"), {.back_color = {2, 2}});
    sheet->ApplyStyle(Block(L"A9"), {.back_color = {1, 1}});
    const tsSearch search{
        .style = tsSearchStyle{{.back_color = {1, 1}}, {.even_back_color = true, .odd_back_color = true}}};
    // The block is given whole, although B3:C4 within it shows another colour. FindNext goes by
    // what each cell shows, so below it stops at B2, B5, C2 and C5 and then begins again at the
    // top to reach A9.
    EXPECT_EQ(Search(*sheet, search).ranges, VCellRangeList({Block(L"B2:C5")}));
    EXPECT_EQ(Search(*sheet, search).cells, std::vector({At(L"A9")}));
    std::vector<tsCellPosition> found{At(L"B1")};
    for (int left = 5; left > 0; --left) found.push_back(*FindNext(*sheet, search, found.back(), true));
    EXPECT_EQ(found, (std::vector{At(L"B1"), At(L"B2"), At(L"B5"), At(L"C2"), At(L"C5"), At(L"A9")}));

    const tsReplacement other{.style = {.back_color = {3, 3}}};
    EXPECT_EQ(Replace(*sheet, search, other, At(L"A9")), At(L"A9"));
    // A9 itself no longer matches, so the search goes on to the next column.
    EXPECT_EQ(Replace(*sheet, search, other, At(L"A9")), At(L"B2"));
    ReplaceAll(*sheet, search, other);
    EXPECT_EQ(FindNext(*sheet, search, At(L"A1"), true), std::nullopt);
    const auto count_steps = [&] {
        size_t count = 0;
        for (; sheet->UndoMgr().CanUndo(); ++count) sheet->UndoMgr().Undo();
        while (sheet->UndoMgr().CanRedo()) sheet->UndoMgr().Redo();
        return count;
    };
    const size_t steps = count_steps();
    ReplaceAll(*sheet, search, other);
    EXPECT_EQ(count_steps(), steps) << "nothing was found any more";
    EXPECT_EQ(sheet->GetCellStyle(At(L"C4")).back_color.even, 2u);
    EXPECT_EQ(sheet->GetCellStyle(At(L"C5")).back_color.even, 3u);
    EXPECT_EQ(sheet->GetCellStyle(At(L"C4")).back_color.even, 2u);
}

TEST(Search, AStyleMatchesWhatIsShown) {
    const TestSheet sheet;
    tsStyleFace searched{};
    searched[kFaceBold] = tsFlag::kOn;
    const tsSearch search{.style = tsSearchStyle{{.font = {.face = searched}}, {.face = true}}};
    tsCellStyle only_bold;
    only_bold.font.face[kFaceBold] = tsFlag::kOn;
    sheet->ApplyStyle(Block(L"B2"), only_bold);
    sheet->ApplyStyle(Block(L"D1:D200"), only_bold);
    EXPECT_EQ(Search(*sheet, search).cells, std::vector({At(L"B2")}));
    EXPECT_EQ(Search(*sheet, search).ranges, VCellRangeList({Block(L"D1:D200")}));
    // The empty face takes the bold away, so B2 drops out and the next match is the first cell of
    // the range.
    EXPECT_EQ(Replace(*sheet, search, {.style = {.font = {.face = tsStyleFace{}}}}, At(L"A1")), At(L"B2"));
    EXPECT_EQ(FindNext(*sheet, search, At(L"A1"), true), At(L"D1"));
}

TEST(Replace, ChangesTheCellItStartsAtAndWhatDependsOnIt) {
    const TestSheet sheet;
    PasteText(*sheet, L"1212\t=A1\t=B1");
    EXPECT_EQ(sheet.Shown(L"C1"), L"1212");
    EXPECT_EQ(Replace(*sheet, {tsSearchText{L"1", false, true}}, {L"x"}, At(L"A1")), At(L"A1"));
    EXPECT_EQ(sheet.Shown(L"C1"), L"x2x2");
    // The text x2x2 in A1 holds no A1, so the search passes on to B1, where =A1 becomes =7, and C1
    // follows.
    Replace(*sheet, {tsSearchText{L"A1", true, true}}, {L"7"}, At(L"A1"));
    EXPECT_EQ(sheet.Shown(L"C1"), L"7");
}

TEST(Replace, SeesADateWithATimeAsItIsEdited) {
    const TestSheet sheet;
    const auto timestamp = [](DateRecord date) { return std::make_unique<VLong8>(VDate(date).GetSeconds()); };
    sheet->SetCellValue(At(L"A1"), timestamp({1, 6, 2020}));
    sheet->SetCellValue(At(L"A2"), timestamp({1, 5, 2021}));
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1")), L"06/01/2020 0:00:00\r");
    // The text 06/01/2020 0:00:00 becomes 06/01/2022 0:00:00 and is read back as a number of
    // seconds. A2 has another year and is not touched.
    ReplaceAll(*sheet, {tsSearchText{L"2020", false, true}}, {L"2022"});
    // The replaced number must not become a text, with which nothing could be computed.
    EXPECT_EQ(sheet->GetCellValueCopy(At(L"A1"))->CompareTo(*timestamp({1, 6, 2022})), 0);
    EXPECT_EQ(sheet->GetValueKindAt(At(L"A1")), ValueKind::kLong8);
    EXPECT_EQ(sheet->GetValueKindAt(At(L"A2")), ValueKind::kLong8);
}

TEST(Replace, KeepsFormulasAndNumbersWhatTheyAreInOneStep) {
    const TestSheet sheet;
    PasteText(*sheet, L"1250\r300\r12\r'300\r=SUM(A1:A4)");
    EXPECT_EQ(sheet.Shown(L"A5"), L"1562");
    const auto replace = [&](const wchar_t* text, const wchar_t* by, bool in_formulas) {
        return ReplaceAll(*sheet, {tsSearchText{text, in_formulas, true}}, {by}).cells.size();
    };
    // A5 shows 1562, but that is the result of a formula and not replaced, and 1250 holds no 15.
    EXPECT_EQ(replace(L"15", L"16", false), 0u);
    // The number in A2 and the text in A4 both change, but only the number enters the sum: 1250 +
    // 400 + 12 = 1662.
    EXPECT_EQ(replace(L"300", L"400", false), 2u);
    EXPECT_EQ(sheet->GetValueKindAt(At(L"A4")), ValueKind::kString);
    EXPECT_EQ(sheet.Shown(L"A5"), L"1662");
    EXPECT_EQ(replace(L"A4", L"A2", true), 1u);
    EXPECT_EQ(sheet.Shown(L"A5"), L"1650");
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Typed(L"A5"), L"=SUM(A1:A4)");
    sheet->UndoMgr().Undo();
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A2:A4")), L"300\r12\r'300\r");
    EXPECT_EQ(sheet.Shown(L"A5"), L"1562");
    // What replaces a text is a text.
    sheet.Enter(L"A3", L"15 CR");
    replace(L" CR", L"", false);
    // The 15 left in A3 is still a text, so the sum is 1250 + 300.
    EXPECT_EQ(sheet.Shown(L"A5"), L"1550");

    sheet->ApplyStyle(Block(L"C1:C9"), {.back_color = {1, 1}});
    sheet->ApplyStyle(Block(L"E1"), {.back_color = {1, 1}});
    // With an empty history, the one Undo below has to restore the range and the single cell
    // together.
    sheet->UndoMgr().Clear();
    ReplaceAll(
        *sheet,
        {.style = tsSearchStyle{{.back_color = {1, 1}}, {.even_back_color = true, .odd_back_color = true}}},
        {.style = {.back_color = {2, 2}}});
    EXPECT_EQ(sheet->GetCellStyle(At(L"C4")).back_color.even, 2u);
    sheet->UndoMgr().Undo();
    for (const wchar_t* cell : {L"C4", L"E1"})
        EXPECT_EQ(sheet->GetCellStyle(At(cell)).back_color, tsColorPair::Both(1)) << cell;
}

TEST(Replace, TakesTheWildcardForAnOrdinaryCharacter) {
    const TestSheet sheet;
    PasteText(*sheet, L"annex\rann@x\r42\r4@");
    // As a wildcard pattern, ann@ would match annex and 4@ would match 42. The second pass, for
    // whole cells, must find nothing left to change.
    for (const bool part_of_cell : {true, false}) {
        ReplaceAll(*sheet, {tsSearchText{L"ann@", false, part_of_cell}}, {L"bob@"});
        ReplaceAll(*sheet, {tsSearchText{L"4@", false, part_of_cell}}, {L"five"});
        EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:A4")), L"annex\rbob@x\r42\rfive\r");
    }
}

// If only the beginning of a long text counted, other cells would be changed, too.
TEST(Replace, TakesTheWholeTextHoweverLongAndOften) {
    const TestSheet sheet;
    const std::wstring clause(300, L'x');
    const auto set = [&](const wchar_t* cell, const std::wstring& text) {
        sheet->SetCellValue(At(cell), std::make_unique<VText>(text), tsEntry::kRaw);
    };
    set(L"A1", clause + L"1");
    set(L"A2", clause + L"2");
    set(L"A3", std::wstring(3000, L'a'));
    // The texts of A1 and A2 differ in their 301st character only.
    EXPECT_EQ(ReplaceAll(*sheet, {tsSearchText{clause + L"2", false, true}}, {clause + L"3"}).cells,
              std::vector{At(L"A2")});
    EXPECT_EQ(sheet->GetCellText(At(L"A2")).ToWide(), clause + L"3");
    ReplaceAll(*sheet, {tsSearchText{L"a", false, true}}, {L"b"});
    EXPECT_EQ(sheet->GetCellText(At(L"A3")).ToWide(), std::wstring(3000, L'b'));
}

// A number stands for the name that the host does not give now. With another digit it would be another
// field's.
TEST(Replace, LeavesFieldsAloneThatTheHostDoesNotName) {
    const SampleDatabase database;
    TestSheet sheet;
    sheet.Enter(L"A1", L"=[Products]Price*2");
    TestHost().Services().Refuse(Service::kDescribeField, 1000);
    const StHostRefusals refusals;
    ReplaceAll(*sheet, {tsSearchText{L"2", true, true}}, {L"3"});
    // The host has to give names again before Typed reads the formula, which must be as it was,
    // down to the 2.
    TestHost().Services().Refuse(Service::kDescribeField, 0);
    EXPECT_TRUE(refusals.Any());
    EXPECT_EQ(sheet.Typed(L"A1"), L"=[Products]Price*2");
}

}  // namespace
