// Colours, their channels and the palette. These commands name no area.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "model/styles/palette.h"

namespace {

void MakeColor(tsCommandCall& call) {
    call.ReturnLong(static_cast<int32_t>(MakeRGB(call.Byte(1), call.Byte(2), call.Byte(3))));
}

void SplitColor(tsCommandCall& call) {
    const auto color = static_cast<ColorRef>(call.Long(1));
    call.SetInteger(2, RedOf(color));
    call.SetInteger(3, GreenOf(color));
    call.SetInteger(4, BlueOf(color));
}

void ColorToPaletteIndex(tsCommandCall& call) {
    call.ReturnLong(FindPaletteIndex(static_cast<ColorRef>(call.Long(1))));
}

void PaletteIndexToColor(tsCommandCall& call) {
    RequireDirectly(IsBetween(call.Integer(1), 0, UINT8_MAX), kErrorBadPaletteIndex);
    call.ReturnLong(static_cast<int32_t>(GetPaletteColor(static_cast<uint8_t>(call.Integer(1)))));
}

}  // namespace

tsCommandGroup ColorCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"MakeColor", MakeColor},
        {"SplitColor", SplitColor},
        {"ColorToPaletteIndex", ColorToPaletteIndex},
        {"PaletteIndexToColor", PaletteIndexToColor},
    };
    return kHandlers;
}
