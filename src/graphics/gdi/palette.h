// Displays that show their colours through a palette.
#pragma once

#include "abi/win32.h"
#include "graphics/color.h"

namespace oldpack {

/// Marks a colour as one to be matched in the device's palette.
inline constexpr ColorRef kPaletteRelative = 0x02000000;

/// Finds out whether the display has a palette; for `InitGraphics`.
void InitPaletteMode(HDC screen);
bool IsPaletteMode();

/// The colour as a painter stores it on this display.
ColorRef ForDisplay(ColorRef color);

HPALETTE GetDevicePalette(HDC dc);
/// Selects and realises `palette`, and answers the one that it replaces. A null palette changes nothing.
HPALETTE UsePalette(HDC dc, HPALETTE palette);

}  // namespace oldpack
