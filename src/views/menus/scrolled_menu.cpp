/*
 * Tracks the mouse over a menu that may show scroll bands, either scrolling it or moving the
 * hilite. The band under the pointer is kept in scroll_.hot_band, which DrawBands reads to hilite
 * it, so it must be updated before anything is drawn.
 */
#include "views/menus/scrolled_menu.h"

#include <utility>

#include "graphics/painter/painter_guards.h"

namespace oldpack {

using Band = VMenuScroll::Band;

void VScrolledMenu::DrawBands(VPainter& painter, VExtent size) const {
    for (const Band band : {Band::kUpper, Band::kLower}) {
        if (!scroll_.Shows(band, size)) continue;
        const StOrigin origin(painter, 0, scroll_.BandTop(band, size));
        DrawScrollBand(painter, {size.width, scroll_.line_height}, band == scroll_.hot_band);
    }
}

MenuItemNumber VScrolledMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point,
                                         MenuItemNumber hilited) {
    const Band band = scroll_.BandAt(size, point);
    // True when the pointer changed bands, including a move from a band to the entries; the old
    // band then has to lose its hilite below.
    const bool left_band = band != std::exchange(scroll_.hot_band, band);
    if (band != Band::kNone) {
        scroll_.Step(band, size, point, fast_reserve_);
        DrawMenu(painter, size);
        return 0;
    }

    const MenuItemNumber number = GetChoiceAt(size, point);
    SelectFont(painter);
    MoveHilite(painter, size.width, hilited, number);
    if (left_band || number != hilited) DrawBands(painter, size);
    return number;
}

}  // namespace oldpack
