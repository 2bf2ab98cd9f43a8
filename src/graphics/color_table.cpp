/*
 * Reads the palette resource into colours of 16 bits a channel. A count comes first, and the
 * entries follow from byte 16.
 */
#include "graphics/color_table.h"

#include "core/byte_reader.h"
#include "files/resources/resource_file.h"

namespace oldpack {
namespace {

constexpr int16_t kPaletteID = 9000;
constexpr size_t kHeadSize = 16;
constexpr size_t kEntrySize = 16;
constexpr size_t kColorOffset = 4;

}  // namespace

std::vector<DeepColor> LoadColorTable() {
    const VLockedResource resource(*gResourceChainFile, FourCC("pltt"), kPaletteID);
    VByteReader reader(resource.Bytes(), ByteOrder::kNative);
    const int16_t count = reader.I16();
    // Space for all entries is required before the vector is made: a count of 3 needs 48 bytes
    // after the head.
    if (count < 1 || !reader.Seek(kHeadSize) || !reader.Require(count, kEntrySize)) return {};
    std::vector<DeepColor> colors(count);
    for (DeepColor& color : colors) {
        VByteReader entry = reader.Section(kEntrySize);
        entry.Skip(kColorOffset);
        for (uint16_t* channel : {&color.red, &color.green, &color.blue}) *channel = entry.U16();
    }
    return colors;
}

}  // namespace oldpack
