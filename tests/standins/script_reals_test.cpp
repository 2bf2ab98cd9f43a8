#include <gtest/gtest.h>

#include <bit>
#include <charconv>
#include <cmath>
#include <random>

#include "devhost/script/reals.h"

namespace {

using devhost::PrintedReal;
using devhost::ReadReal;

TEST(ScriptReals, ShortAndLongDecimalsAgreeWithTheLibrary) {
    std::mt19937_64 random(1);
    for (int round = 0; round < 20'000; ++round) {
        std::string word = std::to_string(random()).substr(0, 1 + random() % 18);
        if (random() % 4 != 0) word.insert(1 + random() % word.size(), ".");
        if (random() % 2 != 0) word.insert(0, "-");
        double number = 0;
        std::from_chars(word.data(), word.data() + word.size(), number);
        ASSERT_EQ(std::bit_cast<uint64_t>(ReadReal(word).value()), std::bit_cast<uint64_t>(number)) << word;

        for (const double real : {number, number / 100, std::nextafter(number, 0.0)}) {
            char digits[64];
            char* end = std::to_chars(digits, std::end(digits), real, std::chars_format::fixed).ptr;
            ASSERT_EQ(PrintedReal(real).View(), std::string_view(digits, end));
        }
    }
}

TEST(ScriptReals, Extremes) {
    for (const char* word : {"0", "-0", "0.000001", "9.99e-07", "999999999.999999", "1000000000", "1e+21"})
        EXPECT_EQ(PrintedReal(ReadReal(word).value()).View(), word);
    for (const char* word : {"", "-", ".", "--1", "1.2.3", "1-", "+1", "inf", "1e999"})
        EXPECT_FALSE(ReadReal(word)) << word;
}

}  // namespace
