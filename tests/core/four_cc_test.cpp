/*
 * Checks that FourCC packs four characters into one 32-bit number.
 */
#include "abi/four_cc.h"

#include <gtest/gtest.h>

TEST(FourCC, PutsTheFirstCharacterInTheHighestByte) {
    EXPECT_EQ(FourCC("TESS"), 0x54455353u);
    EXPECT_EQ(FourCC("\xA9xyz"), 0xA978797Au);
}
