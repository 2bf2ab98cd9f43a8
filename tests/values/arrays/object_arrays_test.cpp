/*
 * Covers the arrays whose elements are objects, strings and images, and so chiefly who owns what
 * after copying, detaching, replacing and loading. An element may be missing, which is not the
 * same as an empty string: it has a mark of its own in the stored form and sorts to the front. The
 * string tests compare whole arrays through Contents, and the image test balances the live memory
 * handles before and after.
 */
#include <gtest/gtest.h>

#include <string>

#include "files/resources/mem_res_file.h"
#include "graphics/pictures/pict_data.h"
#include "values/arrays/image_array.h"
#include "values/arrays/string_array.h"
#include "values/numbers.h"
#include "values/stored_bytes.h"

namespace oldpack {
namespace {

/// A missing element shows as "_".
std::wstring Contents(const VArrayString& array) {
    std::wstring texts;
    for (const auto& string : array.Elements()) texts += string ? string->ToWide() : L"_";
    return texts;
}

TEST(StringArray, OwnsItsStrings) {
    VArrayString array = {L"a", L"b", L"c"};
    VArrayString copy;
    copy = array;
    // Changes the string in place, after the copy was made; the copy must keep its plain "a".
    array.GetStringPtr(1)->AppendUniChar(L'!');
    // Hands the string over to the caller and leaves a missing element behind, without moving the
    // others. The insertion then puts another missing one in front.
    EXPECT_EQ(*array.DetachString(2), L"b");
    array.InsertElements(1, 1);
    EXPECT_EQ(Contents(array), L"_a!_c");

    copy.DeleteElements(1);
    copy.SetCount(3);
    EXPECT_EQ(Contents(copy), L"bc_");
    array.CopyArray(copy);
    array.Reverse();
    EXPECT_EQ(Contents(array), L"_cb");
}

TEST(StringArray, SettersMakeOrReplaceTheStringAsNeeded) {
    VArrayString array(1);
    // A missing element reads as empty text.
    EXPECT_EQ(array.GetText(1), L"");
    array.FromLong(42, 1);
    EXPECT_EQ(array.GetLong(1), 42);
    // The string that a setter makes has room for 31 characters. A text that fits leaves that
    // capacity as it is, but the 40 characters below need a larger string.
    EXPECT_EQ(array.GetStringPtr(1)->GetCapacity(), 31);

    array.FromString(VText(L"2.5"), 1);
    EXPECT_EQ(array.GetReal(1), 2.5);
    EXPECT_EQ(array.GetStringPtr(1)->GetCapacity(), 31);

    const std::wstring long_text(40, L'x');
    array.FromString(VText(long_text), 1);
    EXPECT_EQ(Contents(array), long_text);
}

TEST(StringArray, HoldsEveryKindAsText) {
    const DateRecord date = {5, 3, 2024};
    VArrayString array(5);
    array.FromBoolean(true, 1);
    array.FromReal(2.5, 2);
    array.FromHour(3660, 3);
    array.FromDate(date, 4);
    array.FromNumericValue(VLong(7), 5);
    EXPECT_TRUE(array.GetBoolean(1));
    EXPECT_EQ(array.GetReal(2), 2.5);
    EXPECT_EQ(array.GetHour(3), 3660);
    EXPECT_EQ(array.GetDate(4), date);
    EXPECT_EQ(array.CompareTo(VLong(7), CaseMode::kIgnore, 5), 0);
    // AppendHour returns the index of the new element, here 6.
    EXPECT_EQ(array.GetHour(array.AppendHour(60)), 60);
}

TEST(StringArray, SortsMissingElementsFirstAndSearchesWithMirroredModes) {
    VArrayString array = {L"c", L"A"};
    // Adds a missing element, which goes to the front as soon as the array is sorted.
    array.AppendString(nullptr);
    array.SetSorted(true);
    EXPECT_EQ(array.AppendText(L"b"), 3);
    EXPECT_EQ(Contents(array), L"_Abc");

    // The modes are seen from the text that is looked for, the other way round than in the number
    // arrays: kLess finds "c" at 4 because "B" is less than it. "B" also matches "b", as case is
    // ignored. The cases with false go backwards from the fourth element.
    const std::pair<VArraySearch, int32_t> cases[] = {
        {{}, 3},
        {{.mode = FindMode::kLess}, 4},
        {{.mode = FindMode::kLessOrEqual}, 3},
        {{.mode = FindMode::kGreater}, 1},
        {{4, false, FindMode::kGreater}, 2},
        {{4, false, FindMode::kGreaterOrEqual}, 3},
    };
    for (const auto& [search, index] : cases) EXPECT_EQ(array.FindString(VText(L"B"), search), index);
    EXPECT_EQ(array.FindValue(VLong(7)), -1);
}

TEST(StringArray, RoundTripsThroughAResource) {
    // Declared before the file, which works on this block and so must be destroyed first.
    const VOwnedHandle block(gMemoryMgr->NewEmptyHandle());
    VMemResFile file(block.Get(), VMemResFile::Content::kStartEmpty);
    VArrayString array = {L"é", L"b"};
    array.AppendString(nullptr);
    EXPECT_EQ(array.SaveStringList(file, 200, L"Names"), 200);
    array.AppendStringList(file, 200);
    // The list in the resource cannot mark an element as missing, so only the original one shows
    // as "_".
    EXPECT_EQ(Contents(array), L"éb_éb");
    // Replaces the content, where AppendStringList added to it.
    array.LoadStringList(file, 200);
    EXPECT_EQ(Contents(array), L"éb");

    VText item = L"+";
    item.AppendStringListItem(file, 200, 2);
    EXPECT_EQ(item, L"+b");
}

TEST(StringArray, StoredFormInBothByteOrders) {
    VArrayString array;
    array.AppendString(std::make_unique<VText>());
    array.AppendText(L"a");
    array.AppendString(nullptr);
    // The missing element is stored as four letters of its own, which the little-endian form
    // reverses like a number. This lets the loaded array tell it from the empty string at the
    // front.
    const std::pair<ByteOrder, StoredBytes> cases[] = {
        {ByteOrder::kBigEndian, {0, 0, 0, 107, 0, 0, 0, 3, 0, 0, 0, 2,   0, 0, 0,   0,   0,   0,
                                 0, 2, 0, 0,   0, 1, 0, 0, 0, 2, 0, 'a', 0, 0, 'N', 'U', 'L', 'L'}},
        {ByteOrder::kLittleEndian, {107, 0, 0, 0, 3, 0, 0, 0, 2, 0, 0,   0, 0, 0, 0,   0,   2,   0,
                                    0,   0, 1, 0, 0, 0, 2, 0, 0, 0, 'a', 0, 0, 0, 'L', 'L', 'U', 'N'}},
    };
    for (const auto& [order, bytes] : cases) {
        SCOPED_TRACE(static_cast<int>(order));
        EXPECT_EQ(StoredBytesOf(array, order), bytes);
        // Cuts the stream at each possible length, from nothing behind the kind up to the whole.
        // Each shorter one has to report the end of the stream.
        for (size_t size = 4; size <= bytes.size(); ++size) {
            // Leaves out the four bytes of the kind, since the load begins at the count.
            StoredBytesReader stream({bytes.begin() + 4, bytes.begin() + size}, order);
            // Filled beforehand, to show that loading replaces the old elements.
            VArrayString loaded = {L"x", L"y", L"z"};
            const bool is_whole = size == bytes.size();
            EXPECT_EQ(loaded.LoadFromStream(stream), is_whole ? kNoError : kErrorEndOfStream);
            EXPECT_TRUE(!is_whole || Contents(loaded) == L"a_");
        }
    }
}

TEST(ImageArray, OwnsCopiesOfPicturesAndNothingElse) {
    // Taken before the block, at whose end the arrays and the detached image are gone. Any
    // difference afterwards is a leak or a handle freed too often.
    const uint32_t handles = gMemoryMgr->CountLiveHandles();
    {
        VArrayImage array(1);
        array.AppendImage(std::make_unique<VPictData>(StoredBytes(64)));
        // Fills the missing first element with a copy of the second.
        array.FromValue(*array.GetImagePtr(2), 1);
        const VArrayImage copy = array;
        // A value that is no picture empties the element, but the earlier copy keeps its own.
        array.FromValue(VText(L"no picture"), 1);
        EXPECT_EQ(array.GetImagePtr(1), nullptr);
        EXPECT_TRUE(copy.GetImagePtr(1)->HasData());
        EXPECT_NE(copy.GetImagePtr(2), array.GetImagePtr(2));
        const std::unique_ptr<VImageData> detached = array.DetachImage(2);
        EXPECT_EQ(array.GetImagePtr(2), nullptr);
        // Copies, so detached still owns its image and the array gets another.
        array.SetImageCopyAt(*detached, 1);
        VArrayImage taken(1);
        taken.SetCurrentElement(1);
        // The clone dies at the end of this statement, so taken must have received an image of its
        // own and not a pointer into the clone.
        static_cast<VArrayImage&>(*array.Clone()).CopyValueInto(taken, 1);
        EXPECT_TRUE(taken.GetImagePtr(1)->HasData());
    }
    EXPECT_EQ(gMemoryMgr->CountLiveHandles(), handles);
}

}  // namespace
}  // namespace oldpack
