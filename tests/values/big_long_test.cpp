/*
 * Checks 12- and 16-byte integers and the money value built on scaled amounts. Results too wide
 * for 64 bits pass through Digits as text and are compared with literals; small ones are read back
 * as plain numbers. No state is shared between the tests.
 */
#include "values/big_long.h"

#include <gtest/gtest.h>

#include "values/money.h"
#include "values/numbers.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

std::wstring Digits(const VValue& value) {
    return TextOf(value).ToWide();
}

TEST(BigLong, ComputesBeyond64BitsAndWrapsAtItsWidth) {
    VLong16 number;
    number.FromString(VText(L"123,456,789,012,345,678,901-"));
    EXPECT_EQ(Digits(number * VLong12(1000) + VLong12(-5)), L"-123456789012345678901005");
    number /= VLong16(-1000000007);
    EXPECT_EQ(Digits(number), L"123456788148");
    // Twelve bytes hold 96 bits, so bit 95 is the sign and the result is -2^95. A shift by 96
    // leaves 0.
    EXPECT_EQ(Digits(VLong12(1) << 95), L"-39614081257132168796771975168");
    EXPECT_EQ(Digits(VLong12(1) << 96), L"0");
}

TEST(BigLong, DividesTowardZero) {
    EXPECT_EQ((VLong16(-7) / VLong16(2)).GetLong(), -3);
    // Division by zero yields a value whose sign is opposite to the dividend's.
    EXPECT_EQ((VLong16(7) / VLong16(0)).GetLong(), -1);
    EXPECT_EQ((VLong16(-7) / VLong16(0)).GetLong(), 1);
}

TEST(BigLong, ComputesInPlaceAndTravelsAsBytes) {
    VLong16 number(7);
    number += VLong16(5);
    number -= VLong16(2);
    number *= VLong16(-3);
    EXPECT_EQ(number.GetReal(), -30);
    EXPECT_EQ(Digits(-(number - VLong16(1))), L"31");

    std::array<uint8_t, 16> bytes;
    EXPECT_EQ(number.WriteToPtr(bytes.data()), bytes.end());
    VLong12 low_bytes;
    // Takes the low 12 of the 16 bytes. The four dropped ones merely repeat the sign of -30, so
    // widening restores the value.
    low_bytes.LoadFromPtr(bytes.data());
    EXPECT_EQ(Digits(VLong16(low_bytes)), L"-30");
}

TEST(BigLong, ComparesWithOtherKindsAndWidths) {
    EXPECT_EQ(VLong16(5).CompareTo(VLong(7)), -1);
    EXPECT_EQ(VLong16(5).CompareTo(VReal(5)), 0);
    EXPECT_EQ(VLong16(5).CompareTo(VLong12(-1)), 1);
    EXPECT_TRUE(VLong12(-1).IsLess(VLong16(5)) && VLong12(-1).IsEqual(VLong16(-1)));

    VLong12 null(3);
    null.SetNull(true);
    EXPECT_TRUE(null.Clone()->IsNull());
    EXPECT_EQ(null.Clone()->GetDataSize(), 12u);
}

TEST(Money, ScalesWholeAmounts) {
    VMoney money;
    money.FromLong(12);
    EXPECT_EQ(Digits(*money.Clone()), L"120000");
    // Both sides are scaled by 10000: 120000 is less than 130000, whereas an unscaled 13 would
    // give 1.
    EXPECT_EQ(money.CompareTo(VMoney(VLong12(13))), -1);
    money.FromReal(12.9);
    EXPECT_EQ(Digits(money), L"12");
}

}  // namespace
}  // namespace oldpack
