#include "views/menus/menu_scroll.h"

#include <algorithm>

namespace oldpack {

bool VMenuScroll::Shows(Band band, VExtent size) const {
    if (Fits(size)) return false;
    return band == Band::kUpper ? first_visible > 1 : last_visible < count;
}

int32_t VMenuScroll::BandTop(Band band, VExtent size) const {
    return band == Band::kUpper ? 0 : size.height - line_height;
}

VMenuScroll::Band VMenuScroll::BandAt(VExtent size, VPoint point) const {
    for (const Band band : {Band::kUpper, Band::kLower}) {
        const VRect bounds(0, BandTop(band, size), size.width, line_height);
        if (Shows(band, size) && bounds.ContainsPoint(point)) return band;
    }
    return Band::kNone;
}

MenuItemNumber VMenuScroll::LastDrawn(VExtent size) const {
    if (Fits(size)) return count;
    return std::min(last_visible + (Shows(Band::kUpper, size) ? 0 : 1), count);
}

void VMenuScroll::Step(Band band, VExtent size, VPoint point, int32_t fast_reserve) {
    constexpr int32_t kFastStep = 3;
    const bool upward = band == Band::kUpper;
    const int32_t beyond = upward ? first_visible - 1 : count - last_visible;
    const int32_t from_edge = upward ? point.y : size.height - 1 - point.y;
    const bool fast = from_edge < line_height / 2 && beyond >= fast_reserve;
    const int32_t step = (fast ? kFastStep : 1) * (upward ? -1 : 1);
    first_visible += step;
    last_visible += step;
}

}  // namespace oldpack
