#include "system/command_fixture.h"

namespace {

using RunAreaCommand = CommandTest;

TEST_F(RunAreaCommand, EditsAnOffScreenArea) {
    ExpectOutputs({
        {"SetCellReal $s 1 1 4\n RunAreaCommand $s 156\n print GetCellReal $s 1 2", "4"},
        {"RunAreaCommand $s 1\n print GetCellReal $s 1 1", "4"},
        {"RunAreaCommand $s 3\n print GetCellReal $s 1 1", "0"},
        {"RunAreaCommand $s 5\n print GetCellReal $s 1 1", "4"},
        {"EnableAreaCommand $s 234 0\n RunAreaCommand $s 234\n print GetCellReal $s 1 1", "4"},
    });
}

}  // namespace
