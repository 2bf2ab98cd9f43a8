// The colours that SYLK's records name by number. A colour is 0x00BBGGRR.
#pragma once

#include <cstdint>

namespace sylk {

/// The colour 1 to 64 of fonts and of shading; black for any other.
[[nodiscard]] uint32_t GetPaletteColor(int32_t index);
/// The number of the nearest such colour; the lowest of several.
[[nodiscard]] int32_t FindNearestPaletteIndex(uint32_t color);

/// The colour 0 to 11 of grid lines and of zeros; white for any other.
[[nodiscard]] uint32_t GetCodedColor(int32_t code);

}  // namespace sylk
