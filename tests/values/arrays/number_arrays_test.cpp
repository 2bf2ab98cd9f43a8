/*
 * Exercises the typed number arrays and the date array: access by index, conversion, sorting,
 * linking, searching, statistics and the stored form. Indexes start at 1, and calls without an
 * index work on the current element. Make fills an array from doubles through AppendReal and
 * NumbersOf reads it back through GetReal, so one list of doubles can describe the content of
 * several kinds, with each kind's conversion taking part. Linked arrays are changed together,
 * which ties sorting and appending in one to the content of the other.
 */
#include "values/arrays/number_arrays.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "values/arrays/date_array.h"
#include "values/arrays/sort_positions.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/stored_bytes.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

using Numbers = std::vector<double>;

// The numbers pass through the conversion of the array's kind, so what NumbersOf returns can
// differ from them: 3.9 in a word array comes back as 3.
template <class Array>
Array Make(const Numbers& numbers) {
    Array array;
    for (const double number : numbers) array.AppendReal(number);
    return array;
}

Numbers NumbersOf(const VArrayValue& array) {
    Numbers numbers;
    for (int32_t index = 1; index <= array.GetCount(); ++index) numbers.push_back(array.GetReal(index));
    return numbers;
}

TEST(ValueArray, IndexesAndTheCurrentElement) {
    auto array = Make<VArrayLong>({10, 20, 30});
    // Seen as a plain value, the array answers with its current element, and with 0 as long as
    // there is none.
    const VValue& value = array;
    // Writing to index 0 or behind the end is ignored, and reading there gives 0.
    array.FromLong(9, 0);
    array.FromLong(9, 4);
    EXPECT_EQ(array.GetLong(4), 0);
    EXPECT_EQ(value.GetLong(), 0);

    // 99 is cut down to the last index, 3. Shrinking the array then pulls the current element
    // along to 2.
    array.SetCurrentElement(99);
    EXPECT_EQ(value.GetLong(), 30);
    array.SetCount(2);
    EXPECT_EQ(TextOf(value), L"20");
    array.SetCount(3);
    // The regained third element is 0 and not the old 30.
    EXPECT_EQ(NumbersOf(array), (Numbers{10, 20, 0}));
    // A negative count empties the array, which leaves no current element.
    array.SetCount(-5);
    EXPECT_EQ(array.GetCurrentElement(), 0);
}

TEST(ValueArray, InsertsAndDeletesWithinItsBounds) {
    auto array = Make<VArrayWord>({1, 2, 3});
    // The new zeros take the places from 2 on and push the rest back. A negative index appends at
    // the end instead.
    array.InsertElements(2, 3);
    array.InsertElements(-4, 1);
    EXPECT_EQ(NumbersOf(array), (Numbers{1, 0, 0, 0, 2, 3, 0}));
    // The new count would overflow, so the call is refused.
    EXPECT_FALSE(array.InsertElements(1, INT32_MAX));
    // Three elements at position 6 would reach past the seventh and last. Elements 1 and 5, which
    // hold 1 and 2, must come through unharmed, as the two deletions leave just them.
    array.MoveElements(6, 1, 3);
    array.DeleteElements(2, 3);
    // The count is cut at the end of the array; adding it to the index unchecked would overflow.
    array.DeleteElements(3, INT32_MAX);
    EXPECT_EQ(NumbersOf(array), (Numbers{1, 2}));

    auto flags = Make<VArrayBoolean>({1, 0, 1, 0});
    flags.DeleteElements(2);
    // The deletion leaves 1, 1, 0. The inserted flag reads as true, unlike the zeros that the word
    // array gets.
    flags.InsertElements(1, 1);
    EXPECT_EQ(NumbersOf(flags), (Numbers{1, 1, 1, 0}));
}

TEST(ValueArray, ConvertsBetweenKinds) {
    const Numbers reals = {3.9, -3.9, 65537, 1e10, NAN};
    // Fractions are cut towards zero. 65537 keeps its low 16 bits, which are 1.
    EXPECT_EQ(NumbersOf(Make<VArrayWord>(reals)), (Numbers{3, -3, 1, 0, 0}));
    // Numbers beyond the range and NAN become INT32_MIN, whose low 16 bits are the 0 seen in the
    // word array.
    EXPECT_EQ(NumbersOf(Make<VArrayLong>(reals)), (Numbers{3, -3, 65537, INT32_MIN, INT32_MIN}));
    // Whatever is not zero counts as true. Going through an integer would lose the 0.5, and going
    // through a byte the 256.
    EXPECT_EQ(NumbersOf(Make<VArrayBoolean>({0, 0.5, 256, NAN})), (Numbers{0, 1, 1, 1}));

    VArrayReal array(1);
    array.FromString(VText(L"2.5"), 1);
    VReal target;
    array.GetValue(target, 1);
    EXPECT_EQ(target.GetReal(), 2.5);
    // 2.5 is compared with 2 as a real number; cut to an integer first, the two would be equal.
    EXPECT_EQ(array.CompareTo(VLong(2), CaseMode::kIgnore, 1), 1);
}

TEST(ValueArray, TakesAnyValueThroughTheGetterOfItsElements) {
    const VBoolean flag(true);
    const VReal real(2.5);
    const VHour time(3660);
    const VDate date({5, 3, 2024});
    const VText text = L"1:30";
    const std::wstring date_text = TextOf(date).ToWide();
    const std::wstring no_date = TextOf(VDate()).ToWide();
    // The texts stand in the order of the list of values in the loop below: flag, real, time,
    // date, text. Read as a number, "1:30" drops its colon and gives 130, but as a time it is an
    // hour and a half. The boolean array expects an empty text each time.
    const struct {
        ValueKind kind;
        std::array<std::wstring, 5> texts;
    } cases[] = {
        {ValueKind::kWordArray, {L"1", L"2", L"3660", L"0", L"130"}},
        {ValueKind::kRealArray, {L"1", L"2.5", L"3660", L"0", L"130"}},
        {ValueKind::kHourArray, {L"00:00:01", L"00:00:02", L"01:01:00", L"00:00:00", L"01:30:00"}},
        {ValueKind::kDateArray, {no_date, no_date, no_date, date_text, no_date}},
        {ValueKind::kStringArray, {L"True", L"2.5", L"01:01:00", date_text, L"1:30"}},
        {ValueKind::kBooleanArray, {}},
    };
    for (const auto& [kind, texts] : cases) {
        const auto array = NewValueOfKind(kind);
        static_cast<VArrayValue&>(*array).SetCount(1);
        // FromValue takes no index and writes to the current element, so one has to exist and be
        // chosen first.
        static_cast<VArrayValue&>(*array).SetCurrentElement(1);
        auto expected = texts.begin();
        for (const VValue* value : std::initializer_list<const VValue*>{&flag, &real, &time, &date, &text}) {
            array->FromValue(*value);
            // Reads a clone, which must have kept both the element and the choice of the current
            // one.
            EXPECT_EQ(TextOf(*array->Clone()).ToWide(), *expected++) << static_cast<int>(kind);
        }
    }
}

TEST(ValueArray, SortCarriesTheCurrentElementAndLinkedArrays) {
    auto keys = Make<VArrayLong>({5, 1, 4, 7, 3, 2});
    auto partner = Make<VArrayReal>({50, 10, 40, 70, 30, 20});
    // From here on, a sort of keys puts partner into the same order.
    partner.LinkWith(&keys);
    keys.SetCurrentElement(1);
    keys.Sort(SortOrder::kDescending);
    EXPECT_EQ(NumbersOf(partner), (Numbers{70, 50, 40, 30, 20, 10}));
    // The current element follows its value: 5 was first and is second in descending order.
    EXPECT_EQ(keys.GetCurrentElement(), 2);

    // Leaves partner one element shorter than keys. The sort then does nothing, since the two no
    // longer pair up, and 7 stays in front.
    partner.DeleteElements(1);
    keys.Sort();
    EXPECT_EQ(keys.GetLong(1), 7);
    partner.LinkWith(nullptr);
    // Unlinking one side also frees the other, and keys can be sorted again.
    EXPECT_FALSE(keys.IsLinked());
    keys.Sort();
    EXPECT_EQ(NumbersOf(keys), (Numbers{1, 2, 3, 4, 5, 7}));
}

TEST(ValueArray, AppendsToASortedArrayAnswerWhereTheyLanded) {
    VArrayWord positions;
    positions.SetSorted(true);
    {
        VArrayBoolean flags;
        flags.LinkWith(&positions);
        // The append runs before FromBoolean is entered and adds an element to flags as well, so
        // the index it returns can be written to at once.
        flags.FromBoolean(true, positions.AppendWord(3, Propagate::kToLinked));
        EXPECT_EQ(positions.AppendWord(1, Propagate::kToLinked), 1);
        EXPECT_EQ(positions.AppendWord(2, Propagate::kToLinked), 2);
        // 1 and 2 landed before the 3, and the flag set for the 3 moved with it to the third
        // place.
        EXPECT_EQ(NumbersOf(flags), (Numbers{0, 0, 1}));
    }
    // flags was destroyed while still linked, so it has to have left the link by itself. The 9
    // replaces the 1, and the array puts itself in order again.
    positions.FromWord(9, 1);
    EXPECT_EQ(NumbersOf(positions), (Numbers{2, 3, 9}));
    EXPECT_EQ(positions.GetCurrentElement(), 0);

    const VArrayWord copy = positions;
    EXPECT_TRUE(copy.IsSorted());
    // A copy starts at its last element, 3, and does not take over the 0 of its source.
    EXPECT_EQ(copy.GetCurrentElement(), 3);
}

TEST(ValueArray, SortOrdersAnyInputAndSurvivesAnUnsoundOrder) {
    // A fixed seed, so that a failing count fails again in the next run.
    std::mt19937 random(3);
    for (int32_t count = 0; count < 200; ++count) {
        Numbers numbers(count);
        // Just 40 different values, so the longer arrays are full of duplicates.
        for (double& number : numbers) number = random() % 40;
        auto array = Make<VArrayReal>(numbers);
        array.Sort();
        std::sort(numbers.begin(), numbers.end());
        ASSERT_EQ(NumbersOf(array), numbers);

        // This comparison contradicts itself, as callers' orders may. The sort still has to end
        // and return each position once, which is checked by counting the distinct ones.
        auto positions = SortPositions(count, [](int32_t a, int32_t b) { return (a * 7 + b * 3) % 5 - 2; });
        std::sort(positions.begin(), positions.end());
        ASSERT_EQ(std::unique(positions.begin(), positions.end()) - positions.begin(), count);
    }
}

TEST(ValueArray, Searches) {
    auto array = Make<VArrayLong>({1, 2, 2, 2, 3});
    array.SetSorted(true);
    // All look for 2 in 1, 2, 2, 2, 3. Without a start, the search in the sorted array answers the
    // middle one of the equal elements, 3, while a start of 2 gives the first match from there.
    // The cases with false go backwards: from 5, the first element not above 2 is the fourth.
    const std::pair<VArraySearch, int32_t> cases[] = {
        {{}, 3},
        {{.start = 2}, 2},
        {{.start = 6}, -1},
        {{.mode = FindMode::kGreater}, 5},
        {{.mode = FindMode::kGreaterOrEqual}, 2},
        {{5, false, FindMode::kLess}, 1},
        {{5, false, FindMode::kLessOrEqual}, 4},
        {{1, false, FindMode::kGreater}, -1},
    };
    for (const auto& [search, index] : cases) EXPECT_EQ(array.FindValue(VLong(2), search), index);

    const auto reals = Make<VArrayReal>({NAN, -0.0});
    // NAN is passed over, as it compares with nothing, and -0.0 equals 0.0.
    EXPECT_EQ(reals.FindValue(VReal(0.0), {.mode = FindMode::kLessOrEqual}), 2);
    EXPECT_EQ(reals.FindValue(VReal(NAN)), -1);
    EXPECT_EQ(Make<VArrayBoolean>({1, 0, 1}).FindValue(VBoolean(true), {.start = 2}), 3);
}

TEST(ValueArray, Statistics) {
    VArrayReal reals;
    EXPECT_EQ(reals.GetVariance(), 0.0);
    reals.SetReals(Numbers{1, 2});
    reals.AppendReals(Numbers{3, 4});
    // The mean is 2.5 and the squares add up to 5, divided by the count of 4 and not by 3.
    EXPECT_EQ(reals.GetVariance(), 1.25);
    // Only negative numbers, so a maximum that started from 0 would be wrong. An empty array
    // answers the lowest word.
    EXPECT_EQ(Make<VArrayWord>({-5, -7}).GetMaxWord(), -5);
    VArrayWord words;
    EXPECT_EQ(words.GetMaxWord(), -32768);
    words.SetSorted(true);
    // A sorted array puts a whole list in order too, which is why 7 is found at 2.
    words.SetWords(std::vector<int16_t>{7, -5});
    EXPECT_EQ(words.FindWord(7), 2);
    words.AppendNumericValue(VReal(3.9));
    EXPECT_EQ(NumbersOf(words), (Numbers{-5, 3, 7}));
}

TEST(ValueArray, DatesSortByYearAndOnlyOnRequest) {
    VArrayDate dates;
    // For dates this does not keep the order during appends: 2026 stays in front until Sort is
    // called.
    dates.SetSorted(true);
    dates.AppendDate({1, 1, 2026});
    dates.AppendDate({31, 12, 2025});
    EXPECT_EQ(dates.GetDate(1).year, 2026);
    dates.Sort();
    // Compared by the day first, 1 January 2026 would come before 31 December 2025.
    EXPECT_EQ(dates.FindValue(VDate({1, 1, 2026})), 2);
    EXPECT_EQ(dates.CompareTo(VDate({1, 1, 2026}), CaseMode::kIgnore, 1), -1);
    // The text is read with the month first, giving day 1 of month 2. After the deletion two dates
    // are left, and reversing them brings this one to the front.
    dates.AppendPtr(VText(L"2/1/2027"));
    dates.DeleteElements(1);
    dates.Reverse();
    EXPECT_EQ(dates.GetDate(1), (DateRecord{1, 2, 2027}));
}

TEST(ValueArray, StoredFormsInBothByteOrders) {
    VArrayDate dates;
    dates.AppendDate({31, 12, 2026});
    // Each form is the kind, the count and then the elements. Booleans are packed eight to a byte
    // from the lowest bit, so 1, 0, 1 gives 5 and the ninth flag starts a second byte, the same in
    // both orders. A date is three words for day, month and year, with 2026 as 7 * 256 + 0xEA.
    const struct {
        std::unique_ptr<VValue> array;
        StoredBytes big, little;
    } cases[] = {
        {Make<VArrayBoolean>({1, 0, 1, 0, 0, 0, 0, 0, 1}).Clone(),
         {0, 0, 0, 100, 0, 0, 0, 9, 5, 1},
         {100, 0, 0, 0, 9, 0, 0, 0, 5, 1}},
        {Make<VArrayWord>({1, -1}).Clone(),
         {0, 0, 0, 101, 0, 0, 0, 2, 0, 1, 0xFF, 0xFF},
         {101, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0xFF, 0xFF}},
        {Make<VArrayLong>({258}).Clone(),
         {0, 0, 0, 102, 0, 0, 0, 1, 0, 0, 1, 2},
         {102, 0, 0, 0, 1, 0, 0, 0, 2, 1, 0, 0}},
        {Make<VArrayReal>({2}).Clone(),
         {0, 0, 0, 104, 0, 0, 0, 1, 0x40, 0, 0, 0, 0, 0, 0, 0},
         {104, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x40}},
        {Make<VArrayHour>({60}).Clone(),
         {0, 0, 0, 105, 0, 0, 0, 1, 0, 0, 0, 60},
         {105, 0, 0, 0, 1, 0, 0, 0, 60, 0, 0, 0}},
        {dates.Clone(),
         {0, 0, 0, 106, 0, 0, 0, 1, 0, 31, 0, 12, 7, 0xEA},
         {106, 0, 0, 0, 1, 0, 0, 0, 31, 0, 12, 0, 0xEA, 7}},
    };
    for (const auto& [array, big, little] : cases) {
        for (const auto& [order, bytes] :
             {std::pair(ByteOrder::kBigEndian, big), {ByteOrder::kLittleEndian, little}}) {
            EXPECT_EQ(StoredBytesOf(*array, order), bytes);
            StoredBytesReader stream(bytes, order);
            // Takes the kind off the stream, as LoadFromStream expects to begin at the count.
            const auto loaded = NewValueOfKind(static_cast<ValueKind>(stream.GetLong()));
            EXPECT_EQ(loaded->LoadFromStream(stream), kNoError);
            // Writing the loaded array in big-endian order shows that both forms lead to the same
            // content.
            EXPECT_EQ(StoredBytesOf(*loaded, ByteOrder::kBigEndian), big);
        }
    }
}

TEST(ValueArray, RefusesACountThatTheStreamCannotHold) {
    using enum ValueKind;
    for (const ValueKind kind :
         {kBooleanArray, kWordArray, kLongArray, kRealArray, kDateArray, kStringArray}) {
        SCOPED_TRACE(static_cast<int>(kind));
        // These become the top byte of the count. 0x20000000 reals of 8 bytes make 2^32 bytes,
        // which wraps to 0 in 32 bits, and 0xFF makes the count negative. Only four bytes follow,
        // so the load must fail and leave the array empty.
        for (const uint8_t high_byte : {0x20, 0x7F, 0xFF}) {
            StoredBytesReader stream({high_byte, 0, 0, 0, 1, 2, 3, 4});
            const auto array = NewValueOfKind(kind);
            EXPECT_EQ(array->LoadFromStream(stream), kErrorEndOfStream);
            EXPECT_EQ(static_cast<VArrayValue&>(*array).GetCount(), 0);
        }
    }
}

}  // namespace
}  // namespace oldpack
