#pragma once

#include <optional>

#include "graphics/geometry/rect.h"

namespace oldpack {

/// The argument of `notice::kRedrawNow`.
struct VRedrawNowParam {
    bool redraw = true;
    /// In window coordinates; none is the whole area.
    std::optional<VRect> rect;
};

}  // namespace oldpack
