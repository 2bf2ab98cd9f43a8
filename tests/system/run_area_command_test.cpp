#include "system/command_fixture.h"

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

}  // namespace
