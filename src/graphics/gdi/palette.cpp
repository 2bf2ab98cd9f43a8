/*
 * Asks the screen once whether it works with a palette and keeps the answer in one flag, which
 * ForDisplay reads to mark colours. InitPaletteMode has to run before that.
 */
#include "graphics/gdi/palette.h"

namespace oldpack {
namespace {

bool gPaletteMode = false;

}  // namespace

void InitPaletteMode(HDC screen) {
    // NUMCOLORS is -1 above 8 bits per pixel; cut to 16 bits, 65535 becomes -1 too.
    gPaletteMode = static_cast<int16_t>(::GetDeviceCaps(screen, NUMCOLORS)) > 0;
}

bool IsPaletteMode() {
    return gPaletteMode;
}

ColorRef ForDisplay(ColorRef color) {
    return gPaletteMode ? color | kPaletteRelative : color;
}

HPALETTE GetDevicePalette(HDC dc) {
    return static_cast<HPALETTE>(::GetCurrentObject(dc, OBJ_PAL));
}

HPALETTE UsePalette(HDC dc, HPALETTE palette) {
    if (!palette) return nullptr;
    const HPALETTE previous = ::SelectPalette(dc, palette, TRUE);
    ::UnrealizeObject(palette);
    ::RealizePalette(dc);
    return previous;
}

}  // namespace oldpack
