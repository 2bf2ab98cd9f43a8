#pragma once

#include <cstdint>

namespace oldpack {

/// What a change of geometry or state does about the pixels it affects.
enum class RedrawMode : int32_t {
    kNone = 0,
    kInvalidate = 1,  ///< Draw at the window's next update.
    kNow = 2,         ///< Have the host draw at once, then validate.
    kLater = 3,       ///< Leave a whole frame to the area's refresh; for a part, as `kInvalidate`.
};

}  // namespace oldpack
