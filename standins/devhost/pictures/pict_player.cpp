/*
 * Decodes a PICT picture made of pixels and draws it on a device context. PlayPict steps through
 * the opcodes; PlayOpcode skips the data of those that need no drawing and gives the two pixel map
 * opcodes to DrawPixelMap. All share one PictStream, so each opcode must consume exactly its own
 * data, or the next would be read from the wrong place.
 */
#include "devhost/pictures/pict_player.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

#include "abi/mac_layer/pack_bits.h"
#include "abi/pict_format.h"

namespace devhost {
namespace {

constexpr size_t kHeaderOpcodeSize = 24;
constexpr size_t kComponents = 3;

/// Big-endian, and zeros once it has run out.
class PictStream {
public:
    explicit PictStream(std::span<const uint8_t> bytes) : rest_(bytes), size_(bytes.size()) {}

    bool Ok() const { return ok_; }

    // Failure is lasting: after one request for more than is left, every later one gives an empty
    // span too. Callers can therefore read several fields and check Ok once.
    std::span<const uint8_t> Take(size_t count) {
        ok_ = ok_ && count <= rest_.size();
        if (!ok_) return {};
        const std::span<const uint8_t> taken = rest_.first(count);
        rest_ = rest_.subspan(count);
        return taken;
    }
    uint8_t Byte() {
        const std::span<const uint8_t> byte = Take(1);
        return byte.empty() ? 0 : byte[0];
    }
    uint16_t Word() {
        // The high byte needs its own statement, since the operands of | may be evaluated in
        // either order.
        const uint8_t high = Byte();
        return static_cast<uint16_t>(high << 8 | Byte());
    }
    // The edges are stored as top, left, bottom, right, in signed words, unlike the order of RECT.
    RECT Rect() {
        RECT rect;
        for (LONG* edge : {&rect.top, &rect.left, &rect.bottom, &rect.right})
            *edge = static_cast<int16_t>(Word());
        return rect;
    }
    // Opcodes start at even offsets, so after 13 bytes one more is skipped.
    void Align() { Take((size_ - rest_.size()) % 2); }

private:
    std::span<const uint8_t> rest_;
    size_t size_;
    bool ok_ = true;
};

/// Pixels are 0x00RRGGBB.
struct PixelMap {
    size_t row_bytes;
    RECT bounds;
    PictPacking packing;
    uint16_t depth;
    uint16_t components;
    std::vector<uint32_t> palette;

    size_t Width() const { return bounds.right - bounds.left; }
    size_t Height() const { return bounds.bottom - bounds.top; }
    bool IsIndexed() const { return !palette.empty(); }
    bool IsPlanar() const { return !IsIndexed() && packing == PictPacking::kComponentPlanes; }
    bool IsPacked() const { return IsIndexed() ? row_bytes >= kPictShortestPackedRow : IsPlanar(); }

    bool IsSound() const {
        // A row must hold its full width: ten pixels of depth 4 take 40 bits, so row_bytes must be
        // at least 5. PixelAt relies on this and checks nothing itself.
        if (::IsRectEmpty(&bounds) || row_bytes * 8 < Width() * depth) return false;
        if (IsIndexed()) return depth <= 8 && std::has_single_bit(depth);
        return IsPlanar() ? depth == 32 && components == kComponents
                          : depth == 16 && packing == PictPacking::kUnpacked;
    }

    uint32_t PixelAt(const uint8_t* row, size_t x) const {
        // The leftmost pixel is in the highest bits. At depth 4, x = 3 begins at bit 12: byte 1,
        // shifted by 8 - 4 - 4 = 0, which is its low half.
        if (IsIndexed())
            return palette[row[x * depth / 8] >> (8 - depth - x * depth % 8) & ((1 << depth) - 1)];
        // A row holds all its red bytes, then all green, then all blue.
        if (IsPlanar()) return row[x] << 16 | row[Width() + x] << 8 | row[2 * Width() + x];
        const uint32_t pixel = row[2 * x] << 8 | row[2 * x + 1];
        // Scales five bits to eight: 31 becomes 255, and 16 becomes 131.
        const auto component = [&](int shift) { return (pixel >> shift & 31) * 255 / 31; };
        return component(10) << 16 | component(5) << 8 | component(0);
    }
};

PixelMap ReadPixelMap(PictStream& in) {
    PixelMap map;
    map.row_bytes = in.Word() & ~kPixMapFlag;
    map.bounds = in.Rect();
    in.Word();  // version
    map.packing = static_cast<PictPacking>(in.Word());
    in.Take(14);  // packed size, resolutions, pixel type
    map.depth = in.Word();
    map.components = in.Word();
    in.Take(14);  // component size, plane bytes, colour table, reserved
    return map;
}

std::vector<uint32_t> ReadPalette(PictStream& in) {
    // All 256 entries exist from the start, so any index of up to eight bits is valid, and those
    // the table leaves out stay black.
    std::vector<uint32_t> palette(UINT8_MAX + 1);
    in.Take(6);  // seed, flags
    // The stored count is one less than the number of entries: a 1 means two. Ok ends the loop
    // early when the data run out.
    for (int32_t remaining = in.Word(); remaining >= 0 && in.Ok(); --remaining) {
        const uint16_t index = in.Word();
        uint32_t color = 0;
        // Components are words, of which the high byte is kept.
        for (size_t component = 0; component < kComponents; ++component) color = color << 8 | in.Word() >> 8;
        if (index < palette.size()) palette[index] = color;
    }
    return palette;
}

bool ReadRow(PictStream& in, const PixelMap& map, std::vector<uint8_t>& row) {
    if (!map.IsPacked()) {
        const std::span<const uint8_t> bytes = in.Take(row.size());
        std::copy(bytes.begin(), bytes.end(), row.begin());
        return in.Ok();
    }
    // Each packed row is preceded by its length, a word or a byte depending on row_bytes.
    const std::span<const uint8_t> packed = in.Take(HasWordRowLengths(map.row_bytes) ? in.Word() : in.Byte());
    return mac::UnpackBits(packed.data(), packed.size(), row.data(), row.size());
}

bool DrawPixelMap(HDC dc, PictStream& in, bool indexed) {
    PixelMap map = ReadPixelMap(in);
    if (indexed) map.palette = ReadPalette(in);
    RECT source = in.Rect();
    const RECT target = in.Rect();
    in.Word();  // transfer mode
    if (!in.Ok() || !map.IsSound() || !::IntersectRect(&source, &source, &map.bounds)) return false;
    ::OffsetRect(&source, -map.bounds.left, -map.bounds.top);

    std::vector<uint8_t> row(map.IsPlanar() ? kComponents * map.Width() : map.row_bytes);
    std::vector<uint32_t> pixels;
    for (LONG y = 0; y < static_cast<LONG>(map.Height()); ++y) {
        if (!ReadRow(in, map, row)) return false;
        // Rows outside the source still have to be read, because the next row begins where they
        // end.
        if (y < source.top || y >= source.bottom) continue;
        for (LONG x = source.left; x < source.right; ++x) pixels.push_back(map.PixelAt(row.data(), x));
    }

    const LONG width = source.right - source.left;
    const LONG height = source.bottom - source.top;
    // The negative height declares the rows top-down, the order in which they were collected.
    const BITMAPINFO info = {{sizeof(BITMAPINFOHEADER), width, -height, 1, 32, BI_RGB, 0, 0, 0, 0, 0}, {}};
    ::StretchDIBits(dc, target.left, target.top, target.right - target.left, target.bottom - target.top, 0, 0,
                    width, height, pixels.data(), &info, DIB_RGB_COLORS, SRCCOPY);
    return true;
}

bool PlayOpcode(HDC dc, PictStream& in, PictOpcode opcode) {
    switch (opcode) {
        case PictOpcode::kNoOperation:
        case PictOpcode::kDefaultHighlight: break;
        case PictOpcode::kVersion:
        case PictOpcode::kShortComment: in.Word(); break;
        case PictOpcode::kHeader: in.Take(kHeaderOpcodeSize); break;
        // The size counts its own word: 10 leaves 8 bytes to skip. Below 2 the subtraction wraps
        // to a huge count, which Take refuses.
        case PictOpcode::kClip: in.Take(in.Word() - sizeof(uint16_t)); break;
        case PictOpcode::kLongComment:
            in.Word();
            in.Take(in.Word());
            break;
        case PictOpcode::kPackBitsRect: return DrawPixelMap(dc, in, true);
        case PictOpcode::kDirectBitsRect: in.Take(sizeof(uint32_t)); return DrawPixelMap(dc, in, false);
        default: return false;
    }
    return true;
}

}  // namespace

std::optional<RECT> ReadPictFrame(std::span<const uint8_t> pict) {
    PictStream in(pict);
    in.Take(kPictHeaderSize);
    if (static_cast<PictOpcode>(in.Word()) != PictOpcode::kVersion || in.Word() != kPictVersion2)
        return std::nullopt;
    int16_t header[kPictHeaderSize / sizeof(int16_t)];
    std::memcpy(header, pict.data(), sizeof header);
    const auto [size, top, left, bottom, right] = header;
    return RECT{left, top, right, bottom};
}

bool PlayPict(HDC dc, std::span<const uint8_t> pict) {
    PictStream in(pict);
    in.Take(kPictHeaderSize);
    while (in.Ok()) {
        const auto opcode = static_cast<PictOpcode>(in.Word());
        if (opcode == PictOpcode::kEndOfPicture) return true;
        if (!PlayOpcode(dc, in, opcode)) return false;
        in.Align();
    }
    // Data that end without the closing opcode count as a failure, though maps played before that
    // remain drawn.
    return false;
}

}  // namespace devhost
