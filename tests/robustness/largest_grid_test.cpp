// What is asked of all the lines of the largest grid is done at the cost of its content, or else refused.

#include "model/styles/styled_text.h"
#include "robustness/heap_blocks.h"
#include "robustness/scripted_area.h"
#include "robustness/watchdog.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/line_looks.h"
#include "sheet/printing/page_breaks.h"
#include "support/printer_defaults.h"
#include "support/scratch_folder.h"

namespace {

// Starts from a sheet of 268435455 columns and as many rows in which A1 alone has content, the
// number 5. Work that follows the content is done at once on it, while work that follows the line
// count shows in the watchdog.
class LargestGrid : public testing::Test {
protected:
    LargestGrid() {
        area_.Variable(L"last") = devhost::Value::Long(268435455);
        area_.Run("SetSheetProperty $s $ColumnCount $last \n SetSheetProperty $s $RowCount $last");
        area_.Run("SetCellReal $s 1 1 5");
    }

    // Compares what the script prints, and runs it inside the watchdog, so that a right answer
    // that comes too late does not pass.
    void ExpectOutput(std::string_view script, std::string_view output) {
        watchdog_.Run([&] { EXPECT_EQ(area_.Run(script), output); });
    }

    ScriptedArea area_;
    Watchdog watchdog_;
};

TEST_F(LargestGrid, RefusesWorkOnEveryLineAndChangesNothing) {
    // The number in the last row makes the content of column 1 reach over the whole height. The
    // block is copied first, while a single cell is at stake, and the selected column is what the
    // commands without a SelectRows of their own work on.
    area_.Run("block = SelectionToBlob $s \n SetCellReal $s 1 $last 1 \n SelectColumns $s 1 1 0");
    for (const std::string_view script : {
             "SetRowsHeight $s 1 $last 30",
             "SetRangeAttribute $s 1 1 $last 1 100 30",
             "CellsToArray $s 1 1 1 $numbers $last",
             "SortByColumn $s 1 2",
             "BlobToSelection $s $block 1 1 1 1",
             "RunAreaCommand $s $FillDown",
             "RunAreaCommand $s $FitRows",
             "RunAreaCommand $s $HideRows",
             "SelectRows $s 2 $last 0 \n RunAreaCommand $s $RowHeight",
             "SelectRows $s 2 $last 0 \n RunAreaCommand $s $DefaultRowHeight",
         }) {
        watchdog_.Run([&] { EXPECT_EQ(area_.Try(script), kErrorCommandFailed) << script; });
    }
    // A2 would hold a copy of the 5 if filling down had begun before it was refused.
    ExpectOutput("print GetCellReal $s 1 1 \n print GetCellValueType $s 1 2", "5|0");
    // No row may have been given a height or been hidden on the way to a refusal, so no row has
    // anything stored for it.
    EXPECT_TRUE(area_.Sheet().Lines(Axis::kRows).GetStoredLines().IsEmpty());
}

TEST_F(LargestGrid, ShowsAllRows) {
    area_.Run("SelectRows $s 7 7 0 \n RunAreaCommand $s $HideRows");
    // Without this the last expectation would also hold if hiding had done nothing.
    ASSERT_FALSE(area_.Sheet().IsRowShown(7));
    ExpectOutput("SelectRows $s 1 $last 0 \n RunAreaCommand $s $ShowRows", "");
    EXPECT_TRUE(area_.Sheet().IsRowShown(7));
}

TEST_F(LargestGrid, SumsRowsThatCrossTheLinkedRange) {
    // UAAAAA is column 249984151, so the range takes in the 5 of A1, the linked 1 and 2 in column
    // 2 and the 100 in column 200000000: 5 + 1 + 2 + 100 = 108.
    ExpectOutput(R"script(
        list = [1 2]
        DeleteColumns $s 9 1
        DeleteRows $s 9 2
        InsertArrayColumns $s 2 1 ["list"]
        SetCellReal $s 1 1 5
        SetCellReal $s 200000000 1 100
        SetCellFormula $s 1 9 "=SUM(RANGE(\"A1\";\"UAAAAA2\"))"
        print GetCellReal $s 1 9
    )script",
                 "108");
}

TEST_F(LargestGrid, FindsFarPageBreaksWithoutWalkingThePagesBefore) {
    constexpr int32_t kRoom = 100;
    // Two rows of 70 do not fit together into a room of 100, and row 333 is lower than the others.
    // With the break set by hand at 202, the pages differ in length, and a break cannot be found
    // by mere division.
    area_.Run("SetRowsHeight $s 40 41 70 \n SetRowsHeight $s 333 333 3");
    tsTessera& sheet = area_.Sheet();
    TogglePageBreak(sheet, Axis::kRows, 202);
    std::vector<int32_t> breaks = FindPageBreaks(sheet, Axis::kRows, kRoom, 500);
    for (int32_t from = 1; from <= 500; ++from) {
        // What is left in the list are the breaks from `from` on, and a search that starts there
        // has to find just these. Once `from` is 203, for example, the 202 has been erased.
        std::erase(breaks, from - 1);
        ASSERT_EQ(FindPageBreaks(sheet, Axis::kRows, kRoom, 500, from), breaks) << from;
    }
    // A hundred rows are asked for, but a hundred million come before them.
    watchdog_.Run(
        [&] { EXPECT_FALSE(FindPageBreaks(sheet, Axis::kRows, kRoom, 100000100, 100000000).empty()); });
}

TEST_F(LargestGrid, DrawsThePageBreaksOfLinesThatZoomingOutLeavesWithoutSize) {
    // A height of 1 at a zoom of 25 percent is a quarter of a unit. If that comes to nothing,
    // drawing row after row until the window is full would go through all of them.
    area_.Run(R"(
        SetRowsHeight $s 0 0 1
        SetAreaOption $s $Zoom 25
        RunAreaCommand $s $ShowPageBreaks
    )");
    area_.Sheet().SetLineCount(Axis::kRows, kEndOfSheet - 1);
    watchdog_.Run([&] { area_.Draw(); });
}

// A document of a few bytes could keep the printer busy for minutes.
TEST_F(LargestGrid, PrintsNoPageOfMillionsOfCells) {
    PrinterDefaults printer_defaults;
    const ScratchFolder folder;
    area_.Variable(L"path") = devhost::Value::Text(folder.Path(L"job.ps"));
    // These are 256 million cells of size 1, and the number in the last one makes the content
    // reach into the far corner.
    area_.Run(
        "SetSheetProperty $s $ColumnCount 16000 \n SetSheetProperty $s $RowCount 16000 \n"
        "SetColumnsWidth $s 0 0 1 \n SetRowsHeight $s 0 0 1 \n SetCellReal $s 16000 16000 1 \n"
        "SetPrintOption $s $Scale 1 \"\" \n SetPrintOption $s $Destination 5 $path");
    watchdog_.Run([&] { EXPECT_EQ(area_.Try("PrintSheet $s"), kErrorCommandFailed); });
}

TEST_F(LargestGrid, DrawsBordersOverLinesWithoutSize) {
    // The borders are applied while the lines still have a size. Without it, all lines lie at the
    // same place, and none of them brings the drawing nearer to the edge of the window.
    area_.Run(R"(
        SetBorderLines $s 63 1 0
        ApplyBorders $s 1 1 $last $last
        SetColumnsWidth $s 0 0 0
        SetRowsHeight $s 0 0 0
    )");
    watchdog_.Run([&] { area_.Draw(); });
}

TEST_F(LargestGrid, SpillsAndCopiesATextOverLinesWithoutSize) {
    area_.Run(R"(
        SetColumnsWidth $s 0 0 0
        SetColumnsWidth $s 2 2 9
        SetColumnsWidth $s $last $last 20
        SetCellText $s 2 1 "too wide"
        SetCellReal $s 3 2 1
        SelectRange $s 1 1 $last 2 0
    )");
    // The text needs 50 more than its 9. In row 1 the blank columns without width let it through
    // to the last one, which adds 20 and makes 29. In row 2 the number in column 3 stops it at
    // once, so it stays at 9.
    const auto width_in_row = [&](int32_t row) {
        const tsTextOverflow overflow = {.before = true, .after = true, .excess = 50};
        return area_.Sheet().ExtendTextRect({2, row}, {0, 0, 9, 9}, overflow, Zoom::kUnzoomed).width;
    };
    watchdog_.Run([&] {
        EXPECT_EQ(width_in_row(1), 29);
        EXPECT_EQ(width_in_row(2), 9);
    });
    // The last column loses its width too, and a number at the far end of the selection gives the
    // cut something to find there.
    ExpectOutput("SetColumnsWidth $s $last $last 0 \n SetCellReal $s $last 2 1 \n CutSelection $s 1 1 1 1",
                 "");
}

TEST_F(LargestGrid, CutsASelectionThatLostAllItsRows) {
    // The selection was made before the rows went, so the cut finds it pointing to rows that no
    // longer exist.
    ExpectOutput("SelectAll $s 0 \n SetSheetProperty $s $RowCount 0 \n CutSelection $s 1 1 1 1", "");
}

TEST_F(LargestGrid, CopiesNoTextThatNobodyCouldUse) {
    area_.Run("SetRangeAttribute $s 2 1 $last 2 1 1");
    // Two rows of this width have 536870910 cells, and even blank ones would need a separator
    // each. The answer is no text at all, rather than a part of it.
    watchdog_.Run([&] { EXPECT_EQ(TextOfCells(area_.Sheet(), {1, 1, 268435455, 2}), std::nullopt); });
}

TEST_F(LargestGrid, KeepsNothingForLinesThatStayAsTheyAre) {
    area_.Run("SetRowsHeight $s 7 7 50 \n SelectRange $s 2 1 2 200000 0");
    const int32_t blocks = CountHeapBlocks();
    area_.Run("RunAreaCommand $s $DefaultRowHeight");
    // Of the 200000 selected rows, row 7 alone has a height of its own. A block for each row would
    // exceed this bound by far, and undoing has to bring back the 50 nevertheless.
    EXPECT_LT(CountHeapBlocks() - blocks, 1000);
    ExpectOutput("RunAreaCommand $s $Undo \n print GetRowHeight $s 7", "50");
}

TEST_F(LargestGrid, ReadsBackALinkedColumnThatWasPushedFarOut) {
    // As many columns as are selected, 268435455, go in before the first, which pushes the linked
    // column from 2 to 268435457. Its second element, 8, must be found there after saving and
    // opening.
    ExpectOutput(R"(
        list = [7 8]
        DeleteColumns $s 9 1
        InsertArrayColumns $s 2 1 ["list"]
        SelectRange $s 1 1 $last 1 0
        RunAreaCommand $s $InsertColumns
        saved = DocumentToBlob $s
        BlobToDocument $s $saved
        print GetCellReal $s 268435457 2
    )",
                 "8");
}

TEST_F(LargestGrid, InsertsNoMoreLinesThanAGridCanHave) {
    // The highest count is kEndOfSheet - 1, so there is room for one more row. Two are refused,
    // and one moves the 5 from row 1 to row 2.
    area_.Sheet().SetLineCount(Axis::kRows, kEndOfSheet - 2);
    EXPECT_EQ(area_.Try("SelectRows $s 1 2 0 \n RunAreaCommand $s $InsertRows"), kErrorBadInsertCount);
    ExpectOutput("SelectRows $s 1 1 0 \n RunAreaCommand $s $InsertRows \n print GetCellReal $s 1 2", "5");
}

TEST_F(LargestGrid, InsertedColumnsTakeTheStyleOfACell) {
    // Column 100000000 lies amid the 200000000 that are inserted at column 2, between two cells
    // that both have the attribute.
    ExpectOutput(R"(
        SetSheetProperty $s $ColumnCount 5
        SetCellAttribute $s 1 1 22 1
        SetCellAttribute $s 2 1 22 1
        InsertColumns $s 2 200000000
        print GetCellAttribute $s 100000000 1 22
    )",
                 "1");
}

}  // namespace
