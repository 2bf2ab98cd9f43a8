/*
 * Exercises a splitter that halves itself around a bar, where each half is a splitter that can be
 * split again. It also lays out bands, corners, scroll bars and split areas around its scrolled
 * view. The first fixture calls the splitter directly in a root of 405 by 200, a width that leaves
 * two halves of 200 beside a bar of 5. The later tests add a focus manager or a real window with a
 * driven pointer.
 */
#include "views/splitters/view_splitter.h"

#include <gtest/gtest.h>

#include "support/canvas_view.h"
#include "support/pointer_driver.h"
#include "support/test_window.h"
#include "views/frames/focus_mgr.h"
#include "views/input/click.h"

namespace oldpack {
namespace {

using enum Axis;
using Half = VViewSplitter::Half;

class ViewSplitter : public testing::Test {
protected:
    ViewSplitter() {
        splitter_.SetScrolledView(&view_, Relayout::kYes);
        view_.SetContentSize(2000, 2000, Relayout::kYes, RedrawMode::kNone);
    }

    // Only the thickness of a band counts, so callers pass 0 for the side that the layout
    // stretches.
    VFrame& AddBand(Band band, int32_t width, int32_t height) {
        auto& frame = splitter_.MakeSubFrame<VFrame>(VRect(0, 0, width, height));
        splitter_.SetBand(band, &frame, Relayout::kYes);
        return frame;
    }

    CanvasView root_{405, 200};
    VViewSplitter& splitter_ =
        root_.MakeSubFrame<VViewSplitter>(PerAxis<bool>{true, true}, PerAxis<bool>{false, true});
    VScrolledView& view_ = splitter_.MakeSubFrame<VScrolledView>();
    // Read from the live scroll bar, so the expected bounds hold for any bar thickness. It must be
    // declared after splitter_.
    const int32_t bar_ = splitter_.GetScrollBar(kVertical)->GetThickness();
};

TEST_F(ViewSplitter, LaysBandsOutAroundItsView) {
    const VFrame& top = AddBand(Band::kTop, 0, 20);
    const VFrame& left = AddBand(Band::kLeft, 40, 0);
    const VFrame& bottom = AddBand(Band::kBottom, 0, 10);
    const VFrame& corner = AddBand(Band::kTopLeft, 0, 0);
    AddBand(Band::kVerticalBar, 0, 30);
    // Across, 405 - 40 leaves 365 less the vertical bar. Down, 200 - 20 - 10 leaves 170 less the
    // horizontal bar.
    EXPECT_EQ(view_.GetBounds(), VRect(40, 20, 365 - bar_, 170 - bar_));
    EXPECT_EQ(top.GetBounds(), VRect(40, 0, 365 - bar_, 20));
    EXPECT_EQ(left.GetBounds(), VRect(0, 20, 40, 170 - bar_));
    EXPECT_EQ(bottom.GetBounds(), VRect(40, 190 - bar_, 365 - bar_, 10));
    EXPECT_EQ(corner.GetBounds(), VRect(0, 0, 40, 20));
    EXPECT_EQ(splitter_.GetSplitArea(kVertical)->GetBounds(), VRect(405 - bar_, 30, bar_, 5));
    // The band of 30 and the split area of 5 come first, so the bar starts at 35. It ends at 201 -
    // bar_, one pixel past the bottom band.
    EXPECT_EQ(splitter_.GetScrollBar(kVertical)->GetBounds(), VRect(405 - bar_, 35, bar_, 166 - bar_));

    splitter_.ShowBand(Band::kLeft, false, Relayout::kYes);
    // By default the corner needs both of its bands. In the mode set below the top band is enough,
    // and the corner becomes a square of that band's height.
    EXPECT_EQ(corner.GetBounds(), kOutOfSight);
    splitter_.SetCornerMode(Band::kTopLeft, CornerMode::kWithEndBandAlone);
    EXPECT_EQ(corner.GetBounds(), VRect(0, 0, 20, 20));
    EXPECT_EQ(top.GetLeft(), 20);
}

TEST_F(ViewSplitter, ASplitAreaNeedsItsBarAndRoomForTwoPanes) {
    splitter_.SetScrollBar(kVertical, false, Relayout::kYes);
    EXPECT_EQ(splitter_.GetSplitArea(kVertical), nullptr);
    // Two panes of 100 and a bar of 5 need 205 pixels, but the height is 200. The split area then
    // exists out of sight, and a direct split is refused as well.
    splitter_.SetMinimumPaneSize(VViewSplitter::kNoMinimum, 100);
    splitter_.SetScrollBar(kVertical, true, Relayout::kYes);
    EXPECT_EQ(splitter_.GetSplitArea(kVertical)->GetBounds(), kOutOfSight);
    EXPECT_FALSE(splitter_.Split(kVertical, 100));
}

TEST_F(ViewSplitter, HalvesKeepTheirProportions) {
    ASSERT_TRUE(splitter_.Split(kHorizontal, 200));
    VViewSplitter& second = *splitter_.GetHalf(Half::kSecond);
    EXPECT_EQ(second.GetBounds(), VRect(205, 0, 200, 200));
    // The second view continues at 200, where the first one ends, so the bar hides no content.
    EXPECT_EQ(second.GetScrolledView()->GetScrollOrigin(), (VPoint{200, 0}));
    EXPECT_EQ(splitter_.GetScrolledView(), &view_);
    EXPECT_TRUE(second.IsAtEnd(kHorizontal) && !second.IsAtStart(kHorizontal));

    splitter_.SetSize(810, 200, RedrawMode::kNone);
    // The split offset scales with the whole width, 200 * 810 / 405 = 400. The second half gets
    // what remains after the bar, 810 - 405 = 405.
    EXPECT_EQ(second.GetBounds(), VRect(405, 0, 405, 200));
    splitter_.MoveSplit(-100);
    EXPECT_EQ(second.GetBounds(), VRect(305, 0, 505, 200));
}

TEST_F(ViewSplitter, ADoubleClickOnTheBarKeepsTheSecondHalfWithItsOwnSplit) {
    splitter_.Split(kHorizontal, 200);
    splitter_.GetHalf(Half::kSecond)->Split(kVertical, 80);
    // The double click destroys the first view, so view_ must not be used after it. The weak
    // reference is what can still be asked.
    const VWeakRef<VFrame> first_view(&view_);
    VClic click(202, 50, {.click_count = 2});
    root_.DispatchClick(click);

    std::vector<VViewSplitter*> leaves;
    splitter_.CollectLeaves(leaves);
    ASSERT_EQ(leaves.size(), 2u);
    // The second half moves up into the place of the whole with its split at 80 intact: 80 + 5 =
    // 85, and 200 - 85 = 115.
    EXPECT_EQ(leaves[1]->GetWindowBounds(), VRect(0, 85, 405, 115));
    EXPECT_EQ(first_view.Get(), nullptr);

    splitter_.Unsplit(Half::kFirst);
    EXPECT_EQ(splitter_.GetScrolledView()->GetBounds(), VRect(0, 0, 405 - bar_, 200 - bar_));
}

class FocusRoot : public CanvasView {
public:
    FocusRoot() : CanvasView(405, 200) {}

    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override {
        // Grants every request to take the focus and leaves all other notices to the manager,
        // without asking the base class.
        return code == notice::kMayTakeFocus || manager_.HandleMessage(sender, code, argument);
    }

private:
    VFocusMgr manager_{*this};
};

TEST(ViewSplitterFocus, PassesToTheHalfThatStays) {
    FocusRoot root;
    auto& splitter = root.MakeSubFrame<VViewSplitter>();
    auto& view = splitter.MakeSubFrame<VScrolledView>();
    view.SetFocusable(true);
    splitter.SetScrolledView(&view, Relayout::kYes);
    view.GainFocus();
    ASSERT_TRUE(splitter.Split(kHorizontal, 200));
    EXPECT_EQ(splitter.GetFocusedView(), &view);

    splitter.Unsplit(Half::kSecond);
    // The focus must neither get lost nor stay with a view that has gone when one view is left.
    ASSERT_NE(splitter.GetFocusedView(), nullptr);
    EXPECT_EQ(splitter.GetFocusedView(), splitter.GetScrolledView());
}

TEST(ViewSplitterMouse, ASplitIsDraggedOutMovedAndDraggedAway) {
    TestWindow window(300, 200);
    constexpr PerAxis<bool> kBoth{true, true};
    auto& splitter = window.Area().MakeSubFrame<VViewSplitter>(kBoth, kBoth);
    splitter.SetScrolledView(&splitter.MakeSubFrame<VScrolledView>(), Relayout::kYes);

    // The pointer grips the split area in its middle, and that grip is kept, so the first half
    // becomes as high as the distance moved.
    PointerDriver().MoveToCentre(*splitter.GetSplitArea(kVertical)).Press().MoveBy(0, 80).Release().Run();
    ASSERT_TRUE(splitter.IsSplit());
    EXPECT_EQ(splitter.GetHalf(Half::kFirst)->GetHeight(), 80);
    PointerDriver().Drag(splitter, {50, 82}, {50, 112}).Run();
    EXPECT_EQ(splitter.GetHalf(Half::kFirst)->GetHeight(), 110);
    // The bar lies at 110 and would move to 10, which is too near the top, so the split goes away.
    PointerDriver().Drag(splitter, {50, 112}, {50, 12}).Run();
    EXPECT_FALSE(splitter.IsSplit());
}

}  // namespace
}  // namespace oldpack
