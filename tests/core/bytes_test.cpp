/*
 * Writes and reads byte buffers in both byte orders, then checks byte swapping, conversion to
 * 80-bit reals and two small decoders. Writer and reader share one expected list, so neither can
 * drift from the stored layout unnoticed. The reader tests look at its sticky failure state and at
 * how far sections are bounded. The decoders are checked while compiling.
 */
#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <vector>

#include "core/byte_reader.h"
#include "core/byte_writer.h"
#include "core/color_components.h"
#include "core/extended_real.h"
#include "core/hex_digits.h"

namespace oldpack {
namespace {

using ByteList = std::vector<uint8_t>;

TEST(ByteWriter, WritesWhatTheReaderReadsInBothOrders) {
    const std::pair<ByteOrder, ByteList> cases[] = {
        {ByteOrder::kBigEndian, {0, 0, 0, 18, 0xFF, 0xFE, 2, 'h', 'i', 0, 0x3F, 0xF8, 0, 0, 0, 0, 0, 0}},
        {ByteOrder::kLittleEndian, {18, 0, 0, 0, 0xFE, 0xFF, 2, 'h', 'i', 0, 0, 0, 0, 0, 0, 0, 0xF8, 0x3F}},
    };
    for (const auto& [order, expected] : cases) {
        SCOPED_TRACE(static_cast<int>(order));
        VByteWriter writer(order);
        writer.U32(0);
        writer.I16(-2);
        writer.CountedString("hi");
        writer.Align(2);
        writer.Real(1.5);
        // The first four bytes were only a placeholder. The size is known now: 4 + 2 + 3 for the
        // string, 1 for padding and 8 for the real give 18.
        writer.Patch<uint32_t>(0, writer.Size());
        EXPECT_EQ(writer.Take(), expected);

        VByteReader reader(expected, order);
        EXPECT_EQ(reader.U32(), 18u);
        EXPECT_EQ(reader.I16(), -2);
        EXPECT_EQ(reader.CountedString(), "hi");
        reader.Align(2);
        EXPECT_EQ(reader.Real(), 1.5);
        EXPECT_TRUE(reader.Ok() && reader.AtEnd());
    }
}

// A failed reader must refuse even a seek to 0 that would otherwise succeed, must read zeros and
// must claim to be at the end, so that loops over it stop.
TEST(ByteReader, StaysFailedAfterAnyOverrun) {
    const ByteList bytes = {9, 9, 9, 9};
    const std::function<void(VByteReader&)> overruns[] = {
        [](VByteReader& reader) { EXPECT_EQ(reader.U32(), 0u); },
        [](VByteReader& reader) { EXPECT_EQ(reader.CountedString(), ""); },
        [](VByteReader& reader) { EXPECT_FALSE(reader.Seek(5)); },
        [](VByteReader& reader) { EXPECT_FALSE(reader.Skip(SIZE_MAX)); },
        [](VByteReader& reader) { EXPECT_FALSE(reader.Require(SIZE_MAX / 2 + 1, 2)); },
        [](VByteReader& reader) { EXPECT_FALSE(reader.Section(4).Ok()); },
    };
    for (const auto& overrun : overruns) {
        SCOPED_TRACE(&overrun - overruns);
        VByteReader reader(bytes);
        // Leaves three bytes, so a four-byte read or section overruns, and so does a string whose
        // length byte is 9.
        reader.Skip(1);
        overrun(reader);
        EXPECT_FALSE(reader.Seek(0));
        EXPECT_EQ(reader.U8(), 0);
        EXPECT_TRUE(reader.AtEnd());
    }
}

TEST(ByteReader, SectionsCannotSeeBeyondThemselves) {
    const ByteList bytes = {1, 2, 3, 4};
    VByteReader reader(bytes);
    VByteReader section = reader.Section(1);
    // The parent has three more bytes, but the section holds one, so a two-byte read fails.
    EXPECT_EQ(section.U16(), 0);
    EXPECT_EQ(reader.SectionAt(2, 2).U16(), 0x0304);
    EXPECT_FALSE(reader.SectionAt(3, 2).Ok());
    // Taking the first section moved the reader on by one byte. The two SectionAt calls neither
    // moved it nor made it fail, although the second one was out of range.
    EXPECT_EQ(reader.U8(), 2);
}

TEST(ByteOrder, SwapsEachElementAndNothingMore) {
    ByteList bytes = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    // Starts at an odd offset and covers bytes 2 to 9; the 1 and the 10 around them must stay. The
    // negative count below must change nothing.
    SwapArray32(bytes.data() + 1, 2);
    SwapArray16(bytes.data(), -1);
    EXPECT_EQ(bytes, (ByteList{1, 5, 4, 3, 2, 9, 8, 7, 6, 10}));
}

TEST(ExtendedReal, HoldsEveryDouble) {
    // The sign bit and the biased exponent 16383 give 0xBFFF. The leading 1 of the significand is
    // stored, so binary 1.1 begins with 0xC0.
    EXPECT_EQ(DoubleToExtended80(-1.5), (VExtended80{0xBF, 0xFF, 0xC0, 0, 0, 0, 0, 0, 0, 0}));
    using Limits = std::numeric_limits<double>;
    const std::array reals = {0.0, 0.1, Limits::max(), Limits::denorm_min(), -Limits::infinity()};
    std::array<VExtended80, reals.size()> extended;
    std::array<double, reals.size()> back;
    DoubleArrayToExtended80(reals.data(), extended.data(), reals.size());
    Extended80ArrayToDouble(extended.data(), back.data(), reals.size());
    EXPECT_EQ(back, reals);
}

static_assert(HexDigitValue('9') == 9 && HexDigitValue('f') == 15 && HexDigitValue('g') == -1);
static_assert(SplitRGB(0x00FF8000).green == 128 && SplitRGB(0x00FF8000).blue == 255);

}  // namespace
}  // namespace oldpack
