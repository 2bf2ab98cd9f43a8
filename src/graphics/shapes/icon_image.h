#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "graphics/gdi/dib.h"

namespace oldpack {

/// The pixels of a colour icon, as three device-independent bitmaps of one size with a byte a pixel.
struct IconImage {
    /// Nothing for a damaged record, or one whose pixels aren't indexed and unpacked.
    static std::optional<IconImage> Decode(std::span<const uint8_t> record);

    VExtent size;
    /// Describes `colors`.
    DibInfo info;
    std::vector<uint8_t> colors;
    /// 1 inside the mask, 0 outside.
    std::vector<uint8_t> mask;
    /// 1 where the one-bit image is black.
    std::vector<uint8_t> silhouette;
};

}  // namespace oldpack
