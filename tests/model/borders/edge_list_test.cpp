/*
 * Checks the list that keeps a sheet's border lines as ranges of edges, apart for each axis. Edge
 * n lies before column or row n, so the closing line of a range that ends at 4 is kept at 5.
 * Ranges read left, top, right, bottom. An edge set later wins and cuts the older ones around it,
 * and insertions, deletions and moves carry edges along.
 */
#include "model/borders/edge_list.h"

#include <gtest/gtest.h>

#include "model/stored_form.h"

namespace {

using Ranges = std::vector<tsRange>;

constexpr tsBorderLine kThin{1, 0, 0, 0};
constexpr tsBorderLine kThick{3, 255, 0, 0};
// A group holds the first line, the inner lines and the last line along one axis; here the inner
// ones are unset.
constexpr tsBorderGroup kOuterLines{kThin, {}, kThin};
constexpr tsBorders kBox{{kOuterLines, kOuterLines}};
constexpr tsCellPosition kGridEnd{20, 20};

Ranges RangesOf(const tsEdgeList& list, Axis between) {
    Ranges ranges;
    list.GetEdges(between).ForEach([&](const tsRangeEdge& edge) { ranges.push_back(edge.range); });
    return ranges;
}

TEST(Borders, AllLinesOfARecordAreErasedAndColouredAtOnce) {
    tsBorders borders;
    SetBordersToNone(borders);
    borders[kBorderTop] = kThick;
    // Lines without a style are coloured too, and the styles stay as they were.
    SetBordersColor(borders, 0x00FF00);
    for (const tsBorderSide side : kBorderSides) {
        SCOPED_TRACE(static_cast<int>(side));
        EXPECT_EQ(borders[side].style != kBorderNone, side == kBorderTop);
        EXPECT_EQ(GetBorderColorCode(borders[side]), 0x00FF00u);
    }
}

TEST(EdgeList, ANewLineCutsTheOldOnes) {
    tsEdgeList list;
    list.SetEdges(Axis::kRows, {1, 1, 5, 5}, kThin);
    list.SetEdges(Axis::kRows, {2, 2, 3, 3}, kThick);
    // The thin block is cut into what lies left, right, above and below of the thick one, and the
    // new edge goes to the end.
    EXPECT_EQ(RangesOf(list, Axis::kRows),
              Ranges({{1, 1, 1, 5}, {4, 1, 5, 5}, {2, 1, 3, 1}, {2, 4, 3, 5}, {2, 2, 3, 3}}));
    list.SetEdges(Axis::kRows, {3, 3, 9, 9}, {kBorderNone});
    EXPECT_EQ(list.GetLineAt(Axis::kRows, {3, 2}), kThick);
    EXPECT_EQ(list.GetLineAt(Axis::kRows, {3, 3}), tsBorderLine());
}

TEST(EdgeList, EqualLinesOfAGroupShareOneEdge) {
    const std::pair<tsBorderGroup, Ranges> cases[] = {
        {{kThin, kThin, kThin}, {{2, 2, 5, 3}}},
        {{kThin, kThin, {}}, {{2, 2, 4, 3}}},
        {{kThick, kThin, kThin}, {{2, 2, 2, 3}, {3, 2, 5, 3}}},
        {{kThin, kThick, kThin}, {{2, 2, 2, 3}, {3, 2, 4, 3}, {5, 2, 5, 3}}},
        {{}, {}},
    };
    for (const auto& [group, ranges] : cases) {
        tsEdgeList list;
        // The first line lies at 2, the inner ones at 3 and 4 and the last at 5. Neighbours with
        // equal lines become one edge, so three equal ones give 2 to 5.
        list.ApplyBorders({2, 2, 4, 3}, {{group, {}}});
        EXPECT_EQ(RangesOf(list, Axis::kColumns), ranges);
    }
}

TEST(EdgeList, CollectsTheCommonLineOfManyEdges) {
    tsEdgeList list;
    // The columns run fastest: i = 31 gives column 2, row 2.
    for (int32_t i = 0; i < 900; ++i)
        list.SetEdges(Axis::kColumns, tsRange::OfCell({1 + i % 30, 1 + i / 30}), kThick);
    const tsBorders covered = list.CollectBorders(Ranges{{1, 1, 30, 30}});
    EXPECT_EQ(covered[kBorderRight], kThick);
    EXPECT_EQ(covered[kBorderTop].style, kBorderNone);
    EXPECT_FALSE(list.CollectBorders(Ranges{{1, 1, 2, 2}, {30, 30, 31, 30}})[kBorderLeft].IsSet());
}

TEST(EdgeList, LinesFollowInsertionsAndDeletions) {
    tsEdgeList list;
    for (const tsRange range : {tsRange{3, 1, 3, 1}, {2, 2, 4, 2}, {4, 3, 4, 3}, {5, 4, 5, 4}}) {
        list.SetEdges(Axis::kColumns, range, kThin);
    }
    list.SetEdges(Axis::kRows, {3, 1, 3, 1}, kThin);

    tsEdgeList inserted = list;
    inserted.InsertLines({Axis::kColumns, 3, 2});
    EXPECT_EQ(RangesOf(inserted, Axis::kColumns),
              Ranges({{3, 1, 3, 1}, {2, 2, 6, 2}, {6, 3, 6, 3}, {7, 4, 7, 4}}));
    EXPECT_EQ(RangesOf(inserted, Axis::kRows), Ranges({{3, 1, 5, 1}}));

    list.DeleteLines({Axis::kColumns, 3, 2});
    EXPECT_EQ(RangesOf(list, Axis::kColumns), Ranges({{3, 1, 3, 1}, {2, 2, 3, 2}, {3, 4, 3, 4}}));
    EXPECT_EQ(RangesOf(list, Axis::kRows), Ranges());
}

TEST(EdgeList, ARunOfLinesFollowsItsCellsHoweverItIsCutIntoEdges) {
    const auto lines_of = [](const tsEdgeList& list) {
        std::string lines;
        for (const Axis between : kBothAxes) {
            for (int32_t row = 1; row <= 12; ++row)
                lines += list.GetLineAt(between, {2, row}).IsSet() ? 'x' : '.';
        }
        return lines;
    };
    for (int32_t cut = 3; cut <= 7; ++cut) {
        for (int32_t row = 1; row <= 8; ++row) {
            tsEdgeList whole, in_parts;
            for (const Axis between : kBothAxes) {
                whole.SetEdges(between, {1, 3, 4, 7}, kThin);
                // At cut 3 this range ends before it starts and must add no line.
                in_parts.SetEdges(between, {1, 3, 4, cut - 1}, kThin);
                // The two parts differ in width, but both cover column 2, the one whose lines are
                // compared.
                in_parts.SetEdges(between, {2, cut, 4, 7}, kThin);
            }
            tsEdgeList without_rows = whole, in_parts_without_rows = in_parts;
            whole.InsertLines({Axis::kRows, row, 2});
            in_parts.InsertLines({Axis::kRows, row, 2});
            EXPECT_EQ(lines_of(in_parts), lines_of(whole)) << "cut at " << cut << ", inserted at " << row;
            without_rows.DeleteLines({Axis::kRows, row, 2});
            in_parts_without_rows.DeleteLines({Axis::kRows, row, 2});
            EXPECT_EQ(lines_of(in_parts_without_rows), lines_of(without_rows))
                << "cut at " << cut << ", deleted at " << row;
        }
    }
}

TEST(EdgeList, OfTwoLinesThatMeetInADeletionTheLaterStays) {
    tsEdgeList list;
    list.SetEdges(Axis::kRows, {2, 4, 3, 9}, kThin);
    list.SetEdges(Axis::kRows, {1, 1, 2, 3}, kThick);
    list.DeleteLines({Axis::kRows, 3, 1});
    EXPECT_EQ(RangesOf(list, Axis::kRows), Ranges({{3, 3, 3, 8}, {2, 4, 2, 8}, {1, 1, 2, 3}}));
    EXPECT_EQ(list.GetLineAt(Axis::kRows, {2, 3}), kThick);
}

TEST(EdgeList, ABoxMovesWithItsCells) {
    const struct {
        tsRange source;
        tsCellPosition destination;
        tsMoveKind kind;
        tsRange box;
    } cases[] = {
        {{3, 3, 4, 4}, {7, 8}, tsMoveKind::kBlock, {7, 8, 8, 9}},
        {{2, 3, 20, 4}, {1, 3}, tsMoveKind::kDeleteShiftLeft, {2, 3, 3, 4}},
        {{3, 2, 4, kEndOfSheet}, {3, 5}, tsMoveKind::kInsertShiftDown, {3, 6, 4, 7}},
    };
    for (const auto& c : cases) {
        tsEdgeList moved, expected;
        moved.ApplyBorders({3, 3, 4, 4}, kBox);
        moved.MoveCells(c.source, c.destination, c.kind, kGridEnd);
        expected.ApplyBorders(c.box, kBox);
        // Equal bytes ask for the same edges in the same order, not just for lines that look
        // alike.
        EXPECT_EQ(StoredForm(moved), StoredForm(expected));
    }
}

TEST(EdgeList, ClearingTakesTheClosingLinesToo) {
    tsEdgeList list;
    list.SetEdges(Axis::kColumns, {1, 1, 10, 10}, kThin);
    list.ClearRange({2, 2, 3, 3});
    for (int32_t i = 0; i < 100; ++i) {
        const tsCellPosition cell{1 + i / 10, 1 + i % 10};
        // The two sides must differ: a line is left exactly where the cleared area does not reach,
        // and that area takes in column 4 for the closing line of column 3.
        EXPECT_NE(list.GetLineAt(Axis::kColumns, cell).IsSet(), (tsRange{2, 2, 4, 3}).Contains(cell));
    }
}

TEST(EdgeList, WidensButNeverNarrowsTheUsedExtent) {
    tsEdgeList list;
    list.ApplyBorders({2, 2, 6, 30}, kBox);
    tsCellPosition last_used{1, 20};
    // The closing line at column 7 counts for column 6, and the box's rows, which go on to 30, are
    // held to the 20 of the area given.
    list.WidenExtent(last_used, {1, 1, 20, 20}, {40, 40});
    EXPECT_EQ(last_used, (tsCellPosition{6, 20}));

    // A line under B4:C4, as for a name to be filled in, and a box up to the end of what is printed.
    tsEdgeList underlined;
    underlined.SetEdges(Axis::kRows, {2, 5, 3, 5}, kThick);
    tsCellPosition last = {1, 1};
    underlined.WidenExtent(last, {1, 1, 20, 20}, {40, 40});
    EXPECT_EQ(last, (tsCellPosition{3, 4}));
    last = {1, 1};
    list.WidenExtent(last, {1, 1, 6, 30}, {40, 40});
    EXPECT_EQ(last, (tsCellPosition{6, 30}));
}

TEST(EdgeList, StoredForm) {
    tsEdgeList list;
    list.SetEdges(Axis::kColumns, {1, 2, 3, 4}, kThick);
    const Bytes stored{0, 1, 0, 0, 0, 0, 0, 0, 0, 1, 3, 255, 0, 0, 0,
                       0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0,   0, 0, 4};
    EXPECT_EQ(StoredForm(list), stored);
    EXPECT_EQ(ReadBack<tsEdgeList>(stored).GetLineAt(Axis::kColumns, {3, 4}), kThick);
    ExpectDamageIsRefused(list);
}

}  // namespace
