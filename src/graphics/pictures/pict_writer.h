#pragma once

#include <cstdint>
#include <vector>

#include "graphics/gdi/dib.h"

namespace oldpack {

/// A bitmap as a PICT picture in its in-memory form, showing the `shown` pixels at its top left. A one-bit
/// bitmap gives a blank picture. Empty for a depth or a size that the format can't hold.
std::vector<uint8_t> WritePict(const DibInfo& info, const uint8_t* pixels, VExtent shown);

}  // namespace oldpack
