/*
 * Sets up and frees what drawing shares, and converts twips at the resolution that InitGraphics
 * reads from the screen. Look handlers are deleted before the font, pen and brush caches are
 * emptied.
 */
#include "graphics/graphics.h"

#include <cmath>

#include "graphics/gdi/blending.h"
#include "graphics/gdi/font_buffer.h"
#include "graphics/gdi/palette.h"
#include "graphics/gdi/pens_and_brushes.h"
#include "graphics/geometry/units.h"
#include "graphics/looks/look_table.h"
#include "graphics/painter/computing_painter.h"
#include "graphics/pictures/quicktime_glue.h"

namespace oldpack {

int32_t gScreenDpiX = USER_DEFAULT_SCREEN_DPI;

void InitGraphics() {
    const ScreenDC screen;
    gScreenDpiX = ::GetDeviceCaps(screen.Get(), LOGPIXELSX);
    InitPaletteMode(screen.Get());
    InitBlending();
    CreateLookHandlers();
}

void TermGraphics() {
    QTShutDown();
    DeleteLookHandlers();
    TermBlending();
    VPainter::ReleaseGrowIcon();
    VComputingPainter::ReleaseIdleDevices();
    VFontBuffer::ClearCache();
    ClearPenAndBrushCaches();
}

double PixelsFromTwips(double twips) {
    // At 96 pixels per inch a pixel is 15 twips, so 20 twips give 1.33 and become 1 pixel.
    return std::round(twips * gScreenDpiX / kTwipsPerInch);
}

}  // namespace oldpack
