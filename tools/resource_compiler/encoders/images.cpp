/*
 * Turns images drawn as text into cursors, icons and patterns. PixelArt reads and checks the
 * drawing, EncodeBits reduces it to one bit per pixel by a given test, and the exported encoders
 * put headers, bits and colours in order. Cursors and masked icons store the image before the
 * mask, while colour icons store the mask first. Colour icons also rely on CollectColors, whose
 * order gives the pixel values that are written last.
 */
#include <algorithm>

#include "resource_compiler/encoders/encoders.h"
#include "resource_compiler/pixel_art.h"

namespace resource_compiler {
namespace {

using Pixel = PixelArt::Pixel;

constexpr int kCursorSize = 16;
constexpr int kIconSize = 32;
constexpr int kBitsPerByte = 8;
constexpr size_t kMaxColors = 256;
constexpr uint32_t kWhite = 0xFFFFFF;
constexpr uint16_t kIsPixelMap = 0x8000;
/// 72 dots an inch, as a fixed-point number.
constexpr uint32_t kResolution = 72 << 16;

std::array<uint8_t, 3> Components(uint32_t color) {
    return {static_cast<uint8_t>(color >> 16), static_cast<uint8_t>(color >> 8), static_cast<uint8_t>(color)};
}

bool IsOpaque(Pixel pixel) {
    return pixel.has_value();
}

// Transparent pixels count as white, so their bit stays clear. The average decides with 127 as the
// last dark value: 0x7F7F7F is dark and 0x808080 is not.
bool IsDark(Pixel pixel) {
    const auto [red, green, blue] = Components(pixel.value_or(kWhite));
    return (red + green + blue) / 3 <= UINT8_MAX / 2;
}

/// Rows are padded to whole 16-bit words.
int RowBytes(const PixelArt& art, int bits_per_pixel) {
    // At one bit per pixel, 17 pixels give (17 + 15) / 16 * 2 = 4 bytes. At eight bits, 5 pixels
    // give 55 / 16 * 2 = 6 bytes.
    return (art.Width() * bits_per_pixel + 15) / 16 * 2;
}

void EncodeBits(const PixelArt& art, bool (*is_set)(Pixel), Output& output) {
    for (const std::vector<Pixel>& row : art.rows) {
        std::vector<uint8_t> bytes(RowBytes(art, 1));
        for (size_t x = 0; x < row.size(); ++x) {
            // The leftmost pixel is the highest bit of its byte. Pixel 10 goes to byte 1 as 0x80
            // >> 2 = 0x20. Padding bits keep the zero with which the vector starts.
            if (is_set(row[x])) bytes[x / kBitsPerByte] |= 0x80 >> x % kBitsPerByte;
        }
        output.Bytes(bytes);
    }
}

void EncodeSquareWithMask(const Statement& resource, int size, Output& output) {
    const PixelArt art(resource);
    // The size is checked before anything is written, because the data holds no dimensions of its
    // own.
    if (art.Width() != size || art.Height() != size) {
        resource.Fail("the image must be " + std::to_string(size) + " pixels square");
    }
    EncodeBits(art, IsDark, output);
    EncodeBits(art, IsOpaque, output);
}

/// What bit maps and pixel maps begin with: an address, the bytes in a row, and the bounds.
void EncodeMapStart(const PixelArt& art, int row_bytes, Output& output) {
    output.U32(0);
    // The bounds are written as top, left, bottom, right, which is why the height comes before the
    // width.
    for (int word : {row_bytes, 0, 0, art.Height(), art.Width()}) output.U16(word);
}

void EncodePixelMap(const PixelArt& art, Output& output) {
    // The flag shares a word with the byte count. PixelArt allows at most 1024 pixels in a row, so
    // the count never reaches the flag's bit.
    EncodeMapStart(art, RowBytes(art, kBitsPerByte) | kIsPixelMap, output);
    output.Zeros(8);  // Version, and no packing.
    output.U32(kResolution);
    output.U32(kResolution);
    for (int word : {0, kBitsPerByte, 1, kBitsPerByte}) output.U16(word);  // Indexed; one 8-bit component.
    output.Zeros(12);  // Plane bytes, and room for the colour table's address.
}

std::vector<uint32_t> CollectColors(const PixelArt& art) {
    // White is entry 0 even if the image does not use it, because transparent pixels are stored as
    // white. It also takes one of the 256 places. Other colours follow in the order in which they
    // first appear.
    std::vector<uint32_t> colors = {kWhite};
    for (const std::vector<Pixel>& row : art.rows) {
        for (Pixel pixel : row) {
            if (pixel && std::ranges::count(colors, *pixel) == 0) colors.push_back(*pixel);
        }
    }
    return colors;
}

void EncodeColorTable(const std::vector<uint32_t>& colors, Output& output) {
    constexpr uint16_t kByteToWord = 0x0101;
    output.Zeros(6);  // Seed and flags.
    // The table stores the last index, not the count: three colours are written as 2.
    output.U16(colors.size() - 1);
    for (size_t index = 0; index < colors.size(); ++index) {
        output.U16(index);
        // Repeating the byte stretches 8 bits to the full 16-bit range: 0x80 becomes 0x8080 and
        // 0xFF becomes 0xFFFF.
        for (uint8_t component : Components(colors[index])) output.U16(component * kByteToWord);
    }
}

}  // namespace

void EncodeCursor(const Statement& resource, Output& output) {
    EncodeSquareWithMask(resource, kCursorSize, output);
    // The vertical coordinate comes first. Neither field has a fallback, so leaving one out is an
    // error.
    output.U16(resource.Field("hot_y").Number(0, kCursorSize - 1));
    output.U16(resource.Field("hot_x").Number(0, kCursorSize - 1));
}

void EncodeIconWithMask(const Statement& resource, Output& output) {
    EncodeSquareWithMask(resource, kIconSize, output);
}

void EncodePatterns(const Statement& resource, Output& output) {
    constexpr size_t kRows = 8;
    const auto patterns = resource.Block("");
    output.U16(patterns.size());
    for (const Statement& pattern : patterns) {
        // A pattern needs eight numbers, one byte for each row. A ninth is not read here and so
        // stays marked as unused.
        for (size_t row = 0; row < kRows; ++row) output.U8(pattern.Argument(row).U8());
    }
}

void EncodeColorIcon(const Statement& resource, Output& output) {
    const PixelArt art(resource);
    const std::vector<uint32_t> colors = CollectColors(art);
    // Pixels are stored as one-byte indexes, so a 257th colour could not be expressed.
    if (colors.size() > kMaxColors) resource.Fail("the image has too many colours");

    EncodePixelMap(art, output);
    // The three map headers stand together. Their data follows further down in the order mask,
    // black and white image, colour table, pixels.
    EncodeMapStart(art, RowBytes(art, 1), output);  // The mask.
    EncodeMapStart(art, RowBytes(art, 1), output);  // The black and white image.
    output.U32(0);
    EncodeBits(art, IsOpaque, output);
    EncodeBits(art, IsDark, output);
    EncodeColorTable(colors, output);
    for (const std::vector<Pixel>& row : art.rows) {
        // The search always succeeds, since CollectColors has put white and every colour of the
        // image in the list.
        for (Pixel pixel : row) output.U8(std::ranges::find(colors, pixel.value_or(kWhite)) - colors.begin());
        output.Zeros(RowBytes(art, kBitsPerByte) - row.size());
    }
}

}  // namespace resource_compiler
