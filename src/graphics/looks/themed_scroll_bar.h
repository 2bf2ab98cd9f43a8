#pragma once

#include "graphics/looks/look_types.h"
#include "graphics/looks/theme.h"

namespace oldpack {

/// A stretch along a scroll bar.
struct ThumbPlace {
    int32_t offset = 0;  ///< from the start of the track
    int32_t length = 0;
};

/// Nothing when there is nothing to scroll, or the thumb would have no room to move.
std::optional<ThumbPlace> PlaceThumb(const LookScrollBarValues& values, int32_t track_length,
                                     int32_t least_length);

/// The track, both arrows and the thumb. The bar is horizontal when `device_rect` is wider than high.
void DrawThemedScrollBar(CXPTheme& theme, HDC dc, LookState state, const VRect& device_rect,
                         const LookScrollBarValues& values);

}  // namespace oldpack
