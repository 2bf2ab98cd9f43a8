// What the host's program has locked, against a person who undoes.

#include "system/person_fixture.h"

namespace {

class Locks : public PersonTest {};

// Each entry made a new step that nobody could undo, and so was the last one that anybody could.
TEST_F(Locks, LeaveAPersonTheStepsBeforeWhatAMethodAnswers) {
    Run("SetCellText $area 1 10 \"total\"\nSetCellAttribute $area 1 10 0 1\nClickCell 2 2\nTypeText "
        "\"entry\\r\"\nClickCell 3 3");
    DefineMethod(L"Total", [this](auto&&...) {
        Run("SetCellText $area 1 10 \"new total\"");
        return devhost::Value();
    });
    EXPECT_EQ(
        Run("SetEventMethod $area 9 \"Total\"\nClickCell 2 2\nPressKey 46\nprint GetCellText $area 2 2\n"
            "Choose $Undo\nprint GetCellText $area 2 2\nprint GetCellText $area 1 10"),
        "|entry|new total");
}

TEST_F(Locks, ThatAProgramSetsAreNotUndone) {
    Run("SetCellText $area 2 2 \"guarded\"\nSetCellAttribute $area 2 2 0 1\nSelectCell $area 2 2 0\n"
        "block = SelectionToBlob $area\nSetCellAttribute $area 2 2 0 0");
    for (const char* lock : {"RunAreaCommand $area $LockCells", "BlobToSelection $area $block 1 1 1 1"}) {
        EXPECT_EQ(Run("ClickCell 4 4\nTypeText \"entry\\r\"\nSelectCell $area 2 2 0\n" + std::string(lock) +
                      "\nChoose $Undo\nprint GetCellAttribute $area 2 2 0\nprint GetCellText $area 2 2\n"
                      "print GetCellText $area 4 4"),
                  "1|guarded|")
            << lock;
        Run("SetCellAttribute $area 2 2 0 0");
    }
}

// Its box in the bar was the last way to change anything.
TEST_F(Locks, OfAllCommandsIncludeTheFormats) {
    const std::string choose = "ClickAt 600 32\nPressKey 65 256\nTypeText \"0.00\\r\"\n";
    EXPECT_EQ(
        Run("SelectCell $area 1 1 0\n" + choose + "SelectCell $area 2 2 0\nEnableAreaCommand $area 0 0\n" +
            choose + "print GetCellAttribute $area 1 1 7\nprint GetCellAttribute $area 2 2 7"),
        "3|0");
}

}  // namespace
