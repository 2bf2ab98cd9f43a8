// The sheet's current borders, and applying them.

#include "commands/area_locker.h"
#include "commands/command_groups.h"

namespace {

void ApplyBorders(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet->CheckRangeBounds(call.Range(2));
    // Uses the borders that `SetBorderLines` has gathered in the sheet's settings, all sides at
    // once.
    sheet->ApplyBordersToRange(call.Range(2), sheet->Settings().current_borders);
}

void SetBorderLines(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t sides = call.Long(2);
    // Both checks precede the first change, so a bad call leaves the current borders as they were.
    // A `sides` of 0 names no side and is refused.
    sheet.Require(IsBetween(call.Long(3), kBorderNone, kBorderLastStyle), kErrorBadBorderStyle);
    sheet.Require(IsBetween(sides, 1, kBorderAllSides), kErrorBadBorderLines);

    tsBorderLine line{.style = static_cast<uint8_t>(call.Long(3))};
    SetBorderLineColor(line, static_cast<uint32_t>(call.Long(4)));
    for (const tsBorderSide side : kBorderSides) {
        // `sides` is a bit mask, so one call can set several sides. Those not named keep their
        // lines.
        if (sides & side) sheet->Settings().current_borders[side] = line;
    }
    // Asks for no redraw, since only the settings change and no cell does.
    sheet.UpdateCommands();
}

void GetBorderLine(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Unlike `SetBorderLines`, this wants a number equal to one entry of `kBorderSides`, since it
    // has only one line to answer.
    const auto side = std::find(kBorderSides.begin(), kBorderSides.end(), call.Long(2));
    sheet.Require(side != kBorderSides.end(), kErrorBadBorderLines);
    const tsBorderLine& line = sheet->Settings().current_borders[*side];
    call.SetLong(3, line.style);
    call.SetLong(4, static_cast<int32_t>(GetBorderColorCode(line)));
}

}  // namespace

tsCommandGroup BorderCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"ApplyBorders", ApplyBorders},
        {"SetBorderLines", SetBorderLines},
        {"GetBorderLine", GetBorderLine},
    };
    return kHandlers;
}
