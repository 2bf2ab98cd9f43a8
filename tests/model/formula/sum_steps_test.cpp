/*
 * Checks that summing numbers in steps of a total's magnitude gives the same bits as AddInOrder
 * does, or is refused. The first test splits random numbers between two accumulators of one
 * magnitude, merges them and adds the result to the total. AddTo returning false must leave that
 * total as it was. The second test covers totals that have no magnitude and numbers that make
 * AddTo refuse.
 */
#include "model/formula/memos/sum_steps.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <functional>
#include <random>
#include <vector>

namespace {

TEST(SumSteps, MoveATotalAsAddingEachNumberWould) {
    std::mt19937_64 random(1);
    const auto up_to = [&](uint64_t last) { return static_cast<double>(random() % (last + 1)); };
    const auto any_sign = [&](double number) { return random() % 2 == 0 ? number : -number; };
    const std::function<double()> sources[] = {
        [&] { return up_to(100'000); },
        [&] { return up_to(100'000) / 100; },
        // Nearly all of these leave the total's magnitude, or lie halfway between two of its neighbours.
        [&] { return any_sign(std::ldexp(up_to(UINT64_MAX - 1), -static_cast<int>(random() % 100))); },
        [&] { return any_sign(std::ldexp(up_to(3), -static_cast<int>(random() % 54))); },
    };
    int moved[std::size(sources)] = {};
    constexpr int kRounds = 40'000;
    for (int round = 0; round < kRounds; ++round) {
        // The four sources take turns, 10,000 rounds apiece.
        const size_t source = round % std::size(sources);
        std::vector<double> numbers(1 + random() % 64);
        for (double& number : numbers) number = sources[source]();
        const double total = any_sign(up_to(1'000'000'000) / (random() % 2 == 0 ? 1 : 100));
        const double magnitude = tsSumSteps::MagnitudeOf(total);
        if (magnitude == 0) continue;

        const std::span all(numbers);
        // This is at most size - 1, so the first part may be empty but the second never is.
        const size_t half = random() % numbers.size();
        tsSumSteps steps(magnitude);
        tsSumSteps others(magnitude);
        steps.Add(all.first(half));
        others.Add(all.subspan(half));
        steps.Add(others);
        double sum = total;
        if (!steps.AddTo(sum)) {
            ASSERT_EQ(sum, total);
            continue;
        }
        ++moved[source];
        ASSERT_EQ(std::bit_cast<uint64_t>(sum), std::bit_cast<uint64_t>(AddInOrder(total, numbers)))
            << "round " << round;
    }
    // Refusing everything would pass the loop, so a share of rounds must succeed: over 5,000 of
    // 10,000 for the plain numbers, over 100 for the awkward ones.
    for (const int source : {0, 1}) EXPECT_GT(moved[source], kRounds / 4 / 2);
    for (const int source : {2, 3}) EXPECT_GT(moved[source], 100);
}

TEST(SumSteps, LeaveTotalsWithoutAMagnitudeAlone) {
    for (const double total : {0.0, -0.0, 5e-324, 0x1p-1000, 0x1p+1020, HUGE_VAL, std::nan("")})
        EXPECT_EQ(tsSumSteps::MagnitudeOf(total), 0);
    for (const double number : {HUGE_VAL, std::nan(""), 1e300}) {
        tsSumSteps steps(1024);
        steps.Add({&number, 1});
        double total = 1025;
        EXPECT_FALSE(steps.AddTo(total));
    }
}

}  // namespace
