/*
 * Checks that document properties come back unchanged from a stream, that a cut or foreign block
 * leaves the target as it was, and how the dates are renewed. Stored turns an info into bytes and
 * Read feeds bytes back, so a test can alter them in between.
 */
#include "sheet/content/doc_info.h"

#include <gtest/gtest.h>

#include "core/memory/memory_manager.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

// Writing is closed before the handle is locked, and the bytes are copied out while the lock still
// holds, since lock and handle end with the function.
std::vector<uint8_t> Stored(const tsDocInfo& info) {
    VOwnedHandle handle;
    VHandleStream stream(handle.Variable());
    stream.OpenWriting();
    EXPECT_EQ(info.WriteToStream(stream), kNoError);
    stream.CloseWriting();
    const VHandleLock lock(handle);
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

VError Read(std::span<const uint8_t> bytes, tsDocInfo& info) {
    VPtrStream stream(bytes.data(), static_cast<uint32_t>(bytes.size()));
    stream.OpenReading();
    return info.ReadFromStream(stream);
}

// The subject stays unset, so the round trip meets an empty text. 29 February exists in 2000
// because that year divides by 400.
tsDocInfo Sample() {
    tsDocInfo info;
    info.SetTitle(L"Budget");
    info.SetAuthor(L"Ann");
    info.SetNote(L"\u4E16");
    info.SetCreationDate(VDate({29, 2, 2000}));
    info.SetModificationTime(VHour(61));
    return info;
}

TEST(DocInfo, ComesBackFromAStreamWithItsEmptyTexts) {
    const std::vector<uint8_t> bytes = Stored(Sample());
    tsDocInfo read;
    read.SetSubject(L"stale");
    EXPECT_EQ(Read(bytes, read), kNoError);
    EXPECT_EQ(read.GetSubject(), L"");
    EXPECT_EQ(read.GetAuthor(), L"Ann");
    EXPECT_EQ(read.GetCreationDate().GetDate(), (DateRecord{29, 2, 2000}));
    // Writing once more and comparing the bytes covers the fields that are not checked singly,
    // such as note and time.
    EXPECT_EQ(Stored(read), bytes);
}

TEST(DocInfo, AnotherVersionOrACutBlockChangesNothing) {
    std::vector<uint8_t> bytes = Stored(Sample());
    tsDocInfo read;
    EXPECT_NE(Read(std::span(bytes).first(bytes.size() - 1), read), kNoError);
    // Unlike the cut block, a block that begins differently is passed over without an error.
    bytes[0] = bytes[1] = 2;
    EXPECT_EQ(Read(bytes, read), kNoError);
    EXPECT_EQ(read.GetTitle(), L"");
}

TEST(DocInfo, TouchingKeepsTheCreationAndResettingDoesNot) {
    tsDocInfo info = Sample();
    // With the date emptied first, a valid one can only come from Touch.
    info.SetModificationDate(VDate());
    info.Touch();
    EXPECT_TRUE(info.GetModificationDate().IsValid());
    EXPECT_EQ(info.GetCreationDate().GetDate().year, 2000);
    info.Reset();
    EXPECT_EQ(info.GetCreationDate().GetDate(), info.GetModificationDate().GetDate());
    EXPECT_EQ(info.GetTitle(), L"");
}

}  // namespace
