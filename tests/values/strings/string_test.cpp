/*
 * Checks the editing, copying, conversion and storage of strings through the VString interface.
 * ExpectEdit runs one edit on each of six storage kinds and compares the result as wide text, so
 * its inputs must survive conversion into whichever character set a kind uses. Positions count
 * from 1. The later tests take single classes to show what the shared edits cannot: capacity,
 * borrowed buffers, growth, and the byte layouts of handles and streams.
 */
#include "values/strings/string.h"

#include <gtest/gtest.h>

#include <functional>
#include <utility>

#include "core/memory/memory_manager.h"
#include "files/resources/mem_res_file.h"
#include "values/numbers.h"
#include "values/stored_bytes.h"
#include "values/strings/byte_string.h"
#include "values/strings/pstring.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

/// Runs an edit on a string of every storage kind.
void ExpectEdit(const wchar_t* before, const std::function<void(VString&)>& edit, const wchar_t* after) {
    for (int32_t kind = 1; kind <= 6; ++kind) {
        const std::unique_ptr<VString> text = NewStringOfKind(StorageKind{kind});
        ASSERT_EQ(text->GetStorageKind(), StorageKind{kind});
        text->FromString(before);
        edit(*text);
        EXPECT_EQ(text->ToWide(), after) << "kind " << kind;
    }
}

TEST(String, EditsIgnoreWhatLiesOutsideTheText) {
    ExpectEdit(
        L"abcdef", [](VString& s) { s.KeepRange(3, VString::kUnlimited); }, L"cdef");
    // The range covers positions -1 to 2, of which only 1 and 2 exist, hence ab. It is clipped,
    // not moved to the start of the text.
    ExpectEdit(
        L"abcdef", [](VString& s) { s.KeepRange(-1, 4); }, L"ab");
    ExpectEdit(
        L"abcdef", [](VString& s) { s.KeepRange(7, 1); }, L"");
    ExpectEdit(
        L"abcdef", [](VString& s) { s.KeepRange(2, -5); }, L"");
    ExpectEdit(
        L"abcdef", [](VString& s) { s.DeleteRange(0, 3); }, L"cdef");
    // Start plus count does not fit in 32 bits here, so the end of the range cannot simply be
    // added up.
    ExpectEdit(
        L"abcdef", [](VString& s) { s.DeleteRange(INT32_MIN, INT32_MIN); }, L"abcdef");
    ExpectEdit(
        L"abc", [](VString& s) { s.InsertString(L"Xé", 0); }, L"Xéabc");
    ExpectEdit(
        L"abc", [](VString& s) { s.InsertString(VMacText(L"Xé"), 9); }, L"abcXé");
    ExpectEdit(
        L"abc", [](VString& s) { s.InsertUniChar(L'€', 2); }, L"a€bc");
    ExpectEdit(
        L"abc", [](VString& s) { s.ReplaceRange(L"XYZ", 2, 1); }, L"aXYZc");
    // Past the end a replacement does nothing, whereas the insertion at 9 above lands at the end.
    ExpectEdit(
        L"abc", [](VString& s) { s.ReplaceRange(L"XYZ", 4, 1); }, L"abc");
    ExpectEdit(
        L"abc", [](VString& s) { s.SetUniChar(3, L'é'), s.SetUniChar(4, L'x'); }, L"abé");
}

TEST(String, MayBeItsOwnArgument) {
    ExpectEdit(
        L"0123456789", [](VString& s) { s = std::as_const(s); }, L"0123456789");
    // The argument lies in the text that grows, from 10 to 20 to 40 characters, so it must still
    // be readable if the storage moves.
    ExpectEdit(
        L"0123456789", [](VString& s) { s += s, s += s; }, L"0123456789012345678901234567890123456789");
    ExpectEdit(
        L"abc", [](VString& s) { s.InsertString(s, 2); }, L"aabcbc");
    ExpectEdit(
        L"abc", [](VString& s) { s.FromString(VStringView(s).View().substr(1)); }, L"bc");
    ExpectEdit(
        L"aba", [](VString& s) { s.Replace(L"a", s); }, L"abababa");
}

TEST(String, ReplacesAndTrims) {
    ExpectEdit(
        L"bAnana", [](VString& s) { s.Replace(L"a", L"aa"); }, L"baanaanaa");
    ExpectEdit(
        L"xxxx", [](VString& s) { s.Replace(L"x", L"y", 2, 2); }, L"xyyx");
    ExpectEdit(
        L"abc", [](VString& s) { s.Replace(L"", L"y"); }, L"abc");
    // An @ is a plain character here. As a wildcard, a@ would match from the first a and take the
    // whole text.
    ExpectEdit(
        L"abA@", [](VString& s) { s.Replace(L"a@", L"x"); }, L"abx");
    ExpectEdit(
        L"xxaxbxx", [](VString& s) { s.TrimChar(L'x'); }, L"axb");
    ExpectEdit(
        L"xx", [](VString& s) { s.TrimChar(L'x'); }, L"");
    ExpectEdit(
        L"'ab'", [](VString& s) { EXPECT_TRUE(s.Unquote(L'\'')); }, L"ab");
    ExpectEdit(
        L"'", [](VString& s) { EXPECT_FALSE(s.Unquote(L'\'')); }, L"'");
    ExpectEdit(
        L"a.b.c", [](VString& s) { s.RemoveExtension(); }, L"a.b");
    ExpectEdit(
        L"C:", [](VString& s) { s.EndsWithBackslash(true), s.EndsWithBackslash(true); }, L"C:\\");
    ExpectEdit(
        L"éA", [](VString& s) { s.ToUpperCase(); }, L"ÉA");
    ExpectEdit(
        L"Éé", [](VString& s) { s.ToLowerCase(CaseTable::kAlternate); }, L"ee");
    const VText name = L"%d";
    // The inserted name is itself %d and must not be expanded again. The %%, the %q and the last %
    // stay as written, and the byte 0x8E is read as Mac text.
    ExpectEdit(
        L"%S=%d%% %q%s%",
        [&](VString& s) {
            s.FormatString({&name, 3, 0, "\x8E"});
        },
        L"%d=3%% %qé%");
}

TEST(String, OfFixedCapacityKeepsWhatFits) {
    VStr<4> text = L"abcdef";
    EXPECT_STREQ(text.GetCPointer(), L"abcd");
    EXPECT_FALSE(text.SetLength(5));
    // In a full string these two edits change nothing rather than push a character out.
    text.InsertUniChar(L'x', 1);
    text.ReplaceRange(L"xy", 1, 1);
    EXPECT_EQ(text.View(), L"abcd");
    // InsertString instead takes what fits and lets the tail fall off: a, XY and bcd are cut to
    // aXYb.
    text.InsertString(L"XY", 2);
    EXPECT_EQ(text.View(), L"aXYb");
    text.InsertString(L"12345", 3);
    EXPECT_EQ(text.View(), L"aX12");
}

TEST(String, InSomeoneElsesBufferSharesItWithItsClone) {
    uint8_t buffer[6] = {2, 'a', 'b', 0};
    VMacStrInMem text(buffer, 4);
    const std::unique_ptr<VString> clone = text.CloneString();
    // Of cde only cd fits into the capacity of 4. The clone sees it too, unlike the clone of a
    // VTextInHandle, which keeps its own copy.
    text += L"cde";
    EXPECT_EQ(buffer[0], 4);
    EXPECT_EQ(clone->ToWide(), L"abcd");
}

TEST(String, CopiesAndMovesLikeAValue) {
    for (const std::wstring& content : {std::wstring(L"short"), std::wstring(500, L'x')}) {
        VText first = content;
        VText copy = first;
        VText moved = std::move(first);
        first = L"again";
        copy.SetUniChar(1, L'!');
        EXPECT_EQ(moved.View(), content);
        copy = std::move(moved);
        moved = first;
        EXPECT_EQ(copy.View(), content);
        EXPECT_EQ(moved.View(), L"again");
    }
    VText null = L"text";
    null.SetNull(true);
    EXPECT_TRUE(null.IsEmpty());
    EXPECT_TRUE(VMacStr<31>(null).IsNull());
    // Being null passes to another string class, but not to a clone.
    EXPECT_FALSE(null.Clone()->IsNull());
}

TEST(String, GrowsGeometrically) {
    VText text;
    int32_t moves = 0;
    for (int32_t count = 0; count < 1000000; ++count) {
        const wchar_t* before = text.GetCPointer();
        text += L'x';
        moves += text.GetCPointer() != before;
    }
    // Doubling from one unit takes 20 moves, as 2^20 is 1048576, whereas a fixed step of 1000
    // units could take about 1000.
    EXPECT_LT(moves, 25);
    EXPECT_EQ(text.View(), std::wstring(1000000, L'x'));
}

TEST(String, ConvertsBetweenCharacterSets) {
    VMacText mac;
    mac.AppendCString("\xE9", CharSet::kAnsi);
    mac.AppendCString("\xE9", CharSet::kMac);
    mac += L"€\u4E2D\u2029";
    // The first 0xE9 is ANSI é and becomes 0x8E; the second is Mac already and stays. The Chinese
    // character has no Mac code and becomes a question mark, the paragraph separator a carriage
    // return.
    EXPECT_EQ(mac.View(), "\x8E\xE9\xDB?\r");
    EXPECT_EQ(VAnsiText(L"€\u2029").View(), "\x80\r\n");
    EXPECT_EQ(VAnsiText("\xE2\x82\xAC", CharSet::kUtf8).ToBytes(CharSet::kMac), "\xDB");

    VText text = L"old";
    // These bytes would encode 0x1FFFFF, above the last code point 0x10FFFF; refused input leaves
    // the old text.
    text.FromBytes("\xF7\xBF\xBF\xBF", CharSet::kUtf8);
    EXPECT_EQ(text.View(), L"old");
}

TEST(String, TakesAndComparesCountedAndTerminatedTexts) {
    const uint8_t mac_counted[] = {2, 'a', 0x8E};
    const wchar_t wide_counted[] = {2, L'a', L'é'};
    ExpectEdit(
        L"old",
        [&](VString& s) {
            s.FromPString(mac_counted);
            s.AppendUniPString(wide_counted);
            s.AppendUniCString(L"é");
            s.AppendValueText(VReal(2.5));
        },
        L"aéaéé2.5");
    ExpectEdit(
        L"old", [](VString& s) { s.FromChar('\x8E', CharSet::kMac); }, L"é");

    const VAnsiText text = L"aé";
    EXPECT_EQ(text.CompareToPString(mac_counted), 0);
    EXPECT_EQ(text.CompareToUniPString(wide_counted), 0);
    EXPECT_EQ(text.CompareToUniCString(L"AÉ"), 0);
    wchar_t units[3];
    text.ToUniPString(units, 3);
    EXPECT_EQ(std::wstring_view(units, 3), std::wstring_view(wide_counted, 3));
}

TEST(String, IsCopiedOutAsFarAsItFits) {
    const VText text = L"hé€lo";
    char bytes[5];
    text.ToCString(bytes, 4);
    EXPECT_STREQ(bytes, "h\xE9\x80");
    // In UTF-8 h, é and € take 1 + 2 + 3 = 6 bytes and the array has 5, so the euro sign is left
    // out whole.
    EXPECT_EQ(text.ToChars(bytes, CharSet::kUtf8), 3);

    uint8_t counted[4];
    text.ToPString(counted);
    EXPECT_EQ(counted[0], 3);
    text.ToPString(counted, 3);
    EXPECT_EQ(counted[0], 2);
    // For VMacText the limit of 3 leaves out the length byte, which VText counts in: four bytes
    // are used here, as many as the array has.
    VMacText(text).ToPString(counted, 3);
    EXPECT_EQ(counted[0], 3);

    wchar_t units[3];
    VMacText(text).ToUniCString(units, 3);
    EXPECT_STREQ(units, L"hé");
}

TEST(PString, KeepsWhatFits) {
    uint8_t counted[4];
    PStrFromBytes(counted, "abcd");
    EXPECT_EQ(PStrView(counted), "abc");
    char text[3];
    PStrToCString(counted, text);
    EXPECT_STREQ(text, "ab");
}

TEST(String, RoundTripsThroughHandles) {
    const VText text = L"aé";
    for (const auto& [set, size] :
         {std::pair(CharSet::kMac, 3u), {CharSet::kUtf16, 6u}, {CharSet::kUtf8, 4u}}) {
        SCOPED_TRACE(static_cast<int>(set));
        const VOwnedHandle handle(text.NewHandleFromText(set, Terminator::kKeep));
        // Two characters and a terminator: 3 bytes in Mac, 3 * 2 in UTF-16, 1 + 2 + 1 in UTF-8.
        EXPECT_EQ(handle.Size(), size);
        VAnsiText read;
        read.FromHandle(handle.Get(), set);
        EXPECT_EQ(read.View(), "a\xE9");
    }
}

TEST(String, TakesOverAHandle) {
    VOwnedHandle handle(VText(L"abcd").NewHandleFromText(CharSet::kUtf16, Terminator::kKeep));
    const uint32_t live_handles = gMemoryMgr->CountLiveHandles();
    VText text;
    text.AttachHandle(std::move(handle));
    EXPECT_EQ(text.View(), L"abcd");
    // The count was taken with the handle alive, so one less means that attaching used it up, even
    // while the text lives.
    EXPECT_EQ(gMemoryMgr->CountLiveHandles(), live_handles - 1);
}

TEST(String, RoundTripsThroughResources) {
    const VOwnedHandle block(gMemoryMgr->NewEmptyHandle());
    VMemResFile file(block.Get(), VMemResFile::Content::kStartEmpty);
    const VText name = L"Greeting";
    EXPECT_EQ(VText(L"first").ToStrResource(file, 200, &name), 200);
    // With ID 0 the name decides: it finds 200, whose text is replaced.
    EXPECT_EQ(VText(L"café").ToStrResource(file, 0, &name), 200);
    EXPECT_EQ(VText(L"é, at length").ToTextResource(file, 300), 300);

    VText text;
    text.FromTextResource(file, 300);
    text.AppendStrResource(file, 200);
    EXPECT_EQ(text.View(), L"é, at lengthcafé");
    EXPECT_EQ(text.FromStringListItem(file, 0, 1, &name), kNoResourceID);
    EXPECT_TRUE(text.IsEmpty());
}

TEST(StringOnStream, IsConvertedOrSkippedAndTheStreamStaysInStep) {
    // A record is a big-endian character count, a character set, the text and a terminator whose
    // value does not matter: x and 1, 1 pass. The last record has a count of 0 and ends there.
    StoredBytesReader stream({0, 0, 0, 1, 0, 0, 0, 0, 0x8E, 'x',                        //
                              0, 0, 0, 3, 0, 0, 0, 2, 0,    'a', 0, 'b', 0, 'c', 0, 0,  //
                              0, 0, 0, 1, 0, 0, 0, 2, 0,    'z', 1, 1,                  //
                              0, 0, 0, 1, 0, 0, 1, 9, 0xE9, 0,  // An unknown set counts as ANSI.
                              0, 0, 0, 0});
    VStr<2> text;
    EXPECT_EQ(text.LoadFromStream(stream), kNoError);
    // Three characters exceed the capacity of 2. The record must still be passed to its end,
    // terminator included, or the next load would start inside it; the text keeps its é.
    EXPECT_EQ(text.LoadFromStream(stream), kErrorNoMemory);
    EXPECT_STREQ(text.GetCPointer(), L"é");
    EXPECT_EQ(text.LoadFromStream(stream), kNoError);
    EXPECT_STREQ(text.GetCPointer(), L"z");
    EXPECT_EQ(text.LoadFromStream(stream), kNoError);
    EXPECT_STREQ(text.GetCPointer(), L"é");
    EXPECT_EQ(text.LoadFromStream(stream), kErrorEmptyString);
    EXPECT_EQ(text.LoadFromStream(stream), kErrorEndOfStream);
}

TEST(StringOnStream, IsRefusedWhenDamaged) {
    // With its terminator the first text would take (0x7FFFFFFF + 1) * 2 = 2^32 bytes, which is 0
    // in 32 bits. The second lacks its terminator, and the third ends within the character set.
    const StoredBytes damaged[] = {
        {0x7F, 0xFF, 0xFF, 0xFF, 0, 0, 0, 2, 0, 'a', 0, 0},
        {0, 0, 0, 1, 0, 0, 0, 1, 'a'},
        {0, 0, 0, 1, 0},
    };
    for (const StoredBytes& bytes : damaged) {
        StoredBytesReader stream(bytes);
        VText text;
        EXPECT_TRUE(IsLoadFailure(text.LoadFromStream(stream)));
        EXPECT_FALSE(stream.Ok());
        EXPECT_TRUE(text.IsEmpty());
    }
}

}  // namespace
}  // namespace oldpack
