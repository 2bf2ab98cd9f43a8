// What the writer and the reader of native documents agree on.
#pragma once

#include <cstdint>

#include "abi/four_cc.h"
#include "core/framework.h"
#include "graphics/geometry/units.h"
#include "graphics/graphics.h"
#include "views/grid/axis.h"

namespace native_format {

inline constexpr OSType kMagic = FourCC("TESS");
/// An older kind, which is only read. Its records have no lengths.
inline constexpr OSType kOlderMagic = FourCC("TESK");

// The blocks at the end: a tag, the position after the block, and a body. A tag of 0 ends them.
inline constexpr OSType kFrozenPanesTag = FourCC("FSPI");
inline constexpr PerAxis<OSType> kSplitsTag{FourCC("VSPI"), FourCC("HSPI")};
inline constexpr PerAxis<OSType> kPageBreaksTag{FourCC("COLB"), FourCC("ROWB")};
inline constexpr OSType kPreferencesTag = FourCC("PRFS");

/// The horizontal grid lines, and what belongs to rows, come first in some places.
inline constexpr std::array kRowsFirst{Axis::kRows, Axis::kColumns};

[[nodiscard]] inline uint32_t ToTwips(double pixels) {
    return static_cast<uint32_t>(pixels * kTwipsPerInch / gScreenDpiX);
}

}  // namespace native_format
