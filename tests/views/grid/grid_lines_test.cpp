#include "views/grid/grid_lines.h"

#include <gtest/gtest.h>

#include <random>

#include "views/grid/line_fitting.h"

namespace oldpack {
namespace {

using enum Zoom;

class GridLines : public testing::Test {
protected:
    GridLines() { lines_.SetCount(10); }

    std::vector<int32_t> Sizes() const {
        std::vector<int32_t> sizes;
        for (int32_t line = 1; line <= lines_.GetCount(); ++line)
            sizes.push_back(lines_.GetSize(line, kUnzoomed));
        return sizes;
    }

    VGridLines lines_{Axis::kColumns, 80};
};

TEST_F(GridLines, StopsAtTheShownCount) {
    lines_.SetShownCount(4);
    EXPECT_EQ(lines_.GetStart(0, kUnzoomed), -80);
    EXPECT_EQ(lines_.GetStart(3, kUnzoomed), 160);
    EXPECT_EQ(lines_.GetStart(5, kUnzoomed), 0);
    EXPECT_EQ(lines_.GetSize(5, kUnzoomed), 0);
    EXPECT_EQ(lines_.LineAt(80, kUnzoomed), 2);
    EXPECT_EQ(lines_.LineAt(-1, kUnzoomed), 0);
    // Four shown lines of 80 end at 320, which is already outside; 0 means that no line was hit.
    EXPECT_EQ(lines_.LineAt(320, kUnzoomed), 0);
    EXPECT_EQ(lines_.LineAtClamped(-1, kUnzoomed), 1);
    EXPECT_EQ(lines_.LineAtClamped(320, kUnzoomed), 4);
    EXPECT_EQ(lines_.AreShown(1, 4), ShownState::kAll);
    EXPECT_EQ(lines_.AreShown(4, 5), ShownState::kMixed);
    EXPECT_EQ(lines_.AreShown(5, 6), ShownState::kNone);
}

TEST_F(GridLines, KeepsARecordOnlyWhileTheLineDiffersFromTheDefaults) {
    EXPECT_FALSE(lines_.SetSize(2, 80));
    lines_.SetShown(3, false);
    lines_.SetSize(4, 25);
    lines_.SetSizeLimits(5, {10, kNoLimit});
    EXPECT_EQ(lines_.GetStoredLines().GetCount(), 3u);
    EXPECT_EQ(lines_.GetSizeLimits(4, kUnzoomed), VSizeLimits{});
    EXPECT_EQ(lines_.GetSizeLimits(6, kUnzoomed), (VSizeLimits{0, 32000}));

    lines_.SetShown(3, true);
    // The size 0xFFFF gives the line back to the default, which lets its record go.
    lines_.SetSize(4, 0xFFFF);
    lines_.SetSizeLimits(5, {});
    EXPECT_TRUE(lines_.GetStoredLines().IsEmpty());
}

TEST_F(GridLines, ARecordTakesItsSizeAlong) {
    lines_.SetSize(2, 25);
    lines_.PutLine(4, lines_.PutLine(2, nullptr));
    EXPECT_EQ(lines_.GetStart(4, kUnzoomed), 240);
    EXPECT_EQ(lines_.GetEnd(4, kUnzoomed), 265);
}

TEST_F(GridLines, PositionsAndHitTestsAgreeWithAddingUpTheSizes) {
    // The fixed seed makes a failing step repeatable.
    std::mt19937 random(3);
    const auto pick = [&](int32_t count) { return static_cast<int32_t>(random() % count); };
    lines_.SetCount(60);
    for (int step = 0; step < 1500; ++step) {
        const int32_t line = 1 + pick(60);
        switch (pick(8)) {
            case 0: lines_.SetSize(0, pick(3) * 7); break;
            case 1: lines_.SetZoomFactor(0.25 + pick(8) * 0.35); break;
            case 2: lines_.InsertStored(line, 1 + pick(4)); break;
            case 3: lines_.DeleteStored(line, 1 + pick(4)); break;
            case 4: lines_.SetShown(line, pick(2) == 0); break;
            default: lines_.SetSize(line, pick(30) - 1); break;
        }
        int32_t position = 0;
        int32_t shown = 0;
        const std::vector<VLineSpan> spans = lines_.GetSpans(1, kEndOfSheet);
        auto span = spans.begin();
        for (int32_t each = 1; each <= 60; ++each) {
            ASSERT_EQ(lines_.GetStart(each, kZoomed), position) << "step " << step;
            // Counted before the size check, since a line of size 0 may still be shown.
            shown += lines_.IsShown(each);
            const int32_t size = lines_.GetSize(each, kZoomed);
            // A line without size cannot be hit and has no span, but its start was still checked
            // above.
            if (size == 0) continue;
            ASSERT_EQ(lines_.LineAt(position, kZoomed), each);
            ASSERT_EQ(lines_.LineAt(position + size - 1, kZoomed), each);
            ASSERT_EQ(span++->line, each);
            position += size;
        }
        ASSERT_EQ(span, spans.end());
        ASSERT_EQ(lines_.CountShown(1, 99), shown);
    }
}

TEST_F(GridLines, PositionsSaturateOnTheLargestGrid) {
    constexpr int32_t kLargest = 268'435'455;
    lines_.SetCount(kLargest);
    lines_.SetSize(0, kLargestLineSize);
    lines_.SetZoomFactor(10);
    EXPECT_EQ(lines_.GetExtent(kZoomed), kLargestPosition);
    // The start is clamped, then the line's own zoomed size of 32000 * 10 is added on top.
    EXPECT_EQ(lines_.GetEnd(kLargest, kZoomed), kLargestPosition + 320'000);
    EXPECT_EQ(lines_.LineAt(INT32_MAX, kZoomed), 6711);
}

TEST_F(GridLines, DistributesAChangeInProportionWithinTheLimits) {
    lines_.SetCount(4);
    DistributeAfter(lines_, 1, -10);
    EXPECT_EQ(Sizes(), (std::vector{80, 77, 78, 75}));

    lines_.SetSizeLimits(1, {kNoLimit, 85});
    DistributeAfter(lines_, 0, 100);
    EXPECT_EQ(Sizes(), (std::vector{85, 100, 96, 129}));

    DistributeAfter(lines_, 3, -500);
    EXPECT_EQ(Sizes().back(), 0);
}

}  // namespace
}  // namespace oldpack
