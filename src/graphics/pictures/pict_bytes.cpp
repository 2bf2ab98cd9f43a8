/*
 * Answers questions about a PICT picture, and patches it, straight in its bytes. The header
 * functions read or swap fixed fields. The others put a `VPictParser` on the bytes and look for
 * opcodes, either stopping at the first hit or visiting each one that the walk reaches.
 */
#include "graphics/pictures/pict_bytes.h"

#include "core/byte_reader.h"
#include "graphics/pictures/pict_parser.h"
#include "values/streams/ptr_stream.h"

namespace oldpack {
namespace {

constexpr uint16_t kApplicationComment = 100;
constexpr OSType kHostMarker = FourCC("OR05");
/// From the opcode of a direct pixel map.
constexpr size_t kComponentSizeOffset = 38;
constexpr int16_t kWidestComponent = 8;

/// Calls `visit(position)` for each `opcode` of the picture.
template <class Visit>
void ForEachOpcode(std::span<const uint8_t> picture, PictOpcode opcode, Visit visit) {
    VPtrStream stream(picture);
    VPictParser parser(stream, false);
    parser.Open();
    while (const std::optional<uint32_t> position = parser.FindOpcode(opcode)) {
        visit(*position);
        // The search resumes from the stream's position, so the data of this opcode must be passed
        // first. An opcode of unknown length has been visited by then, but ends the walk.
        if (!SkipPictOpcodeData(stream, opcode)) break;
    }
    parser.Close();
}

}  // namespace

void SwapPictHeader(std::span<uint8_t> picture) {
    if (picture.size() >= kPictHeaderSize) SwapArray16(picture.data(), kPictHeaderSize / sizeof(int16_t));
}

VExtent GetPictSize(std::span<const uint8_t> picture, ByteOrder header_order) {
    VByteReader header = VByteReader(picture, header_order).Section(kPictHeaderSize);
    // The first word isn't part of the frame. Top 10, left 20, bottom 110 and right 220 give 200
    // by 100.
    header.Skip(sizeof(uint16_t));
    const int16_t top = header.I16();
    const int16_t left = header.I16();
    const int16_t bottom = header.I16();
    const int16_t right = header.I16();
    return {right - left, bottom - top};
}

bool PictContainsQuickTime(std::span<const uint8_t> picture) {
    constexpr PictOpcode kQuickTimeOpcodes[] = {PictOpcode::kCompressedQuickTime,
                                                PictOpcode::kUncompressedQuickTime};
    VPtrStream stream(picture);
    VPictParser parser(stream, false);
    parser.Open();
    const bool found = parser.FindAnyOpcode(kQuickTimeOpcodes);
    parser.Close();
    return found;
}

bool PictHasMarkerComment(std::span<const uint8_t> picture) {
    bool marked = false;
    ForEachOpcode(picture, PictOpcode::kLongComment, [&](uint32_t position) {
        VByteReader comment(picture.subspan(position + sizeof(PictOpcode)));
        // `&&` fixes the order of the reads: comment kind, byte count, then the first four bytes
        // of data. A count below 4 has no room for the marker.
        marked |= comment.U16() == kApplicationComment && comment.U16() >= sizeof kHostMarker &&
                  comment.U32() == kHostMarker;
    });
    return marked;
}

bool LimitDirectBitsComponentSize(std::span<uint8_t> picture) {
    bool changed = false;
    for (const PictOpcode opcode : {PictOpcode::kDirectBitsRect, PictOpcode::kDirectBitsRegion}) {
        ForEachOpcode(picture, opcode, [&](uint32_t position) {
            // Counted from the opcode: 2 bytes of opcode, 4 of address, 2 of row length and 8 of
            // bounds make 16, and the component size follows 22 bytes later.
            const size_t offset = position + kComponentSizeOffset;
            if (VByteReader(picture).SectionAt(offset, sizeof(int16_t)).I16() <= kWidestComponent) return;
            StoreScalar(&picture[offset], kWidestComponent, ByteOrder::kBigEndian);
            changed = true;
        });
    }
    return changed;
}

}  // namespace oldpack
