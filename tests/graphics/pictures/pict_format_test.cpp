/*
 * Builds PICT pictures in memory, either from a sample flag or word by word behind a header of
 * zeros, and checks how they are written, walked and patched. The walks go through one helper,
 * which opens a parser and returns the offset of the end opcode, or nothing if the parser gives
 * up. For a picture that can be walked, that is its size minus the two bytes of the opcode.
 */
#include <gtest/gtest.h>

#include "core/byte_reader.h"
#include "core/byte_writer.h"
#include "graphics/pictures/pict_bytes.h"
#include "graphics/pictures/pict_parser.h"
#include "sample_pictures.h"
#include "values/streams/ptr_stream.h"

namespace oldpack {
namespace {

constexpr size_t kPixelOpcode = 52;

Bytes PictOf(std::initializer_list<uint16_t> words) {
    VByteWriter out;
    out.Zeros(kPictHeaderSize);
    for (const uint16_t word : words) out.U16(word);
    out.Write(PictOpcode::kEndOfPicture);
    return out.Take();
}

std::optional<uint32_t> FindEnd(const Bytes& picture) {
    VPtrStream stream(picture);
    VPictParser parser(stream, false);
    // A search before Open finds nothing, and a refused second Open must leave the parser usable
    // for the search below.
    EXPECT_EQ(parser.FindOpcode(PictOpcode::kEndOfPicture), std::nullopt);
    EXPECT_EQ(parser.Open(), kNoError);
    EXPECT_EQ(parser.Open(), kErrorStreamAlreadyOpen);
    const std::optional<uint32_t> end = parser.FindOpcode(PictOpcode::kEndOfPicture);
    parser.Close();
    return end;
}

uint16_t WordAt(const Bytes& picture, size_t offset) {
    return VByteReader(picture).SectionAt(offset, 2).U16();
}

TEST(PictWriting, EachDepthHasItsLayoutAndCanBeWalkedToItsEnd) {
    struct Case {
        int32_t width;
        int16_t depth;
        uint16_t opcode;
        size_t row_bytes_offset;
        uint16_t row_bytes;
    };
    // Rows hold at least 8 pixels: 3 pixels at 4 bits count as 8, which makes 4 bytes. At depth 24
    // a pixel takes 4 bytes, so 60 give 240. Opcode 0x9A has four more bytes before the row bytes,
    // hence 58 and not 54.
    for (const Case& c : {Case{100, 8, 0x98, 54, 100},
                          {300, 8, 0x98, 54, 300},
                          {3, 4, 0x98, 54, 4},
                          {9, 16, 0x9A, 58, 18},
                          {60, 24, 0x9A, 58, 240},
                          {70, 32, 0x9A, 58, 280}}) {
        SCOPED_TRACE(c.width);
        const std::unique_ptr<VPictData> pict = FlagPict({c.width, 5}, c.depth);
        const Bytes bytes = BytesOf(pict->GetHandle());
        EXPECT_EQ(pict->GetSize(), (VExtent{c.width, 5}));
        EXPECT_EQ(WordAt(bytes, kPixelOpcode), c.opcode);
        EXPECT_EQ(WordAt(bytes, c.row_bytes_offset), c.row_bytes | kPixMapFlag);
        EXPECT_EQ(WordAt(bytes, c.row_bytes_offset + 8), std::max(c.width, 8));
        EXPECT_EQ(FindEnd(bytes), bytes.size() - 2);
        EXPECT_EQ(bytes.size() % 2, 0u);
    }
    // The 52 bytes before the place of the pixel opcode and the 2 of the end opcode add up to 54,
    // so depth 1 writes no pixels.
    EXPECT_EQ(BytesOf(FlagPict({20, 20}, 1)->GetHandle()).size(), 54u);
    EXPECT_EQ(FlagPict({8192, 1}), nullptr) << "its rows are too long for the format";
}

TEST(PictReading, SkipsTheDataOfEachKindOfOpcode) {
    // The 0x00FF in the data is the value of the end opcode, so a parser that skips too little
    // stops early. A polygon's length of 4 includes its own two bytes, whereas a comment's 2
    // counts the data alone.
    const Bytes picture = PictOf({
        0x0028, 0,      0,      0x0461, 0x6263, 0x6400,           // LongText, padded
        0x0029, 0x0104, 0x6162, 0x6364,                           // DHText
        0x0012, 2,      0,      0,      0,      0,      0, 0, 0,  // a dither pattern
        0x0070, 4,      0x00FF,                                   // a polygon
        0x00A1, 7,      2,      0x00FF,                           // a long comment
        0x00D0, 0,      2,      0x00FF,                           // reserved
        0x0031, 0x00FF, 0,      0,      0,                        // a rectangle
    });
    EXPECT_EQ(FindEnd(picture), picture.size() - 2);
}

TEST(PictReading, EndsAtLengthsThatAreUnknownOrLeadBackwards) {
    // A region length of 0 is less than the two bytes it takes itself. 0xFFFFFFFA is -6 when
    // signed, which cancels the opcode and length just read and would lead back to the same opcode
    // forever.
    for (const Bytes& picture : {PictOf({0x1101}), PictOf({0x0001, 0}), PictOf({0x00D0, 0xFFFF, 0xFFFA}),
                                 PictOf({0x0024, 100}), PictOf({0x009A, 0, 0, 10, 7, 0, 0, 1, 0, 1})}) {
        EXPECT_EQ(FindEnd(picture), std::nullopt);
    }
}

TEST(PictReading, FindsQuickTimeAndTheHostsMarker) {
    EXPECT_TRUE(VPictData(PictOf({0x0000, 0x8200})).ContainsQuickTime());
    // Opcode 0x0003 takes one word of data, so 0x8200 is no opcode here.
    EXPECT_FALSE(VPictData(PictOf({0x0003, 0x8200})).ContainsQuickTime());
    // The first comment of kind 100 is empty, and the search must go on to the next.
    EXPECT_TRUE(VPictData(PictOf({0x00A1, 100, 0, 0x00A1, 100, 4, 0x4F52, 0x3035})).HasMarkerComment());
    EXPECT_FALSE(VPictData(PictOf({0x00A1, 101, 4, 0x4F52, 0x3035})).HasMarkerComment());
    EXPECT_FALSE(VPictData().HasMarkerComment());
}

TEST(PictReading, LimitsTheComponentSizeOfEveryPixelMap) {
    Bytes picture = BytesOf(FlagPict({8, 2})->GetHandle());
    const Bytes pixel_map(picture.begin() + kPixelOpcode, picture.end() - 2);
    picture.insert(picture.end() - 2, pixel_map.begin(), pixel_map.end());
    const Bytes sound = picture;
    EXPECT_FALSE(LimitDirectBitsComponentSize(picture));
    // Both maps are changed, so stopping after the first would leave the second different from the
    // copy.
    picture[kPixelOpcode + 39] = picture[kPixelOpcode + pixel_map.size() + 39] = 16;
    EXPECT_TRUE(LimitDirectBitsComponentSize(picture));
    EXPECT_EQ(picture, sound);
}

}  // namespace
}  // namespace oldpack
