/*
 * Checks a scroller with its view and two bars: layout, limits, keys, coordinates of sub frames,
 * and the geometry of the thumb. The view keeps the scroll origin within its content, and the bars
 * follow with maximum and value. The fixture makes the scroller larger by the thickness of a bar,
 * so the view is exactly 100 by 200 whatever that thickness is. Most expectations are derived from
 * these sizes.
 */
#include "views/scrolling/view_scroller.h"

#include <gtest/gtest.h>

#include "graphics/looks/look_table.h"
#include "support/canvas_view.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

using enum Axis;
using Part = VScrollBar::Part;

/// A view of 100 x 200 onto content of 300 x 800, with both bars.
class ViewScroller : public testing::Test {
protected:
    ViewScroller() {
        // Layout is put off until the content size is set, when everything is placed at once.
        scroller_.SetScrolledView(&view_, Relayout::kNo);
        scroller_.SetSize(100 + thickness_, 200 + thickness_, RedrawMode::kNone);
        view_.SetContentSize(300, 800, Relayout::kYes, RedrawMode::kNone);
    }

    CanvasView root_{300, 300};
    VViewScroller& scroller_ = root_.MakeSubFrame<VViewScroller>(VScrollerOptions{.bars = {true, true}});
    VScrolledView& view_ = scroller_.MakeSubFrame<VScrolledView>();
    VScrollBar& bar_ = *scroller_.GetScrollBar(kVertical);
    // Read from the bar, so it must be declared after it.
    const int32_t thickness_ = bar_.GetThickness();
};

TEST_F(ViewScroller, PlacesAndLoadsItsBars) {
    EXPECT_EQ(view_.GetBounds(), VRect(0, 0, 100, 200));
    // A bar is one pixel longer than the view it serves, 201 for 200, so that it overlaps the
    // corner.
    EXPECT_EQ(bar_.GetBounds(), VRect(100, 0, thickness_, 201));
    EXPECT_EQ(scroller_.GetScrollBar(kHorizontal)->GetBounds(), VRect(0, 200, 101, thickness_));
    // The largest origin is the content less the view: 800 - 200 = 600.
    EXPECT_EQ(bar_.GetMaximum(), 600);
    EXPECT_EQ(bar_.GetPageSize(), 200);

    view_.ScrollTo({1000, 500}, Relayout::kYes, RedrawMode::kNone);
    // Across, the limit is 300 - 100 = 200, so 1000 is cut to 200 while 500 fits.
    EXPECT_EQ(view_.GetScrollOrigin(), (VPoint{200, 500}));
    view_.SetContentHeight(150, Relayout::kYes, RedrawMode::kNone);
    // Content of 150 is shorter than the view, so the origin falls back to 0 and the bar has
    // nothing to scroll.
    EXPECT_EQ(view_.GetScrollOrigin(), (VPoint{200, 0}));
    EXPECT_FALSE(bar_.IsEnabled());
}

TEST_F(ViewScroller, ABarTakesTheWidthOfItsLook) {
    bar_.SetLook(LookKind::kMac);
    EXPECT_EQ(bar_.GetThickness(), LookHandlerForKind(LookKind::kMac).GetMetric(LookMetric::kScrollBarWidth));
    EXPECT_NE(bar_.GetThickness(), thickness_);
}

TEST_F(ViewScroller, AFittedSizeFollowsTheView) {
    // kFitView ties the content's width to the view's, so it changes with the later resize; the
    // height stays fixed.
    view_.SetContentSize(VScrolledView::kFitView, 500, Relayout::kYes, RedrawMode::kNone);
    scroller_.SetSize(150 + thickness_, 100, RedrawMode::kNone);
    EXPECT_EQ(view_.GetContentWidth(), 150);
    EXPECT_EQ(view_.GetContentHeight(), 500);
}

TEST_F(ViewScroller, StepsStopAtTheEndAndAtTheMinimum) {
    // Extreme steps must be limited without overflowing when added to the origin.
    view_.Notify(&view_, notice::kScrollBoth, {INT32_MAX, 5});
    EXPECT_EQ(view_.GetScrollOrigin(), (VPoint{200, 5}));
    EXPECT_EQ(view_.ConstrainScrollDelta(kHorizontal, 1), 0);
    EXPECT_EQ(view_.ConstrainScrollDelta(kHorizontal, INT32_MIN), -200);
    view_.SetScrollMinimum(kVertical, 40);
    // Raising the minimum above the current position, 5, moves the view to 40 at once.
    EXPECT_EQ(view_.GetScrollPosition(kVertical), 40);
    EXPECT_EQ(view_.ConstrainScrollDelta(kVertical, -20), 0);
}

TEST_F(ViewScroller, NavigationKeysScrollTheViewAndItsBar) {
    // The positions build on one another. An arrow moves 20, and a page moves 190, 10 less than
    // the view, so some content stays in sight.
    const std::pair<KeyCode, int32_t> presses[] = {{key::kDown, 20}, {key::kPageDown, 210},
                                                   {key::kEnd, 600}, {key::kPageUp, 410},
                                                   {key::kUp, 390},  {key::kHome, 0}};
    for (auto [key, position] : presses) {
        SCOPED_TRACE(position);
        EXPECT_TRUE(view_.HandleScrollCommand(VKeySwitch(0, key)));
        EXPECT_EQ(view_.GetScrollPosition(kVertical), position);
        EXPECT_EQ(bar_.GetValue(), position);
    }
    // A key that doesn't scroll is reported as unhandled.
    EXPECT_FALSE(view_.HandleScrollCommand(VKeySwitch(0, key::kTab)));
}

TEST_F(ViewScroller, SubFramesLiveInContentCoordinates) {
    struct Target : VFrame {
        using VFrame::VFrame;
        bool MouseDown(VClic& click) override { return (point = click), true; }
        void Draw(VPainter& painter) override {
            painter.SetFillColorRGB(kRedRGB);
            painter.PaintRect(GetLocalBounds());
        }
        VPoint point;
    };
    // The target lies at 405 in the content, beyond what is visible until the view scrolls by 400.
    auto& target = view_.MakeSubFrame<Target>(VRect(0, 405, 30, 10));
    scroller_.ScrollByDelta({0, 400}, RedrawMode::kNone);

    EXPECT_EQ(target.GetWindowOrigin(), (VPoint{0, 5}));
    EXPECT_EQ(root_.Repaint().Count(kRedRGB, {0, 5, 30, 10}), 300);
    EXPECT_EQ(root_.HitTest({10, 10}), &target);
    EXPECT_EQ(root_.HitTest({10, 100}), &view_);
    VClic click(10, 12);
    EXPECT_TRUE(root_.DispatchClick(click));
    // The click at window y = 12 reaches the target in its own coordinates: 12 - 5 = 7.
    EXPECT_EQ(target.point, (VPoint{10, 7}));

    scroller_.SetRedrawOnScroll(false);
    scroller_.ScrollByDelta({0, -20}, RedrawMode::kNow);
    // Scrolling back by 20 puts the target at 405 - 380 = 25. It is on the canvas without a call
    // to Repaint, as kNow draws at once.
    EXPECT_EQ(root_.GetCanvas().Count(kRedRGB, {0, 25, 30, 10}), 300);
}

TEST_F(ViewScroller, MayBeDeletedByWhatItDraws) {
    struct Content : VScrolledView {
        using VScrolledView::VScrolledView;
        // Deletes the scroller, and this view with it, in the middle of drawing. Nothing may use
        // either of them once the call returns.
        void Draw(VPainter&) override { DeleteFrame(GetParent()); }
    };
    // Scrolling with and without copied pixels is tried, as both have to survive the deletion.
    for (const bool copies_pixels : {false, true}) {
        auto& scroller = root_.MakeSubFrame<VViewScroller>(VScrollerOptions{.bars = {true, true}});
        // The plain reference dangles after the scroll, so the weak one is what can be asked.
        const VWeakRef<VViewScroller> watched(&scroller);
        scroller.SetScrolledView(&scroller.MakeSubFrame<Content>(), Relayout::kNo);
        // kNone keeps the setup from drawing, which would delete the scroller too early.
        scroller.SetSize(100, 100, RedrawMode::kNone);
        scroller.GetScrolledView()->SetContentSize(300, 300, Relayout::kYes, RedrawMode::kNone);
        scroller.SetRedrawOnScroll(false);
        scroller.SetCopyPixelsOnScroll(copies_pixels);
        scroller.ScrollByDelta({10, 10}, RedrawMode::kNow);
        EXPECT_FALSE(watched);
    }
}

TEST_F(ViewScroller, TheThumbShowsThePageAndTheValue) {
    // The bar is 201 long, and each arrow overlaps the track by one pixel. With a thickness of 17
    // the track is 201 - 34 + 2 = 169.
    const int32_t track = 201 - 2 * thickness_ + 2;
    // The thumb takes the share of the content that shows, 200 of 800: 169 * 200 / 800 = 42.
    const int32_t length = track * 200 / 800;
    bar_.SetValue(300, RedrawMode::kNone);
    // A value of 300 is half of 600, so half the free track lies above the thumb: 16 + (169 - 42)
    // / 2 = 79.
    const int32_t top = thickness_ - 1 + (track - length) / 2;
    EXPECT_EQ(bar_.GetThumbBounds(), VRect(0, top, thickness_, length));

    // The pixel just past the thumb's length still counts as the thumb, so the page area starts
    // one further on.
    const std::pair<int32_t, Part> hits[] = {{thickness_, Part::kFirstArrow},
                                             {top - 1, Part::kPageBefore},
                                             {top, Part::kThumb},
                                             {top + length, Part::kThumb},
                                             {top + length + 1, Part::kPageAfter},
                                             {201 - thickness_, Part::kSecondArrow},
                                             {202, Part::kNone}};
    for (auto [y, part] : hits) EXPECT_EQ(bar_.HitTestPart({3, y}), part) << y;

    bar_.SetMaximum(INT32_MAX, RedrawMode::kNone);
    bar_.SetValue(INT32_MAX, RedrawMode::kNone);
    // At the largest value the thumb must end exactly where the track does, which 32-bit products
    // of track and value could not deliver.
    EXPECT_EQ(bar_.GetThumbBounds().Bottom(), 201 - thickness_ + 1);
}

}  // namespace
}  // namespace oldpack
