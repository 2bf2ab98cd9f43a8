#pragma once

#include "views/menus/menu_scroll.h"

namespace oldpack {

/// A list of entries that can be drawn whole. Taller than its room, it shows a range of them between two
/// scroll bands.
class VScrolledMenu : public VMenu {
public:
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;

protected:
    /// The bands scroll fast while `fast_reserve` entries lie beyond the edge.
    VScrolledMenu(ICommandOwner* owner, CommandID command, int32_t fast_reserve)
        : VMenu(owner, command), fast_reserve_(fast_reserve) {}

    /// The entry to hilite under a point outside the bands; or 0.
    [[nodiscard]] virtual MenuItemNumber GetChoiceAt(VExtent size, VPoint point) const = 0;
    /// Draws one scroll band at the painter's origin.
    virtual void DrawScrollBand(VPainter& painter, VExtent size, bool hilited) const = 0;
    /// Draws the scroll bands that show.
    void DrawBands(VPainter& painter, VExtent size) const;

    /// The place to which the menu has scrolled, in the layout that `GetMenuSize` found.
    VMenuScroll scroll_;

private:
    const int32_t fast_reserve_;
};

}  // namespace oldpack
