// The commands that docs/extending.md adds as an example.

#include "documented_commands.inc"

#include "support/test_area.h"

namespace {

// The handler gets addresses: the area reference first, then three numbers. Column 2 is numbered
// from row 3 to row 5 starting at 1, so row 5 holds 3. In {0} the two numbers left out are 0 as
// well.
TEST(DocumentedCommands, NumberCellsWithinTheSheet) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    const auto run = [&](tsCommandHandler::Function handler, std::array<int32_t, 3> numbers) {
        uint32_t reference = area->GetAreaReference();
        void* const arguments[] = {&reference, &numbers[0], &numbers[1], &numbers[2]};
        tsCommandCall call(arguments, nullptr);
        handler(call);
    };

    run(NumberCells, {2, 3, 5});
    EXPECT_EQ(sheet.GetCellNumber({2, 3}), 1);
    EXPECT_EQ(sheet.GetCellNumber({2, 5}), 3);
    EXPECT_THROW(run(NumberCells, {2, 3, kEndOfSheet}), tsLanguageError);
    EXPECT_THROW(run(GetTitle, {0}), tsLanguageError);
}

}  // namespace
