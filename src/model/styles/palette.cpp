#include "model/styles/palette.h"

#include "core/byte_reader.h"
#include "files/resources/resource_file.h"
#include "model/language_error.h"

namespace {

constexpr int16_t kPaletteID = 9000;
constexpr size_t kHeadSize = 16;
constexpr size_t kEntrySize = 16;
constexpr size_t kColorOffset = 4;
/// Turns an 8-bit channel into a 16-bit one.
constexpr int32_t kChannelScale = 257;

/// Red, green and blue, of 16 bits each.
using Channels = std::array<int32_t, 3>;

std::vector<Channels> LoadPalette() {
    const VLockedResource resource(*gResourceChainFile, FourCC("pltt"), kPaletteID);
    VByteReader reader(resource.Bytes(), ByteOrder::kNative);
    const int16_t count = reader.I16();
    if (count < 1 || !reader.Seek(kHeadSize) || !reader.Require(count, kEntrySize)) {
        throw tsLanguageError(kErrorCommandFailed);
    }
    std::vector<Channels> palette(count);
    for (Channels& channels : palette) {
        VByteReader entry = reader.Section(kEntrySize);
        entry.Skip(kColorOffset);
        for (int32_t& channel : channels) channel = entry.U16();
    }
    return palette;
}

}  // namespace

ColorRef GetPaletteColor(uint8_t index) {
    const std::vector<Channels> palette = LoadPalette();
    if (index >= palette.size()) return kBlackRGB;
    const auto [red, green, blue] = palette[index];
    return MakeRGB(red >> 8, green >> 8, blue >> 8);
}

int32_t FindPaletteIndex(ColorRef color) {
    const auto distance = [color](const Channels& entry) {
        return std::abs(entry[0] - RedOf(color) * kChannelScale) +
               std::abs(entry[1] - GreenOf(color) * kChannelScale) +
               std::abs(entry[2] - BlueOf(color) * kChannelScale);
    };
    const std::vector<Channels> palette = LoadPalette();
    return static_cast<int32_t>(std::ranges::min_element(palette, {}, distance) - palette.begin());
}
