/*
 * Exercises buffered streams on top of a VFile: opening and closing, random access, errors and
 * searching. Several streams can share one VFile, so the tests look at the stream, the VFile and
 * the bytes on disk separately. Written bytes may stay in the writer's buffer until it closes,
 * which is why disk contents are compared after CloseWriting.
 */
#include "files/fs/file_stream.h"

#include <random>

#include "files/files_fixture.h"
#include "files/fs/file.h"

namespace oldpack {
namespace {

using FileStreamTest = FilesFixture;

TEST_F(FileStreamTest, OpensOnlyWhatItCan) {
    VFile missing(scratch_.Path(L"missing.txt"));
    EXPECT_EQ(VFileStream(missing).OpenWriting(), kErrorNoAccess);

    VFile file(scratch_.Write(L"a.txt"));
    VFileStream stream(file), other(file);
    ASSERT_EQ(stream.OpenReading(), kNoError);
    EXPECT_EQ(stream.OpenReading(), kErrorStreamAlreadyOpen);
    // The first stream has opened the file for reading, and a second stream cannot raise that to
    // writing.
    EXPECT_EQ(other.OpenWriting(), kErrorNotOpenForWriting);
    EXPECT_EQ(stream.CloseWriting(), kErrorStreamNotWriting);
    stream.GetByte();
    EXPECT_EQ(stream.GetError(), kErrorEndOfStream);
    // Reaching the end is not a failure of the file, so closing does not report it.
    EXPECT_EQ(stream.CloseReading(), kNoError);
    EXPECT_FALSE(file.IsOpen());

    ASSERT_EQ(stream.OpenWriting(), kNoError);
    EXPECT_EQ(other.OpenWriting(), kErrorStreamAlreadyOpen);
}

TEST_F(FileStreamTest, AnyMixOfWritesAndMovesMatchesAPlainBuffer) {
    // Pieces are 1 to 20 bytes long, so a capacity of 7 is often smaller than one write, 64 holds
    // several, and 0 leaves no room at all.
    for (uint32_t capacity : {0u, 7u, 64u, VFileStream::kDefaultBufferSize}) {
        SCOPED_TRACE(capacity);
        std::string expected(100, '-');
        VFile file(scratch_.Write(L"a.bin", expected));
        VFileStream stream(file);
        // A fixed seed for each capacity makes a failing sequence repeatable.
        std::mt19937 random(capacity);
        ASSERT_EQ(stream.OpenWriting(), kNoError);
        stream.SetBufferSize(capacity);
        for (int step = 0; step < 400; ++step) {
            // Goes up to nine bytes past the end. The resize of expected below fills such a gap
            // with zero bytes, and the file must do the same.
            if (step % 3 == 0) stream.SetPosition(random() % (expected.size() + 10));
            // Taken from the stream, because two steps out of three do not set it and SetSize may
            // have cut the file in between.
            const size_t position = stream.GetPosition();
            const std::string piece(1 + random() % 20, static_cast<char>('a' + step % 26));
            ASSERT_EQ(stream.PutCString(piece), kNoError);
            expected.resize(std::max(expected.size(), position + piece.size()));
            expected.replace(position, piece.size(), piece);
            if (step % 50 == 0) {
                expected.resize(expected.size() - random() % 15);
                stream.SetSize(expected.size());
            }
        }
        ASSERT_EQ(stream.CloseWriting(), kNoError);
        ASSERT_EQ(scratch_.Read(L"a.bin"), expected) << capacity;

        ASSERT_EQ(stream.OpenReading(), kNoError);
        stream.SetBufferSize(capacity);
        for (int step = 0; step < 200; ++step) {
            const size_t position = random() % expected.size();
            std::string piece(1 + random() % 40, 0);
            uint32_t delivered = 0;
            // An end of stream left by the read before must not stick, or this move would fail.
            ASSERT_EQ(stream.SetPosition(position), kNoError);
            const VError error = stream.GetBlock(piece.data(), piece.size(), &delivered);
            ASSERT_EQ(piece.substr(0, delivered), expected.substr(position, piece.size()));
            ASSERT_EQ(error, delivered < piece.size() ? kErrorEndOfStream : kNoError);
        }
    }
}

TEST_F(FileStreamTest, AReaderSeesWhatTheWriterStillHolds) {
    VFile file(scratch_.Path(L"a.bin"));
    ASSERT_EQ(file.Create(VFile::IfExists::kFail), kNoError);
    VFileStream writer(file), reader(file);
    writer.OpenWriting();
    reader.OpenReading();
    writer.PutLong(7);
    // Nothing has reached the disk yet, while the size and the reader below already take the four
    // held bytes into account.
    EXPECT_EQ(scratch_.Read(L"a.bin"), "");
    EXPECT_EQ(file.GetSize(), 4);
    EXPECT_EQ(reader.GetLong(), 7);
    EXPECT_EQ(writer.CloseWriting(), kNoError);
    // Create opened the file and the reader is still attached, so the writer's closing does not
    // close it.
    EXPECT_TRUE(file.IsOpen());
}

TEST_F(FileStreamTest, ClosingReportsTheFirstError) {
    VFile file(scratch_.Write(L"a.bin"));
    VFileStream stream(file);
    ASSERT_EQ(stream.OpenWriting(), kNoError);
    // One more than the largest signed 32-bit value. Unlike an end of stream, this error stays: a
    // valid move and a write both return it, and closing reports it but still detaches the stream
    // and closes the file.
    EXPECT_EQ(stream.SetPosition(0x80000000), kErrorSystemFailure);
    EXPECT_EQ(stream.SetPosition(0), kErrorSystemFailure);
    EXPECT_EQ(stream.PutLong(1), kErrorSystemFailure);
    EXPECT_EQ(stream.CloseWriting(), kErrorSystemFailure);
    EXPECT_FALSE(file.IsOpen());
    EXPECT_EQ(file.GetAttachedStream(), nullptr);
}

TEST_F(FileStreamTest, FindsValuesAsTheyLieInMemory) {
    VFile file(scratch_.Write(L"a.bin", std::string(1022, '-') + "abcd"));
    VFileStream stream(file);
    ASSERT_EQ(stream.OpenReading(), kNoError);
    // Results count from 1, as 0 means not found: the value starts at offset 1022 and gives 1023.
    // Its bytes lie on both sides of offset 1024, and in little-endian memory 'dcba' reads as
    // abcd.
    EXPECT_EQ(stream.FindLong(FourCC("dcba")), 1023u);
    EXPECT_EQ(stream.FindLong(FourCC("abcd")), 0u);
    EXPECT_EQ(stream.GetPosition(), 0u);
    stream.SetPosition(1023);
    // A search runs forward from the position, which is now just behind the 'a', and leaves the
    // position where it was. Moving back by one therefore finds the 'a' again.
    EXPECT_EQ(stream.FindByte('a'), 0u);
    EXPECT_EQ(stream.FindByte('d'), 1026u);
    stream.MovePosition(-1);
    EXPECT_EQ(stream.FindByte('a'), 1023u);
}

}  // namespace
}  // namespace oldpack
