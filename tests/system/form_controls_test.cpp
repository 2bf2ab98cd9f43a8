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
        {"ClickCell 2 4\nTypeText \"Elm\"\nSelectCell $area 4 4 0\nTypeText \"new\\r\"",
         "print GetCellText $area 4 4\nprint Evaluate \"woods{0}\"", "new|Elm"},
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

// The frame shows which line or cell is meant.
TEST_F(FormControls, LeaveTheFrameWhereAButtonNeedsIt) {
    Run("method DeleteLine $sheet\nGetCurrentCell $sheet $column $row\nDeleteRows $sheet $row 1\nend\n"
        "SetCellControl $area 5 1 1 \"\" \"DeleteLine\" \"Delete\"\nSetCellText $area 1 2 \"one\"\n"
        "SetCellText $area 1 3 \"two\"\nClickCell 1 2\nClickCell 5 1");
    EXPECT_EQ(Run("print GetCellText $area 1 2"), "two");
}

// A method that saves the order found the former wood.
TEST_F(FormControls, GiveWhatIsBeingTypedToAProgramThatEndsTheEntry) {
    Run("woods = [\"Ash\" \"Oak\"]\nsaved = \"\"\nSetCellControl $area 2 2 5 \"woods\" \"\" \"\"\n"
        "method Save $sheet\nEndEditing $sheet\nsaved = Evaluate \"woods{0}\"\nend\n"
        "SetCommandMethod $area 102 \"Save\"\nClickCell 2 2\nTypeText \"Elm\"\nPressKey 83 256");
    EXPECT_EQ(Run("print $saved\nTypeText \"Yew\\r\"\nprint Evaluate \"woods{0}\""), "Elm|Yew");
    // It is still theirs.
    EXPECT_EQ(Run("PressKey 90 256\nprint Evaluate \"woods{0}\""), "Elm");
}

}  // namespace
