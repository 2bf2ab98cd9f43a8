/*
 * Checks a holder for one cell value, which takes over a value and gives it back as a real, a view
 * or a copy. Reals must come back bit for bit, other values stay what they were, and an empty
 * holder gives nothing.
 */
#include "model/cells/held_value.h"

#include <gtest/gtest.h>

#include "values/strings/text.h"

namespace {

TEST(HeldValue, KeepsEveryBitOfAReal) {
    // Both zeros, the extremes, both infinities, and NaNs whose inverse would be null or an address.
    const uint64_t patterns[] = {0,
                                 0x8000000000000000,
                                 1,
                                 0xFFEFFFFFFFFFFFFF,
                                 0x7FF0000000000000,
                                 0xFFF0000000000000,
                                 0x7FF8000000000000,
                                 0xFFF8000000000000,
                                 0xFFFFFFFFFFFFFFFF,
                                 0xFFFFFFFFFFFF0000};
    for (const uint64_t bits : patterns) {
        const tsHeldValue held(std::make_unique<VReal>(std::bit_cast<double>(bits)));
        ASSERT_EQ(held.GetKind(), ValueKind::kReal) << std::hex << bits;
        for (const double read : {*held.GetReal(), held.GetView()->GetReal(), held.GetCopy()->GetReal()}) {
            // Bits are compared, since 0.0 equals -0.0 and a NaN is unequal even to itself.
            EXPECT_EQ(std::bit_cast<uint64_t>(read), bits);
        }
    }
}

TEST(HeldValue, HoldsOtherValuesAsTheyAre) {
    tsHeldValue held(std::make_unique<VText>(L"12"));
    EXPECT_FALSE(held.GetReal());
    EXPECT_EQ(TextOf(*held.GetView()), L"12");

    auto null = std::make_unique<VReal>(3);
    // A null real must stay null, which its number 3 alone would not tell.
    null->SetNull(true);
    held = tsHeldValue(std::move(null));
    EXPECT_TRUE(held.GetView()->IsNull());

    held = {};
    EXPECT_FALSE(held || held.GetView() || held.GetCopy());
}

}  // namespace
