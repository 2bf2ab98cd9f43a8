/*
 * Checks that texts edited inside a memory handle owned by someone else leave their edits in it,
 * refuse to grow while another lock is held, and leave the handle unlocked.
 */
#include "values/strings/borrowed_text.h"

#include <gtest/gtest.h>

namespace oldpack {
namespace {

TEST(BorrowedText, EditsGoToTheHandleWhichOutlivesIt) {
    const VOwnedHandle handle(VText(L"abcd").NewHandleFromText(CharSet::kOwn, Terminator::kKeep));
    {
        VTextInHandle text(handle.Get());
        EXPECT_EQ(text.GetLength(), 4);
        const std::unique_ptr<VString> clone = text.CloneString();
        // Each round doubles the text, read from the very block being enlarged: 4 units become
        // 1024, and with a terminator, at two bytes each, 2050 bytes.
        for (int round = 0; round < 8; ++round) text.AppendString(text);
        EXPECT_EQ(handle.Size(), 2050u);
        text.KeepRange(3, 3);
        EXPECT_EQ(*clone, L"abcd");

        const VHandleLock someone_else(handle);
        EXPECT_FALSE(text.AppendUniChars(L"x"));
    }
    EXPECT_FALSE(gMemoryMgr->IsHandleLocked(handle.Get()));
    EXPECT_EQ(handle.Size(), 8u);
    EXPECT_STREQ(VHandleLock(handle).As<wchar_t>().data(), L"cda");
}

TEST(BorrowedText, AnEmptyHandleGetsItsTerminator) {
    const VOwnedHandle handle(gMemoryMgr->NewEmptyHandle());
    VAnsiTextInHandle text(handle.Get());
    EXPECT_TRUE(text.IsEmpty());
    text.FromString(L"é");
    EXPECT_STREQ(VHandleLock(handle).As<char>().data(), "\xE9");
}

}  // namespace
}  // namespace oldpack
