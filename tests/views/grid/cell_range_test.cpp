/*
 * Pins down the arithmetic of cell ranges, of lists of ranges and of column names. Single ranges
 * are shifted by inserted or deleted lines along both axes, using tables of expected spans. Range
 * lists are checked for exact order after merging and splitting, then against a plain set of cells
 * under random edits. Names are converted in both directions up to the largest column.
 */
#include "views/grid/cell_range.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <set>

#include "views/grid/a1_notation.h"
#include "views/grid/grid_printing.h"

namespace oldpack {
namespace {

constexpr int32_t kEnd = kEndOfSheet;

struct SpanCase {
    int32_t first, last, new_first, new_last;
};

// The other axis stays at 9, so an adjustment made along the wrong axis would show in the
// comparison.
VCellRange Span(Axis axis, int32_t first, int32_t last) {
    return VCellRange{9, 9, 9, 9}.WithSpan(axis, first, last);
}

TEST(CellRange, FollowsThreeLinesInsertedBeforeTheFourth) {
    const SpanCase cases[] = {{1, 3, 1, 3},
                              {1, 5, 1, 5},
                              {1, 8, 1, 11},
                              {4, 6, 7, 9},
                              {1, kEnd, 1, kEnd},
                              {4, kEnd, 7, kEnd},
                              {kEnd - 1, kEnd - 1, kEnd, kEnd}};
    for (Axis axis : kBothAxes) {
        for (const auto& [first, last, new_first, new_last] : cases) {
            VCellRange range = Span(axis, first, last);
            range.AdjustForInserted(axis, 4, 3);
            EXPECT_EQ(range, Span(axis, new_first, new_last));
        }
    }
}

TEST(CellRange, FollowsTheDeletionOfLinesThreeToSeven) {
    const SpanCase cases[] = {{1, 2, 1, 2},  {1, 5, 1, 2}, {4, 6, 0, 0},       {4, 9, 3, 4},
                              {9, 12, 4, 7}, {1, 9, 1, 4}, {5, kEnd, 3, kEnd}, {1, kEnd, 1, kEnd}};
    for (Axis axis : kBothAxes) {
        for (const auto& [first, last, new_first, new_last] : cases) {
            VCellRange range = Span(axis, first, last);
            range.AdjustForDeleted(axis, 3, 5);
            EXPECT_EQ(range, Span(axis, new_first, new_last));
        }
    }
}

TEST(CellRange, IntersectsAndMoves) {
    EXPECT_EQ((VCellRange{1, 1, 4, 4}.Intersection({3, 2, 9, 3})), (VCellRange{3, 2, 4, 3}));
    EXPECT_EQ((VCellRange{1, 1, 4, 4}.Intersection({5, 1, 9, 4})), VCellRange{});
    VCellRange rows = VCellRange::OfLines(Axis::kRows, 2, 3);
    rows.Offset(1, 5);
    // The right edge was already kEnd and stays there, while the left edge and both rows move.
    EXPECT_EQ(rows, (VCellRange{2, 7, kEnd, 8}));
}

TEST(CellRangeList, MergesNeighboursAndSplitsInOrder) {
    VCellRangeList list{{1, 1, 2, 4}};
    VCellRange{3, 1, 4, 4}.AddToRangeList(list);
    VCellRange{2, 2, 3, 3}.AddToRangeList(list);
    EXPECT_EQ(list, (VCellRangeList{{1, 1, 4, 4}}));

    VCellRange{2, 2, 3, 3}.RemoveFromRangeList(list);
    // The hole leaves column 1 at full height, the pieces above and below it in columns 2 and 3,
    // then column 4.
    EXPECT_EQ(list, (VCellRangeList{{1, 1, 1, 4}, {2, 1, 3, 1}, {2, 4, 3, 4}, {4, 1, 4, 4}}));
}

TEST(CellRangeList, HandlesRangesThatReachTheEndOfTheSheet) {
    VCellRangeList list{VCellRange::WholeSheet()};
    VCellRange::OfLines(Axis::kRows, 3, kEnd).RemoveFromRangeList(list);
    EXPECT_EQ(list, (VCellRangeList{{1, 1, kEnd, 2}}));
    VCellRange::OfLines(Axis::kRows, 3, kEnd).AddToRangeList(list);
    EXPECT_EQ(list, VCellRangeList{VCellRange::WholeSheet()});
}

TEST(CellRangeList, CoversExactlyTheCellsAddedAndNotRemoved) {
    constexpr int32_t kSide = 9;
    std::mt19937 random(1);
    const auto any_cell = [&] {
        return VCellPosition{1 + int32_t(random() % kSide), 1 + int32_t(random() % kSide)};
    };
    VCellRangeList list;
    std::set<VCellPosition> cells;
    for (int step = 0; step < 3000; ++step) {
        const VCellRange range = VCellRange::Between(any_cell(), any_cell());
        const bool add = random() % 2 == 0;
        add ? range.AddToRangeList(list) : range.RemoveFromRangeList(list);
        for (int32_t index = 0; index < kSide * kSide; ++index) {
            const VCellPosition cell{1 + index % kSide, 1 + index / kSide};
            if (range.Contains(cell)) add ? void(cells.insert(cell)) : void(cells.erase(cell));
            const auto covers = [cell](const VCellRange& listed) { return listed.Contains(cell); };
            // The count must be 0 or 1, so this also fails when two listed ranges overlap.
            ASSERT_EQ(std::ranges::count_if(list, covers), cells.count(cell)) << "step " << step;
        }
    }
}

TEST(CellNames, ColumnsGoToLettersAndBack) {
    // The letters have no zero digit: Z is 26, AB is 26 + 2 = 28, and ZZ is 26 * 26 + 26 = 702.
    const std::pair<int32_t, std::wstring> names[] = {
        {0, L""}, {1, L"A"}, {26, L"Z"}, {28, L"AB"}, {702, L"ZZ"}, {703, L"AAA"}, {kEnd, L"FXSHRXW"}};
    for (const auto& [column, name] : names) {
        SCOPED_TRACE(name);
        EXPECT_EQ(MakeColumnName(column), name);
        EXPECT_EQ(GetColumnNumber(name), column);
    }
    EXPECT_EQ(GetColumnNumber(L"ab"), 28);
    EXPECT_EQ(GetColumnNumber(L"A1"), 0);
    // One past the largest int32_t column, so the result is 0 rather than a wrapped number.
    EXPECT_EQ(GetColumnNumber(L"FXSHRXX"), 0);
}

TEST(CellNames, ParsesLettersThenDigits) {
    EXPECT_EQ(ParseCellName(L"b12"), (VCellPosition{2, 12}));
    EXPECT_EQ(ParseCellName(L"C"), (VCellPosition{3, 0}));
    EXPECT_EQ(ParseCellName(L""), kNoCell);
    // The last name has row 2^32 + 1, which would pass as row 1 if it wrapped in 32 bits.
    for (const wchar_t* bad : {L"12", L"A1B", L"A-1", L"A4294967297"}) EXPECT_FALSE(ParseCellName(bad));
}

}  // namespace
}  // namespace oldpack
