// A sheet that somebody fills in like a form, by mouse and keyboard.
#include "system/person_fixture.h"

namespace {

using FormControls = PersonTest;

// What was typed after a click went to the cell where the frame had been, and replaced a price there.
TEST_F(FormControls, AreWhereTheKeyboardGoesWithAClick) {
    const std::string set_up =
        "gift = 0.0\nwoods = [\"Ash\" \"Oak\"]\ncountries = [\"Italy\"]\ncities = [\"Rome\"]\n"
        "SetCellControl $area 2 2 3 \"gift\" \"\" \"Gift\"\nSetCellControl $area 2 3 4 \"woods\" \"\" \"\"\n"
        "SetCellControl $area 2 4 5 \"woods\" \"\" \"\"\n"
        "SetCellControl $area 2 5 5 \"countries\" \"SetUpCity\" \"\"\n"
        "SetCellControl $area 2 6 5 \"cities\" \"\" \"\"\n"
        "method SetUpCity $sheet\nSetCellControl $sheet 2 6 5 \"cities\" \"\" \"\"\nend\n"
        "method GoOn $sheet $column $row\nSelectCell $sheet 4 $row 0\nend\n"
        "SetCellText $area 3 4 \"2 pieces\"\nSetCellText $area 5 5 \"found\"\nSetCellText $area 3 9 "
        "\"price\"\n"
        "SelectRange $area 1 1 3 9 0\nSetCurrentCell $area 3 9\n";
    const struct {
        const char* acts;
        const char* shown;
        const char* expected;
    } cases[] = {
        {"ClickCell 2 2\nTypeText \" \"", "print $gift", "0"},
        {"ClickCell 2 3\nPressKey 46", "print $gift", "0"},
        {"ClickCell 2 4\nTypeText \"Elm\\t3 pieces\\r\"", "print GetCellText $area 3 4", "3 pieces"},
        {"ClickCell 2 4\nTypeText \"Elm\"\nAnswerForm \"TSSearch\" \"vToFind=found\" \"bReplace\"\nChoose "
         "125\n"
         "TypeText \"new\\r\"",
         "print GetCellText $area 5 5\nprint Evaluate \"woods{0}\"", "new|Elm"},
        {"ClickCell 2 4\nTypeText \"Elm\"\nSelectCell $area 4 4 0\nTypeText \"wood\\r\"",
         "print GetCellText $area 4 4\nprint Evaluate \"woods{0}\"", "|Elmwood"},
        {"SetCellControl $area 2 4 5 \"woods\" \"GoOn\" \"\"\nClickCell 2 4\nTypeText \"Elm\\rnew\\r\"",
         "print GetCellText $area 4 4\nprint Evaluate \"woods{0}\"", "new|Elm"},
        {"ClickCell 2 5\nTypeText \"Germany\"\nClickCell 2 6\nTypeText \"Bonn\\r\"",
         "print Evaluate \"countries{0}\"\nprint Evaluate \"cities{0}\"", "Germany|Bonn"},
    };
    for (const auto& [acts, shown, expected] : cases) {
        SCOPED_TRACE(acts);
        Run(set_up + acts);
        EXPECT_EQ(Run(shown), expected);
        EXPECT_EQ(Run("print GetCellText $area 3 9"), "price");
    }
}

// The line had gone elsewhere, and the box stayed as it was without a word.
TEST_F(FormControls, TellWhereAClickHasComeTooLateForASort) {
    const Lines lines = RunWithAlerts(
        "method Sort $sheet\nSortByKey $sheet 1 1 3 2 1 2 0\nend\nflags = [0 0]\nArrayToCells $area 1 2 1 0 "
        "[1 2]\n"
        "SetCellControl $area 3 1 3 \"flags{1}\" \"\" \"\"\nSetCellControl $area 3 2 3 \"flags{2}\" \"\" "
        "\"\"\n"
        "SetEventMethod $area 9 \"Sort\"\nClickCell 2 1\nTypeText \"5\"\nClickCell 3 1\nClickCell 4 4\n"
        "print $flags\nClickCell 3 2\nprint $flags");
    ASSERT_EQ(lines.size(), 3U);
    EXPECT_EQ(lines[1], "0 0");
    EXPECT_EQ(lines[2], "1 0");
}

// On its way, the sort puts the box where somebody is typing.
TEST_F(FormControls, CanBeUsedThoughAProgramHasSortedThemWhileSomebodyTyped) {
    EXPECT_EQ(Run("tick = 0.0\nArrayToCells $area 1 1 1 0 [3 1 2]\n"
                  "SetCellControl $area 2 3 3 \"tick\" \"\" \"\"\nClickCell 2 2\nTypeText \"Oak\"\n"
                  "SortByKey $area 1 1 2 3 1 1 0\nTypeText \"s\\r\"\nClickCell 2 2\nprint $tick\n"
                  "print GetCellText $area 2 1"),
              "1|Oaks");
}

// Of a method that puts back what the variable had before, the host reported no change: the refused tick
// stayed in the box, and the next click took it away in place of asking again.
TEST_F(FormControls, ShowWhatAMethodHasPutBack) {
    EXPECT_EQ(Run("gift = 0.0\nmethod Refuse $sheet\nprint $gift\ngift = 0.0\nend\n"
                  "SetCellControl $area 2 2 3 \"gift\" \"Refuse\" \"Gift\"\nClickCell 2 2\nClickCell 5 5\n"
                  "ClickCell 2 2"),
              "1|1");
}

// The frame shows which line or cell is meant.
TEST_F(FormControls, LeaveTheFrameWhereAButtonNeedsIt) {
    Run("method DeleteLine $sheet\nGetCurrentCell $sheet $column $row\nDeleteRows $sheet $row 1\nend\n"
        "SetCellControl $area 5 1 1 \"\" \"DeleteLine\" \"Delete\"\nSetCellText $area 1 2 \"one\"\n"
        "SetCellText $area 1 3 \"two\"\nClickCell 1 2\nClickCell 5 1");
    EXPECT_EQ(Run("print GetCellText $area 1 2"), "two");
}

// The click led to the record of the control's row, or the key after it to the next one, and the method gave
// that one the discount.
TEST_F(FormControls, AreForTheRecordThatShowsBesideAList) {
    Run("LinkFields $area 1 [1] [1] [\"\"]\noff = 0.0\nlevels = [\"Low\" \"High\"]\n"
        "method Note $sheet\nwhose = Evaluate \"[Products]Name\"\nend\n"
        "SetCellControl $area 4 2 3 \"off\" \"Note\" \"Discount\"\n"
        "SetCellControl $area 4 3 5 \"levels\" \"Note\" \"\"\nClickCell 1 5");
    for (const char* use : {"ClickCell 4 2", "TypeText \" \"", "ClickCell 4 3\nTypeText \"None\\r\"",
                            "ClickCell 1 5\nClickCell 4 3\nTypeText \"Some\"\nClickCell 1 1"})
        EXPECT_EQ(Run(std::string("whose = \"\"\n") + use + "\nprint $whose"), "Shelf") << use;
    EXPECT_EQ(Run("print Evaluate \"[Products]Name\""), "Lamp");
}

// The method wrote into the sheet after that had been stored, and just before the next record's replaced it.
TEST_F(FormControls, HaveTheirMethodsRunBeforeARecordsSheetIsStored) {
    Run("woods = [\"Ash\" \"Oak\"]\nmethod Quote $sheet\nSetCellText $sheet 1 5 \"as quoted\"\nend\n"
        "form = OpenForm\nSetCellControl $form 2 2 5 \"woods\" \"Quote\" \"\"\nClickCell 2 2\n"
        "TypeText \"Elm\"\nTurnForm 2\nTurnForm 1");
    EXPECT_EQ(Run("print GetCellText $form 1 5"), "as quoted");
    Run("CloseForm");
}

// After Ctrl+N, nobody was asked, and the method wrote into the new document.
TEST_F(FormControls, HaveTheirMethodsRunBeforeADocumentIsGivenUp) {
    EXPECT_EQ(
        Run("woods = [\"Ash\" \"Oak\"]\nmethod Quote $sheet\nSetCellText $sheet 1 5 \"as quoted\"\nend\n"
            "SetCellControl $area 2 2 5 \"woods\" \"Quote\" \"\"\nSetSheetProperty $area $Modified 0\n"
            "SetAreaOption $area $AskToSave 1\nClickCell 2 2\nTypeText \"Elm\"\n"
            "AnswerForm \"TSDirtyDocument\" \"b1\"\nPressKey 78 256\nprint GetCellText $area 1 5\n"
            "TypeText \"wood\\r\"\nprint Evaluate \"woods{0}\""),
        "as quoted|wood");
    // A word is a change by itself.
    EXPECT_EQ(Run("SetCellControl $area 2 2 5 \"woods\" \"\" \"\"\nSetSheetProperty $area $Modified "
                  "0\nClickCell 2 2\n"
                  "TypeText \"s\"\nAnswerForm \"TSDirtyDocument\" \"b1\"\nPressKey 78 256\n"
                  "print GetCellText $area 1 5\nSetAreaOption $area $AskToSave 0"),
              "as quoted");
}

// Ctrl+S filed the order with the former wood, and the method for the new one worked out its price
// afterwards.
TEST_F(FormControls, HaveTheirMethodsRunBeforeOneThatSavesOrPrints) {
    Run("woods = [\"Ash\" \"Oak\"]\nmethod Quote\nquoted = Evaluate \"woods{0}\"\nend\n"
        "method File\nprint $quoted\nend\nSetCellControl $area 2 2 5 \"woods\" \"Quote\" \"\"");
    for (const auto& [command, key] : {std::pair{"$Save", "83"}, {"$Print", "80"}}) {
        EXPECT_EQ(
            Run("quoted = \"\"\nwoods = [\"Ash\" \"Oak\"]\nSetCommandMethod $area " + std::string(command) +
                " \"File\"\nSelectCell $area 2 2 0\nTypeText \"Elm\"\nPressKey " + key +
                " 256\nTypeText \"wood\\r\"\nprint $quoted"),
            "Elm|wood")
            << command;
    }
}

// A method that saves the order found the former wood.
TEST_F(FormControls, GiveWhatIsBeingTypedToAProgramThatEndsTheEntry) {
    Run("woods = [\"Ash\" \"Oak\"]\nsaved = \"\"\nSetCellControl $area 2 2 5 \"woods\" \"\" \"\"\n"
        "method Save $sheet\nEndEditing $sheet\nsaved = Evaluate \"woods{0}\"\nend\n"
        "SetCommandMethod $area $Save \"Save\"\nClickCell 2 2\nTypeText \"Elm\"\nPressKey 83 256");
    EXPECT_EQ(Run("print $saved\nTypeText \"Yew\\r\"\nprint Evaluate \"woods{0}\""), "Elm|Yew");
    // The choice is still the person's.
    EXPECT_EQ(Run("PressKey 90 256\nprint Evaluate \"woods{0}\""), "Elm");
}

// The box was off, and the price had it still. Of two radio buttons whose methods clear each other, none was
// chosen.
TEST_F(FormControls, AreUndoneWithWhatTheirMethodsHaveMadeOfOthers) {
    Run("ash = 1.0\noak = 0.0\nflags = [1 0]\ngift = 0.0\nprice = 10.0\n"
        "method TakeOak\nash = 0.0\nend\nmethod TakeSecond\nflags = [0 1]\nend\n"
        "method Compute\nprice = Evaluate \"10+gift*5\"\nend\nSetEventMethod $area 9 \"Compute\"\n"
        "SetCellControl $area 2 1 2 \"ash\" \"\" \"Ash\"\nSetCellControl $area 2 2 2 \"oak\" \"TakeOak\" "
        "\"Oak\"\n"
        "SetCellControl $area 2 3 2 \"flags{1}\" \"\" \"1\"\n"
        "SetCellControl $area 2 4 2 \"flags{2}\" \"TakeSecond\" \"2\"\n"
        "SetCellControl $area 2 5 3 \"gift\" \"Compute\" \"Gift\"");
    const std::string shown = "\nprint $ash\nprint $oak\nprint $flags\nprint $gift\nprint $price";
    const std::string before = Run(shown);
    EXPECT_EQ(before, "1|0|1 0|0|10");
    for (const auto& [click, after] : {std::pair{"ClickCell 2 2", "0|1|1 0|0|10"},
                                       {"ClickCell 2 4", "1|0|0 1|0|10"},
                                       {"ClickCell 2 5", "1|0|1 0|1|15"}}) {
        SCOPED_TRACE(click);
        EXPECT_EQ(Run(click + shown), after);
        EXPECT_EQ(Run("PressKey 90 256" + shown), before);
        EXPECT_EQ(Run("PressKey 89 256" + shown), after);
        EXPECT_EQ(Run("PressKey 90 256" + shown), before);
    }
}

// The line stayed with its check box and without its formula, and what was typed there next was missing in
// the total.
TEST_F(FormControls, GoWithTheLineThatAButtonHasAdded) {
    Run("done = 0.0\nmethod AddLine $sheet\nInsertRows $sheet 5 1\nSetCellFormula $sheet 3 5 \"=A5*2\"\n"
        "SetCellControl $sheet 2 5 3 \"done\" \"\" \"Done\"\nend\nSetCellText $area 1 5 \"below\"\n"
        "SetCellControl $area 1 1 1 \"\" \"AddLine\" \"Add\"\nClickCell 1 1");
    const std::string shown =
        "\nGetCellControl $area 2 5 $kind $variable $method $title\nprint GetCellText $area 1 5\n"
        "print GetCellFormula $area 3 5\nprint $kind";
    EXPECT_EQ(Run("PressKey 90 256" + shown), "below||0");
    EXPECT_EQ(Run("PressKey 89 256" + shown), "|=A5*2|3");
}

TEST_F(FormControls, MayBeUndoneByTheirMethods) {
    Run("gift = 0.0\nmethod Refuse $sheet\nRunAreaCommand $sheet $Undo\nend\n"
        "SetCellControl $area 2 1 3 \"gift\" \"Refuse\" \"Gift\"\nClickCell 2 1");
    EXPECT_EQ(Run("print $gift"), "0");
}

// Undo would have to overwrite what the program shows there by now, or choose what the list does not have.
TEST_F(FormControls, KeepWhatAProgramHasPutThereSinceAChoice) {
    const std::string choose =
        "woods = [\"Ash\" \"Oak\"]\ngift = 0.0\ncard = 1.0\nmethod Clear\ncard = 0.0\nend\n"
        "SetCellControl $area 2 1 3 \"gift\" \"Clear\" \"Gift\"\nSetCellControl $area 2 2 3 \"card\" \"\" "
        "\"Card\"\n"
        "ClickCell 2 1\n";
    EXPECT_EQ(Run(choose + "card = 7.0\nPressKey 90 256\nprint $gift\nprint $card"), "0|7");

    const Lines lines = RunWithAlerts(
        "abroad = 0.0\ncities = [\"Rome\" \"Pisa\"]\nmethod SetUp\ncities = [\"Bonn\"]\nend\n"
        "SetCellControl $area 2 3 3 \"abroad\" \"SetUp\" \"Abroad\"\nSetCellControl $area 2 4 5 \"cities\" "
        "\"\" \"\"\n"
        "SelectCell $area 2 4 0\nTypeText \"Rome\\r\"\nClickCell 2 3\nPressKey 90 256\nprint $abroad");
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_TRUE(lines[0].ends_with(": Rome"));
    EXPECT_EQ(lines[1], "0");
}

}  // namespace
