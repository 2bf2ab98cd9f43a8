/*
 * Exercises a splitter that divides a scrolled view into columns and rows of panes. The fixture
 * starts with one pane in a root of 200 by 300, and the tests split, resize, scroll and remove
 * panes from there. The bar between two panes takes 5 pixels, so two columns share the splitter's
 * width less 5. A pane index gives the column first, then the row.
 */
#include "views/splitters/pane_splitter.h"

#include <gtest/gtest.h>

#include "support/canvas_view.h"
#include "views/grid/grid_printing.h"
#include "views/input/click.h"

namespace oldpack {
namespace {

using enum Axis;
using Sizes = std::vector<int32_t>;

class PaneSplitter : public testing::Test {
protected:
    PaneSplitter() {
        auto* pane = new VSplittedPane(&splitter_);
        // The pane needs its view, and the splitter its pane, before View can reach them to set
        // the content size below.
        pane->SetScrolledView(&pane->MakeSubFrame<VScrolledView>(), Relayout::kYes);
        splitter_.SetFirstPane(*pane, Relayout::kYes);
        for (Axis axis : kBothAxes) splitter_.SetScrollBars(axis, true, Relayout::kYes);
        View(kFirstPane).SetContentSize(2000, 2000, Relayout::kYes, RedrawMode::kNone);
    }

    // The pane must exist, since the result of FindPane is dereferenced unchecked.
    VScrolledView& View(VPaneIndex pane) const { return *splitter_.FindPane(pane)->GetScrolledView(); }
    VScrollBar* Bar(VPaneIndex pane, Axis axis) const { return splitter_.FindPane(pane)->GetScrollBar(axis); }
    Sizes Widths() const {
        Sizes widths;
        for (int32_t index = 1; index <= splitter_.GetPaneCount(kColumns); ++index) {
            widths.push_back(splitter_.GetPaneSize(kColumns, index));
        }
        return widths;
    }
    Sizes ResizedTo(int32_t width) {
        splitter_.SetSize(width, 300, RedrawMode::kNone);
        return Widths();
    }

    CanvasView root_{200, 300};
    VPaneSplitter& splitter_ = root_.MakeSubFrame<VPaneSplitter>();
};

TEST_F(PaneSplitter, TheOldPaneKeepsTheSecondPartAndItsContentStaysInPlace) {
    const VSplittedPane* old_pane = splitter_.GetCurrentPane();
    ASSERT_TRUE(splitter_.CreateSplit(kColumns, 1, 100));
    ASSERT_TRUE(splitter_.CreateSplit(kRows, 1, 120));
    EXPECT_EQ(splitter_.GetCurrentPane(), old_pane);
    // The new first column takes 100 and the bar 5, so the old pane starts at 105 and keeps 95 of
    // 200. Down the rows, 120 and 5 leave 175 of 300. The scroll origin moves by the same 105 and
    // 125, which keeps the content still on screen.
    EXPECT_EQ(old_pane->GetBounds(), VRect(105, 125, 95, 175));
    EXPECT_EQ(View({2, 2}).GetScrollOrigin(), (VPoint{105, 125}));
    EXPECT_EQ(splitter_.GetPanesExtent(), (VPoint{200, 300}));
    for (const VSplittedPane* pane : splitter_.GetPanes()) {
        // Bars belong to the outer edge only: horizontal ones to the bottom row, vertical ones to
        // the right column.
        EXPECT_EQ(pane->GetScrollBar(kHorizontal) != nullptr, pane->GetIndex().row == 2);
        EXPECT_EQ(pane->GetScrollBar(kVertical) != nullptr, pane->GetIndex().column == 2);
    }

    splitter_.SetCurrentPaneAt({1, 2});
    EXPECT_FALSE(old_pane->IsCurrent());
    splitter_.SetCurrentPaneAt({2, 2});
    EXPECT_TRUE(old_pane->IsCurrent());
    splitter_.RemoveSplit(kColumns, 2);
    EXPECT_EQ(Widths(), Sizes{200});
    EXPECT_EQ(splitter_.GetCurrentPane()->GetIndex(), (VPaneIndex{1, 2}));
    EXPECT_TRUE(splitter_.IsScrollBarVisible(kVertical));
}

TEST_F(PaneSplitter, RefusesSplitsThatDoNotFit) {
    for (int32_t offset : {0, 201}) EXPECT_FALSE(splitter_.CreateSplit(kColumns, 1, offset));
    EXPECT_FALSE(splitter_.CreateSplit(kColumns, 2, 50));

    splitter_.SetRestoring(true);
    // While restoring, an offset may exceed the splitter's size, as 300 does below, but 32768 is
    // still refused.
    for (int32_t offset : {32768, INT32_MAX}) EXPECT_FALSE(splitter_.CreateSplit(kColumns, 1, offset));
    while (splitter_.CreateSplit(kColumns, splitter_.GetPaneCount(kColumns), 300)) continue;
    EXPECT_EQ(splitter_.GetPaneCount(kColumns), VPaneSplitter::kMostPanesPerAxis);
    EXPECT_EQ(Widths().back(), 0);
    // The restored width outlasts a resize, although 300 is more than the whole splitter has.
    EXPECT_EQ(ResizedTo(250).front(), 300);
}

TEST_F(PaneSplitter, SharesAResizeAmongThePanesThatAreNotFixed) {
    splitter_.CreateSplit(kColumns, 1, 100);
    // The 295 pixels are shared as 100 to 95, or 151.3 to 143.7, and the odd pixel goes to the
    // first column.
    EXPECT_EQ(ResizedTo(300), (Sizes{152, 143}));
    splitter_.SetPaneFixed(kColumns, 1, true);
    EXPECT_EQ(ResizedTo(200), (Sizes{152, 43}));
    EXPECT_EQ(ResizedTo(157), (Sizes{152, 0}));
    EXPECT_EQ(ResizedTo(50), (Sizes{152, 0}));
    EXPECT_EQ(ResizedTo(200), (Sizes{152, 43}));

    // Being fixed guards a pane against resizes of the splitter only. Here the first column gives
    // way: 195 - 120 = 75.
    splitter_.SetPaneSize(kColumns, 2, 120);
    EXPECT_EQ(Widths(), (Sizes{75, 120}));
    splitter_.SetPaneFixed(kColumns, 1, false);
    splitter_.SetFrozen(true);
    // A frozen splitter gives all 100 new pixels to the last column instead of sharing them.
    EXPECT_EQ(ResizedTo(300), (Sizes{75, 220}));
}

TEST_F(PaneSplitter, ProportionsOutlastManySmallResizesAndASplitterWithoutSize) {
    splitter_.CreateSplit(kColumns, 1, 100);
    // Shares worked out from the rounded widths of the step before would drift, and at width 0
    // nothing would be left to share by.
    for (int32_t width = 199; width >= 0; --width) ResizedTo(width);
    EXPECT_EQ(Widths(), (Sizes{0, 0}));
    for (int32_t width = 1; width < 300; ++width) ResizedTo(width);
    EXPECT_EQ(ResizedTo(300), (Sizes{152, 143}));
}

TEST_F(PaneSplitter, PanesOfARowScrollTogetherUnlessLocked) {
    splitter_.CreateSplit(kColumns, 1, 100);
    splitter_.CreateSplit(kRows, 1, 95);
    View({1, 2}).Notify(nullptr, notice::kScrollVertically, 40);
    // Row 2 starts at 95 + 5 = 100, and the 40 scrolled in column 1 reaches column 2 as well.
    EXPECT_EQ(View({2, 2}).GetScrollPosition(kVertical), 140);
    EXPECT_EQ(Bar({2, 2}, kVertical)->GetValue(), 140);
    EXPECT_EQ(View({1, 1}).GetScrollPosition(kVertical), 0);

    splitter_.LockPaneScrolling(kColumns, 1, true);
    View({1, 2}).Notify(nullptr, notice::kScrollBoth, {30, 10});
    // The lock on column 1 drops the 30 across, while the 10 down still applies to the row.
    EXPECT_EQ(View({1, 2}).GetScrollOrigin(), (VPoint{0, 150}));
    EXPECT_TRUE(Bar({1, 2}, kHorizontal)->IsLocked());

    splitter_.SetFrozen(true);
    Bar({2, 2}, kVertical)->Limits().minimum = 99;
    View({1, 2}).Notify(nullptr, notice::kScrollVertically, -100);
    // From 150 a step of -100 would reach 50, but the frozen row stops at 100, where it began
    // after the split.
    EXPECT_EQ(View({2, 2}).GetScrollPosition(kVertical), 100);
}

TEST_F(PaneSplitter, ABarMovesOrGoesNearTheEdgeOrOnADoubleClick) {
    VMultiSplitBar& bars = splitter_.GetSplitBar();
    splitter_.CreateSplit(kColumns, 1, 100);
    splitter_.CreateSplit(kRows, 1, 120);
    // The bar covers 100 to 104, and the point just after it still counts as a hit.
    EXPECT_TRUE(bars.ContainsPoint({105, 10}));
    EXPECT_FALSE(bars.ContainsPoint({106, 10}));

    bars.Notify(&bars, notice::kSplitBarDragged, {-120, 30});
    EXPECT_EQ(splitter_.GetPaneSize(kRows, 1), 150);
    // The row bar would land on 290 of 300, too near the edge, so the split is removed. The
    // columns stay split, whatever the horizontal part of the drag says.
    bars.Notify(&bars, notice::kSplitBarDragged, {-150, 140});
    EXPECT_EQ(splitter_.GetPaneCount(kRows), 1);

    VClic click(102, 10, {.click_count = 2});
    // A fixed pane beside the bar turns off both the cursor and the double click.
    splitter_.SetPaneFixed(kColumns, 2, true);
    EXPECT_EQ(bars.GetCursorAt(click), cursor::kDefault);
    splitter_.DispatchClick(click);
    EXPECT_EQ(Widths().size(), 2u);
    splitter_.SetPaneFixed(kColumns, 2, false);
    splitter_.DispatchClick(click);
    EXPECT_EQ(Widths(), Sizes{200});
}

}  // namespace
}  // namespace oldpack
