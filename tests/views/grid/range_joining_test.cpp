/*
 * Compares adding or removing many ranges in one call with doing it range by range, on random
 * input from a fixed seed. The lists must match in order as well, not just in the cells they
 * cover.
 */
#include "views/grid/range_joining.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "views/grid/grid_printing.h"

namespace oldpack {
namespace {

/// Small ranges crowded into a corner, some of them reaching the end of the sheet.
VCellRangeList RandomRanges(std::mt19937& random, bool disjoint) {
    const auto up_to = [&random](int32_t last) { return static_cast<int32_t>(random() % last) + 1; };
    VCellRangeList ranges;
    for (int attempt = 0; attempt < 40; ++attempt) {
        // Starts as one cell; each axis then has a one in four chance to grow, usually by one
        // line.
        VCellRange range = VCellRange::OfCell({up_to(6), up_to(6)});
        for (const Axis axis : kBothAxes) {
            if (up_to(4) == 1) range.Last(axis) = up_to(8) == 1 ? kEndOfSheet : range.Last(axis) + 1;
        }
        const auto overlaps = [&range](const VCellRange& other) { return other.Intersects(range); };
        if (!disjoint || std::ranges::none_of(ranges, overlaps)) ranges.push_back(range);
    }
    return ranges;
}

TEST(RangeJoining, GivesTheListThatAddingOneByOneGives) {
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round) {
        const bool disjoint = round % 4 != 0;
        const VCellRangeList ranges = RandomRanges(random, disjoint);
        // A quarter of the disjoint ranges goes into the starting list unjoined. Overlapping
        // ranges may not, so there the list starts empty.
        const size_t listed = disjoint ? ranges.size() / 4 : 0;
        const std::span<const VCellRange> added = std::span(ranges).subspan(listed);

        VCellRangeList expected(ranges.begin(), ranges.begin() + listed);
        VCellRangeList list = expected;
        for (const VCellRange& range : added) range.AddToRangeList(expected);
        AddAllToRangeList(added, list);
        ASSERT_EQ(list, expected) << "round " << round;
    }
}

TEST(RangeJoining, GivesTheListThatRemovingOneByOneGives) {
    std::mt19937 random(1);
    size_t total = 0;
    for (int round = 0; round < 500; ++round) {
        VCellRangeList expected;
        AddAllToRangeList(round % 4 == 0 ? VCellRangeList{{1, 1, 7, 7}} : RandomRanges(random, true),
                          expected);
        VCellRangeList list = expected;
        VCellRangeList removed = RandomRanges(random, false);
        removed.resize(round % 12);
        // The call may stop early and returns how many ranges it dealt with; only these are then
        // removed one by one.
        removed.resize(RemoveSomeFromRangeList(removed, list, {9, 9}));
        for (const VCellRange& range : removed) {
            range.RemoveFromRangeList(expected);
            // exchange hands over the old list as a temporary and empties expected, so the pieces
            // are joined afresh after each removal.
            AddAllToRangeList(std::exchange(expected, {}), expected);
        }
        ASSERT_EQ(list, expected) << "round " << round;
        total += removed.size();
    }
    // Guards against a call that stops at once, which would make the lists agree trivially; 2734
    // ranges are offered in all.
    EXPECT_GT(total, 1000u);
}

}  // namespace
}  // namespace oldpack
