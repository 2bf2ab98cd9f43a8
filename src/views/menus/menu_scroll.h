#pragma once

#include "views/menus/menu.h"

namespace oldpack {

/// How far a menu that is drawn whole has scrolled. One that is taller than its room shows a range of its
/// entries between two bands, each a line high, over which the pointer scrolls it.
struct VMenuScroll {
    enum class Band { kNone, kUpper, kLower };

    [[nodiscard]] bool Fits(VExtent size) const { return total_height <= size.height; }
    [[nodiscard]] bool Shows(Band band, VExtent size) const;
    [[nodiscard]] int32_t BandTop(Band band, VExtent size) const;
    [[nodiscard]] Band BandAt(VExtent size, VPoint point) const;
    /// Where the first visible entry starts.
    [[nodiscard]] int32_t EntriesTop() const { return first_visible == 1 ? 0 : line_height; }
    [[nodiscard]] MenuItemNumber LastDrawn(VExtent size) const;
    /// One step; a long one in the band's outer half while `fast_reserve` entries lie beyond the edge.
    void Step(Band band, VExtent size, VPoint point, int32_t fast_reserve);

    int32_t count = 0;
    int32_t total_height = 0;
    int32_t line_height = 0;
    MenuItemNumber first_visible = 1;
    MenuItemNumber last_visible = 0;
    Band hot_band = Band::kNone;
};

}  // namespace oldpack
