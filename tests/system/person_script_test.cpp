// Scripts that act as a person, with the real DLL.

#include "support/scratch_folder.h"
#include "system/person_fixture.h"

namespace {

using PersonScript = PersonTest;

TEST_F(PersonScript, TypesClicksAndChoosesFromTheMenus) {
    ExpectOutputs({
        {"TypeText \"3\\t=A1*2\\r\"\nprint GetCellReal $area 2 1", "6"},
        {"ClickCell 3 2\nTypeText \"Caf\u00E9\"\nClickCell 1 1\nprint GetCellText $area 3 2", "Caf\u00E9"},
        {"print Choose $InsertRows\nprint GetCellText $area 3 3", "1|Caf\u00E9"},
        {"PressKey 90 256\nprint GetCellText $area 3 2", "Caf\u00E9"},
        // The menus know of the copy at once.
        {"SelectCell $area 3 2 0\nprint Choose 4\nSelectCell $area 4 2 0\nprint Choose 5\n"
         "print GetCellText $area 4 2",
         "1|1|Caf\u00E9"},
        // While somebody is typing, the menu says that nothing can be undone.
        {"SelectCell $area 4 3 0\nTypeText \"x\"\nprint Choose $Undo\nTypeText \"\\r\"\nprint GetCellText "
         "$area 4 3",
         "0|x"},
        // In a menu within the menu.
        {"SelectCell $area 3 2 0\nprint Choose $LockCells\nprint Choose $LockCells", "1|0"},
    });
    // A program may write there, but not a person.
    EXPECT_EQ(RunWithAlerts("TypeText \"x\\r\"\nprint GetCellText $area 3 2"),
              (Lines{"Locked cells cannot be changed.", "Caf\u00E9"}));
}

TEST_F(PersonScript, ClicksTheCellThatIsMeant) {
    Run("ScrollArea $area 1 60 2");
    // Zoom, and then without scroll bars and headers.
    for (const std::string option : {"36 150", "36 57", "36 200", "34 0", "23 0", "24 0", "36 100"}) {
        for (const std::string cell : {"2 61", "1 60"}) {
            Run("SetAreaOption $area " + option + "\nClickCell " + cell);
            EXPECT_EQ(Run("GetCurrentCell $area $column $row\nprint $column\nprint $row"),
                      cell.substr(0, 1) + "|" + cell.substr(2))
                << option;
        }
    }
}

// Undo still knows of it, but it is as free as any other.
TEST_F(PersonScript, LeavesTheCellFreeThatAProgramHasEmptied) {
    EXPECT_EQ(Run("SelectCell $area 1 1 0\nTypeText \"a\\rb\\rc\\r\"\nSetCellText $area 1 2 \"\"\n"
                  "SetCurrentCell $area 1 1\nFindNextEmptyCell $area 1 $column $row\nprint $row"),
              "2");
}

TEST_F(PersonScript, AnswersDialogsAndLeavesTheArea) {
    ExpectOutputs({
        {"SetClipboardText \"b\\ra\"\nPressKey 86 256\nSelectRange $area 1 1 1 2 0\n"
         "AnswerForm \"TSSort\" \"bOK\"\nChoose $Sort\nprint GetCellText $area 1 1",
         "a"},
        {"SelectCell $area 2 2 0\nTypeText \"left\"\nLeaveArea\nprint GetCellText $area 2 2", "left"},
        {"SelectCell $area 2 3 0\nTypeText \"away\"\nSwitchAway\nprint GetCellText $area 2 3", "away"},
        {"EndEditing $area\nSelectCell $area 2 4 0\nTypeText \"turned\"\nTurnPage\nprint GetCellText $area 2 "
         "4",
         "turned"},
    });
}

// Space opens it, and it waits for a choice.
TEST_F(PersonScript, LeavesNoListOpenInWhichNobodyChooses) {
    EXPECT_EQ(Run("woods = [\"Ash\" \"Elm\"]\nSetCellControl $area 2 2 4 \"woods\" \"\" \"\"\n"
                  "SelectCell $area 2 2 0\nTypeText \" \"\nSelectCell $area 3 3 0\nTypeText \"on\\r\"\n"
                  "print GetCellText $area 3 3"),
              "on");
}

// The entry would go on in the cell that is left, with what is typed for the next one.
TEST_F(PersonScript, FinishesAnEntryBeforeACommandLeavesItsCell) {
    Run("SetCellText $area 5 9 \"end\"\nSetCellName $area 5 9 \"End\" 1\nSelectCell $area 5 2 0\n"
        "Choose 106\nChoose 115");
    for (const char* leave :
         {"Choose 108", "Choose 117", "Choose 130",
          "AnswerForm \"TSGotoName\" \"arNames#End\" \"bOK\"\nChoose 129", "Choose $HideRows"}) {
        Run("SetCellText $area 2 3 \"\"\nSelectCell $area 2 3 0\nTypeText \"open\"");
        Run(leave);
        ExpectOutputs({{"TypeText \"next\\r\"\nprint GetCellText $area 2 3", "open"}});
    }
    // A command that stays in the cell lets the person go on.
    Run("SelectCell $area 2 4 0\nTypeText \"un\"\nChoose 182");
    ExpectOutputs({{"TypeText \"broken\\r\"\nprint GetCellText $area 2 4", "unbroken"}});
}

// Without a current cell, what is typed next would be lost. A program that asks still hears of none.
TEST_F(PersonScript, TypesOnWhereAProgramHasDeletedTheRow) {
    ExpectOutputs({{"SelectCell $area 2 5 0\nDeleteRows $area 4 2\nGetCurrentCell $area $column $row\n"
                    "TypeText \"next\\r\"\nprint $row\nprint GetCellText $area 2 4",
                    "0|next"},
                   // Unless the program wants nothing selected.
                   {"DeleteRows $area 5 1\nSelectRange $area 1 1 3 9 2\nTypeText \"x\"\nEndEditing $area\n"
                    "print GetCellText $area 2 5",
                    ""}});
}

// Each second letter would be lost if the one before it became an entry of its own.
TEST_F(PersonScript, KeepsAnEntryWholeWhileAMethodGoesElsewhereAndBack) {
    Run("SetCellText $area 5 9 \"end\"\nmethod Key $sheet\nRunAreaCommand $sheet 106\n"
        "SelectRows $sheet 9 9 0\nRunAreaCommand $sheet $HideRows\nRunAreaCommand $sheet 130\nRunAreaCommand "
        "$sheet 108\nend\n"
        "SetEventMethod $area 6 \"Key\"\nSelectCell $area 2 3 0\nTypeText \"whole\\r\"");
    ExpectOutputs({{"print GetCellText $area 2 3", "whole"}});
}

// What is typed or pasted next would go into the cell unseen, and replace what that holds.
TEST_F(PersonScript, GoesOnBesideWhatAProgramHasHidden) {
    for (const char* edit : {"TypeText \"next\\r\"", "SetClipboardText \"next\"\nPressKey 86 256"}) {
        ExpectOutputs({
            {"SetCellText $area 2 2 \"kept\"\nSelectCell $area 2 2 0\nSetColumnsWidth $area 2 2 0\n" +
                 std::string(edit) + "\nprint GetCellText $area 2 2\nprint GetCellText $area 3 2",
             "kept|next"},
            {"SetColumnsWidth $area 2 2 80\nSelectCell $area 2 2 0\nSetRowsHeight $area 2 2 0\n" +
                 std::string(edit) + "\nprint GetCellText $area 2 2\nprint GetCellText $area 2 3",
             "kept|next"},
            {"SetRowsHeight $area 2 2 18\nSetCellText $area 3 2 \"\"\nSetCellText $area 2 3 \"\"", ""},
        });
    }
}

// Nothing on the screen would tell of it.
TEST_F(PersonScript, EmptiesNoCellThatAProgramHasHidden) {
    const std::string print = "\nprint GetCellText $area 2 2\nprint GetCellText $area 3 2";
    for (const std::string key : {"PressKey 46", "PressKey 88 256"}) {
        ExpectOutputs({{"SetCellText $area 2 2 \"hidden\"\nSetCellText $area 3 2 \"seen\"\n"
                        "SelectCell $area 2 2 0\nSetColumnsWidth $area 2 2 0\n" +
                            key + print,
                        "hidden|seen"},
                       // The person sees where they are now.
                       {key + print, "hidden|"}});
    }
    // Where only whole rows can be selected, no key got away from the hidden one.
    ExpectOutputs(
        {{"SetAreaOption $area 0 1\nSetCellText $area 4 4 \"hidden\"\nSetCellText $area 4 5 \"seen\"\n"
          "SelectRows $area 4 4 0\nSetRowsHeight $area 4 4 0\nPressKey 46\nPressKey 46\n"
          "print GetCellText $area 4 4\nprint GetCellText $area 4 5",
          "hidden|"}});
}

// In the row of the last record when those end above it. The same when a program's search has ended the entry
// and found nothing.
TEST_F(PersonScript, TypesOnWhereRecordsOrASearchHaveLeftNoCell) {
    ExpectOutputs({
        {"ka = [\"a\" \"b\" \"c\" \"d\"]\nInsertArrayColumns $area 2 2 [\"ka\"]\nSelectCell $area 1 5 0\n"
         "ka = [\"a\" \"b\"]\nRefreshLinkedRange $area\nTypeText \"beside\\r\"\nprint GetCellText $area 1 3",
         "beside"},
        {"SelectCell $area 1 9 0\nTypeText \"be\"\nReplaceAll $area \"none\" \"x\" 0 0\nTypeText "
         "\"low\\r\"\nprint GetCellText $area 1 9",
         "below"},
        // A program that goes on with what it has found must not get the cell where somebody was before.
        {"SelectCell $area 1 9 0\nFindAll $area \"none\" 0 0\nLeaveArea\nClearSelection $area 1 1 1 1\n"
         "print GetCellText $area 1 9",
         "below"},
    });
}

// Nothing on the screen would tell that a command has changed or moved it.
TEST_F(PersonScript, ChangesNothingInAColumnThatAProgramHasHidden) {
    for (const char* command : {"Choose 132", "Choose 134", "Choose 136", "Choose 154", "Choose 234",
                                "SelectRange $area 2 1 2 1 0\nSelectRange $area 2 5 2 5 1\nChoose 124"}) {
        ExpectOutputs(
            {{"SetCellText $area 2 1 \"z\"\nSetCellText $area 2 2 \"a\"\nSetCellText $area 3 1 \"seen\"\n"
              "SelectColumns $area 2 2 0\nSetColumnsWidth $area 2 2 0\n" +
                  std::string(command) +
                  "\nprint GetCellText $area 2 1\nprint GetCellText $area 2 2\n"
                  "print GetCellText $area 3 1\nSetColumnsWidth $area 2 2 80",
              "z|a|seen"}});
    }
}

// With a title as the current cell, what is typed next would be lost. A column below its title sorts all
// the same.
TEST_F(PersonScript, GoesOnBehindTitlesThatNobodyMayEdit) {
    Run("SplitPaneRow $area 1 30 0\nFreezePanes $area 1");
    ExpectOutputs({
        {"SelectRows $area 2 4 0\nChoose $HideRows\nTypeText \"next\\r\"\nprint GetCellText $area 1 5",
         "next"},
        {"SelectRows $area 2 4 0\nChoose 182\nChoose 7\n"
         "TypeText \"first\\r\"\nprint GetCellText $area 1 2",
         "first"},
        // A click on the header of column C.
        {"ClickAt 320 103\nTypeText \"below\\r\"\nprint GetCellText $area 3 2", "below"},
        {"SetCellText $area 3 2 \"b\"\nSetCellText $area 3 3 \"a\"\nSelectColumns $area 3 3 0\nChoose 132\n"
         "print GetCellText $area 3 2",
         "a"},
    });
}

TEST_F(PersonScript, TurnsTheFormOfARecord) {
    ExpectOutputs({
        {"GotoRecord \"Products\" 1\nform = OpenForm\nTypeText \"note\\r\"\nprint GetCellText $form 1 1",
         "note"},
        {"TurnForm 2\nprint GetCellText $form 1 1\nTurnForm 1\nprint GetCellText $form 1 1", "|note"},
        {"CloseForm\nTypeText \"main\\r\"\nprint GetCellText $area 1 1", "main"},
        // A method closes the form in the midst of a key.
        {"method Leave\nCloseForm\nend\nform = OpenForm\nSetEventMethod $form 9 \"Leave\"\n"
         "SelectCell $form 1 2 0\nTypeText \"last\\r\"\nform = OpenForm\nprint GetCellText $form 1 2",
         "last"},
    });
}

// The program went on with the total from before.
TEST_F(PersonScript, TotalsAListAnewOnceTheFormOfARecordIsClosed) {
    Run("InsertFieldColumns $area 1 4 1 [1] [2] 0\nSetCellFormula $area 2 1 \"=SUM(A4:A8)\"\n"
        "GotoRecord \"Products\" 2\nform = OpenForm\nSetCellField $form 1 1 1 2");
    ExpectOutputs({{"TypeText \"80\\r\"\nprint GetCellReal $area 2 1", "324.5"},
                   {"CloseForm\nprint GetCellReal $area 2 1", "224.5"}});
}

TEST_F(PersonScript, StoresWhatIsBeingTypedAsTheFormTurns) {
    EXPECT_EQ(RunWithAlerts("GotoRecord \"Products\" 1\nform = OpenForm\nTypeText \"note\"\nTurnForm 2\n"
                            "TurnForm 1\nprint GetCellText $form 1 1"),
              Lines{"note"});
    // In a bound cell, it goes into the record itself.
    EXPECT_EQ(RunWithAlerts("SetCellField $form 1 2 1 1\nClickCell 1 2\nTypeText \"Lantern\"\nTurnForm 2\n"
                            "TurnForm 1\nprint GetCellText $form 1 2"),
              Lines{"Lantern"});
    // The rest of a word whose cell has gone stays behind.
    EXPECT_EQ(
        RunWithAlerts("ClickCell 2 2\nTypeText \"Elm\"\nDeleteRows $form 2 1\nTypeText \"s\"\nTurnForm 3\n"
                      "TypeText \"x\\r\"\nprint GetCellText $form 1 1"),
        (Lines{"Your entry was not kept: Elms", "x"}));
}

TEST_F(PersonScript, HearsWhichValueOfTheDatabaseUndoHasLeftThoughItsRowHasGone) {
    EXPECT_EQ(RunWithAlerts("InsertFieldColumns $area 2 4 1 [1] [1] 0\nClickCell 2 7\nTypeText \"Sofa\\r\"\n"
                            "FindRecords \"Products\" \"La\"\nPressKey 90 256"),
              Lines{"The database has changed since then, so some of its data stay as they are now. "
                    "This was not put back: Bulb"});
}

// The last step waits after the first Undo, and the others passed over it without a word on their own.
TEST_F(PersonScript, HearsOfEachUndoWhatItHasLeft) {
    const std::string reason =
        "The database has changed since then, so some of its data stay as they are now. "
        "This was not put back: ";
    EXPECT_EQ(
        RunWithAlerts("InsertFieldColumns $area 1 4 1 [1] [1] 0\nSetCellField $area 5 1 1 2\n"
                      "method Changed $sheet $event $keys $column $row\nSetCellReal $sheet 5 1 $row\nend\n"
                      "SetEventMethod $area 9 \"Changed\"\n"
                      "ClickCell 2 4\nTypeText \"a\\r\"\nClickCell 2 5\nTypeText \"b\\r\"\n"
                      "PressKey 90 256\nPressKey 90 256\nPressKey 90 256"),
        (Lines{reason + "180", reason + "24.5", reason + "180\t24.5"}));
}

// The second Redo passes over the first, which waits, and goes on with the program's sort.
TEST_F(PersonScript, HearsWhatARedoHasLeftThoughAProgramsSortComesWithIt) {
    const std::string reason =
        "The database has changed since then, so some of its data stay as they are now. "
        "This was not put back: ";
    EXPECT_EQ(
        RunWithAlerts("a = 10.0\nc = 30.0\nSetCellVariable $area 1 1 \"a\"\nSetCellVariable $area 3 1 \"c\"\n"
                      "SetCellReal $area 2 2 5\nClickCell 3 1\nTypeText \"33\\r\"\n"
                      "ClickCell 1 1\nSetClipboardText \"1\\t9\"\nPressKey 86 256\n"
                      "SortByKey $area 2 1 2 2 1 2 0\nPressKey 90 256\nPressKey 90 256\n"
                      "a = 98.0\nc = 99.0\nPressKey 89 256\nPressKey 89 256"),
        (Lines{reason + "C1: 33", reason + "A1: 1"}));
}

// What was typed in the row below the list looked like an order, and was in no record.
TEST_F(PersonScript, GoesToTheLastRecordWhenASearchHasHiddenTheCurrentOne) {
    EXPECT_EQ(RunWithAlerts("InsertFieldColumns $area 2 4 1 [1] [1] 0\nClickCell 2 7\n"
                            "FindRecords \"Products\" \"La\"\nTypeText \"Lantern\\r\"\n"
                            "FindRecords \"Products\" \"\"\nprint GetCellText $area 2 4"),
              Lines{"Lantern"});
}

// Unless the program has opened the cells meanwhile.
TEST_F(PersonScript, FindsALockedPriceLockedAfterASearchWithoutAMatch) {
    Run("InsertFieldColumns $area 1 4 1 [1] [2] 0");
    const std::string lock = "SetRangeAttribute $area 1 4 1 8 0 1\n";
    const std::string lock_column = "SetRangeAttribute $area 1 1 1 2147483647 0 1\n";
    const std::string unlock_column = "SelectColumns $area 1 1 0\nChoose 186\n";
    const std::string undo = "Choose 1\n";
    const std::string lock_all_but_prices =
        "id = AddStyleSheet $area \"Locked\"\nSetStyleSheetAttribute $area $id 0 1\n"
        "SetRangeAttribute $area 1 1 1 2147483647 4 $id\nSetRangeAttribute $area 1 4 1 8 4 0\n";
    const Lines refused{"Locked cells cannot be changed.", "24.5"};
    for (const auto& [before, meanwhile, price] :
         {std::tuple(lock, std::string(), refused),
          {lock_column + unlock_column, undo, refused},
          {lock_column, unlock_column + undo, refused},
          {lock, "SetRangeAttribute $area 1 1 1 2147483647 0 0\nSelectColumns $area 1 1 0\nChoose 185\n",
           refused},
          {lock, "SetRangeAttribute $area 1 1 1 20 0 0\n", Lines{"1"}},
          {lock, "SelectColumns $area 1 1 0\nClearSelection $area 0 0 1 0\n", Lines{"1"}},
          {lock_all_but_prices, "", Lines{"1"}}}) {
        SCOPED_TRACE(before + meanwhile);
        EXPECT_EQ(RunWithAlerts(before + "FindRecords \"Products\" \"none\"\n" + meanwhile +
                                "FindRecords \"Products\" \"\"\nSelectCell $area 1 4 0\nTypeText \"1\\r\"\n"
                                "print GetCellReal $area 1 4"),
                  price);
    }
}

// Nothing is left of the list that could stand in the way.
TEST_F(PersonScript, DeletesRowsAcrossAListWithoutRecords) {
    EXPECT_EQ(RunWithAlerts("SetCellText $area 1 9 \"below\"\nInsertFieldColumns $area 2 4 1 [1] [1] 0\n"
                            "FindRecords \"Products\" \"none\"\nSelectRows $area 3 4 0\nChoose $DeleteCells\n"
                            "print GetCellText $area 1 7"),
              Lines{"below"});
}

// To save the sheet at once as well is no change by somebody else, of which a person would have to hear. Nor
// does it make another record of one that is renamed meanwhile, whatever other copies the program takes.
TEST_F(PersonScript, GoesOnWithASheetThatAProgramHasStoredItself) {
    Run("GotoRecord \"Products\" 1\nform = OpenForm\nTypeText \"first\\r\"\ncopy = DocumentToBlob $form\n"
        "TypeText \"more\\r\"\nlater = DocumentToBlob $form\nSelectCell $form 1 2 0");
    devhost::Table& products = *host_.Get<devhost::Database>().FindTable(1);
    ASSERT_TRUE(products.Set(products.NumberOfField(L"Sheet_"), Variable(L"copy")));
    ASSERT_TRUE(products.Set(products.NumberOfField(L"Name"), devhost::Value::Text(L"Renamed")));
    ExpectOutputs(
        {{"TypeText \"second\\r\"\nTurnForm 2\nTurnForm 1\nprint GetCellText $form 1 2", "second"}});
}

// A program that saves the record calls its sheet unmodified. What a file had of it was older, and the rest
// was replaced without a question.
TEST_F(PersonScript, IsAskedBeforeARecordsSheetIsReplacedThatAFileHasOnlyInPart) {
    const ScratchFolder folder;
    Variable(L"file") = devhost::Value::Text(folder.Path(L"Sent.tes"));
    Run("form = OpenForm\nTypeText \"sent\\r\"\nSaveDocument $form $file 0 1 0\nSetSheetProperty $form "
        "$Modified 0");
    ExpectOutputs({
        {"TypeText \"later\\r\"\nSetSheetProperty $form $Modified 0\nAnswerForm \"TSDirtyDocument\" \"b1\"\n"
         "Choose $NewDocument\nprint GetCellText $form 1 2",
         "later"},
        // Once all of it is in the file, nobody is asked.
        {"SaveDocument $form $file 0 1 0\nSetSheetProperty $form $Modified 0\nChoose $NewDocument\nprint "
         "GetCellText "
         "$form 1 2",
         ""},
    });
}

// The form stores its sheet with whatever record is current by then, over the sheet that this one holds.
TEST_F(PersonScript, FindsEachSheetInItsOwnRecordWhenAProgramHasLeftIt) {
    Run("GotoRecord \"Products\" 1\nform = OpenForm\nTypeText \"first\\r\"\n"
        "TurnForm 2\nTypeText \"second\\r\"\nTurnForm 1\nSelectCell $form 1 1 0\nTypeText \"edited\\r\"");
    ExpectOutputs({
        {"GotoRecord \"Products\" 2\nAnswerForm \"TSDirtyDocument\" \"b2\"\nCloseForm\n"
         "form = OpenForm\nprint GetCellText $form 1 1",
         "second"},
        {"TurnForm 1\nprint GetCellText $form 1 1", "first"},
        // Back in time, it is stored like any other.
        {"SelectCell $form 1 1 0\nTypeText \"edited\\r\"\nGotoRecord \"Products\" 2\nGotoRecord \"Products\" "
         "1\nCloseForm\n"
         "form = OpenForm\nprint GetCellText $form 1 1",
         "edited"},
    });
}

// A bound cell beside the list went on to show the record of the cell before.
TEST_F(PersonTest, GoingToACellOfAListGoesToItsRecord) {
    Run("LinkFields $area 1 [1] [1] [\"\"]");
    const std::string names =
        "\nGetCurrentCell $area $column $row\nprint GetCellText $area 1 $row\nprint Evaluate "
        "\"[Products]Name\"";
    // Go to Last Cell, and Ctrl+End.
    for (const std::string go : {"Choose 130", "PressKey 35 256"})
        ExpectOutputs({{"ClickCell 1 1" + names, "Lamp|Lamp"}, {go + names, "Shelf|Shelf"}});
}

}  // namespace
