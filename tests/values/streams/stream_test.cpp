/*
 * Checks binary streams over handles and over fixed blocks, from single numbers to complete
 * values. Writing goes through a handle stream, and its bytes are compared with literals; reading
 * starts from literal bytes through StoredBytesReader. A stream keeps its first error, so a run of
 * calls can be judged once at the end. A handle stream must be opened before use and closed
 * afterwards, and the lock it takes while open keeps other writers out.
 */
#include "values/streams/stream.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>

#include "values/stored_bytes.h"

namespace oldpack {
namespace {

StoredBytes BytesOf(const VOwnedHandle& handle) {
    // The bytes are copied into the result before the lock is released, so the block cannot move
    // meanwhile.
    const VHandleLock lock(handle);
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

StoredBytes Written(ByteOrder order, const std::function<void(VStream&)>& write) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    stream.SetByteOrders(order);
    stream.OpenWriting();
    write(stream);
    // Closing returns an error held since opening, so this one check covers the calls made inside
    // write.
    EXPECT_EQ(stream.CloseWriting(), kNoError);
    return BytesOf(handle);
}

TEST(Stream, NumbersInBothByteOrders) {
    const std::pair<ByteOrder, StoredBytes> cases[] = {
        {ByteOrder::kBigEndian, {7,    0xFF, 0xFE, 1, 2, 3, 4, 0, 0, 0, 1, 0, 0,    0,   2,
                                 0x3F, 0xF8, 0,    0, 0, 0, 0, 0, 0, 5, 0, 6, 0x20, 0xAC}},
        {ByteOrder::kLittleEndian, {7, 0xFE, 0xFF, 4, 3, 2, 1,    2,    0, 0, 0, 1, 0,    0,   0,
                                    0, 0,    0,    0, 0, 0, 0xF8, 0x3F, 5, 0, 6, 0, 0xAC, 0x20}},
    };
    const std::array<int16_t, 2> words = {5, 6};
    // The orders reverse the bytes within each number but not the sequence of the numbers.
    // 0x100000002 ends in 0 0 0 2 in one order and starts with 2 0 0 0 in the other.
    for (const auto& [order, expected] : cases) {
        SCOPED_TRACE(static_cast<int>(order));
        const auto write = [&](VStream& stream) {
            stream.PutByte(7);
            stream.PutWord(-2);
            stream.PutLong(0x01020304);
            stream.PutLong8(0x100000002);
            stream.PutReal(1.5);
            stream.PutWords(words.data(), words.size());
            // With these sizes PutChar adds no byte, so the expected bytes go straight from the
            // words to the euro sign, and the reader below sets just the sizes {2, 2}.
            stream.SetCharSizes({2, 1});
            stream.PutChar(L'?');
            stream.SetCharSizes({2, 2});
            stream.PutChar(L'\u20AC');
        };
        EXPECT_EQ(Written(order, write), expected);

        StoredBytesReader stream(expected, order);
        EXPECT_EQ(stream.GetByte(), 7);
        EXPECT_EQ(stream.GetWord(), -2);
        EXPECT_EQ(stream.GetLong(), 0x01020304);
        EXPECT_EQ(stream.GetLong8(), 0x100000002);
        EXPECT_EQ(stream.GetReal(), 1.5);
        std::array<int16_t, 2> read;
        EXPECT_EQ(stream.GetWords(read.data(), read.size()), kNoError);
        EXPECT_EQ(read, words);
        stream.SetCharSizes({2, 2});
        EXPECT_EQ(stream.GetChar(), L'\u20AC');
    }
}

TEST(Stream, ExtendedRealsTakeTenBytes) {
    const StoredBytes expected = {0x3F, 0xFF, 0xC0, 0, 0, 0, 0, 0, 0, 0};
    const auto write = [](VStream& stream) {
        // Reals have an order of their own, apart from that of the integers. The extended form
        // stores the leading 1 of the mantissa: 1.5 is binary 1.1, hence C0 after the exponent
        // 3FFF.
        stream.SetByteOrders(ByteOrder::kNative, ByteOrder::kBigEndianExtended);
        stream.PutReal(1.5);
    };
    EXPECT_EQ(Written(ByteOrder::kNative, write), expected);

    double reals[2] = {};
    uint32_t delivered = 0;
    // Two reals are requested but ten bytes hold one, so the count tells how much of the array is
    // valid.
    StoredBytesReader(expected, ByteOrder::kBigEndianExtended).GetReals(reals, 2, &delivered);
    EXPECT_EQ(delivered, 1u);
    EXPECT_EQ(reals[0], 1.5);
}

TEST(Stream, TheFirstErrorHoldsUntilThePositionIsSet) {
    StoredBytesReader stream({0, 1, 2});
    // Four bytes are needed and three are there, so the result is 0 and the stream keeps the
    // error.
    EXPECT_EQ(stream.GetLong(), 0);
    int16_t untouched = 9;
    // A word would fit into the three bytes, but the held error stops the read and leaves the
    // variable alone.
    EXPECT_EQ(stream.GetWord(untouched), kErrorEndOfStream);
    EXPECT_EQ(untouched, 9);
    // A later failure does not replace the first one.
    EXPECT_EQ(stream.Fail(kErrorNoMemory), kErrorEndOfStream);

    EXPECT_EQ(stream.SetPosition(0), kNoError);
    int16_t words[2] = {};
    uint32_t delivered = 0;
    // The first word is 00 01; the second lacks a byte. What was read before the error is still
    // delivered.
    EXPECT_EQ(stream.GetWords(words, 2, &delivered), kErrorEndOfStream);
    EXPECT_EQ(delivered, 1u);
    EXPECT_EQ(words[0], 1);
}

TEST(Stream, ARefusalOfTheSizeGuardLasts) {
    struct : VStreamSizeGuard {
        bool Refuses(uint64_t byte_count) override { return byte_count > 2; }
    } guard;
    StoredBytesReader stream({0, 1, 2, 3, 4, 5});
    // The stream is given a pointer, so the guard is declared first and outlives it.
    stream.SetSizeGuard(&guard);
    EXPECT_EQ(stream.GetWord(), 1);
    EXPECT_EQ(stream.GetLong(), 0);
    // Setting the position clears an end-of-stream error, but not a refusal.
    EXPECT_EQ(stream.SetPosition(0), kErrorStreamRefused);
    EXPECT_EQ(stream.GetPosition(), VStream::kNoPosition);
}

TEST(Stream, CountsAreBoundedByTheBytesLeft) {
    const StoredBytes bytes(8);
    EXPECT_TRUE(StoredBytesReader(bytes).Require(2, 4));
    // Three items need 12 of 8 bytes. The large counts are chosen for their products: 2^30 * 4
    // wraps to 0 in 32 bits and 2^62 * 4 in 64 bits, so a check made after multiplying would let
    // them pass.
    for (const int64_t count : {int64_t{3}, int64_t{-1}, int64_t{1} << 30, int64_t{1} << 62}) {
        StoredBytesReader stream(bytes);
        EXPECT_FALSE(stream.Require(count, 4)) << count;
        EXPECT_EQ(stream.GetError(), kErrorEndOfStream);
    }
    int32_t one_long = 0;
    // In 32 bits 0x40000001 * 4 is 4, which would seem to fit both the stream and the variable.
    EXPECT_EQ(StoredBytesReader(bytes).GetLongs(&one_long, 0x40000001), kErrorEndOfStream);
}

TEST(Stream, HandlesCarryTheirSize) {
    const VOwnedHandle handle = VOwnedHandle::FromBytes(StoredBytes{8, 9});
    StoredBytes bytes = Written(ByteOrder::kBigEndian, [&](VStream& stream) {
        stream.PutHandle(handle.Get());
        stream.PutHandle(nullptr);
    });
    // A four-byte size precedes the contents, and a null handle is written as size 0.
    EXPECT_EQ(bytes, (StoredBytes{0, 0, 0, 2, 8, 9, 0, 0, 0, 0}));

    // Adds a third size that claims 2^31 - 1 bytes while one follows. The read must fail without
    // filling the third handle.
    bytes.insert(bytes.end(), {0x7F, 0xFF, 0xFF, 0xFF, 1});
    StoredBytesReader stream(bytes);
    std::array<VOwnedHandle, 3> handles;
    // The empty handle counts as read, so the result is 2.
    EXPECT_EQ(stream.GetHandles(handles), 2u);
    EXPECT_EQ(BytesOf(handles[0]), (StoredBytes{8, 9}));
    EXPECT_FALSE(handles[2]);
    EXPECT_EQ(stream.GetError(), kErrorEndOfStream);
}

TEST(Stream, HexadecimalText) {
    const StoredBytes bytes = {0x0F, 0xA0};
    EXPECT_EQ(Written(ByteOrder::kNative, [&](VStream& stream) { stream.PutHex(bytes.data(), 2); }),
              (StoredBytes{'0', 'F', 'A', '0'}));

    StoredBytesReader stream({'0', 'f', 'A', '\r', '\n', '0', '}', '1', '2', '3'});
    // Small letters and line breaks are accepted, and the closing mark ends the data without
    // becoming part of it.
    EXPECT_EQ(BytesOf(stream.GetHex('}')), bytes);
    // No mark follows "123": the full pair 12 is kept, the odd digit is dropped and the error is
    // set.
    EXPECT_EQ(BytesOf(stream.GetHex('}')), StoredBytes{0x12});
    EXPECT_EQ(stream.GetError(), kErrorEndOfStream);
}

TEST(Stream, AValueThatFailsToLoadIsNoValue) {
    EXPECT_EQ(StoredBytesReader({0, 0, 0, 3, 0, 0, 0, 7}).GetValue()->GetLong(), 7);
    // The kind has been read, but the number lacks its last byte, so there is no half-filled
    // value.
    EXPECT_EQ(StoredBytesReader({0, 0, 0, 3, 0, 0, 0}).GetValue(), nullptr);
    EXPECT_EQ(StoredBytesReader({0, 0}).GetValue(), nullptr);

    StoredBytesReader empty_text({0, 0, 0, 8, 0, 0, 0, 2, 0, 0, 0, 0});
    EXPECT_NE(empty_text.GetValue(), nullptr);
    EXPECT_TRUE(empty_text.Ok());

    StoredBytes too_long = {0, 0, 0, 8, 0, 0, 0, 3, 0, 0, 1, 0, 0, 0, 0, 0};
    too_long.resize(too_long.size() + 257, 'x');
    StoredBytesReader overflowing(too_long);
    EXPECT_EQ(overflowing.GetValue(), nullptr);
    // The error differs from kErrorEndOfStream, so a caller can tell an oversized text from one
    // cut short.
    EXPECT_EQ(overflowing.GetError(), kErrorNoMemory);

    StoredBytesReader big_long({0, 0, 0, 4, 0, 0, 0, 0});
    EXPECT_EQ(big_long.GetValue(), nullptr);
    // The position is right after the four bytes of the kind, so nothing of the contents was
    // consumed.
    EXPECT_EQ(big_long.GetPosition(), 4u);
}

TEST(HandleStream, OverwritesGrowsAndTrims) {
    VOwnedHandle handle = VOwnedHandle::FromBytes(StoredBytes{1, 2, 3});
    VHandleStream stream(handle);
    // Opening for writing keeps the contents. Closing does not cut them at the position either, so
    // 2 and 3 survive.
    stream.OpenWriting();
    stream.PutByte(9);
    stream.CloseWriting();
    EXPECT_EQ(BytesOf(handle), (StoredBytes{9, 2, 3}));

    stream.OpenWriting();
    // Moves two bytes beyond the end; the next write fills the gap with zeros.
    stream.MovePosition(5);
    stream.PutByte(6);
    stream.CloseWriting();
    EXPECT_EQ(BytesOf(handle), (StoredBytes{9, 2, 3, 0, 0, 6}));

    stream.OpenWriting();
    stream.PutLong8(0);
    // Without trimming, the reserve of 1024 bytes that growing added stays in the handle.
    stream.CloseWriting(false);
    EXPECT_EQ(handle.Size(), 8u + 1024);
}

TEST(HandleStream, RefusesWhatItsStateForbids) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    EXPECT_EQ(stream.PutByte(1), kErrorStreamNotOpen);
    // There is no block to lock until something has been written.
    EXPECT_EQ(stream.OpenReading(), kErrorCannotLock);

    EXPECT_EQ(stream.OpenWriting(), kNoError);
    EXPECT_EQ(stream.OpenWriting(), kErrorStreamAlreadyOpen);
    EXPECT_EQ(stream.CloseReading(), kErrorStreamNotReading);
    stream.PutByte(1);
    stream.CloseWriting();

    EXPECT_EQ(stream.OpenReading(), kNoError);
    // The stream open for reading holds a lock on the handle, which a second stream must respect.
    EXPECT_EQ(VHandleStream(handle).OpenWriting(), kErrorStreamLocked);
    EXPECT_EQ(stream.SetSize(9), kErrorStreamNotWriting);
    stream.GetWord();
    // Closing reports the error of the failed GetWord, as one byte was left where two were needed.
    // The next opening starts without it.
    EXPECT_EQ(stream.CloseReading(), kErrorEndOfStream);

    stream.OpenWriting();
    // From position 0 this leads before the start, where no growth can help, and the contents stay
    // as they were.
    stream.MovePosition(-1);
    EXPECT_EQ(stream.PutLong(1), kErrorStreamCannotGrow);
    EXPECT_EQ(stream.CloseWriting(), kErrorStreamCannotGrow);
    EXPECT_EQ(BytesOf(handle), StoredBytes{1});
}

TEST(HandleStream, LeavesNoLockAndNoHandleBehind) {
    VOwnedHandle handle = VOwnedHandle::FromBytes(StoredBytes{1});
    // Counted after the handle is made, so it is part of both totals.
    const uint32_t live = gMemoryMgr->CountLiveHandles();
    // Both streams are temporaries destroyed while still open, so their destructors must release
    // the lock and the stream's own handle.
    VHandleStream(handle).OpenReading();
    VHandleStream().OpenWriting();
    EXPECT_FALSE(gMemoryMgr->IsHandleLocked(handle.Get()));
    EXPECT_EQ(gMemoryMgr->CountLiveHandles(), live);
}

TEST(PtrStream, SearchesAndStaysWithinItsBlock) {
    StoredBytesReader stream({0, 1, 2, 3, 4});
    // Results count from 1, with 0 for not found. The bytes 1 2 3 4 start at offset 1, hence 2,
    // and the value is matched low byte first although the stream reads high byte first.
    EXPECT_EQ(stream.FindLong(0x04030201), 2u);
    // The 4 is the last byte, so a match would have to look beyond the block for the 0.
    EXPECT_EQ(stream.FindWord(0x0004), 0u);
    stream.SetPosition(2);
    // The search starts at the position, here past the 1, but a result still counts from the start
    // of the block.
    EXPECT_EQ(stream.FindByte(1), 0u);
    EXPECT_EQ(stream.FindByte(4), 5u);
    EXPECT_EQ(stream.SetPosition(6), kErrorEndOfStream);
    // The end itself is a valid position, and setting it clears the error of the line above.
    EXPECT_EQ(stream.SetPosition(5), kNoError);
    EXPECT_EQ(stream.PutByte(1), kErrorStreamReadOnly);
}

}  // namespace
}  // namespace oldpack
