/*
 * Translates between palette indexes and colours in both directions, loading the colour table anew
 * on each call.
 */
#include "model/styles/palette.h"

#include <algorithm>

#include "graphics/color_table.h"
#include "model/language_error.h"

namespace {

/// Turns an 8-bit channel into a 16-bit one.
constexpr int32_t kChannelScale = 257;

std::vector<DeepColor> LoadPalette() {
    std::vector<DeepColor> palette = LoadColorTable();
    // With an empty table, the search for the nearest colour would yield index 0 for an entry that
    // does not exist.
    if (palette.empty()) throw tsLanguageError(kErrorCommandFailed);
    return palette;
}

}  // namespace

ColorRef GetPaletteColor(uint8_t index) {
    const std::vector<DeepColor> palette = LoadPalette();
    return index < palette.size() ? palette[index].ToRGB() : kBlackRGB;
}

int32_t FindPaletteIndex(ColorRef color) {
    // Sums the channel differences at 16 bits, where 255 becomes 255 * 257 = 65535.
    const auto distance = [color](const DeepColor& entry) {
        return std::abs(entry.red - RedOf(color) * kChannelScale) +
               std::abs(entry.green - GreenOf(color) * kChannelScale) +
               std::abs(entry.blue - BlueOf(color) * kChannelScale);
    };
    const std::vector<DeepColor> palette = LoadPalette();
    return static_cast<int32_t>(std::ranges::min_element(palette, {}, distance) - palette.begin());
}
