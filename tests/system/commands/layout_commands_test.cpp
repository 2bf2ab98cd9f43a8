// Columns, rows, panes and the selection.

#include "devhost/window/area_window.h"
#include "system/command_fixture.h"

namespace {

using LineCommands = CommandTest;
using SelectionCommands = CommandTest;

TEST_F(LineCommands, SizesTitlesAndProperties) {
    ExpectOutputs({
        {"SetColumnsWidth $s 0 0 50\nSetColumnsWidth $s 2 3 0\nprint GetColumnWidth $s 0\n"
         "print GetColumnWidth $s 1\nprint GetColumnWidth $s 3",
         "50|50|0"},
        {"SetRowsHeight $s 4 4 32000\nprint GetRowHeight $s 4\nprint GetCellAttribute $s 1 4 101",
         "32000|32000"},
        {"SetRangeAttribute $s 1 1 2147483647 1 100 60\n"
         "SetRangeAttribute $s 9 1 2147483647 1 100 70\nprint GetColumnWidth $s 0\n"
         "print GetColumnWidth $s 2048",
         "60|70"},
        {"SetColumnTitle $s 27 \"Name\"\nGetColumnTitle $s 27 $t\nprint $t\n"
         "SetColumnTitle $s 27 \"\"\nGetColumnTitle $s 27 $t\nprint $t",
         "Name|AA"},
        {"SetRowTitle $s 2 \"Sum\"\nprint GetRowTitle $s 2\nprint GetRowTitle $s 3", "Sum|3"},
        {"SetSheetProperty $s $Modified 256\nprint GetSheetProperty $s $Modified\n"
         "SetSheetProperty $s $Restricted 5\nprint GetSheetProperty $s $Restricted\n"
         "print GetSheetProperty $s $Modified\nprint GetSheetProperty $s $PictureCount",
         "0|1|1|0"},
        {"SetSheetProperty $s $ColumnCount 0\nInsertColumns $s 5 2\nprint GetSheetProperty $s $ColumnCount",
         "2"},
    });
    ExpectErrors({{"SetSheetProperty $s $ColumnCount -1", kErrorColumnOutside},
                  {"SetSheetProperty $s $RowCount 268435456", kErrorRowOutside},
                  {"SetSheetProperty $s $PictureCount 0", kErrorReadOnlyOption},
                  {"SetSheetProperty $s 5 0", kErrorBadSelector},
                  {"GetSheetProperty $s 5", kErrorBadSelector},
                  {"SetColumnsWidth $s 0 1 10", kErrorColumnOutside},
                  {"SetColumnsWidth $s 1 1 32001", kErrorBadWidth},
                  {"SetRowsHeight $s 2 1 10", kErrorRowOutside},
                  {"SetRowsHeight $s 1 1 -1", kErrorBadHeight},
                  {"GetColumnWidth $s 3", kErrorColumnOutside},
                  {"SetColumnTitle $s 2147483647 \"x\"", kErrorColumnOutside},
                  {"GetRowTitle $s 0", kErrorRowOutside}});
}

TEST_F(LineCommands, CountsThatNameNoPlaceAreRefused) {
    ExpectErrors({{"InsertColumns $s 2049 1", kErrorColumnOutside},
                  {"InsertColumns $s 1 0", kErrorBadInsertCount},
                  {"InsertRows $s 2 2147483647", kErrorBadInsertCount},
                  {"DeleteColumns $s 2048 2", kErrorColumnOutside},
                  {"DeleteColumns $s 5 -1", kErrorColumnOutside},
                  {"DeleteRows $s 2 2147483647", kErrorRowOutside},
                  {"DeleteRows $s 5 -1", kErrorRowOutside},
                  {"InsertCells $s 1 1 -1 0", kErrorColumnOutside},
                  {"InsertCells $s 2147483647 1 1 0", kErrorColumnOutside},
                  {"InsertCells $s 1 2 65534 1", kErrorRowOutside},
                  {"DeleteCells $s 1 1 -1 3", kErrorRowOutside},
                  {"InsertCells $s 1 1 1 2", kErrorBadChoice},
                  {"DeleteCells $s 1 1 1 1", kErrorBadChoice}});
    EXPECT_EQ(Run("print GetSheetProperty $s $ColumnCount\nprint GetSheetProperty $s $RowCount"),
              "2048|65535");
}

// A program deletes as many rows as are too many, and that may be none.
TEST_F(LineCommands, ACountOfNoneChangesNothing) {
    Run("SetCellReal $s 2 2 5");
    for (const char* command :
         {"DeleteColumns $s 2 0", "DeleteRows $s 2 0", "InsertCells $s 2 2 0 0", "InsertCells $s 2 2 0 1",
          "DeleteCells $s 2 2 0 2", "DeleteCells $s 2 2 0 3"}) {
        EXPECT_EQ(
            Run(std::string(command) + "\nGetLastError 0 $code $text\nprint $code\nprint GetCellReal $s 2 2"),
            "0|5")
            << command;
    }
}

TEST_F(LineCommands, EachShiftIsOneUndoStep) {
    Run("SelectCell $s 9 9 0\nArrayToCells $s 0 1 1 0 [1 2 3]\nArrayToCells $s 1 1 2 0 [4 5]");
    const std::string look = "\nCellsToArray $s 0 1 1 $a 4\nprint $a\nCellsToArray $s 1 1 1 $a 4\nprint $a";
    for (const auto& [shift, output] : std::initializer_list<Printed>{
             {"InsertColumns $s 2 1", "1 0 2 3|1 4 5 0"},
             {"DeleteColumns $s 1 2", "3 0 0 0|3 0 0 0"},
             {"InsertRows $s 1 1", "0 0 0 0|0 1 4 5"},
             {"DeleteRows $s 2 1", "1 2 3 0|1 5 0 0"},
             {"InsertCells $s 1 1 1 0", "0 1 2 3|0 4 5 0"},
             {"InsertCells $s 1 2 1 1", "1 2 3 0|1 0 4 5"},
             {"DeleteCells $s 1 1 2 2", "3 0 0 0|3 4 5 0"},
             {"DeleteCells $s 1 1 1 3", "4 2 3 0|4 5 0 0"},
         }) {
        EXPECT_EQ(Run(std::string(shift) + look), output) << shift;
        EXPECT_EQ(Run("RunAreaCommand $s $Undo" + look), "1 2 3 0|1 4 5 0") << shift;
    }
}

TEST_F(LineCommands, UndoFindsItsCellAfterShiftsThatAreNotRecorded) {
    Run("SetCellReal $s 1 5 1\nSetAreaOption $s $UndoRecording 0\nInsertRows $s 1 2\nDeleteRows $s 1 1\n"
        "SetAreaOption $s $UndoRecording 1");
    const std::string look = "print GetCellReal $s 1 6";
    EXPECT_EQ(Run(look), "1");
    EXPECT_EQ(Run("RunAreaCommand $s $Undo\n" + look), "0");
}

TEST_F(SelectionCommands, TheCurrentCell) {
    const std::string where = "\nprint $c\nprint $r";
    EXPECT_EQ(Run("SelectAll $s 1\nGetCurrentCell $s $c $r" + where), "0|0");
    EXPECT_EQ(Run("FindNextEmptyCell $s 0 $c $r" + where), "1|1");
    EXPECT_EQ(Run("SetCurrentCell $s 2 3\nMoveCurrentCell $s 0\nMoveCurrentCell $s 1\n"
                  "GetCurrentCell $s $c $r" +
                  where),
              "3|4");
    EXPECT_EQ(Run("GetPreviousCell $s $c $r" + where), "3|3");
    EXPECT_EQ(Run("MoveCurrentCell $s 2\nMoveCurrentCell $s 3\nEndEditing $s\nRefuseEntry $s\n"
                  "SetCellReal $s 2 2 1\nFindNextEmptyCell $s 3 $c $r" +
                  where),
              "2|1");
    EXPECT_EQ(Run("SelectRows $s 5 6 0\nGetCurrentCell $s $c $r" + where), "1|5");
    EXPECT_EQ(Run("SelectCell $s 1 1 0\nSelectCell $s 1 1 2\nGetCurrentCell $s $c $r" + where), "0|0");
    ExpectErrors({{"FindNextEmptyCell $s 4 $c $r", kErrorBadChoice},
                  {"MoveCurrentCell $s -1", kErrorBadDirection},
                  {"SetCurrentCell $s 1 0", kErrorRowOutside}});
}

TEST_F(SelectionCommands, Ranges) {
    ExpectOutputs({
        {"SelectRange $s 1 1 2 2 0\nSelectRange $s 3 1 3 5 1\nprint IsRangeSelected $s 1 1 3 2\n"
         "print IsRangeSelected $s 1 1 3 3\nprint IsCellSelected $s 3 5",
         "1|0|1"},
        {"SelectColumns $s 2 3 0\nListSelectedRanges $s $l $t $r $b\nprint $r\nprint $b\n"
         "print IsColumnSelected $s 3\nprint IsRowSelected $s 1",
         "3|65535|1|0"},
        {"SelectRanges $s [1 5] [1 5] [2 6] [2 6] 0\nSelectRanges $s [5] [5] [6] [5] 2\n"
         "print IsCellSelected $s 5 5\nprint IsCellSelected $s 5 6",
         "0|1"},
        {"SelectAll $s 0\nprint IsAllSelected $s\nprint IsRowSelected $s 9\nSelectRows $s 9 9 2\n"
         "print IsAllSelected $s\nSelectAll $s 1\nListSelectedRanges $s $l $t $r $b\nprint $l",
         "1|1|0|"},
    });
    ExpectErrors({{"SelectCell $s 0 0 3", kErrorBadSelectionAction},
                  {"IsCellSelected $s 0 1", kErrorColumnOutside},
                  {"SelectRange $s 2 1 1 1 0", kErrorBadRange},
                  {"SelectRange $s 2 1 2147483647 1 0", kErrorNone},
                  {"IsRangeSelected $s 1 1 1 65536", kErrorBadRange},
                  {"SelectRanges $s [\"1\"] [1] [1] [1] 0", kErrorNotANumericArray},
                  {"SelectRanges $s [] [] [] [] 0", kErrorBadArraySize},
                  {"SelectRanges $s [1] [1] [1] [1 2] 0", kErrorArraySizesDiffer},
                  {"SelectRanges $s [1 0] [1 1] [1 1] [1 1] 0", kErrorBadRange},
                  {"ListSelectedRanges $s $l $t $r [\"\"]", kErrorNotANumericArray},
                  {"SelectColumns $s 2 1 0", kErrorColumnOutside},
                  {"SelectRows $s 1 65536 0", kErrorRowOutside},
                  {"IsColumnSelected $s 0", kErrorColumnOutside},
                  {"SelectAll $s 2", kErrorBadSelectionAction}});
}

class PaneCommands : public CommandTest {
protected:
    PaneCommands() {
        Variable(L"s") = devhost::Value::Long(static_cast<int32_t>(window_.Reference()));
        Run("SetAreaOption $s $AskToSave 0\nSetColumnsWidth $s 0 0 50\nSetRowsHeight $s 0 0 20");
    }

    devhost::AreaWindow window_{host_, L"Panes"};
};

TEST_F(PaneCommands, SplittingAndFreezing) {
    ExpectErrors({{"FreezePanes $s 1", kErrorNone},
                  {"RemovePaneColumn $s 1", kErrorNoSplit},
                  {"RemovePaneColumn $s 0", kErrorBadPaneColumn},
                  {"RemovePaneRow $s 2", kErrorBadPaneRow},
                  {"SplitPaneColumn $s 1 5000 0", kErrorBadColumnSplit},
                  {"SplitPaneRow $s 1 -100 0", kErrorBadRowSplit},
                  {"CountSplits $s 3", kErrorBadChoice}});
    EXPECT_EQ(Run("SplitPaneColumn $s 1 200 0\nSplitPaneColumn $s 2 200 1\nSplitPaneRow $s 1 100 0\n"
                  "print CountSplits $s 1\nprint CountSplits $s 2"),
              "2|1");
    EXPECT_EQ(Run("print GetPaneColumnProperty $s 1 3\nprint GetPaneRowProperty $s 1 3\n"
                  "print GetPaneColumnProperty $s 2 1\nprint GetPaneColumnProperty $s 1 1"),
              "200|100|1|0");
    ExpectErrors({{"FreezePanes $s 0", kErrorCannotFreeze},
                  {"RemovePaneColumn $s 2\nFreezePanes $s 0", kErrorNone},
                  {"SplitPaneColumn $s 9 100 0", kErrorPanesFrozen},
                  {"UnfreezePanes $s\nRemovePaneRow $s 1", kErrorNone}});
    EXPECT_EQ(Run("print CountSplits $s 1\nprint CountSplits $s 2"), "1|0");
}

TEST_F(PaneCommands, OneSplitTooManyIsAnError) {
    Run("SetAreaOption $s $RowHeadersShown 0");
    for (int32_t pane = 1; pane < 32; ++pane) Run("SplitPaneColumn $s " + std::to_string(pane) + " 8 0");
    ExpectErrors({{"SplitPaneColumn $s 32 8 0", kErrorBadColumnSplit}});
    EXPECT_EQ(Run("print CountSplits $s 1"), "31");
}

TEST_F(PaneCommands, MovingTheCurrentCellScrollsAndStopsAtHiddenLines) {
    Run("SelectColumns $s 2 2 0\nRunAreaCommand $s $HideColumns\nSelectCell $s 1 1 0\nMoveCurrentCell $s 0");
    EXPECT_EQ(Run("GetCurrentCell $s $column $row\nprint $column"), "2");
    for (int32_t step = 0; step < 100; ++step) Run("MoveCurrentCell $s 1");
    EXPECT_NE(Run("print GetPaneRowProperty $s 1 4"), "1");
}

TEST_F(PaneCommands, Properties) {
    Run("SplitPaneColumn $s 1 200 0\nSplitPaneRow $s 1 100 0");
    ExpectOutputs({
        {"SetPaneColumnProperty $s 1 3 225\nprint GetPaneColumnProperty $s 1 3\n"
         "print GetPaneColumnProperty $s 1 5",
         "225|5"},
        {"SetPaneColumnProperty $s 1 5 3\nprint GetPaneColumnProperty $s 1 5\n"
         "SetPaneRowProperty $s 1 5 4\nprint GetPaneRowProperty $s 1 5",
         "3|4"},
        {"SetPaneColumnProperty $s 2 4 11\nprint GetPaneColumnProperty $s 2 4\n"
         "print GetPaneColumnProperty $s 2 6\nprint GetPaneColumnProperty $s 1 4",
         "11|500|1"},
        {"SetPaneRowProperty $s 2 6 200\nSetPaneRowProperty $s 2 7 40\n"
         "print GetPaneRowProperty $s 2 4\nSetPaneRowProperty $s 2 4 100\n"
         "print GetPaneRowProperty $s 2 6",
         "13|1980"},
        {"SetPaneColumnProperty $s 2 2 0\nprint GetPaneColumnProperty $s 2 2\n"
         "SetPaneColumnProperty $s 2 2 1\nprint GetPaneColumnProperty $s 2 2",
         "0|1"},
        {"SetPaneRowProperty $s 1 0 1\nSetPaneRowProperty $s 1 1 1\n"
         "print GetPaneRowProperty $s 1 0\nprint GetPaneRowProperty $s 2 0\n"
         "print GetPaneRowProperty $s 1 1",
         "1|0|1"},
    });
    ExpectErrors({{"SetPaneColumnProperty $s 1 3 5000", kErrorBadWidth},
                  {"SetPaneColumnProperty $s 2 3 2000", kErrorBadWidth},
                  {"SetPaneRowProperty $s 1 3 -1", kErrorBadHeight},
                  {"SetPaneRowProperty $s 1 4 0", kErrorRowOutside},
                  {"SetPaneColumnProperty $s 1 5 2049", kErrorColumnOutside},
                  {"GetPaneColumnProperty $s 1 7", kErrorBadSelector},
                  {"SetPaneColumnProperty $s 1 8 0", kErrorBadSelector},
                  {"SetPaneColumnProperty $s 1 6 -2147483648", kErrorNone}});
}

// The titles start with row 4. If they left their pane when rows before it go or get smaller, nobody could
// scroll back to them.
TEST_F(PaneCommands, FrozenTitlesStayInSightWhileLinesBeforeThemChange) {
    Run("ScrollArea $s 1 4 2\nSplitPaneRow $s 1 75 0\nFreezePanes $s 0");
    const std::string first_title = "\nprint GetPaneRowProperty $s 1 4";
    ExpectOutputs({{"SetRowsHeight $s 1 2 0" + first_title, "4"},
                   {"SetRowsHeight $s 1 2 45" + first_title, "4"},
                   {"SetRowsHeight $s 0 0 15" + first_title, "4"},
                   {"DeleteRows $s 1 1" + first_title, "3"},
                   {"InsertRows $s 1 1" + first_title, "4"},
                   {"DeleteRows $s 3 2" + first_title, "3"}});
}

// A program hides it so that nobody splits there. It came back with the document, and with the removal of the
// pane that had shown it.
TEST_F(PaneCommands, AHiddenSplitBoxStaysHidden) {
    Run("SplitPaneRow $s 1 100 0\nSplitPaneColumn $s 1 200 0\n"
        "SetPaneRowProperty $s 1 2 0\nSetPaneColumnProperty $s 2 2 0");
    const std::string boxes = "\nprint GetPaneRowProperty $s 1 2\nprint GetPaneColumnProperty $s 2 2";
    EXPECT_EQ(Run("stored = DocumentToBlob $s\nBlobToDocument $s $stored" + boxes), "0|0");
    EXPECT_EQ(Run("RemovePaneColumn $s 1\nprint GetPaneRowProperty $s 1 2"), "0");
}

TEST_F(PaneCommands, ScrollingTheCurrentPane) {
    const std::string position = "\nprint GetPaneColumnProperty $s 1 6\nprint GetPaneRowProperty $s 1 6";
    EXPECT_EQ(Run("ScrollArea $s 3 11 2" + position), "100|200");
    EXPECT_EQ(Run("ScrollArea $s 50 -40 1" + position), "150|160");
    EXPECT_EQ(Run("ScrollArea $s 0 20 0" + position), "0|20");
    ExpectErrors({{"ScrollArea $s 0 0 3", kErrorBadChoice},
                  {"ScrollArea $s 0 1 2", kErrorColumnOutside},
                  {"ScrollArea $s 2147483647 2147483647 1", kErrorNone}});
}

}  // namespace
