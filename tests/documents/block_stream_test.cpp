/*
 * Checks block streams byte by byte: a nested sample is written once, then read whole, in part and
 * cut short. A block starts with a four-letter tag and a word that holds the position of its end
 * in the stream, not its length. The reader skips to that position on closing, whatever was read
 * before. The document header is such a block too.
 */
#include "documents/block_stream.h"

#include <gtest/gtest.h>

#include "values/stored_bytes.h"

namespace {

void WriteNestedBlocks(VStream& stream) {
    tsStreamWriter writer(stream);
    // The headers take bytes 0 to 7 and 8 to 15. With the word and the 3 behind them, the inner
    // block ends at 18 and the outer at 19, so the 4 lies outside both.
    writer.OpenBlock(FourCC("OUTR"));
    writer.OpenBlock(FourCC("INNR"));
    stream.PutWord(0x0102);
    writer.CloseBlock();
    stream.PutByte(3);
    EXPECT_EQ(writer.CloseBlock(), kNoError);
    stream.PutByte(4);
}

TEST(BlockStream, BlocksKnowTheirEndsAndAreSkippedToThem) {
    const StoredBytes bytes = BytesWrittenBy(WriteNestedBlocks, ByteOrder::kBigEndian);
    EXPECT_EQ(bytes,
              (StoredBytes{'O', 'U', 'T', 'R', 0, 0, 0, 19, 'I', 'N', 'N', 'R', 0, 0, 0, 18, 1, 2, 3, 4}));

    // The number of bytes read of the inner block, and the position after closing it.
    for (const auto& [read, position] : {std::pair(0, 18u), {1, 18u}, {3, 19u}}) {
        SCOPED_TRACE(read);
        StoredBytesReader stream(bytes);
        tsStreamReader reader(stream);
        OSType tag = 0;
        reader.OpenBlock(tag);
        reader.OpenBlock(tag);
        EXPECT_EQ(tag, FourCC("INNR"));
        // Three bytes go past the inner end at 18. Closing then leaves the position at 19 instead
        // of moving back.
        stream.MovePosition(read);
        reader.CloseBlock();
        EXPECT_EQ(stream.GetPosition(), position);
        reader.CloseBlock();
        EXPECT_EQ(reader.CloseBlock(), kNoError) << "none is open";
        EXPECT_EQ(stream.GetByte(), 4);
    }
}

TEST(BlockStream, ABlockThatIsCutShortIsAnError) {
    StoredBytes bytes = BytesWrittenBy(WriteNestedBlocks, ByteOrder::kBigEndian);
    // The outer header stays whole, but the end it names, 19, is beyond these 12 bytes. So only
    // closing fails.
    bytes.resize(12);
    StoredBytesReader stream(bytes);
    tsStreamReader reader(stream);
    OSType tag = 0;
    EXPECT_EQ(reader.OpenBlock(tag), kNoError);
    EXPECT_EQ(reader.CloseBlock(), kErrorEndOfStream);
}

TEST(BlockStream, MisuseStopsTheWriter) {
    VHandleStream stream;
    stream.OpenWriting();
    tsStreamWriter deep(stream);
    for (int depth = 1; depth <= 31; ++depth) ASSERT_EQ(deep.OpenBlock(FourCC("DEEP")), kNoError);
    // After the refused 32nd block even a close fails, though 31 are open, and nothing more is
    // written.
    EXPECT_EQ(deep.OpenBlock(FourCC("DEEP")), kErrorBlockMisuse);
    EXPECT_EQ(deep.CloseBlock(), kErrorBlockMisuse);
    // Unlike the reader, a writer with no open block reports an error.
    EXPECT_EQ(tsStreamWriter(stream).CloseBlock(), kErrorBlockMisuse);
    EXPECT_EQ(stream.GetPosition(), 31u * 8);
}

TEST(BlockStream, HeadersOfNewerVersionsAreRefused) {
    const auto header = [](uint32_t version) {
        return BytesWrittenBy([=](VStream& stream) { tsDocumentWriter(stream, version).WriteHeader(); },
                              ByteOrder::kBigEndian);
    };
    const auto read = [](const StoredBytes& bytes) {
        StoredBytesReader stream(bytes);
        return tsDocumentReader(stream).ReadHeader();
    };
    EXPECT_EQ(header(9), (StoredBytes{'T', 'S', 'D', 'W', 0, 0, 0, 16, 0, 0, 0, 1, 0, 0, 0, 9}));
    EXPECT_EQ(read(header(9)), kNoError);
    EXPECT_EQ(read(header(10)), kErrorUnknownHeader);
    // Byte 0 is in the tag, byte 11 in the word before the version.
    for (const size_t changed : {0, 11}) {
        StoredBytes bytes = header(9);
        ++bytes[changed];
        EXPECT_EQ(read(bytes), kErrorUnknownHeader);
    }
}

}  // namespace
