/*
 * Feeds the same numbers to the sorted blocks and to a std::multiset, erases some on the way and
 * compares lookups and visits in order.
 */
#include "views/grid/sorted_blocks.h"
#include "core/framework.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

TEST(SortedBlocks, AgreeWithAMultisetInEveryOrderOfArrival) {
    std::mt19937 random(1);
    VSortedBlocks<int> blocks;
    std::multiset<int> expected;
    const auto expect_same_from = [&](int first) {
        std::vector<int> found;
        blocks.VisitFrom(first, [&](int item) {
            found.push_back(item);
            return true;
        });
        ASSERT_EQ(found, std::vector(expected.lower_bound(first), expected.end()));
    };

    for (int step = 0; step < 2000; ++step) {
        // Two rising runs, a falling one, one value again and again, and scattered ones.
        for (const int item : {step, 9000 + step, 6000 - step, 7000, static_cast<int>(random() % 9000)}) {
            blocks.Insert(item);
            expected.insert(item);
        }
        const auto item = static_cast<int>(random() % 12000);
        ASSERT_EQ(blocks.Contains(item), expected.contains(item));
        // Takes out one copy at most, as extract does, and has no effect if the item is absent.
        blocks.Erase(item);
        expected.extract(item);
        if (step % 100 == 0) expect_same_from(item);
    }
    expect_same_from(0);
    expect_same_from(7000);
    for (const int item : expected) blocks.Erase(item);
    EXPECT_TRUE(blocks.IsEmpty());
}

}  // namespace
