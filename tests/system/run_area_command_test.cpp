#include "support/scratch_folder.h"
#include "system/person_fixture.h"

namespace {

using RunAreaCommand = CommandTest;

TEST_F(RunAreaCommand, EditsAnOffScreenArea) {
    ExpectOutputs({
        {"SetCellReal $s 1 1 4\n RunAreaCommand $s $InsertRows\n print GetCellReal $s 1 2", "4"},
        {"RunAreaCommand $s $Undo\n print GetCellReal $s 1 1", "4"},
        {"RunAreaCommand $s $Cut\n print GetCellReal $s 1 1", "0"},
        {"RunAreaCommand $s $Paste\n print GetCellReal $s 1 1", "4"},
        {"EnableAreaCommand $s $ClearAll 0\n RunAreaCommand $s $ClearAll\n print GetCellReal $s 1 1", "4"},
        // A method that only puts the selection back has changed nothing to save.
        {"SetSheetProperty $s 4 0\n RunAreaCommand $s 106\n RunAreaCommand $s 107\n print GetSheetProperty "
         "$s 4",
         "0"},
    });
}

/// `Choose` is a choice from the sheet's own menu, and `RunAreaCommand` one from the host's.
using HostsMenu = PersonTest;

// Whoever has hidden row 3 sees the frame in row 4, and lost what nobody saw. A program means what it has
// selected.
TEST_F(HostsMenu, ChangesHiddenCellsOnlyWhereAProgramHasSelectedThem) {
    Run("method Pass $sheet $command\nRunAreaCommand $sheet $command\nend");
    const std::string click = "ClickAt 20 158\n", clear = "RunAreaCommand $area $ClearAll\n";
    const std::string select = "SelectRows $area 3 3 0\n", hide = "RunAreaCommand $area $HideRows\n";
    for (const auto& [script, left] : {
             std::pair(click + "Choose $HideRows\n" + clear, "3|0"),
             {click + hide + "SetCommandMethod $area $ClearAll \"Pass\"\nChoose $ClearAll\n", "3|0"},
             {select + "Choose $HideRows\n" + clear, "3|0"},
             {select + hide + clear, "0|4"},
             {"SelectColumns $area 1 1 0\nRunAreaCommand $area $HideColumns\nSelectColumns $area 1 1 0\n"
              "RunAreaCommand $area $SortDescending\n",
              "3|2"},
         }) {
        EXPECT_EQ(Run("RunAreaCommand $area $NewDocument\nArrayToCells $area 1 1 1 0 [1 2 3 4 5]\n" + script +
                      "print GetCellReal $area 1 3\nprint GetCellReal $area 1 4"),
                  left)
            << script;
    }
}

// The entry was stored before the method ran. So the red cross kept it, and what had been chosen was the
// cell's own again.
TEST_F(HostsMenu, AppliesWhatAPersonHasChosenWhereAMethodPassesThatOn) {
    Run("method Pass $sheet $command\nRunAreaCommand $sheet $command\nend");
    const std::tuple<const char*, const char*, const char*, const char*> choices[] = {
        {"$CancelEntry", "ClickAt 10 82", "GetCellReal $area 1 1", "100"},
        {"$Bold", "ClickAt 368 56", "GetCellAttribute $area 1 1 22", "1"},
        {"$AlignRight", "ClickAt 471 32", "GetCellAttribute $area 1 1 29", "3"},
        {"$FormatSecond", "ClickAt 521 32", "GetCellAttribute $area 1 1 7", "7"},
        {"$FontSize", "ClickAt 296 57\nPressKey 65 256\nTypeText \"14\\r\"", "GetCellAttribute $area 1 1 20",
         "14"},
    };
    for (const auto& [command, choose, read, chosen] : choices) {
        EXPECT_EQ(
            Run(std::string("SetCommandMethod $area ") + command +
                " \"Pass\"\nSetCellReal $area 1 1 100\nClickCell 2 2\nClickCell 1 1\nTypeText \"45\"\n" +
                choose + "\nprint " + read),
            chosen)
            << command;
    }
}

// Whoever is typing goes on, also in a column that has moved.
TEST_F(HostsMenu, TakesBackAnInsertionThatCameBeforeReturn) {
    const std::string show = "\nprint GetCellText $area 2 2\nprint GetCellText $area 3 2";
    EXPECT_EQ(Run("SelectCell $area 2 2 0\nTypeText \"typed\"\nRunAreaCommand $area $InsertColumns" + show),
              "|typed");
    EXPECT_EQ(Run("RunAreaCommand $area $Undo" + show), "typed|");
    EXPECT_EQ(Run("RunAreaCommand $area $Undo" + show), "|");
}

// 9 and 5 became 95.
TEST_F(HostsMenu, EndsAnEntryAsTheSheetsMenuDoes) {
    for (const std::string sort : {"Choose 132", "RunAreaCommand $area 132"}) {
        EXPECT_EQ(Run("SelectCell $area 1 1 0\nTypeText \"9\"\n" + sort +
                      "\nTypeText \"5\\r\"\nprint GetCellReal $area 1 1"),
                  "5")
            << sort;
    }
}

// A timer of the program may run these, too, and 12 and 34 became 34.
TEST_F(HostsMenu, LetsAnEntryGoOnWhileTheSheetIsWrittenOrPrinted) {
    const ScratchFolder folder;
    Variable(L"path") = devhost::Value::Text(folder.Path(L"Plan.TES"));
    Run("SetCellFormula $area 5 4 \"=D4*2\"\n"
        "SaveDocument $area $path 0 1 0");
    const std::string begin = "SetCellReal $area 4 4 100\nSelectCell $area 4 4 0\nTypeText \"12\"\n";
    const std::string end = "\nTypeText \"34\\r\"\nprint GetCellReal $area 4 4\nprint GetCellReal $area 5 4";
    for (const std::string command :
         {"RunAreaCommand $area $Save",
          "AnswerForm \"TSPrintPreview\" \"bClose\"\nRunAreaCommand $area $PrintPreview"}) {
        EXPECT_EQ(Run(begin + command + end), "1234|2468") << command;
    }
    // The file has what was typed so far.
    EXPECT_EQ(Run(begin + "RunAreaCommand $area $Save\nPressKey 27\nOpenDocument $area $path 0\n"
                          "print GetCellReal $area 4 4\nprint GetCellReal $area 5 4"),
              "12|24");
}

// The first Undo showed 17 alone, and the next one the others without it.
TEST_F(HostsMenu, LeavesWhatAClickAsksForAStepBesideTheEntryThatItEnds) {
    const std::string show =
        "\nprint GetCellText $area 1 1\nprint GetCellText $area 1 2\nprint GetCellText $area 1 3";
    Run("method Clear\nSetCellText $area 1 1 \"\"\nSetCellText $area 1 2 \"\"\nSetCellText $area 1 3 "
        "\"\"\nend\n"
        "method Insert\nInsertRows $area 1 1\nend\nSetCellControl $area 3 9 1 \"pressed\" \"Clear\" \"\"\n"
        "SetCommandMethod $area 132 \"Clear\"\nSetCommandMethod $area 133 \"Insert\"");
    for (const auto& [ask, left] :
         {std::pair("ClickCell 3 9", "||"), {"Choose 132", "||"}, {"Choose 133", "|a|b"}}) {
        EXPECT_EQ(Run(std::string("SelectCell $area 1 1 0\nTypeText \"a\\rb\\rc\"\n") + ask + show), left)
            << ask;
        EXPECT_EQ(Run("PressKey 90 256" + show), "a|b|c") << ask;
        EXPECT_EQ(Run("PressKey 90 256" + show), "a|b|") << ask;
    }
}

// The first Undo left the tick, and took away the total that belongs to it, or the row.
TEST_F(HostsMenu, KeepsAControlAndWhatItsMethodDoesOneStep) {
    const std::string show = "\nprint $paid\nprint GetCellReal $area 1 1\nprint GetCellReal $area 1 3";
    Run("method Total\nSetCellReal $area 1 2 99\nSelectCell $area 1 2 0\nRunAreaCommand $area $InsertRows\n"
        "end\npaid = 0.0\n"
        "SetCellControl $area 3 9 3 \"paid\" \"Total\" \"\"");
    EXPECT_EQ(Run("SelectCell $area 1 1 0\nTypeText \"17\"\nClickCell 3 9" + show), "1|17|99");
    EXPECT_EQ(Run("PressKey 90 256" + show), "0|17|0");
    EXPECT_EQ(Run("PressKey 90 256" + show), "0|0|0");
    EXPECT_EQ(Run("PressKey 89 256\nPressKey 89 256" + show), "1|17|99");

    // A button is no part of the text in a combo box that its click has ended.
    Run("method Clear\nSetCellText $area 1 1 \"\"\nend\nnames = [\"Kim\" \"Lee\"]\n"
        "SetCellControl $area 3 7 5 \"names\" \"\" \"\"\nSetCellControl $area 3 8 1 \"pressed\" \"Clear\" "
        "\"\"");
    EXPECT_EQ(Run("ClickCell 3 7\nTypeText \"Max\"\nClickCell 3 8\nprint Evaluate \"names{0}\"" + show),
              "Max|1|0|99");
    EXPECT_EQ(Run("PressKey 90 256\nprint Evaluate \"names{0}\"" + show), "Max|1|17|99");
}

// Redo put a note beside another name, as the button had sorted the rows since. What a method has undone
// itself can still be redone.
TEST_F(HostsMenu, EndsRedoByWhatAClickAsksFor) {
    const std::string show = "\nprint GetCellText $area 2 1\nprint GetCellText $area 2 2";
    Run("SetCellText $area 1 1 \"Lee\"\nSetCellText $area 1 2 \"Kim\"\n"
        "method Sort\nSortByKey $area 1 1 2 2 1 1 0\nend\n"
        "method UndoIt\nRunAreaCommand $area $Undo\nSetCellText $area 1 5 \"undone\"\nend\n"
        "SetCellControl $area 3 8 1 \"pressed\" \"Sort\" \"\"\n"
        "SetCellControl $area 3 9 1 \"pressed\" \"UndoIt\" \"\"");
    EXPECT_EQ(Run("ClickCell 2 2\nTypeText \"call\\r\"\nClickCell 3 9\nPressKey 89 256" + show), "|call");
    EXPECT_EQ(Run("PressKey 90 256\nClickCell 3 8\nPressKey 89 256\nprint GetCellText $area 1 1" + show),
              "Kim||");
}

// A button that saves and closes went on, and the sheet was gone.
TEST_F(HostsMenu, FailsWhereTheSheetsMenuShowsAnAlert) {
    const ScratchFolder folder;
    Variable(L"path") = devhost::Value::Text(folder.Path(L"Plan.TES"));
    Run("SaveDocument $area $path 0 1 0\nSetCellReal $area 1 1 1");
    ::SetFileAttributesW(folder.Path(L"Plan.TES").c_str(), FILE_ATTRIBUTE_READONLY);
    EXPECT_EQ(ErrorOf("OK = 1.0\nRunAreaCommand $area 102"), kErrorFileAccess);
    EXPECT_EQ(Run("print $OK"), "0");
    ::SetFileAttributesW(folder.Path(L"Plan.TES").c_str(), FILE_ATTRIBUTE_NORMAL);
}

// The row stayed, and what had been typed before it went. What the method then writes there goes with it.
TEST_F(HostsMenu, TakesBackWhatAKeyOfTheHostsHasInserted) {
    const std::string show = "\nprint GetCellText $area 1 1\nprint GetCellText $area 1 2";
    EXPECT_EQ(Run("method Insert\nRunAreaCommand $area $InsertRows\nSetCellText $area 1 1 \"new\"\nend\n"
                  "SelectCell $area 1 1 0\nTypeText \"typed\\r\"\nSelectCell $area 1 1 0\n"
                  "SetEventMethod $area 6 \"Insert\"\nPressKey 116\nSetEventMethod $area 6 \"\"" +
                  show),
              "new|typed");
    EXPECT_EQ(Run("PressKey 90 256" + show), "typed|");
    EXPECT_EQ(Run("PressKey 90 256" + show), "|");
}

TEST_F(HostsMenu, TellsOfWhatUndoHasLeftInTheDatabase) {
    EXPECT_EQ(ErrorOf("InsertFieldColumns $area 2 4 1 [1] [1] 0\nClickCell 2 7\nTypeText \"Sofa\\r\"\n"
                      "FindRecords \"Products\" \"La\"\nRunAreaCommand $area $Undo"),
              kErrorCommandFailed);
}

// A copied date made a price 0 by way of a button, and a host's Paste took the cell from the database.
TEST_F(HostsMenu, PastesIntoABoundCellOnlyWhatThatCanBe) {
    Run("price = 24.5\nSetCellVariable $area 1 1 \"price\"\nSetCellDate $area 2 1 2026-03-04\n"
        "SetCellReal $area 2 2 30\nmethod Paste\nRunAreaCommand $area $Paste\nend\n"
        "SetCommandMethod $area $FillDown \"Paste\"");
    for (const std::string paste :
         {"Choose $FillDown", "RunAreaCommand $area $Paste", "PasteIntoSelection $area 1 1 1 1"}) {
        Run("price = 24.5\nSelectCell $area 2 1 0\nRunAreaCommand $area $Copy\nSelectCell $area 1 1 0");
        EXPECT_EQ(ErrorOf(paste), kErrorCommandFailed) << paste;
        EXPECT_EQ(
            Run("print $price\nSelectCell $area 2 2 0\nRunAreaCommand $area $Copy\nSelectCell $area 1 1 0\n" +
                paste + "\nprint $price"),
            "24.5|30")
            << paste;
    }
}

// The postcode became a number, which no Undo took back and which then took no postcode.
TEST_F(HostsMenu, PastesIntoAVariableWithoutChangingItsKind) {
    Run("post = \"LS1 4AB\"\nSetCellVariable $area 1 1 \"post\"\nSetCellReal $area 2 1 90210\n"
        "method Paste\nRunAreaCommand $area $Paste\nend\nSetCommandMethod $area $FillDown \"Paste\"");
    for (const std::string paste :
         {"Choose $FillDown", "RunAreaCommand $area $Paste", "PasteIntoSelection $area 1 1 1 1"}) {
        EXPECT_EQ(Run("SelectCell $area 2 1 0\nRunAreaCommand $area $Copy\nSelectCell $area 1 1 0\n" + paste +
                      "\nprint $post\nClickCell 5 5\nClickCell 1 1\nTypeText \"LS1 4AB\\r\"\nprint $post"),
                  "90210|LS1 4AB")
            << paste;
    }
}

// A host greys its Undo by this, which alone brings back what its program has cleared.
TEST_F(HostsMenu, KnowsWhatItCanTakeBackAfterAClick) {
    EXPECT_EQ(Run("SetCellText $area 1 1 \"data\"\nSelectCell $area 1 1 0\nClearSelection $area 1 1 0 0\n"
                  "ClickCell 5 5\nGetAreaCommandState $area $Undo $enabled $value $title\nprint $enabled\n"
                  "RunAreaCommand $area $Undo\nprint GetCellText $area 1 1"),
              "1|data");
}

TEST_F(HostsMenu, TellsThatNothingMoreWasFound) {
    Run("SetCellText $area 1 1 \"found\"\nAnswerForm \"TSSearch\" \"vToFind=found\" \"bReplace\"\nChoose "
        "125\n"
        "SetCellText $area 1 1 \"\"");
    EXPECT_EQ(ErrorOf("RunAreaCommand $area 126"), kErrorCommandFailed);
}

}  // namespace
