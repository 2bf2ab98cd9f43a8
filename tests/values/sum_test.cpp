/*
 * Adds random amounts with up to four decimals through VSum and compares the totals for exact
 * equality with integer arithmetic. AnyAmounts draws whole numbers, whose int64_t total is exact,
 * and the tests divide by the scale only when they hand an amount to VSum or compute the expected
 * total. Further tests cover large numbers that cancel out, infinities and overflow.
 */
#include "values/sum.h"

#include <gtest/gtest.h>

#include <limits>
#include <numeric>
#include <random>
#include <vector>

namespace {

using namespace oldpack;

/// Whole numbers, which `scale` makes amounts with decimals.
std::vector<int64_t> AnyAmounts(std::mt19937& random, double scale) {
    std::vector<int64_t> amounts(2 + random() % (random() % 10 == 0 ? 5000 : 400));
    const bool can_be_negative = random() % 2 == 0;
    const bool are_equal = random() % 5 == 0;
    for (int64_t& amount : amounts) {
        const double size = std::pow(10, random() % 8);
        // An amount stays below 10^7 * 10^4 = 10^11, so 5001 of them stay below 5.1 * 10^14. That
        // is under 2^53, so the expected sum converts to double without loss.
        amount = static_cast<int64_t>(random() / 0x1p32 * size * scale);
        if (can_be_negative && random() % 2 == 0) amount = -amount;
        // The first amount has its size and sign by the time the later ones copy it.
        if (are_equal) amount = amounts.front();
    }
    // A ledger that balances, or that is off by one in its last digit.
    if (random() % 3 == 0)
        amounts.push_back(random() % 2 - std::accumulate(amounts.begin(), amounts.end(), int64_t{0}));
    return amounts;
}

// 365 amounts of 19.99 came to 7296.3499999999, and 80 of 100 yearly totals were off.
TEST(Sum, IsThatOfTheAmountsToItsLastBit) {
    std::mt19937 random(1);
    for (int round = 0; round < 2000; ++round) {
        const double scale = std::pow(10, round % 5);
        const std::vector<int64_t> amounts = AnyAmounts(random, scale);
        VSum one_by_one;
        VSum groups[3];
        for (const int64_t amount : amounts) {
            one_by_one.Add(static_cast<double>(amount) / scale);
            groups[random() % 3].Add(static_cast<double>(amount) / scale);
        }
        // The order matters: group 0 must hold group 1 before it goes into group 2, which then has
        // the amounts of all three.
        groups[0].Add(groups[1]);
        groups[2].Add(groups[0]);
        const int64_t sum = std::accumulate(amounts.begin(), amounts.end(), int64_t{0});
        ASSERT_EQ(one_by_one.Total(), static_cast<double>(sum) / scale) << "round " << round;
        ASSERT_EQ(groups[2].Total(), static_cast<double>(sum) / scale) << "round " << round;
    }
}

// Rounding alone would make -67108864 of the sum.
TEST(Sum, OfAtomsThatBalanceIsZero) {
    VSum sum;
    // Near 10^24 neighbouring doubles lie 2^27 apart, so a rest of 67108864 is half a step of the
    // largest number here.
    for (const double atoms : {-9.983e23, 2.966e23, 7.017e23}) sum.Add(atoms);
    EXPECT_EQ(sum.Total(), 0);
}

TEST(Sum, HasNoEndWhereItsNumbersHaveNone) {
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    VSum sum;
    for (const double number : {1.5, kInfinity, -2.0}) sum.Add(number);
    EXPECT_EQ(sum.Total(), kInfinity);
    sum.Add(-kInfinity);
    // NaN is unequal even to itself, so EXPECT_EQ could not check this.
    EXPECT_TRUE(std::isnan(sum.Total()));
    EXPECT_EQ(SumOf(1e308, 1e308), kInfinity);
    EXPECT_EQ(SumOf(1e308, -0.9e308), 1e308 - 0.9e308);
}

}  // namespace
