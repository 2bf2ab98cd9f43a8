// The colours that SYLK's records name by number. A colour is 0x00BBGGRR.
#pragma once

#include <cstdint>

namespace sylk {

/// Of fonts and of shading: 1 to 64. Any other is black.
[[nodiscard]] uint32_t GetPaletteColor(int32_t index);
/// The lowest of those that are nearest.
[[nodiscard]] int32_t FindNearestPaletteIndex(uint32_t color);

/// Of grid lines and of zeros: 0 to 11. Any other is white.
[[nodiscard]] uint32_t GetCodedColor(int32_t code);

}  // namespace sylk
