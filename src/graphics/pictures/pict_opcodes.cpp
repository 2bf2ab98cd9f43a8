// How long the data of each PICT opcode are.
#include "graphics/pictures/pict_parser.h"
#include "values/streams/stream.h"

namespace oldpack {
namespace {

using Length = std::optional<uint32_t>;

/// In place of a length in the table: the opcode's data tell their length themselves.
enum : int16_t { kOwnSizeWord = -1, kLengthWord = -2, kLengthLong = -3 };

// One row covers the opcodes from `first` to `last`, both included. An opcode found neither in a
// row nor in the switch of `ReadLength` has no known length and ends a walk.
struct OpcodeRange {
    uint16_t first;
    uint16_t last;
    int16_t length;
};

// clang-format off
constexpr OpcodeRange kOpcodeRanges[] = {
    {0x0000, 0x0000, 0},  {0x0001, 0x0001, kOwnSizeWord},  {0x0002, 0x0002, 8},  {0x0003, 0x0005, 2},
    {0x0006, 0x0007, 4},  {0x0008, 0x0008, 2},  {0x0009, 0x000A, 8},  {0x000B, 0x000C, 4},
    {0x000D, 0x000D, 2},  {0x000E, 0x000F, 4},  {0x0010, 0x0010, 8},  {0x0011, 0x0011, 2},
    {0x0015, 0x0016, 2},  {0x0017, 0x0019, 0},  {0x001A, 0x001B, 6},  {0x001C, 0x001C, 0},
    {0x001D, 0x001D, 6},  {0x001E, 0x001E, 0},  {0x001F, 0x001F, 6},
    // Lines and text settings
    {0x0020, 0x0020, 8},  {0x0021, 0x0021, 4},  {0x0022, 0x0022, 6},  {0x0023, 0x0023, 2},
    {0x0024, 0x0027, kLengthWord},  {0x002D, 0x002D, 10},  {0x002E, 0x002E, 8},  {0x002F, 0x002F, kLengthWord},
    // Rectangles, rounded rectangles, ovals, arcs, polygons and regions: a new one, then the same again
    {0x0030, 0x0037, 8},  {0x0038, 0x003F, 0},  {0x0040, 0x0047, 8},  {0x0048, 0x004F, 0},
    {0x0050, 0x0057, 8},  {0x0058, 0x005F, 0},  {0x0060, 0x0064, 12}, {0x0067, 0x0067, 12}, {0x0068, 0x006F, 4},
    {0x0070, 0x0077, kOwnSizeWord},  {0x0078, 0x007F, 0},  {0x0080, 0x0087, kOwnSizeWord},  {0x0088, 0x008F, 0},
    // Comments, the header and reserved opcodes
    {0x0092, 0x0097, kLengthWord},  {0x009C, 0x009F, kLengthWord},  {0x00A0, 0x00A0, 2},
    {0x00A2, 0x00A2, kLengthWord},  {0x00AF, 0x00AF, kLengthWord},  {0x00CF, 0x00CF, 0},
    {0x00D0, 0x00D0, kLengthLong},  {0x00FE, 0x00FE, kLengthLong},
    {0x0100, 0x0100, 2},  {0x01FF, 0x01FF, 2},  {0x0200, 0x0200, 4},  {0x02FF, 0x02FF, 2},
    {0x0B00, 0x0B00, 0},  {0x0BFF, 0x0BFF, 22}, {0x0C00, 0x0C01, 24},
    {0x7F00, 0x7F00, 254},  {0x7FFF, 0x7FFF, 254},  {0x8000, 0x8000, 0},  {0x80FF, 0x80FF, 0},
    {0x8100, 0x8100, kLengthLong},  {0x8201, 0x8201, kLengthLong},  {0xFFFF, 0xFFFF, kLengthLong},
};
// clang-format on

constexpr int64_t kAddressSize = 4;
/// A pixel map from its version to its end.
constexpr int64_t kPixelFormatSize = 36;
/// The source and destination rectangles and the transfer mode.
constexpr int64_t kPlacementSize = 18;
constexpr int64_t kOldPatternSize = 8;
constexpr int64_t kColorSize = 6;
constexpr uint16_t kDitherPattern = 2;

/// A negative count fails the stream, as one beyond its end does.
bool Skip(VStream& stream, int64_t count) {
    // `Require` goes first and keeps the sum within the stream, so the cast to 32 bits loses
    // nothing.
    return stream.Require(count) &&
           stream.SetPosition(static_cast<uint32_t>(stream.GetPosition() + count)) == kNoError;
}

struct PixelRows {
    uint16_t row_bytes;
    int32_t count;

    // 65535 bytes by 65535 rows would be 4294836225, too much for 32 signed bits.
    int64_t UnpackedSize() const { return int64_t{row_bytes} * count; }
};

PixelRows ReadPixelRows(VStream& stream) {
    // The flag of a pixel map shares this word with the row length and must not count as bytes.
    const uint16_t row_bytes = stream.GetUnsignedWord() & ~kPixMapFlag;
    const int16_t top = stream.GetWord();
    stream.GetWord();
    const int16_t bottom = stream.GetWord();
    stream.GetWord();
    // An upside-down rectangle would give a negative number of rows. Failing the stream makes
    // `PictOpcodeDataLength` answer nothing, whatever is computed from here on.
    if (bottom < top) stream.Fail(kErrorEndOfStream);
    return {row_bytes, bottom - top};
}

void SkipColorTable(VStream& stream) {
    constexpr int64_t kSeedAndFlags = 6;
    constexpr int64_t kEntrySize = 8;
    Skip(stream, kSeedAndFlags);
    // The table stores its number of entries less one: 255 stands for 256 entries, or 2048 bytes.
    Skip(stream, (stream.GetUnsignedWord() + 1) * kEntrySize);
}

/// Answers the padding that brings the next opcode to an even position.
uint32_t SkipPixels(VStream& stream, PixelRows rows, bool packed) {
    if (!packed) Skip(stream, rows.UnpackedSize());
    // Each packed row starts with its own length, so the rows have to be walked one by one; the
    // check of the stream ends the loop early once a read or skip has failed.
    for (int32_t row = 0; packed && row < rows.count && stream.Ok(); ++row) {
        Skip(stream, HasWordRowLengths(rows.row_bytes) ? stream.GetUnsignedWord() : stream.GetByte());
    }
    // Pixels that end at 151 leave 1 byte of padding, so that the next opcode starts at 152.
    return stream.GetPosition() % 2;
}

Length PixelPatternLength(VStream& stream) {
    // A dither pattern has no pixel map: just 8 bytes of old pattern and 6 of color, so 14 are
    // left.
    if (stream.GetUnsignedWord() == kDitherPattern) return kOldPatternSize + kColorSize;
    Skip(stream, kOldPatternSize + kAddressSize);
    const PixelRows rows = ReadPixelRows(stream);
    Skip(stream, kPixelFormatSize);
    SkipColorTable(stream);
    // Short rows aren't packed, and their whole size is still ahead: 8 rows of 4 bytes leave 32.
    // Packed rows are consumed here, which leaves only the padding.
    return rows.row_bytes < kPictShortestPackedRow ? rows.UnpackedSize() : SkipPixels(stream, rows, true);
}

// No address precedes the pixel map here, unlike in a pixel pattern or direct pixels. The color
// table has to be read on the way, since its size varies.
Length PackBitsLength(VStream& stream) {
    const PixelRows rows = ReadPixelRows(stream);
    Skip(stream, kPixelFormatSize);
    SkipColorTable(stream);
    Skip(stream, kPlacementSize);
    return SkipPixels(stream, rows, rows.row_bytes >= kPictShortestPackedRow);
}

Length DirectBitsLength(VStream& stream) {
    Skip(stream, kAddressSize);
    const PixelRows rows = ReadPixelRows(stream);
    stream.GetWord();
    const auto packing = static_cast<PictPacking>(stream.GetWord());
    // With any other packing this gives up, and the walk ends with it.
    if (packing != PictPacking::kUnpacked && packing != PictPacking::kComponentPlanes) return std::nullopt;
    // Two words of the 36 bytes have been read already, so 36 - 4 + 18 = 50 are skipped. No color
    // table comes in between.
    Skip(stream, kPixelFormatSize - 2 * sizeof(int16_t) + kPlacementSize);
    return SkipPixels(stream, rows, packing == PictPacking::kComponentPlanes);
}

/// `prefix` bytes come before the text's count.
Length TextLength(VStream& stream, uint32_t prefix) {
    Skip(stream, prefix);
    const uint32_t count = stream.GetByte();
    // With a prefix of 4 and a count of 10 the data take 15 bytes, so a byte of padding makes it
    // 11; with a prefix of 1 they take 12, and 10 are left.
    return count + (prefix + 1 + count) % 2;
}

Length ListedLength(VStream& stream, uint16_t opcode) {
    for (const OpcodeRange& range : kOpcodeRanges) {
        if (opcode < range.first || opcode > range.last) continue;
        if (range.length >= 0) return range.length;
        if (range.length == kLengthLong) return stream.GetUnsignedLong();
        const uint16_t word = stream.GetUnsignedWord();
        if (range.length == kLengthWord) return word;
        // This word counts itself: 10 leaves 8 bytes, while 0 or 1 is too small to be a length.
        return word >= sizeof word ? Length(word - sizeof word) : std::nullopt;
    }
    return std::nullopt;
}

Length ReadLength(VStream& stream, PictOpcode opcode) {
    switch (opcode) {
        case PictOpcode::kBackPixPat:
        case PictOpcode::kPenPixPat:
        case PictOpcode::kFillPixPat: return PixelPatternLength(stream);
        case PictOpcode::kLongText:
        case PictOpcode::kFontName: return TextLength(stream, 4);
        case PictOpcode::kDHText:
        case PictOpcode::kDVText: return TextLength(stream, 1);
        case PictOpcode::kDHDVText: return TextLength(stream, 2);
        case PictOpcode::kPackBitsRect: return PackBitsLength(stream);
        case PictOpcode::kDirectBitsRect: return DirectBitsLength(stream);
        case PictOpcode::kLongComment: Skip(stream, sizeof(uint16_t)); return stream.GetUnsignedWord();
        default: return ListedLength(stream, static_cast<uint16_t>(opcode));
    }
}

}  // namespace

std::optional<uint32_t> PictOpcodeDataLength(VStream& stream, PictOpcode opcode) {
    const Length length = ReadLength(stream, opcode);
    // Checked only after the reads, because a length put together from failed reads means nothing.
    return stream.Ok() ? length : std::nullopt;
}

bool SkipPictOpcodeData(VStream& stream, PictOpcode opcode) {
    const Length length = PictOpcodeDataLength(stream, opcode);
    // A length of 0 is a success; only a missing one or a failed skip answers false.
    return length && Skip(stream, *length);
}

}  // namespace oldpack
