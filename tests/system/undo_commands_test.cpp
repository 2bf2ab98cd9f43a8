#include <ranges>
#include <sstream>

#include "system/person_fixture.h"

namespace {

class UnrecordedChanges : public CommandTest {
protected:
    /// The script ends with a change that leaves no record; `question` must have the same answer after any
    /// number of Undos and Redos.
    void ExpectSpared(const std::string& script, const std::string& question) {
        SCOPED_TRACE(script);
        Run("DeleteOffscreenArea $s\ns = NewOffscreenArea\n" + script);
        const std::string answer = Run("print " + question);
        for (const char* command : {"$Undo", "$Undo", "$Undo", "$Redo", "$Redo", "$Redo"}) {
            ErrorOf(std::string("RunAreaCommand $s ") + command);
            EXPECT_EQ(Run("print " + question), answer);
        }
    }
};

}  // namespace

TEST_F(UnrecordedChanges, OutliveUndoAndRedo) {
    const std::string fill = "\nArrayToCells $s 1 1 1 0 [7 8 9]";
    const std::string first = "GetCellReal $s 1 1";
    ExpectSpared("InsertRows $s 1 3" + fill, first);
    ExpectSpared("SetCellReal $s 1 1 5" + fill, first);
    ExpectSpared("SetCellReal $s 1 1 5\nRunAreaCommand $s $Undo" + fill, first);
    ExpectSpared("ArrayToCells $s 1 1 1 0 [3 1 2]\nSortByKey $s 1 1 1 3 1 1 0" + fill, first);
    ExpectSpared("InsertCells $s 1 1 1 1\nSetRangeAttribute $s 5 5 9 9 22 1", "GetCellAttribute $s 6 6 22");
    ExpectSpared("RunAreaCommand $s $Italic\nSetCellAttribute $s 6 6 22 1", "GetCellAttribute $s 6 6 22");
    ExpectSpared("InsertColumns $s 5 1\nSetColumnsWidth $s 2 2 33", "GetColumnWidth $s 2");
    ExpectSpared("DeleteRows $s 9 1\nSetAreaOption $s $UndoRecording 0\nSetCellName $s 1 1 \"rate\" 0",
                 "GetCellName $s 1 1");
}

TEST_F(UnrecordedChanges, CostOnlyTheStepsThatWouldDestroyThem) {
    Run(R"(SetCellReal $s 1 1 5
           InsertRows $s 1 1
           SetCellReal $s 2 2 6
           SetCellAttribute $s 2 2 22 1
           ArrayToCells $s 1 1 2 0 [7]
           RunAreaCommand $s $Undo
           RunAreaCommand $s $Undo)");
    ErrorOf("RunAreaCommand $s $Undo");
    EXPECT_EQ(Run("print GetCellReal $s 1 1\nprint GetCellReal $s 2 1\nprint GetCellAttribute $s 2 1 22"),
              "7|0|1");
}

TEST_F(UnrecordedChanges, AreNotSeenInEditsThatDoRecord) {
    Run("SetCellReal $s 1 1 2\nSetCellReal $s 1 2 1");
    const char* edits[] = {"SortByKey $s 1 1 1 2 1 1 0",  "InsertRows $s 1 1",
                           "InsertCells $s 1 1 1 1",      "DeleteColumns $s 3 1",
                           "RunAreaCommand $s $Italic",   "RunAreaCommand $s $HideRows",
                           "RunAreaCommand $s $ShowRows", "ClearSelection $s 1 1 1 1"};
    Run("SelectRange $s 1 1 2 4 0");
    for (const char* edit : edits) Run(edit);
    for (size_t step = 0; step < std::size(edits) + 1; ++step) Run("RunAreaCommand $s $Undo");
    EXPECT_EQ(Run("print GetCellReal $s 1 1\nprint GetCellReal $s 1 2"), "2|0");
}

// The bar's button and the menu tell of the step at once.
TEST_F(PersonTest, CanClickUndoAfterAKey) {
    Run("SetAreaOption $area $UndoRecording 0\nSetCellText $area 1 1 \"one\"\n"
        "SetAreaOption $area $UndoRecording 1\nClickCell 1 1\nPressKey 46");
    EXPECT_EQ(Run("GetAreaCommandState $area $Undo $enabled $value $title\nprint $enabled"), "1");
}

// The next key would otherwise go beside the place.
TEST_F(PersonTest, RedoOfLinesSelectsWhatWasSelectedAfterTheEdit) {
    Run("SetCellText $area 2 2 \"one\"");
    for (const std::string edit :
         {"SelectColumns $area 2 2 0\nChoose $InsertColumns",
          "SelectColumns $area 2 2 0\nChoose $DeleteCells", "SelectRows $area 2 2 0\nChoose $InsertRows",
          "SelectRows $area 2 2 0\nChoose $DeleteCells"}) {
        const std::string shown = "\nGetCurrentCell $area $column $row\nprint $column\nprint $row";
        const std::string after = Run(edit + shown);
        EXPECT_EQ(Run("Choose $Undo\nChoose $Redo" + shown), after) << edit;
        Run("Choose $Undo");
    }
}

// Nobody would see what it has done.
TEST_F(PersonTest, UndoOfLinesScrollsToThem) {
    Run("SetCellText $area 2 200 \"one\"\nSelectRows $area 200 200 0\nChoose $DeleteCells\n"
        "SelectCell $area 1 1 0\nScrollArea $area 1 1 2");
    EXPECT_EQ(Run("print GetPaneRowProperty $area 1 4"), "1");
    Run("Choose $Undo");
    EXPECT_GT(std::stoi(Run("print GetPaneRowProperty $area 1 4")), 100);
}

// A lock keeps people from a total, but the total follows the cells that it reads, there and back.
TEST_F(PersonTest, UndoOfDeletedCellsMendsALockedFormula) {
    Run("SetCellReal $area 1 5 21\nSetCellFormula $area 2 1 \"=A5*2\"\nSetCellAttribute $area 2 1 0 1");
    for (const std::string select :
         {"SelectRows $area 5 5 0", "SelectCell $area 1 5 0\nAnswerForm \"TSDeleteCells\" \"bOK\""}) {
        SCOPED_TRACE(select);
        EXPECT_EQ(Run(select + "\nChoose $DeleteCells\nprint GetCellFormula $area 2 1"), "=#REF!*2");
        EXPECT_EQ(Run("Choose $Undo\nprint GetCellReal $area 2 1"), "42");
        EXPECT_EQ(Run("Choose $Redo\nChoose $Undo\nprint GetCellReal $area 2 1"), "42");
    }
}

// Nobody tells a formula that reads nothing where its row goes, and the list of formulas at rest kept its
// place.
TEST_F(PersonTest, UndoOfLinesMovesFormulasThatDoNotCompile) {
    const std::string delete_and_undo = "\nChoose $DeleteCells\nPressKey 90 256\n";
    const std::string read = "a = [\"\"]\nCellsToArray $area 1 1 1 $a 40\nCellsToArray $area 1 3 1 $a 40";
    Run("SetCellName $area 1 3 \"Tot\" 1\nArrayToCells $area 1 3 1 1 [\"=A1*1\" \"=A2*2\"]\n"
        "SetCellFormula $area 3 28 \"=A28-Tot*B28\"\nSetCellFormula $area 3 30 \"=#REF!+A30\"\n"
        "SetCellFormula $area 5 27 \"=A27-Tot*B27\"\n"
        "ArrayToCells $area 1 5 29 1 [\"=A29-Tot*B29\" \"=A30-Tot*B30\"]\n"
        "SelectRows $area 28 29 0" +
        delete_and_undo + read + delete_and_undo + read);
    // Each change has some formulas checked.
    for (int row = 1; row < 5; ++row) Run("SetCellReal $area 20 " + std::to_string(row) + " 1");
    EXPECT_EQ(Run("print GetCellFormula $area 3 30"), "=#REF!+A30");
}

// One change by the program cost the whole step, and all steps before it.
using UndoBesideAProgram = PersonTest;

TEST_F(UndoBesideAProgram, BringsBackWhatWasTyped) {
    const char* const edits[] = {
        "SelectCell $area 1 1 0\nChoose $Copy\nSelectCell $area 1 2 0\nPressKey 86 256",
        "SelectCell $area 1 2 0\nTypeText \"new\\r\"",
        "SelectRange $area 1 1 1 2 0\nChoose $FillDown",
        "SelectRange $area 1 2 2 2 0\nChoose $Cut",
        "SelectRange $area 1 2 2 2 0\nPressKey 46 0",
        "SelectCell $area 1 2 0\nAnswerForm \"TSDeleteCells\" \"bOK\"\nChoose $DeleteCells",
        "SelectRows $area 2 2 0\nChoose $DeleteCells",
    };
    const struct {
        const char* script;
        bool is_recorded;
    } changes[] = {
        {"SetCellAttribute $area 3 23 2 1", false},       {"SetCellAttribute $area 1 2 22 1", false},
        {"SetRangeAttribute $area 1 1 9 30 22 1", false}, {"ArrayToCells $area 1 3 2 0 [5]", false},
        {"SetCellText $area 3 2 \"now\"", true},          {"SetRowsHeight $area 2 2 40", false},
    };
    for (const char* edit : edits) {
        for (const auto& [change, is_recorded] : changes) {
            SCOPED_TRACE(std::string(edit) + "\n" + change);
            Run("SetEventMethod $area 9 \"\"\nSelectRange $area 1 1 9 9 0\nRunAreaCommand $area $ClearAll\n"
                "SetCellText $area 1 1 \"source\"\nSetCellText $area 1 2 \"victim\"\nmethod Answer\n" +
                std::string(change) + "\nend\nSetEventMethod $area 9 \"Answer\"\n" + edit);
            // A timer of the program does the same once more.
            if (!is_recorded) Run(change);
            EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 1 2"), "victim");
        }
    }
}

// A method would take them for entries, and answer each.
TEST_F(UndoBesideAProgram, TellsNoMethodOfFormulasThatFollowOtherCells) {
    Run("SetCellReal $area 2 4 7\nSetCellFormula $area 1 10 \"=SUM(B2:B5)\"\n"
        "SetCellFormula $area 3 10 \"=B3+B4\"\n"
        "method Hear $sheet $event $keys $column $row\nprint $column\nprint $row\nend\n"
        "SetEventMethod $area 9 \"Hear\"");
    for (const std::string edit :
         {"SelectRows $area 3 3 0\nChoose $DeleteCells", "SelectRows $area 3 3 0\nChoose $InsertRows"}) {
        EXPECT_EQ(Run(edit + "\nPressKey 90 256\nPressKey 89 256\nPressKey 90 256"), "") << edit;
        EXPECT_EQ(Run("print GetCellFormula $area 1 10\nprint GetCellFormula $area 3 10"),
                  "=SUM(B2:B5)|=B3+B4");
    }
}

// After 32 ticks of a clock, nothing that a person had typed could be undone. Nor do they mean the cell that
// a method writes for each key, also for those of Undo.
TEST_F(UndoBesideAProgram, PassesOverWhatThatWritesByItself) {
    std::string ticks;
    std::string post = "method Post\n";
    for (int count = 1; count <= 100; ++count)
        ticks += "SetCellReal $area 5 1 " + std::to_string(count) + '\n';
    for (int row = 1; row <= 40; ++row) post += "SetCellReal $area 6 " + std::to_string(row) + " 1\n";
    Run(post + "end\nmethod Stamp\nSetCellText $area 7 1 \"stamp\"\nend\nGotoRecord \"Products\" 1");
    for (const std::string& work :
         {ticks,
          std::string(
              "form = OpenForm\nSetCellControl $form 3 3 1 \"\" \"Post\" \"Go\"\nClickCell 3 3\nCloseForm"),
          std::string("SetEventMethod $area 6 \"Stamp\"\nPressKey 40\nPressKey 40")}) {
        SCOPED_TRACE(work);
        const std::string show = "\nprint GetCellText $area 1 1";
        Run("SetCellText $area 1 1 \"\"\nSelectCell $area 1 1 0\nTypeText \"first\\r\"\nSelectCell $area 1 1 "
            "0\nTypeText \"note\\r\"\n" +
            work);
        EXPECT_EQ(Run("PressKey 90 256" + show), "first");
        EXPECT_EQ(Run("PressKey 90 256" + show), "");
        EXPECT_EQ(Run("Choose $Redo\nChoose $Redo" + show), "note");
    }
    EXPECT_EQ(Run("print GetCellReal $area 5 1\nprint GetCellReal $area 6 40\nprint GetCellText $area 7 1"),
              "100|1|stamp");
}

// An entry is stored before a command inserts rows, which are no answer to it.
TEST_F(UndoBesideAProgram, LeavesTheRowsThatAreInsertedWhileSomebodyTypes) {
    EXPECT_EQ(Run("SetCellText $area 1 3 \"below\"\nSelectCell $area 1 1 0\nTypeText \"typed\"\n"
                  "InsertRows $area 2 1\nPressKey 13\nprint GetCellText $area 1 1\nPressKey 90 256\n"
                  "print GetCellText $area 1 1\nprint GetCellText $area 1 4"),
              "typed||below");
}

// Nor is there anything of theirs in a cell that they have emptied themselves.
TEST_F(UndoBesideAProgram, BringsBackWhatSomebodyHasDeletedBeforeThatClearsTheCell) {
    Run("SetCellAttribute $area 1 1 22 1\nSelectCell $area 1 1 0\nTypeText \"one\\r\"\nSelectCell $area 1 1 "
        "0\n"
        "PressKey 46\nSetCellText $area 1 1 \"\"");
    EXPECT_EQ(Run("PressKey 90 256\nprint GetCellText $area 1 1"), "one");
}

TEST_F(UndoBesideAProgram, LeavesWhatAMethodWritesUnrecordedForAClick) {
    Run("method Go\nSetCellText $area 1 1 \"log\"\nSetAreaOption $area $UndoRecording 0\n"
        "SetCellText $area 1 2 \"data\"\nSetAreaOption $area $UndoRecording 1\nend\n"
        "SetCellControl $area 6 6 1 \"\" \"Go\" \"Go\"\nClickCell 6 6");
    EXPECT_EQ(Run("PressKey 90 256\nprint GetCellText $area 1 1\nprint GetCellText $area 1 2"), "|data");
}

TEST_F(UndoBesideAProgram, TakesBackOneClickAfterTheOther) {
    Run("SelectCell $area 1 1 0\nTypeText \"one\\rtwo\\r\"\nrow = 1.0\nmethod Go\n"
        "SetCellText $area 1 $row \"x\"\nrow = 2.0\nend\n"
        "SetCellControl $area 6 6 1 \"\" \"Go\" \"Go\"\nClickCell 6 6\nClickCell 6 6");
    const std::string show = "print GetCellText $area 1 1\nprint GetCellText $area 1 2";
    EXPECT_EQ(Run(show), "x|x");
    EXPECT_EQ(Run("PressKey 90 256\n" + show), "x|two");
    EXPECT_EQ(Run("PressKey 90 256\n" + show), "one|two");
}

// The program empties its form, and fills it again.
TEST_F(UndoBesideAProgram, BringsBackWhatThatHasClearedBeforeItWroteThere) {
    Run("SelectCell $area 1 1 0\nTypeText \"typed\\r\"\nSetCellText $area 1 1 \"\"\n"
        "saved = DocumentToBlob $area\nSetCellText $area 1 1 \"new\"");
    EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 1 1"), "typed");
    EXPECT_EQ(Run("Choose $Redo\nprint GetCellText $area 1 1"), "new");
}

// The person's formula has lost a reference with the row, and the Undo of that is only for a formula.
TEST_F(UndoBesideAProgram, LeavesWhatThatHasPutInThePlaceOfItsFormula) {
    for (const std::string text : {"", "text"}) {
        SCOPED_TRACE(text);
        Run("SelectCell $area 2 1 0\nTypeText \"1\\r\"\nSetCellFormula $area 2 1 \"=A5\"\n"
            "SelectRows $area 5 5 0\nChoose $DeleteCells\nSetCellText $area 2 1 \"" +
            text + "\"");
        EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 2 1"), text);
    }
}

TEST_F(UndoBesideAProgram, LeavesWhatThatWritesOverItsOwnCopyOfAnEntry) {
    Run("SelectCell $area 1 1 0\nTypeText \"typed\\r\"\nSelectCell $area 1 1 0\n"
        "copy = SelectionToBlob $area\nSelectCell $area 1 2 0\nBlobToSelection $area $copy 1 1 1 1\n"
        "SetCellText $area 1 2 \"program's\"");
    EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 1 1\nprint GetCellText $area 1 2"), "|program's");
}

// What had once been typed over there would stand in the next order.
TEST_F(UndoBesideAProgram, LeavesAFormBlankThatItHasClearedWithoutARecord) {
    Run("SelectCell $area 1 1 0\nTypeText \"wrong\\r\"\nSelectCell $area 1 1 0\nTypeText \"right\\r\"\n"
        "SetAreaOption $area $UndoRecording 0\nSetCellText $area 1 1 \"\"\nSetAreaOption $area "
        "$UndoRecording 1");
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(RunWithAlerts("Choose $Undo\nprint GetCellText $area 1 1"),
                  (Lines{"The data have changed since then, so some of them stay as they are now.", ""}));
    }
}

// The first Undo took back only the price. Nor is the frame to go there: what is typed next would replace it.
TEST_F(UndoBesideAProgram, BringsBackAnOrderLineOfWhichAMethodHasLookedUpThePrice) {
    const std::string show = "\nall = [\"\"]\nCellsToArray $area 0 1 1 $all 2\nprint $all";
    Run("SelectCell $area 1 1 0\nTypeText \"elm\\town\\r\"\nmethod LookUp $sheet $event $keys $column $row\n"
        "target = Evaluate \"2+7*(column-1)\"\nSetCellText $sheet $target $row \"listed\"\nend\n"
        "SetEventMethod $area 9 \"LookUp\"");
    for (const std::string deletion :
         {"SelectRange $area 1 1 2 1 0\nPressKey 46", "SelectCell $area 1 1 0\nPressKey 46",
          "SelectRows $area 1 1 0\nChoose $DeleteCells"}) {
        SCOPED_TRACE(deletion);
        EXPECT_EQ(Run(deletion + show).find("elm"), std::string::npos);
        EXPECT_EQ(Run("Choose $Undo" + show + "\nGetCurrentCell $area $column $row\nprint $column"),
                  "elm own|1");
    }
}

// The method hears of the Undo and does the same again. That is no reason to forget what was there before.
TEST_F(UndoBesideAProgram, GoesBackBeyondAnEntryThatAMethodReplacesAgain) {
    const std::string type = "SelectCell $area 1 1 0\nTypeText \"";
    const std::string forget = "\nSetEventMethod $area 9 \"\"\n";
    for (const std::string answer : {"corrected", ""}) {
        SCOPED_TRACE(answer);
        Run("method Correct $sheet $event $keys $column $row\nSetCellText $sheet $column $row \"" + answer +
            "\"\nend\n" + type + "older\\r\"\nSetEventMethod $area 9 \"Correct\"\n" + type + "wrong\\r\"");
        EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 1 1"), answer);
        EXPECT_EQ(Run(forget + "Choose $Undo\nprint GetCellText $area 1 1"), "older");
        // Nor to forget what can be done again.
        EXPECT_EQ(Run("SetEventMethod $area 9 \"Correct\"\nChoose $Undo" + forget +
                      "Choose $Redo\nprint GetCellText $area 1 1"),
                  "older");
    }
}

// The person has made one click, and the states in between never were. With a step for each of the method's
// commands, a click or two would drive all that had been typed out of the history.
TEST_F(UndoBesideAProgram, TakesBackAtOnceWhatAMethodDoesForAClickAKeyOrACommand) {
    Run("method Move\nSetCellText $area 2 1 \"typed\"\nSetCellText $area 1 1 \"\"\n"
        "SetCellText $area 2 1 \"moved\"\nend\nClickCell 1 1\nTypeText \"typed\\tother\\r\"\n"
        "SetCellControl $area 6 6 1 \"\" \"Move\" \"Go\"");
    const std::string shown = "\nprint GetCellText $area 1 1\nprint GetCellText $area 2 1";
    for (const std::string gesture :
         {"SetEventMethod $area 2 \"Move\"\nClickCell 4 4\nSetEventMethod $area 2 \"\"",
          "SetEventMethod $area 8 \"Move\"\nClickCell 5 5\nSetEventMethod $area 8 \"\"",
          "SetEventMethod $area 6 \"Move\"\nPressKey 40\nSetEventMethod $area 6 \"\"",
          "SetCommandMethod $area $FillDown \"Move\"\nChoose $FillDown", "ClickCell 6 6"}) {
        SCOPED_TRACE(gesture);
        EXPECT_EQ(Run(gesture + shown), "|moved");
        EXPECT_EQ(Run("Choose $Undo" + shown), "typed|other");
        EXPECT_EQ(Run("Choose $Redo" + shown + "\nChoose $Undo"), "|moved");
    }
}

// "Copy last job" wrote over what somebody had typed, with commands that leave no record for a program by
// itself.
TEST_F(UndoBesideAProgram, BringsBackWhatAButtonHasReplacedWithWhateverCommand) {
    for (const char* command : {"ArrayToCells $area 1 1 1 0 $parts", "FieldToCells $area 1 1 1 1 1 1 1",
                                "SetCellControl $area 1 1 3 \"done\" \"\" \"\""}) {
        SCOPED_TRACE(command);
        Run("parts = [\"disc\" \"pads\"]\ndone = 0.0\nmethod Copy\n" + std::string(command) +
            "\nend\nSetCellText $area 1 1 \"\"\nSetCellControl $area 6 6 1 \"\" \"Copy\" \"Copy\"\n"
            "SelectCell $area 1 1 0\nTypeText \"typed\\r\"\nClickCell 6 6");
        const std::string shown = "\nprint GetCellText $area 1 1";
        EXPECT_NE(Run(shown), "typed");
        EXPECT_EQ(Run("PressKey 90 256" + shown), "typed");
    }
}

// What it wrote for the key was the last step, and none of a person's. What came next was added to that, and
// so was out of their reach.
TEST_F(UndoBesideAProgram, BringsBackWhatIsReplacedForAKeyAfterAMethodHasWrittenForIt) {
    Run("method Stamp\nSetCellText $area 7 1 \"stamp\"\nend\nmethod Replace\nSetCellText $area 1 1 "
        "\"new\"\nend\n"
        "SelectCell $area 1 1 0\nTypeText \"first\\rsecond\\rthird\\r\"\n"
        "SetCellControl $area 3 3 1 \"\" \"Replace\" \"Go\"\nSetEventMethod $area 6 \"Stamp\"");
    const std::string shown = "\nprint GetCellText $area 1 1\nprint GetCellText $area 1 3";
    for (const std::string key :
         {"SelectCell $area 3 3 0\nPressKey 32",
          "SetEventMethod $area 8 \"Replace\"\nPressKey 40\nSetEventMethod $area 8 \"\""}) {
        SCOPED_TRACE(key);
        EXPECT_EQ(Run(key + shown), "new|third");
        EXPECT_EQ(Run("PressKey 90 256" + shown), "first|third");
    }
}

// The method writes for the keys of an Undo too, which would only take back what the method has just written.
TEST_F(UndoBesideAProgram, GetsBeyondAMethodThatChangesSomethingForEachKey) {
    for (const char* change : {"SetCellText $area 1 1 \"import\"", "RunAreaCommand $area $InsertColumns"}) {
        Run("SetEventMethod $area 6 \"\"\nSelectCell $area 1 1 0\nTypeText \"older\\r\"\nSelectCell $area 1 "
            "1 0\n"
            "TypeText \"newer\\r\"\nSelectCell $area 1 9 0\nmethod Import\n" +
            std::string(change) + "\nend\nSetEventMethod $area 6 \"Import\"");
        for (const char* text : {"older", ""})
            EXPECT_EQ(Run("PressKey 90 256\nprint GetCellText $area 1 1"), text) << change;
    }
}

// A method that refuses an entry undoes it, and writes why. Neither that nor the end of what it answers may
// keep the entry from coming back.
TEST_F(UndoBesideAProgram, KeepsWhatWasTypedWithinReachThoughAMethodUndoes) {
    const std::string gestures[] = {
        "SetEventMethod $area 9 \"Answer\"\nTypeText \"typed\\r\"",
        "TypeText \"typed\\r\"\nSetEventMethod $area 8 \"Answer\"\nPressKey 40",
        "TypeText \"typed\\r\"\nSetEventMethod $area 2 \"Answer\"\nClickCell 4 4",
        "TypeText \"typed\\r\"\nSetCommandMethod $area $FillDown \"Answer\"\nChoose $FillDown",
        "TypeText \"typed\\r\"\nSetClipboardText \"a\\rb\"\nSetEventMethod $area 9 \"Answer\"\nChoose $Paste",
    };
    const std::string undo = "\nRunAreaCommand $area $Undo\n";
    const std::string answers[] = {
        "SetCellText $area 5 5 \"no\"" + undo,
        undo + "SetCellText $area 5 5 \"no\"",
        "SetCellText $area 1 1 \"no\"\nSetAreaOption $area $UndoRecording 0",
    };
    const std::string show = "\nprint GetCellText $area 1 1";
    for (const std::string& gesture : gestures) {
        for (const std::string& answer : answers) {
            SCOPED_TRACE(gesture + "\n" + answer);
            Run("RunAreaCommand $area $NewDocument\nSelectCell $area 1 1 0\nmethod Answer\n"
                "SetEventMethod $area 8 \"\"\n" +
                answer + "\nend\n" + gesture);
            for (const std::string event : {"2", "8", "9"}) Run("SetEventMethod $area " + event + " \"\"");
            Run("SetCommandMethod $area $FillDown \"\"");
            for (int times = 0; times < 3; ++times) Run("SetAreaOption $area $UndoRecording 1");
            const std::string texts = Run(show + "\nChoose $Redo" + show);
            EXPECT_TRUE(texts.ends_with("typed") || Run("Choose $Undo" + show) == "typed") << texts;
        }
    }
}

// The text came back in the row where it was typed, and so replaced another one if that row had gone, or come
// back.
TEST_F(UndoBesideAProgram, RedoFindsThePlaceOfWhatWasTypedAmongRowsThatStay) {
    const std::string column =
        "\nprint GetCellText $area 1 4\nprint GetCellText $area 1 5\nprint GetCellText "
        "$area 1 6";
    const std::pair<const char*, const char*> rows[] = {
        {"InsertRows $area 1 1\nClickCell 1 6", "InsertRows"},
        {"DeleteRows $area 1 1\nClickCell 1 4", "DeleteRows"}};
    for (const auto& [change, name] : rows) {
        SCOPED_TRACE(name);
        Run("RunAreaCommand $area $NewDocument\nSetCellText $area 1 4 \"a\"\nSetCellText $area 1 5 \"b\"\n"
            "SetCellText $area 1 6 \"c\"\n" +
            std::string(change) + "\nTypeText \"typed\\r\"\nChoose $Undo\nRunAreaCommand $area $Undo");
        EXPECT_EQ(Run("SetCellText $area 3 3 \"program\"\nChoose $Redo" + column), "a|typed|c");
        EXPECT_EQ(Run("Choose $Undo" + column), "a|b|c");
    }
}

// Undo was still disabled for a method that had just written the first step of all.
TEST_F(UndoBesideAProgram, TakesBackWhatTheMethodThatRunsItHasWritten) {
    Run("method Try\nSetCellText $area 5 5 \"tried\"\nRunAreaCommand $area $Undo\nend\n"
        "SetCellControl $area 3 3 1 \"\" \"Try\" \"Go\"\nClickCell 3 3");
    EXPECT_EQ(Run("print GetCellText $area 5 5"), "");
    EXPECT_EQ(Run("Choose $Redo\nprint GetCellText $area 5 5"), "tried");
}

// A height is no reason to keep an inserted row, and to forget all that was typed before. Nor does Redo show
// again what the program has hidden there.
TEST_F(UndoBesideAProgram, TakesBackRowsThatItHasResized) {
    Run("TypeText \"typed\\r\"\nSelectRows $area 1 2 0\nChoose $InsertRows\nSetRowsHeight $area 1 1 40\n"
        "SelectRows $area 2 2 0\nSetAreaOption $area $UndoRecording 0\nRunAreaCommand $area $HideRows\n"
        "SetAreaOption $area $UndoRecording 1");
    EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 1 1"), "typed");
    EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 1 1"), "");
    EXPECT_EQ(Run("Choose $Redo\nChoose $Redo\nprint GetRowHeight $area 1\nprint GetRowHeight $area 2"),
              "40|0");
}

/// The method adds a record to the linked list, which pushes on what stands below.
class UndoBelowAList : public PersonTest {
protected:
    UndoBelowAList() {
        Run("LinkFields $area 1 [1] [1] [\"\"]\nSetCellText $area 4 20 \"above\"\nSetCellText $area 4 22 "
            "\"below\"\n"
            "method Extend $sheet\nSetEventMethod $sheet 8 \"\"\nSetEventMethod $sheet 9 \"\"\n"
            "SetCellText $sheet 6 1 \"before\"\nAddRecord \"Products\" \"Stool\" 1 1\n"
            "RefreshLinkedRange $sheet\nSetCellText $sheet 4 20 \"after\"\nend\nSelectCell $area 4 21 0");
    }

    std::string Show() { return Run("a = [\"\"]\nCellsToArray $area 1 4 20 $a 4\nprint $a"); }
};

// The list grows in the midst of the answer. The cell with "above" has moved by then, and stays as it is.
TEST_F(UndoBelowAList, TakesBackAnAnswerWhereItWasGiven) {
    Run("SetEventMethod $area 9 \"Extend\"\nTypeText \"typed\\r\"");
    EXPECT_EQ(Show(), "after above typed below");
    Run("Choose $Undo\nChoose $Undo");
    EXPECT_EQ(Show(), " above  below");
    Run("Choose $Redo\nChoose $Redo");
    EXPECT_EQ(Show(), "after above typed below");
}

// Nobody means what a method writes for an arrow key.
TEST_F(UndoBelowAList, GoesOnBeyondTheAnswerToAKey) {
    Run("TypeText \"typed\\r\"\nSetEventMethod $area 8 \"Extend\"\nPressKey 40");
    EXPECT_EQ(Show(), "after above typed below");
    Run("Choose $Undo\nChoose $Undo\nChoose $Undo");
    EXPECT_EQ(Show(), "after above  below");
}

// A lock on one of the cells that a program has written keeps nobody from what it has replaced in the others.
TEST_F(UndoBesideAProgram, BringsBackWhatItHasReplacedBesideALock) {
    Run("SelectCell $area 2 12 0\nTypeText \"tin\\r\"\nSelectCell $area 6 9 0\nTypeText \"tea\\r\"\n"
        "ReplaceAll $area \"t\" \"T\" 1 0\nSetRangeAttribute $area 2 1 3 99 0 1");
    const std::string show = "print GetCellText $area 2 12\nprint GetCellText $area 6 9";
    EXPECT_EQ(Run(show), "Tin|Tea");
    EXPECT_EQ(RunWithAlerts("Choose $Undo\n" + show),
              (Lines{"Locked cells cannot be changed.", "Tin", "tea"}));
    EXPECT_EQ(Run("Choose $Redo\n" + show), "Tin|Tea");
    Run("SetRangeAttribute $area 2 1 3 99 0 0");
    EXPECT_EQ(Run("Choose $Undo\nChoose $Undo\n" + show), "tin|tea");
}

// What has been locked since stays, and what was locked then does not keep a button's work by halves.
TEST_F(UndoBesideAProgram, TakesBackWhatAButtonDidPastALock) {
    const std::string show = "\nprint GetCellText $area 1 1\nprint GetCellText $area 2 1";
    Run("SetCellAttribute $area 2 1 0 1\nmethod Fill $sheet\nSetCellText $sheet 1 1 \"a\"\n"
        "SetCellText $sheet 2 1 \"b\"\nend\nmethod DeleteLine $sheet\nDeleteRows $sheet 1 1\nend\n"
        "SetCommandMethod $area $Bold \"Fill\"\nSetCommandMethod $area $Italic \"DeleteLine\"");
    EXPECT_EQ(Run("Choose $Bold" + show), "a|b");
    EXPECT_EQ(Run("Choose $Undo" + show), "|");
    EXPECT_EQ(Run("Choose $Redo" + show), "a|b");
    EXPECT_EQ(Run("Choose $Italic" + show), "|");
    EXPECT_EQ(Run("Choose $Undo" + show), "a|b");
    Run("method DeleteCell $sheet\nDeleteCells $sheet 2 1 1 3\nend\nSetCommandMethod $area $Italic "
        "\"DeleteCell\"");
    EXPECT_EQ(Run("Choose $Italic" + show), "a|");
    EXPECT_EQ(Run("Choose $Undo" + show + "\nprint GetCellAttribute $area 2 1 0"), "a|b|1");
    EXPECT_EQ(RunWithAlerts("SetCellAttribute $area 1 1 0 1\nChoose $Undo" + show),
              (Lines{"Locked cells cannot be changed.", "a", ""}));
}

// The block brings a lock of its own into the place of another one, behind which there was a total.
TEST_F(UndoBesideAProgram, TakesBackWhatAHostsMenuHasPastedOverALockedFormula) {
    const std::string show = "\nprint GetCellFormula $area 2 6\nprint GetCellReal $area 2 6";
    Run("SetCellReal $area 1 3 1\nSetCellFormula $area 2 3 \"=A3*2\"\nSetCellReal $area 1 6 5\n"
        "SetCellFormula $area 2 6 \"=A6+1\"\nSetCellAttribute $area 2 3 0 1\nSetCellAttribute $area 2 6 0 1\n"
        "SelectRange $area 1 3 2 3 0\nRunAreaCommand $area $Copy\nSelectCell $area 1 6 0");
    EXPECT_EQ(Run("RunAreaCommand $area $Paste" + show), "=A6*2|2");
    EXPECT_EQ(RunWithAlerts("Choose $Undo" + show), (Lines{"=A6+1", "6"}));
    EXPECT_EQ(Run("Choose $Redo" + show), "=A6*2|2");
    Run("Choose $Undo\nmethod Paste $sheet\nRunAreaCommand $sheet $Paste\nend\n"
        "SetCommandMethod $area $Bold \"Paste\"\nSelectCell $area 1 6 0");
    EXPECT_EQ(Run("Choose $Bold" + show), "=A6*2|2");
    EXPECT_EQ(RunWithAlerts("Choose $Undo" + show), (Lines{"=A6+1", "6"}));
}

// The number typed before was not meant.
TEST_F(UndoBesideAProgram, EndsWithTheStepThatTheMenuNames) {
    Run("SelectCell $area 1 1 0\nTypeText \"twelve\\r\"\nSelectCell $area 3 1 0\nTypeText \"last\\r\"\n"
        "SetAreaOption $area $UndoRecording 0\nSetCellText $area 3 1 \"new\"\n"
        "SetAreaOption $area $UndoRecording 1");
    const std::string undo = "Choose $Undo\nprint GetCellText $area 1 1";
    EXPECT_EQ(RunWithAlerts(undo),
              (Lines{"The data have changed since then, so some of them stay as they are now.", "twelve"}));
    EXPECT_EQ(RunWithAlerts(undo), Lines{""});
}

// A column that comes back is locked like its neighbour at first, and its own looks come after its contents.
TEST_F(UndoBesideAProgram, BringsBackWhatItHasDeletedBesideALock) {
    Run("SetCellAttribute $area 3 2 0 1\nSelectCell $area 2 2 0\nTypeText \"typed\\r\"\nDeleteColumns $area "
        "2 1");
    EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 2 2"), "typed");
}

TEST_F(UndoBesideAProgram, OutlivesASmallerGrid) {
    Run("SetSheetProperty $area $RowCount 50\nChoose $Undo\nSelectCell $area 1 1 0\nTypeText \"one\\r\"\n"
        "SelectCell $area 1 30 0\nTypeText \"two\\r\"\nSetSheetProperty $area $RowCount 20");
    EXPECT_EQ(Run("Choose $Undo\nprint GetSheetProperty $area $RowCount\nprint GetCellText $area 1 30"),
              "50|two");
    EXPECT_EQ(Run("Choose $Undo\nChoose $Undo\nprint GetCellText $area 1 1\nChoose $Undo\n"
                  "print GetSheetProperty $area $RowCount"),
              "|50");
}

TEST_F(UndoBesideAProgram, OutlivesColumnsOfTheHostsData) {
    Run("numbers = [7 8]\nTypeText \"one\\r\"\nSelectCell $area 1 1 0\nTypeText \"two\\r\"\n"
        "SelectCell $area 2 1 0\nTypeText \"=A1\\r\"\nSelectCell $area 2 1 0\nTypeText \"three\\r\"\n"
        "InsertArrayColumns $area 1 1 [\"numbers\"]\nSetAreaOption $area $UndoRecording 0\n"
        "SetCellFormula $area 5 3 \"=A1*10\"\nSetAreaOption $area $UndoRecording 1");
    // The rows of the list have pushed on what was typed.
    const std::string show =
        "print GetCellReal $area 1 1\na = [\"\"]\nCellsToArray $area 0 2 3 $a 4\nprint $a";
    EXPECT_EQ(Run(show), "7|two three  70");
    EXPECT_EQ(Run("Choose $Undo\n" + show), "7|two two  70");
    EXPECT_EQ(Run("Choose $Undo\nChoose $Undo\n" + show), "7|one   70");
    EXPECT_EQ(Run("Choose $Redo\nChoose $Redo\nChoose $Redo\n" + show), "7|two three  70");
}

// The other column changes with the entry, which does not make that one for another element.
TEST_F(UndoBesideAProgram, BringsBackAnElementThatTwoColumnsShow) {
    Run("names = [\"a\" \"b\"]\nInsertArrayColumns $area 2 2 [\"names\"]\nSelectCell $area 2 2 0\nTypeText "
        "\"one\"\nInsertArrayColumns $area 5 2 [\"names\"]\nTypeText \"two\\r\"");
    EXPECT_EQ(Run("print $names\nChoose $Undo\nprint $names\nChoose $Redo\nprint $names"),
              "onetwo b|a b|onetwo b");
}

// The list shows the record as it was saved, and a bound cell above it what has been typed since.
TEST_F(PersonTest, UndoBringsBackAnEntryThatTheFormHadNotSaved) {
    const char* const entries[][4] = {{"1", "[Products]Name", "Bulb", "Torch"},
                                      {"4", "[Products]Added", "02/05/2026", "03/06/2026"}};
    for (const auto& [number, field, first, second] : entries) {
        const std::string show = std::string("\nprint Evaluate \"") + field + "\"\n";
        const std::string saved =
            Run(std::string("GotoRecord \"Products\" ") + number +
                "\nform = OpenForm\nInsertFieldColumns $form 3 1 1 [1] [" + number +
                "] [\"\"]\nSetCellField $form 1 1 1 " + number + "\nSelectCell $form 1 1 0" + show);
        const std::string typed = Run(std::string("TypeText \"") + first + "\\r\"" + show);
        const std::string replaced =
            Run(std::string("SelectCell $form 3 ") + number + " 0\nTypeText \"" + second + "\\r\"" + show);
        EXPECT_EQ(Run("Choose $Undo" + show + "Choose $Undo" + show + "Choose $Redo\nChoose $Redo" + show),
                  typed + "|" + saved + "|" + replaced);
        Run("CloseForm");
    }
}

// The grid has more rows while the step runs. Those that come to its end for that time must not go
// instead: at last all rows would.
TEST_F(UndoBesideAProgram, OutlivesAMethodThatKeepsTheGridsSize) {
    Run("numbers = [1 2 3]\nInsertArrayColumns $area 1 1 [\"numbers\"]\nSetSheetProperty $area $RowCount "
        "100\n"
        "SetCellText $area 3 8 \"below\"\nSetCellText $area 3 90 \"end\"\nSelectCell $area 3 8 0\n"
        "DeleteRows $area 8 1\nnumbers = [1 2 3 4 5]\nRefreshLinkedRange $area\n"
        "SetAreaOption $area $UndoRecording 0\nSetCellText $area 3 5 \"program\"\n"
        "SetAreaOption $area $UndoRecording 1\nSelectCell $area 3 5 0\n"
        "method Keep\nSetSheetProperty $area $RowCount 101\nend\nSetEventMethod $area 7 \"Keep\"");
    EXPECT_EQ(Run("RunAreaCommand $area $Undo\nprint GetSheetProperty $area $RowCount\nprint GetCellText "
                  "$area 3 5\n"
                  "print GetCellText $area 3 10\nprint GetCellText $area 3 92"),
              "101|program|below|end");
}

// The rest of the step was written into the new document.
TEST_F(UndoBesideAProgram, EndsWhereAMethodOpensAnotherDocument) {
    Run("SetClipboardText \"a\\rb\\rc\"\nmethod Open\nSetEventMethod $area 8 \"\"\nSetEventMethod $area 9 "
        "\"\"\n"
        "RunAreaCommand $area 100\nend");
    const std::string leave = "\nSelectCell $area 9 9 0\n";
    for (const std::string event : {"8", "9"}) {
        const std::string listen = "SetEventMethod $area " + event + " \"Open\"\n";
        for (const std::string& steps :
             {listen + "Choose $Undo", "Choose $Undo" + leave + listen + "Choose $Redo"}) {
            SCOPED_TRACE(steps);
            Run("ArrayToCells $area 1 1 1 0 [1 2 3]\nSelectCell $area 1 1 0\nChoose $Paste" + leave + steps);
            EXPECT_EQ(Run("all = [\"\"]\nCellsToArray $area 1 1 1 $all 4\nprint $all"), "   ");
        }
    }
}

// A method that hears of the values that come back may move cells again. The next cells of the step still get
// back into their own rows, and older steps can be undone after it.
TEST_F(UndoBesideAProgram, OutlivesAMethodThatAnswersItByMovingCells) {
    const std::string show = "all = [\"\"]\nCellsToArray $area 1 1 1 $all 60\nprint $all";
    const auto unrecorded = [](const std::string& move) {
        return "SetAreaOption $area $UndoRecording 0\n" + move + "\nSetAreaOption $area $UndoRecording 1";
    };
    const std::string answers[] = {"InsertRows $area 17 1", "DeleteRows $area 4 1",
                                   unrecorded("InsertRows $area 17 1"), unrecorded("DeleteRows $area 4 1")};
    for (const std::string& answer : answers) {
        SCOPED_TRACE(answer);
        Run("SetEventMethod $area 9 \"\"\nSetSheetProperty $area $RowCount 200\nSelectRange $area 1 1 9 99 "
            "0\n"
            "RunAreaCommand $area $ClearAll\nSelectCell $area 1 16 0\nTypeText \"a\\rb\\rc\\r\"\n"
            "method Answer\n" +
            answer + "\nend\nSetEventMethod $area 9 \"Answer\"\nSelectRange $area 1 16 1 18 0\nPressKey 46");
        std::string shown;
        const auto press = [&](const std::string& command) {
            // What the program has recorded over the cells of an entry is a step of its own.
            const std::string former = shown;
            for (int times = 0; times < 2 && shown == former; ++times) {
                std::istringstream texts(Run("Choose " + command + "\n" + show));
                shown.clear();
                for (std::string text; texts >> text;) shown += text;
            }
            return shown;
        };
        for (const char* typed : {"abc", "ab", "a", ""}) EXPECT_EQ(press("$Undo"), typed);
        for (const char* typed : {"a", "ab", "abc", ""}) EXPECT_EQ(press("$Redo"), typed);
    }
}

// What a person has deleted comes back whole, even where nobody can tell any more how to delete it again.
TEST_F(UndoBesideAProgram, BringsAllBackThoughAMethodMovesCellsBesideThoseThatReturn) {
    for (const std::string deletion :
         {"SelectRange $area 2 4 2 7 0\nAnswerForm \"TSDeleteCells\" \"bOK\"", "SelectRows $area 4 7 0"}) {
        for (const std::string answer : {"InsertRows $area 20 1", "InsertCells $area 4 2 1 1"}) {
            SCOPED_TRACE(deletion + answer);
            Run("SetEventMethod $area 9 \"\"\nSelectCell $area 2 4 0\nTypeText \"a\\rb\\rc\\rd\\r\"\n" +
                deletion + "\nChoose 136\nmethod Answer\n" + answer +
                "\nend\nSetEventMethod $area 9 \"Answer\"");
            std::istringstream texts(
                Run("Choose $Undo\nall = [\"\"]\nCellsToArray $area 1 2 1 $all 12\nprint $all"));
            std::string shown;
            for (std::string text; texts >> text;) shown += text;
            EXPECT_EQ(shown, "abcd");
        }
    }
}

// Sorting in the midst of a paste, or of an Undo, would have the next cells replace others, so it waits for
// their end.
TEST_F(UndoBesideAProgram, LeadsBackThroughATableThatAMethodKeepsSorted) {
    const std::string show =
        "all = [\"\"]\nCellsToArray $area 1 1 1 $all 5\nprint $all\n"
        "CellsToArray $area 1 2 1 $all 5\nprint $all";
    Run("ArrayToCells $area 1 1 1 0 [\"b\" \"d\" \"f\" \"h\"]\n"
        "ArrayToCells $area 1 2 1 0 [\"xb\" \"xd\" \"xf\" \"xh\"]\n"
        "method Sort\nSortByKey $area 1 1 2 9 1 1 0\nend\nSetEventMethod $area 9 \"Sort\"");
    std::vector<std::string> shown = {Run(show)};
    for (const std::string edit :
         {"SelectCell $area 1 4 0\nTypeText \"a\\r\"", "SelectRange $area 1 2 1 3 0\nPressKey 46",
          "SelectCell $area 1 2 0\nSetClipboardText \"z\\txz\\rc\\txc\"\nChoose $Paste"})
        shown.push_back(Run(edit + "\n" + show));
    EXPECT_NE(shown.back().find("xc"), std::string::npos);
    EXPECT_NE(shown.back().find("xz"), std::string::npos);
    // One step takes back the edit and the sort, or makes both again.
    for (const std::string& former : shown | std::views::reverse | std::views::drop(1))
        EXPECT_EQ(Run("Choose $Undo\n" + show), former);
    for (const std::string& later : shown | std::views::drop(1))
        EXPECT_EQ(Run("Choose $Redo\n" + show), later);
}

// If only the entry came back, the method would hear of it, and file the same record twice.
TEST_F(UndoBesideAProgram, BringsBackARecordThatAMethodHasFiledElsewhere) {
    const std::string file = "\nInsertRows $sheet 8 1\nSetCellText $sheet 1 8 $name\n";
    const std::string show = "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 9\nprint $all";
    for (const std::string& answer :
         {file + "DeleteRows $sheet $row 1", "\nDeleteRows $sheet $row 1" + file,
          file + "DeleteCells $sheet 1 $row 1 3\nDeleteCells $sheet 2 $row 1 3"}) {
        SCOPED_TRACE(answer);
        Run("RunAreaCommand $area $NewDocument\nArrayToCells $area 1 1 1 0 [\"a\" \"b\" \"c\"]\n"
            "acts = [\"Leave\" \"File\"]\nmethod Leave\nend\nmethod File" +
            answer +
            "\nend\nmethod Changed $sheet $event $keys $column $row\nname = GetCellText $sheet 1 $row\n"
            "done = GetCellReal $sheet 2 $row\nact = Evaluate \"acts{done+1}\"\nEvaluate $act\nend\n"
            "SetEventMethod $area 9 \"Changed\"\nSelectCell $area 2 2 0\nTypeText \"1\\r\"");
        const std::string filed = Run(show);
        EXPECT_TRUE(filed.starts_with("a c ") && filed.find('b') != std::string::npos) << filed;
        EXPECT_EQ(Run("Choose $Undo" + show), "a b c      ");
        EXPECT_EQ(Run("Choose $Redo" + show), filed);
    }
}

// The method hears of the emptied cells before their row goes. By then, its range would take in the total.
TEST_F(UndoBesideAProgram, LeavesATotalBelowTheTableThatAMethodSorts) {
    Run("ArrayToCells $area 1 1 1 0 [\"b\" \"c\" \"d\" \"all\"]\n"
        "method Sort\nSortByKey $area 1 1 1 3 1 1 0\nend\nSetEventMethod $area 9 \"Sort\"\n"
        "SelectRows $area 2 2 0");
    for (const std::string key : {"136", "$Undo", "$Redo"}) {
        const std::string shown =
            Run("Choose " + key + "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 4\nprint $all");
        EXPECT_NE(shown.find(key == "$Undo" ? "b c d all" : "b d all"), std::string::npos) << key << shown;
    }
}

// The rows were out of order before the method heard of them, so each Undo has it sort anew.
TEST_F(UndoBesideAProgram, LeadsBackBeyondTheSortWithWhichAMethodAnswersIt) {
    const std::string show = "all = [\"\"]\nCellsToArray $area 1 1 1 $all 3\nprint $all";
    Run("SelectCell $area 1 1 0\nTypeText \"pear\\r\"\nSelectCell $area 1 2 0\nTypeText \"fig\\r\"\n"
        "SelectCell $area 1 2 0\nTypeText \"apple\\r\"\n"
        "method Sort\nSortByKey $area 1 1 2 9 1 1 0\nend\nSetEventMethod $area 9 \"Sort\"\n"
        "SelectCell $area 2 2 0\nTypeText \"note\\r\"");
    const std::vector<std::string> former = {Run(show), Run("Choose $Undo\n" + show),
                                             Run("Choose $Undo\n" + show)};
    EXPECT_NE(former[1].find("apple"), std::string::npos);
    EXPECT_NE(former[2].find("fig"), std::string::npos) << former[2];
    EXPECT_NE(former[2].find("pear"), std::string::npos) << former[2];
    EXPECT_EQ(Run("Choose $Redo\n" + show), former[1]);
    EXPECT_EQ(Run("Choose $Redo\n" + show), former[0]);
    Run("SelectCell $area 1 4 0\nTypeText \"cherry\\r\"\nChoose $Undo");
    EXPECT_EQ(Run(show), former[0]);
    for (int times = 0; times < 6; ++times) Run("Choose $Undo");
    EXPECT_EQ(Run(show).find("pear"), std::string::npos);
}

// The method's order was put back after the person's own sort, and so left the lines in none at all.
TEST_F(UndoBesideAProgram, TakesBackAPersonsSortBehindTheOneWithWhichAMethodAnswers) {
    Run("ArrayToCells $area 1 1 1 0 [\"a\" \"b\" \"c\" \"d\"]\n"
        "ArrayToCells $area 1 2 1 1 [\"=LENGTH(A1)\" \"=LENGTH(A2)\" \"=LENGTH(A3)\" \"=LENGTH(A4)\"]\n"
        "method Sort\nSortByKey $area 1 1 3 9 1 1 0\nend\nSetEventMethod $area 9 \"Sort\"\n"
        "SelectRange $area 1 2 3 4 0\nChoose 133\nSelectCell $area 3 2 0\nTypeText \"note\\r\"");
    const std::string show = "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 4\nprint $all";
    for (int times = 0; times < 2; ++times) EXPECT_EQ(Run("Choose $Undo" + show), "a b c d");
    EXPECT_EQ(Run("Choose $Redo" + show), "a d c b");
}

// The method hears of each cell, and sorts by one key after the other. That many steps would drive out the
// older ones.
TEST_F(UndoBesideAProgram, KeepsOlderStepsThoughAMethodAnswersAnUndoWithManySorts) {
    std::string rows = "z\\t1";
    for (int row = 1; row < 20; ++row) rows += row % 2 ? "\\ry\\t3" : "\\rz\\t1";
    Run("ArrayToCells $area 1 1 1 0 [\"e\" \"d\" \"f\"]\nArrayToCells $area 1 2 1 0 [3 2 1]\n"
        "SelectCell $area 1 1 0\nTypeText \"k\\r\"\n"
        "method Sort\nSortByKey $area 1 1 2 40 1 2 0\nSortByKey $area 1 1 2 40 1 1 0\nend\n"
        "SetEventMethod $area 9 \"Sort\"\nSelectCell $area 1 6 0\nSetClipboardText \"" +
        rows + "\"\nChoose $Paste\nChoose $Undo\nSelectCell $area 1 2 0\nTypeText \"new\\r\"");
    for (int times = 0; times < 4; ++times) Run("Choose $Undo");
    EXPECT_EQ(Run("all = [\"\"]\nCellsToArray $area 1 1 1 $all 3\nprint $all"), "d e f");
}

// A method that undoes an older step in the midst of a paste does not sort there either.
TEST_F(UndoBesideAProgram, LeavesPastedRowsWholeThoughAMethodSortsAndUndoes) {
    Run("SelectCell $area 4 4 0\nTypeText \"one\\rtwo\\r\"\n"
        "method Sort\nSortByKey $area 1 1 2 9 1 1 0\nRunAreaCommand $area $Undo\nend\n"
        "SetEventMethod $area 9 \"Sort\"\nSelectCell $area 1 1 0\n"
        "SetClipboardText \"z\\tpz\\ry\\tpy\\ra\\tpa\"\nChoose $Paste");
    EXPECT_EQ(Run("all = [\"\"]\nCellsToArray $area 1 2 1 $all 3\nprint $all"), "pa py pz");
}

// An emptied cell looks like any other, and only the sort tells where it has gone. So that goes back too, and
// ends Redo.
TEST_F(UndoBesideAProgram, PutsANoteBesideNoOtherNameThoughThatSortsTheList) {
    const std::string sort = "\nSortByKey $area 1 1 2 3 1 1 0\n";
    const std::string show =
        "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 3\nprint $all\n"
        "CellsToArray $area 1 2 1 $all 3\nprint $all";
    Run("ArrayToCells $area 1 1 1 0 [\"c\" \"a\" \"b\"]\nSelectCell $area 2 1 0\nTypeText \"of c\\r\"\n"
        "SelectCell $area 2 1 0\nPressKey 46" +
        sort);
    EXPECT_EQ(Run("Choose $Undo" + show), "c a b|of c  ");
    EXPECT_EQ(Run("Choose $Undo" + sort + "Choose $Redo" + show), "a b c|  ");
}

// A program had sorted the flats, and written what each has to pay into the last column. After the Undo of an
// entry, all had each other's bills.
TEST_F(UndoBesideAProgram, TakesAlongWhatTheProgramHasWrittenBesideTheSortedLines) {
    const std::string bill = "\nSortByKey $area 1 1 3 3 1 1 0\nArrayToCells $area 1 3 1 0 [10 20 30]\n";
    Run("ArrayToCells $area 1 1 1 0 [3 1 2]\nSelectCell $area 2 1 0\nTypeText \"7\\r\"" + bill +
        "Choose $Undo");
    EXPECT_EQ(Run("all = [0]\nCellsToArray $area 1 1 1 $all 3\nprint $all\n"
                  "CellsToArray $area 1 3 1 $all 3\nprint $all"),
              "3 1 2|30 10 20");
}

const std::string kTick = "\nSortByKey $area 1 1 1 3 1 1 0\n";

// Whoever typed there could take back nothing: each Undo met a sort, which the program then made again.
TEST_F(UndoBesideAProgram, LeadsBackThroughAListThatATimerKeepsSorted) {
    const std::string show = "all = [\"\"]\nCellsToArray $area 1 1 1 $all 3\nprint $all";
    // The looks of the first two rows go along.
    Run("SetRangeAttribute $area 1 1 9 2 22 1\nTypeText \"b\\rc\\ra\\r\"");
    for (int count = 0; count < 40; ++count) Run(kTick);
    for (const char* typed : {"b c ", "b  ", "  "}) EXPECT_EQ(Run("Choose $Undo" + kTick + show), typed);
    EXPECT_EQ(Run("Choose $Redo\nChoose $Redo\nChoose $Redo\n" + show), "a b c");
}

// The sort had cut the entry in two, and its first half stayed in place of the old number.
TEST_F(UndoBesideAProgram, TakesBackAWholeEntryThoughATimerSortsTheListBetweenTwoKeys) {
    for (const std::string end :
         {"TypeText \"5\\r\"\nChoose $Undo", "TypeText \"\\r\"\nChoose $Undo", "PressKey 27"}) {
        Run("ArrayToCells $area 1 1 1 0 [30 20 10]\nSelectCell $area 1 1 0\nTypeText \"1\"" + kTick);
        EXPECT_EQ(Run(end + kTick + "all = [0]\nCellsToArray $area 1 1 1 $all 3\nprint $all"), "10 20 30")
            << end;
    }
}

TEST_F(UndoBesideAProgram, BringsBackWhatAButtonHasFilledWithABlankThoughAnotherOneWritesThere) {
    Run("SelectCell $area 2 1 0\nTypeText \"typed\\r\"\n"
        "method Fill $sheet\nSelectRange $sheet 1 1 2 1 0\nRunAreaCommand $sheet 135\nend\n"
        "method Write $sheet\nSetCellText $sheet 2 1 \"written\"\nend\n"
        "SetCellControl $area 6 6 1 \"\" \"Fill\" \"Go\"\nSetCellControl $area 6 7 1 \"\" \"Write\" \"Go\"\n"
        "ClickCell 6 6\nClickCell 6 7");
    for (const char* text : {"", "typed"}) EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 2 1"), text);
}

// The next cells of a paste go along, and replace what they would have replaced.
TEST_F(UndoBesideAProgram, OutlivesAMethodThatAnswersAPasteByMovingCells) {
    const char* const answers[] = {"InsertRows $area 1 1", "InsertRows $area 3 1", "InsertRows $area 9 1",
                                   "DeleteRows $area 9 1"};
    for (const std::string answer : answers) {
        SCOPED_TRACE(answer);
        Run("SetEventMethod $area 9 \"\"\nSelectRange $area 1 1 9 99 0\nRunAreaCommand $area $ClearAll\n"
            "SelectCell $area 1 1 0\nTypeText \"a\\rb\\rc\\rd\\r\"\nmethod Answer\n"
            "SetAreaOption $area $UndoRecording 0\n" +
            answer +
            "\nSetAreaOption $area $UndoRecording 1\nend\nSetEventMethod $area 9 \"Answer\"\n"
            "SelectCell $area 1 2 0\nSetClipboardText \"x\\ry\"\nChoose $Paste\n"
            "SetEventMethod $area 9 \"\"");
        const std::pair<const char*, const char*> stages[] = {
            {"", "axyd"}, {"Choose $Undo", "abcd"}, {"Choose $Undo", "abc"}};
        for (const auto& [command, typed] : stages) {
            std::istringstream texts(
                Run(std::string(command) + "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 12\nprint $all"));
            std::string shown;
            for (std::string text; texts >> text;) shown += text;
            EXPECT_EQ(shown, typed);
        }
    }
}

// Copied cells are all there before the method hears of the first.
TEST_F(UndoBesideAProgram, TellsAMethodThatInsertsARowAboveEachPastedCellWhereTheNextOneIs) {
    const std::string show = "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 8\nprint $all";
    for (const std::string copy :
         {"SetClipboardText \"x\\ry\\rz\"", "SelectRange $area 3 1 3 3 0\nChoose $Copy"}) {
        SCOPED_TRACE(copy);
        Run("ArrayToCells $area 1 1 1 0 [\"a\" \"b\" \"c\" \"d\" \"e\"]\n"
            "ArrayToCells $area 1 3 1 0 [\"x\" \"y\" \"z\"]\n"
            "method Above $sheet $event $keys $column $row\nInsertRows $sheet $row 1\nend\n" +
            copy + "\nSelectCell $area 1 2 0\nSetEventMethod $area 9 \"Above\"");
        EXPECT_EQ(Run("Choose $Paste\nSetEventMethod $area 9 \"\"" + show), "a  x  y  z e");
        EXPECT_EQ(Run("Choose $Undo" + show), "a b c d e   ");
    }
}

// The row of the next field goes each time, and that field must not end up beneath the one after it.
TEST_F(UndoBesideAProgram, KeepsAllFieldsOfAPasteThoughAMethodDeletesTheRowBelowEach) {
    const std::string show = "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 7\nprint $all";
    Run("ArrayToCells $area 1 1 1 0 [\"a\" \"b\" \"c\" \"d\" \"e\" \"f\" \"g\"]\n"
        "method Below $sheet $event $keys $column $row\nbelow = Evaluate \"row+1\"\n"
        "DeleteRows $sheet $below 1\nend\nSetClipboardText \"x\\ry\\rz\"\nSelectCell $area 1 2 0\n"
        "SetEventMethod $area 9 \"Below\"");
    EXPECT_EQ(Run("Choose $Paste\nSetEventMethod $area 9 \"\"" + show), "a x y z   ");
    EXPECT_EQ(Run("Choose $Undo" + show), "a b c d e f g");
}

// What a program writes into one of the rows keeps the step from taking them away, and no older one from
// running. What it writes between them costs nothing.
TEST_F(UndoBesideAProgram, KnowsEachRowThatAStepHasInserted) {
    const std::string show = "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 9\nprint $all";
    const std::tuple<const char*, const char*, const char*> writes[] = {
        {"ArrayToCells $area 1 1 6 0 [\"new\"]", "a b c d new e f  ", "a b c d new e   "},
        {"ArrayToCells $area 1 1 4 0 [\"new\"]", "a b new d e f   ", "a b new d e    "}};
    for (const auto& [write, undone, undone_twice] : writes) {
        SCOPED_TRACE(write);
        Run("SelectRange $area 1 1 9 99 0\nRunAreaCommand $area $ClearAll\nSelectCell $area 1 1 0\n"
            "TypeText \"a\\rb\\rc\\rd\\re\\rf\\r\"\nmethod Rows $sheet\nSetEventMethod $sheet 9 \"\"\n"
            "InsertRows $sheet 5 1\nInsertRows $sheet 2 1\nend\n"
            "SetEventMethod $area 9 \"Rows\"\nSelectCell $area 3 1 0\nTypeText \"typed\\r\"");
        Run(write);
        EXPECT_EQ(Run("Choose $Undo" + show), undone);
        EXPECT_EQ(Run("Choose $Undo" + show), undone_twice);
    }
}

// To change an article has its price looked up anew, over one that somebody has typed. Undo brings that back
// with the article, and must not have it replaced again by telling the method of the article.
TEST_F(UndoBesideAProgram, BringsBackAnOwnPriceThoughAMethodLooksUpThatOfEachArticle) {
    DefineMethod(L"LookUp", [this](const std::vector<devhost::Value>& event) {
        const std::string row = std::to_string(static_cast<int>(event[4].AsReal()));
        if (event[3].AsReal() == 1) Run("SetCellText $area 2 " + row + " \"listed\"");
        // What it corrects in the same cell is a rule that holds for an Undo too.
        if (event[3].AsReal() == 3) Run("SetCellText $area 3 " + row + " \"corrected\"");
        return devhost::Value();
    });
    const std::string show = "\nprint GetCellText $area 1 1\nprint GetCellText $area 2 1";
    Run("SetEventMethod $area 9 \"LookUp\"\nSelectCell $area 1 1 0\nTypeText \"elm\\r\"\n"
        "SelectCell $area 2 1 0\nTypeText \"own\\r\"");
    const std::pair<std::string, const char*> edits[] = {
        {"SelectCell $area 1 1 0\nTypeText \"oak\\r\"", "oak|listed"},
        {"SelectCell $area 1 1 0\nSetClipboardText \"ash\\tcheap\\rfir\\tdear\"\nChoose $Paste",
         "ash|cheap"}};
    for (const auto& [edit, edited] : edits) {
        EXPECT_EQ(Run(edit + show), edited);
        EXPECT_EQ(Run("ArrayToCells $area 1 9 9 0 [1]\nChoose $Undo" + show), "elm|own");
        EXPECT_EQ(Run("ArrayToCells $area 1 9 9 0 [2]\nChoose $Redo" + show), edited);
        EXPECT_EQ(Run("Choose $Undo" + show), "elm|own");
    }
    const std::string corrected = "\nprint GetCellText $area 3 1";
    EXPECT_EQ(Run("SelectCell $area 3 1 0\nTypeText \"wrong\\r\"" + corrected), "corrected");
    EXPECT_EQ(Run("Choose $Undo" + corrected), "corrected");
}

// The price has stayed where it was, and nothing in the history would bring it back once it was replaced. But
// a method that has come since may fill a blank cell, and go on to write there.
TEST_F(UndoBesideAProgram, KeepsAnOwnPriceBesideAnArticleThatWasDeletedAndComesBack) {
    Run("method LookUp $sheet $event $keys $column $row\ntarget = Evaluate \"2+7*(column-1)\"\n"
        "SetCellText $sheet $target $row \"listed\"\ncount = GetCellReal $sheet 3 9\n"
        "count = Evaluate \"count+1\"\nSetCellReal $sheet 3 9 $count\nend\n"
        "SelectCell $area 1 1 0\nTypeText \"elm\\rfir\\roak\\r\"\n"
        "SelectCell $area 2 1 0\nTypeText \"own\\rmine\\rhers\\r\"\nSetEventMethod $area 9 \"LookUp\"\n"
        "SelectRange $area 1 1 1 2 0\nAnswerForm \"TSDeleteCells\" \"r1\" \"bOK\"\nChoose $DeleteCells");
    const std::string show =
        "\nall = [\"\"]\nCellsToArray $area 1 1 1 $all 3\nprint $all\n"
        "CellsToArray $area 1 2 1 $all 3\nprint $all";
    const std::string count = "\nprint GetCellReal $area 3 9";
    EXPECT_EQ(Run(show + count), "oak  |own mine hers|0");
    EXPECT_EQ(Run("Choose $Undo" + show + count), "elm fir oak|own mine hers|2");
    // A program has changed something else, without a record.
    EXPECT_EQ(Run("Choose $Redo\nArrayToCells $area 1 9 9 0 [1]\nChoose $Undo" + show),
              "elm fir oak|own mine hers");
}

// To bring back what a method has written in answer to an Undo would spoil the total.
TEST_F(UndoBesideAProgram, BringsBackNoTotalThatAMethodHasCorrectedInAnswerToIt) {
    const std::string reopen = "\nsaved = DocumentToBlob $area\nBlobToDocument $area $saved\n";
    const std::string show = "\nprint GetCellReal $area 3 1";
    Run("method Total $sheet\nx = GetCellReal $sheet 1 1\ny = GetCellReal $sheet 1 2\n"
        "z = GetCellReal $sheet 1 3\nsum = Evaluate \"x+y+z\"\nSetCellReal $sheet 3 1 $sum\nend\n"
        "SetEventMethod $area 9 \"Total\"\nSelectCell $area 1 1 0\nTypeText \"1\\r2\\r4\\r\"" +
        reopen +
        "SelectCell $area 4 4 0\nChoose $Bold\nSelectCell $area 1 2 0\n"
        "AnswerForm \"TSDeleteCells\" \"r1\" \"bOK\"\nChoose $DeleteCells\n"
        "SelectCell $area 5 5 0\nTypeText \"9\\r\"");
    for (const char* total : {"5", "7", "7"}) EXPECT_EQ(Run("Choose $Undo" + show), total);
}

// Nothing takes back a total without a record but the method itself, also where somebody has once typed.
TEST_F(UndoBesideAProgram, HasAMethodKeepATotalThatLeavesNoRecord) {
    const std::string show = "\nprint GetCellReal $area 5 1";
    Run("method Total $sheet\nx = GetCellReal $sheet 1 1\ny = GetCellReal $sheet 1 2\n"
        "sum = Evaluate \"x+y\"\nSetAreaOption $sheet $UndoRecording 0\nSetCellReal $sheet 5 1 $sum\n"
        "SetAreaOption $sheet $UndoRecording 1\nend\nSelectCell $area 5 1 0\nTypeText \"0\\r\"\n"
        "SetEventMethod $area 9 \"Total\"\nSelectCell $area 1 1 0\nTypeText \"2\\r3\\r\"");
    EXPECT_EQ(Run("Choose $Undo" + show), "2");
    EXPECT_EQ(Run("Choose $Redo" + show), "5");
    EXPECT_EQ(Run("SelectCell $area 1 1 0\nSetClipboardText \"20\\r30\"\nChoose $Paste" + show), "50");
    EXPECT_EQ(Run("Choose $Undo" + show), "5");
}

// The step of such an edit moves cells too, and the prices come back before the rows go.
TEST_F(UndoBesideAProgram, BringsBackOwnPricesThoughAMethodInsertsARowAboveEachArticle) {
    Run("method LookUp $sheet $event $keys $column $row\nInsertRows $sheet $row 1\n"
        "below = Evaluate \"row+1\"\ntarget = Evaluate \"2+7*(column-1)\"\n"
        "SetCellText $sheet $target $below \"listed\"\nend\nSelectCell $area 1 1 0\n"
        "SetClipboardText \"elm\\town\\rfir\\tcheap\"\nChoose $Paste\nSetEventMethod $area 9 \"LookUp\"\n"
        "SetClipboardText \"oak\\rash\"\nSelectCell $area 1 1 0\nChoose $Paste");
    const std::string show = "\nall = [\"\"]\nCellsToArray $area 1 2 1 $all 6\nprint $all";
    EXPECT_EQ(Run(show), " listed  listed  ");
    EXPECT_EQ(Run("Choose $Undo" + show), "  own   cheap");
}

// The Redo sorts as well, and the method is to look at the entry and not at what stands in its former place.
TEST_F(UndoBesideAProgram, TellsAMethodWhereAnEntryIsThatItHasSorted) {
    Run("ArrayToCells $area 1 1 1 0 [\"b\" \"c\" \"d\"]\nmethod Sort $sheet $event $keys $column $row\n"
        "print GetCellText $sheet $column $row\nSortByKey $sheet 1 1 2 3 1 1 0\nend\n"
        "SetEventMethod $area 9 \"Sort\"\nSelectCell $area 1 1 0\nTypeText \"z\\r\"");
    EXPECT_EQ(Run("Choose $Undo\nChoose $Redo"), "b|z");
}

// A total that comes back fits the other cells as they were then. Where a program has changed some meanwhile
// for which there is no Undo, the method has to compute it anew.
TEST_F(UndoBesideAProgram, HasAMethodCorrectATotalThatComesBackBesideNewerCells) {
    const std::string show = "\nprint GetCellReal $area 2 1";
    Run("method Total $sheet $event $keys $column $row\nx = GetCellReal $sheet 1 1\n"
        "y = GetCellReal $sheet 1 2\nz = GetCellReal $sheet 1 3\nsum = Evaluate \"x+y+z\"\n"
        "target = Evaluate \"2+7*(column-1)\"\nSetCellReal $sheet $target 1 $sum\nend\n"
        "SetEventMethod $area 9 \"Total\"\nSelectCell $area 1 1 0\nTypeText \"5\\r7\\r\"");
    EXPECT_EQ(Run("ArrayToCells $area 1 1 3 0 [10]\nChoose $Undo" + show), "15");
    EXPECT_EQ(Run("Choose $Redo" + show), "22");
    EXPECT_EQ(Run("Choose $Undo" + show), "15");
    EXPECT_EQ(Run("Choose $Undo" + show), "10");
    EXPECT_EQ(Run("ArrayToCells $area 1 1 3 0 [20]\nChoose $Redo" + show), "25");
}

// A list above has grown since, and the method hears of the row in which the article is now. No command of
// its own replaces the price, nor clears it.
TEST_F(UndoBesideAProgram, BringsBackAnOwnPriceBelowAListThatHasGrownSince) {
    std::string write;
    DefineMethod(L"LookUp", [&](const std::vector<devhost::Value>& event) {
        if (event[3].AsReal() == 4)
            Run("row = " + std::to_string(static_cast<int>(event[4].AsReal())) + ".0\n" + write);
        return devhost::Value();
    });
    Run("numbers = [1 2 3]\nInsertArrayColumns $area 1 1 [\"numbers\"]");
    const std::string show = "\nprint GetCellText $area 4 12\nprint GetCellText $area 5 12";
    for (const char* command :
         {"SetCellText $area 5 $row \"listed\"", "ArrayToCells $area 1 5 $row 0 [\"listed\"]",
          "ReplaceAll $area \"own\" \"listed\" 1 0",
          "SetClipboardText \"listed\"\nSelectCell $area 5 $row 0\n"
          "RunAreaCommand $area $Paste",
          "SelectRange $area 5 1 5 $row 0\nRunAreaCommand $area $FillDown",
          "SelectRange $area 5 $row 5 $row 0\nClearSelection $area 1 1 0 0",
          "InsertRows $area 20 1\nSetCellText $area 5 $row \"listed\""}) {
        SCOPED_TRACE(command);
        write = "SetCellText $area 5 $row \"listed\"";
        Run("SetEventMethod $area 9 \"\"\nnumbers = [1 2 3]\nRefreshLinkedRange $area\n"
            "SelectCell $area 4 10 0\nTypeText \"elm\\r\"\nSelectCell $area 5 10 0\nTypeText \"own\\r\"\n"
            "SetEventMethod $area 9 \"LookUp\"\nSelectCell $area 4 10 0\nTypeText \"oak\\r\"\n"
            "numbers = [1 2 3 4 5]\nRefreshLinkedRange $area");
        write = command;
        EXPECT_EQ(Run("Choose $Undo" + show), "elm|own");
    }
}

// The method would open a document in which only the first of the cells is back, and no Undo could go on
// there.
TEST_F(UndoBesideAProgram, IsWholeBeforeAMethodSavesAndReopensTheDocument) {
    Run("SelectCell $area 1 1 0\nSetClipboardText \"a\\tb\\rc\\td\"\nChoose $Paste\n"
        "SetClipboardText \"w\\tx\\ry\\tz\"\nChoose $Paste\n"
        "method Reopen\nsaved = DocumentToBlob $area\nBlobToDocument $area $saved\nend\n"
        "SetEventMethod $area 9 \"Reopen\"\nChoose $Undo");
    EXPECT_EQ(Run("print GetCellText $area 1 1\nprint GetCellText $area 2 1\n"
                  "print GetCellText $area 1 2\nprint GetCellText $area 2 2"),
              "a|b|c|d");
}
