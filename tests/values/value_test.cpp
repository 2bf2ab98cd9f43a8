/*
 * Checks how the value classes convert, compare, copy and store themselves behind the common
 * VValue interface. Conversions go from a source into a target, with the null state travelling
 * beside the number, and several tests pin down which of the two decides the result. The storage
 * tests use two separate forms: streams that begin with a kind code and follow a byte order, and
 * raw memory, where a moving pointer links one value to the next.
 */
#include "values/value.h"

#include <gtest/gtest.h>

#include <cmath>

#include "values/blob.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/stored_bytes.h"
#include "values/strings/byte_string.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

// A sheet holds millions of these.
static_assert(sizeof(VLong) <= 16 && sizeof(VReal) <= 24 && sizeof(VText) <= 56);

TEST(Value, IsMadeByKind) {
    for (const int32_t code : {0, 1, 2, 3, 4, 5, 6, 7, 8, 100, 101, 102, 104, 105, 106, 107}) {
        EXPECT_EQ(NewValueOfKind(ValueKind{code})->GetKind(), ValueKind{code});
    }
    // An unknown code still gives an object, one that is null, so the result can be used without a
    // check for nullptr.
    for (const int32_t code : {-1, 9, 12, 103, 109, 110})
        EXPECT_TRUE(NewValueOfKind(ValueKind{code})->IsNull());
    EXPECT_EQ(NewValueOfKind(ValueKind::kHour)->GetHour(), -1);

    EXPECT_EQ(GetArrayElementKind(ValueKind::kStringArray), ValueKind::kString);
    // Kinds without a counterpart map to kEmpty in both directions.
    EXPECT_EQ(GetArrayElementKind(ValueKind{110}), ValueKind::kEmpty);
    EXPECT_EQ(GetArrayKind(ValueKind::kPicture), ValueKind::kPictureArray);
    EXPECT_EQ(GetArrayKind(ValueKind::kMoney), ValueKind::kEmpty);
}

TEST(Value, EmptyStaysNullAndPassesThatOn) {
    VEmpty empty;
    // SetNull(false) has no effect on an empty value, as the null that reaches `number` below
    // shows.
    empty.SetNull(false);
    VLong number(4);
    empty.GetValue(number);
    EXPECT_TRUE(number.IsNull());
    EXPECT_EQ(empty.CompareTo(number), kNotComparable);
}

TEST(Value, NumbersNarrowToLowBitsAndRealsAreCut) {
    EXPECT_EQ(VReal(-3.99).GetLong(), -3);
    // A real outside the range of the target gives the lowest integer, not the nearest one: 1e10
    // does not fit 32 bits but does fit 64. NaN gives the lowest integer too.
    EXPECT_EQ(VReal(1e10).GetLong(), INT32_MIN);
    EXPECT_EQ(VReal(1e10).GetLong8(), 10000000000);
    EXPECT_EQ(VReal(NAN).GetLong8(), INT64_MIN);
    EXPECT_TRUE(VReal(NAN).GetBoolean());
    // 70000 - 65536 = 4464 is what the low 16 bits hold. FromReal below first cuts 70000.7 to
    // 70000 and then narrows it in the same way.
    EXPECT_EQ(VLong(70000).GetWord(), 4464);
    EXPECT_EQ(VWord(-1).GetLong8(), -1);

    VWord word;
    word.FromReal(70000.7);
    EXPECT_EQ(word.Get(), 4464);
}

TEST(Value, EveryNumberTakesTheOtherKinds) {
    VWord word;
    VLong number;
    VLong8 long_number;
    VReal real;
    for (VValue* target : std::initializer_list<VValue*>{&word, &number, &long_number, &real}) {
        const auto taken = [&](const VValue& source) {
            // The call goes through the base class on both sides, so the source has to find the
            // setter that suits the target.
            source.CopyValueInto(*target);
            return target->GetLong();
        };
        EXPECT_EQ(taken(VBoolean(true)), 1);
        EXPECT_EQ(taken(VWord(-2)), -2);
        EXPECT_EQ(taken(VLong8(300)), 300);
        EXPECT_EQ(taken(VHour(-1)), -1);
    }
}

TEST(Value, TheReceiverDecidesHowToCompare) {
    // A long cuts the other number to 2 and finds it equal, while a real keeps the 2.5 and is
    // greater.
    EXPECT_EQ(VLong(2).CompareTo(VReal(2.5)), 0);
    EXPECT_EQ(VReal(2.5).CompareTo(VLong(2)), 1);
    // The long is not narrowed to a word first, as 70000 would then become 4464 and compare equal.
    EXPECT_EQ(VWord(4464).CompareTo(VLong(70000)), -1);
    EXPECT_EQ(VBoolean(false).CompareTo(VLong(9)), -1);
    EXPECT_EQ(VReal(1).CompareTo(VReal(NAN)), -1);
    // The text is read as a time, one hour being 3600 seconds. In the next line the text is the
    // receiver and compares characters, so "10" comes before "9".
    EXPECT_EQ(VHour(3600).CompareTo(VText(L"1:00")), 0);
    EXPECT_EQ(VText(L"10").CompareTo(VLong(9)), -1);
}

TEST(Value, NullTravelsWithValuesAndEndsWithASetter) {
    VText null_text;
    null_text.SetNull(true);
    VLong number(7);
    // A null source marks the target null but leaves its old number of 7 in place. The clone then
    // takes the number without the null mark.
    number.FromString(null_text);
    EXPECT_TRUE(number.IsNull());
    EXPECT_EQ(number.Get(), 7);
    EXPECT_FALSE(number.Clone()->IsNull());

    VReal real(1);
    // FromNumericValue ignores a null source altogether, whereas FromValue takes over both the 7
    // and the null state.
    real.FromNumericValue(number);
    EXPECT_EQ(real.Get(), 1);
    real.FromValue(number);
    EXPECT_EQ(real.Get(), 7);
    EXPECT_TRUE(real.IsNull());
    real.Clear();
    EXPECT_FALSE(real.IsNull());
}

TEST(Value, BooleansAndTimesAreLongsInPlainForm) {
    VText text;
    // GetValue hands on the bare number; CopyValueInto hands on the form meant for reading, so 61
    // seconds become 00:01:01.
    VBoolean(true).GetValue(text);
    EXPECT_EQ(text.View(), L"1");
    VBoolean(true).CopyValueInto(text);
    EXPECT_EQ(text.View(), L"True");
    VHour(61).GetValue(text);
    EXPECT_EQ(text.View(), L"61");
    VHour(61).CopyValueInto(text);
    EXPECT_EQ(text.View(), L"00:01:01");
}

TEST(Value, AViewWritesThroughAndItsCloneDoesNot) {
    int32_t storage = 1;
    VLongInMem view(storage);
    // The clone is made before the change, and it must hold a number of its own instead of a
    // second reference to `storage`.
    const std::unique_ptr<VValue> clone = view.Clone();
    view.FromString(VText(L"12"));
    EXPECT_EQ(storage, 12);
    EXPECT_EQ(clone->GetLong(), 1);
}

TEST(Value, ABlobsCloneHasItsOwnBytes) {
    const uint8_t bytes[] = {1, 2, 3};
    VBlob blob(bytes);
    const std::unique_ptr<VValue> clone = blob.Clone();
    blob.GetData()[0] = 9;
    EXPECT_TRUE(std::ranges::equal(static_cast<VBlob&>(*clone).GetData(), bytes));
}

void ExpectStoredAs(const VValue& value, const StoredBytes& big_endian, const StoredBytes& little_endian) {
    for (const auto& [order, bytes] :
         {std::pair(ByteOrder::kBigEndian, big_endian), std::pair(ByteOrder::kLittleEndian, little_endian)}) {
        SCOPED_TRACE(static_cast<int>(order));
        // Bytes are compared rather than values, so the loaded object may be of another class as
        // long as it writes the same bytes again. The position check makes sure that reading stops
        // exactly at the end.
        EXPECT_EQ(StoredBytesOf(value, order), bytes);
        StoredBytesReader reader(bytes, order);
        const std::unique_ptr<VValue> loaded = reader.GetValue();
        ASSERT_TRUE(loaded);
        EXPECT_EQ(StoredBytesOf(*loaded, order), bytes);
        EXPECT_EQ(reader.GetPosition(), bytes.size());
    }
}

TEST(Value, RoundTripsThroughStreamsInBothByteOrders) {
    // The first four bytes are the kind code, in the byte order of the stream, and the content
    // follows in the same order.
    ExpectStoredAs(VEmpty(), {0, 0, 0, 0}, {0, 0, 0, 0});
    ExpectStoredAs(VBoolean(true), {0, 0, 0, 1, 0, 1}, {1, 0, 0, 0, 1, 0});
    ExpectStoredAs(VWord(-2), {0, 0, 0, 2, 0xFF, 0xFE}, {2, 0, 0, 0, 0xFE, 0xFF});
    ExpectStoredAs(VLong(0x01020304), {0, 0, 0, 3, 1, 2, 3, 4}, {3, 0, 0, 0, 4, 3, 2, 1});
    ExpectStoredAs(VReal(1.5), {0, 0, 0, 5, 0x3F, 0xF8, 0, 0, 0, 0, 0, 0},
                   {5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xF8, 0x3F});
    ExpectStoredAs(VHour(258), {0, 0, 0, 6, 0, 0, 1, 2}, {6, 0, 0, 0, 2, 1, 0, 0});
    // The parts of a date are stored in reverse of the order DateRecord takes them, two bytes
    // each: 2024 = 7 * 256 + 0xE8, then 3, then 5.
    ExpectStoredAs(VDate({5, 3, 2024}), {0, 0, 0, 7, 7, 0xE8, 0, 3, 0, 5}, {7, 0, 0, 0, 0xE8, 7, 3, 0, 5, 0});
    // The stored code here is 12, although NewValueOfKind gives a null value for 12. Stream codes
    // and value kinds are therefore not interchangeable.
    ExpectStoredAs(VLong8(0x0102030405060708), {0, 0, 0, 12, 1, 2, 3, 4, 5, 6, 7, 8},
                   {12, 0, 0, 0, 8, 7, 6, 5, 4, 3, 2, 1});
    // An empty text ends after its length of zero. Other texts go on with one more number, the
    // characters and a closing zero that the length does not count.
    ExpectStoredAs(VText(), {0, 0, 0, 8, 0, 0, 0, 2, 0, 0, 0, 0}, {8, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0});
    ExpectStoredAs(VText(L"€"), {0, 0, 0, 8, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 2, 0x20, 0xAC, 0, 0},
                   {8, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 0xAC, 0x20, 0, 0});
    ExpectStoredAs(VAnsiStr<255>(L"aé"), {0, 0, 0, 8, 0, 0, 0, 5, 0, 0, 0, 2, 0, 0, 0, 1, 'a', 0xE9, 0},
                   {8, 0, 0, 0, 5, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 'a', 0xE9, 0});
    ExpectStoredAs(VMacText(L"é"), {0, 0, 0, 8, 0, 0, 0, 4, 0, 0, 0, 1, 0, 0, 0, 0, 0x8E, 0},
                   {8, 0, 0, 0, 4, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0x8E, 0});
}

TEST(Value, AStoredDateComesBackAsADatum) {
    const std::unique_ptr<VValue> loaded = StoredBytesReader({0, 0, 0, 7, 7, 0xE8, 0, 3, 0, 5}).GetValue();
    VDate date;
    // Going through FromValue spares the test any assumption about the class of the loaded object.
    date.FromValue(*loaded);
    EXPECT_FALSE(date.IsNull());
    EXPECT_EQ(date.GetDate(), (DateRecord{5, 3, 2024}));
}

TEST(Value, ValuesInRawMemoryFollowOneAnother) {
    const VText long_text = std::wstring(300, L'x');
    std::array<uint8_t, 1024> memory;
    uint8_t* end = memory.data();
    // WriteToPtr returns the place just behind what it wrote, which is where the next value
    // starts.
    end = VBoolean(true).WriteToPtr(end);
    end = long_text.WriteToPtr(end);
    end = VMacStr<15>(L"é").WriteToPtr(end);
    end = VDate({5, 3, 2024}).WriteToPtr(end);

    VBoolean flag;
    VText text;
    VAnsiText bytes;
    VDate date;
    const uint8_t* next = memory.data();
    // The targets are listed in the order of writing, as LoadFromPtr is called on an object that
    // already has its kind.
    for (VValue* value : std::initializer_list<VValue*>{&flag, &text, &bytes, &date})
        next = value->LoadFromPtr(next);
    EXPECT_EQ(next, end);
    EXPECT_TRUE(flag.Get());
    // Raw memory keeps no more than 255 of the 300 characters.
    EXPECT_EQ(text.View(), long_text.View().substr(0, 255));
    // The letter is 0x8E in the Mac character set but arrives as 0xE9, so it is converted on the
    // way from the one text class to the other.
    EXPECT_EQ(bytes.View(), "\xE9");
    EXPECT_EQ(date.GetDate(), (DateRecord{5, 3, 2024}));
}

}  // namespace
}  // namespace oldpack
