/*
 * Checks how ranges, lists of ranges and cell names follow inserted, deleted and moved lines, and
 * how an index of rectangles finds its entries. Tables of spans give the expected results for
 * columns and rows alike, while the index is compared with a plain scan over random ranges.
 */
#include "model/cells/range.h"

#include <gtest/gtest.h>

#include <random>

#include "model/cells/cell_names.h"
#include "model/cells/range_list.h"
#include "model/cells/sheet_change.h"
#include "model/stored_form.h"
#include "views/grid/rect_index.h"

namespace {

constexpr int32_t kEnd = kEndOfSheet;

struct SpanCase {
    int32_t first, last;
    int32_t new_first, new_last;
};

void ExpectSpans(void (*change)(tsRange&, const tsLineSpan&), std::initializer_list<SpanCase> cases) {
    for (const Axis axis : kBothAxes) {
        for (const SpanCase& c : cases) {
            const tsRange block{1, 1, 10, 10};
            tsRange range = block.WithSpan(axis, c.first, c.last);
            change(range, {axis, 3, 2});
            EXPECT_EQ(range, block.WithSpan(axis, c.new_first, c.new_last)) << c.first << " to " << c.last;
        }
    }
}

TEST(Range, FollowsTwoLinesInsertedAtTheThird) {
    // A range that starts at 3 keeps its start and widens. An end at kEnd stays there, and one at
    // kEnd - 1 stops at kEnd instead of passing it.
    ExpectSpans(InsertInRange,
                {{3, 5, 3, 7}, {4, 6, 6, 8}, {1, 2, 1, 2}, {4, kEnd, 6, kEnd}, {1, kEnd - 1, 1, kEnd}});
}

TEST(Range, FollowsTheDeletionOfTheThirdAndFourthLine) {
    // An end among the deleted lines moves to the edge of the gap: 4 to 8 becomes 3 to 6, and 2 to
    // 3 becomes 2 to 2. A span wholly deleted becomes 0 to 0.
    ExpectSpans(DeleteFromRange, {{5, 8, 3, 6},
                                  {4, 8, 3, 6},
                                  {2, 6, 2, 4},
                                  {2, 3, 2, 2},
                                  {3, 4, 0, 0},
                                  {1, 2, 1, 2},
                                  {2, kEnd, 2, kEnd}});
}

TEST(RangeList, DropsDeletedRangesAndKeepsTheOrder) {
    tsRangeList list({{1, 3, 5, 4}, {1, 9, 1, 9}, {2, 3, 2, 3}, {1, 1, 1, 5}});
    list.DeleteLines({Axis::kRows, 3, 2});
    EXPECT_EQ(list, tsRangeList({{1, 7, 1, 7}, {1, 1, 1, 3}}));
}

TEST(RangeList, StoredForm) {
    const tsRangeList list({{1, 2, -1, -1}});
    const Bytes stored = StoredForm(list);
    EXPECT_EQ(stored,
              Bytes({0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 2, 255, 255, 255, 255, 255, 255, 255, 255}));
    EXPECT_EQ(ReadBack<tsRangeList>(stored), tsRangeList({{1, 2, 2048, 65535}}));
    ExpectDamageIsRefused(list);
}

TEST(RectIndex, FindsWhatAScanFinds) {
    std::mt19937 random(1);
    const auto random_range = [&] {
        tsRange range;
        for (const Axis axis : kBothAxes) {
            range.First(axis) = static_cast<int32_t>(random() % 200) - 3;
            // About one range in nine runs to the end of the sheet; the others span 1 to 128
            // lines.
            range.Last(axis) = random() % 9 == 0 ? kEnd : range.First(axis) + random() % (1 << random() % 8);
        }
        return range;
    };

    VRectIndex<int> index;
    std::map<int, tsRange> all;
    for (int key = 0; key < 600; ++key) {
        index.Add(all[key] = random_range(), key);
        // At 2, 5, 8 and so on the key before goes, handed over with the range it was added under.
        if (key % 3 == 2) index.Remove(all.extract(key - 1).mapped(), key - 1);

        const tsRange block = random_range();
        // Multisets also show a key that is reported twice.
        std::multiset<int> found, expected;
        index.ForEachIntersecting(block, [&](const tsRange&, int met) { found.insert(met); });
        for (const auto& [held, range] : all) {
            if (range.Intersects(block)) expected.insert(held);
        }
        ASSERT_EQ(found, expected);
    }
}

tsCellNameList SomeNames() {
    tsCellNameList names;
    names.Add({{2, 2}, L"total"});
    names.Add({{1, 1}, L"Rate"});
    names.Add({{3, 1}, L"net"});
    names.Add({{1, 1}, L"base"});
    return names;
}

TEST(CellNames, AreFoundWithoutRegardToCase) {
    tsCellNameList names = ReadBack<tsCellNameList>(StoredForm(SomeNames()));
    EXPECT_EQ(names.FindCellByName(L"TOTAL"), (tsCellPosition{2, 2}));
    EXPECT_EQ(names.FindCellByName(L"tot"), std::nullopt);
    EXPECT_EQ(names.GetNameOfCell({1, 1}).ToWide(), L"base");
    names.RemoveNamesOfCell({1, 1});
    EXPECT_EQ(names.GetNames().size(), 2u);
    names.Add({{2, 2}, L"all"});
    EXPECT_EQ(names.GetNameOfCell({2, 2}).ToWide(), L"all");
    ExpectDamageIsRefused(names);
}

TEST(CellNames, FollowTheirCells) {
    tsCellNameList names = SomeNames();
    EXPECT_EQ(names.GetNameOfCell({3, 1}).ToWide(), L"net");
    names.FollowLines(tsInsertion{{Axis::kColumns, 2, 2}});
    EXPECT_EQ(names.GetNameOfCell({5, 1}).ToWide(), L"net");
    // The insertion pushed total from column 2 to 4, so it goes with columns 3 and 4, while net
    // comes back from 5 to 3.
    names.FollowLines(tsDeletion{{Axis::kColumns, 3, 2}});
    EXPECT_EQ(names.FindCellByName(L"rate"), (tsCellPosition{1, 1}));
    EXPECT_EQ(names.FindCellByName(L"total"), std::nullopt);
    EXPECT_EQ(names.FindCellByName(L"net"), (tsCellPosition{3, 1}));

    names = SomeNames();
    // The third range is what the move overwrites, so Rate and base in A1 go, and net moves from
    // column 3 to 2.
    names.MoveNames({{2, 1, 9, 1}, {1, 1, 8, 1}, {1, 1, 1, 1}}, {9, 9});
    // This would put total into column 10, beyond the grid end of 9, so it is dropped.
    names.MoveNames({{2, 2, 2, 2}, {10, 2, 10, 2}, {}}, {9, 9});
    ASSERT_EQ(names.GetNames().size(), 1u);
    EXPECT_EQ(names.FindCellByName(L"net"), (tsCellPosition{2, 1}));
}

}  // namespace
