/*
 * Decodes a colour icon record into three images of one byte per pixel: colours, mask and
 * silhouette. One reader moves through the record, so the parts must be read in their stored
 * order. A failed read is remembered by the reader and checked once, before anything is expanded.
 */
#include "graphics/shapes/icon_image.h"

#include <algorithm>
#include <bit>

#include "abi/color_icon.h"
#include "core/byte_reader.h"

namespace oldpack {
namespace {

constexpr int16_t kBitsPerByte = 8;
constexpr size_t kColorTablePrefix = 6;
constexpr size_t kColorEntrySize = 8;

/// Rows of pixels, the first pixel in the highest bits of a byte.
struct Rows {
    std::span<const uint8_t> bytes;
    size_t row_bytes;
    VExtent size;
};

Rows ReadRows(VByteReader& reader, BitMapRecord<uint64_t> map) {
    const VExtent size = {map.bounds.right - map.bounds.left, map.bounds.bottom - map.bounds.top};
    const size_t row_bytes = map.row_bytes & ~kPixMapFlag;
    // A negative height would become a huge unsigned count in the product below, so the reader is
    // failed first.
    if (size.width < 0 || size.height < 0) reader.Fail();
    return {reader.Bytes(row_bytes * size.height), row_bytes, size};
}

bool HoldsItsWidth(const Rows& rows, int32_t depth) {
    return rows.row_bytes * kBitsPerByte >= static_cast<size_t>(rows.size.width) * depth;
}

/// A byte for each pixel of `size`; 0 where `rows` has none.
std::vector<uint8_t> Expand(const Rows& rows, int32_t depth, VExtent size) {
    const size_t stride = DibRowBytes(size.width, kBitsPerByte);
    // The mask and silhouette have bounds of their own, so only the part that both sizes and the
    // row bytes cover is copied.
    const size_t width =
        std::min<size_t>(std::min(size.width, rows.size.width), rows.row_bytes * kBitsPerByte / depth);
    const size_t height = std::min(size.height, rows.size.height);
    std::vector<uint8_t> pixels(stride * size.height);
    for (size_t y = 0; y < height; ++y) {
        for (size_t x = 0; x < width; ++x) {
            const size_t bit = x * depth;
            const uint8_t byte = rows.bytes[y * rows.row_bytes + bit / kBitsPerByte];
            // At depth 1, pixel 10 is in byte 1 and is shifted down by 8 - 1 - 2 = 5. Depths are
            // powers of two up to 8, so no pixel spans two bytes.
            pixels[y * stride + x] = byte >> (kBitsPerByte - depth - bit % kBitsPerByte) & ((1 << depth) - 1);
        }
    }
    return pixels;
}

void ReadColorTable(VByteReader& reader, DibInfo& info) {
    info.SetColor(0, kWhiteRGB);
    reader.Skip(kColorTablePrefix);
    // The table stores its count less one: 255 means 256 entries, and -1 none.
    const int32_t count = reader.I16() + 1;
    if (!reader.Require(count, kColorEntrySize)) return;
    const auto component = [&] { return static_cast<uint8_t>(reader.U16() >> kBitsPerByte); };
    for (int32_t entry = 0; entry < count; ++entry) {
        const uint16_t index = reader.U16();
        // Separate statements fix the order of the reads, which function arguments would not. Each
        // component keeps its high byte, so 0x80FF gives 0x80.
        const uint8_t red = component();
        const uint8_t green = component();
        const uint8_t blue = component();
        if (index < info.colors.size()) info.SetColor(index, MakeRGB(red, green, blue));
    }
}

// Accepts depths of 1, 2, 4 and 8. The packing type matters only from a certain row length on, as
// shorter rows are never packed.
bool IsPlainIndexed(PixelFormatRecord format, size_t row_bytes) {
    return format.component_count == 1 && std::has_single_bit(static_cast<uint16_t>(format.component_size)) &&
           static_cast<uint16_t>(format.component_size) <= kBitsPerByte &&
           (row_bytes < kPictShortestPackedRow || PictPacking{format.pack_type} <= PictPacking::kUnpacked);
}

}  // namespace

std::optional<IconImage> IconImage::Decode(std::span<const uint8_t> record) {
    VByteReader reader(record, ByteOrder::kNative);
    WideColorIconHeader header;
    if (!reader.Skip(sizeof header)) return std::nullopt;
    // Copied, because the record's bytes need not be aligned for the header.
    std::memcpy(&header, record.data(), sizeof header);

    const HostRect bounds = header.pixels.bounds;
    const VExtent size = {bounds.right - bounds.left, bounds.bottom - bounds.top};
    DibInfo info(size, kBitsPerByte);
    const Rows mask = ReadRows(reader, header.mask);
    const Rows silhouette = ReadRows(reader, header.image);
    ReadColorTable(reader, info);
    const Rows pixels = ReadRows(reader, header.pixels);

    const int32_t depth = header.format.component_size;
    // These checks must precede Expand, which divides by the depth and indexes the rows without
    // further tests.
    if (!reader.Ok() || size.width == 0 || size.height == 0 ||
        !IsPlainIndexed(header.format, pixels.row_bytes) || !HoldsItsWidth(pixels, depth)) {
        return std::nullopt;
    }
    return IconImage{size, info, Expand(pixels, depth, size), Expand(mask, 1, size),
                     Expand(silhouette, 1, size)};
}

}  // namespace oldpack
