/*
 * Checks the tree of frames: places, visibility, clicks, the wheel, idling, walking, copying and
 * drawing. Most tests build a small tree under a bare area with Patch, a coloured view that
 * records clicks and idle calls and can run an action of the test's choosing. The drawing tests
 * paint into a canvas of a few pixels or into a real window, where pixels and invalid areas can be
 * read back.
 */
#include "views/frames/view.h"

#include <gtest/gtest.h>

#include <functional>

#include "graphics/shapes/region.h"
#include "support/test_window.h"
#include "values/strings/string.h"
#include "views/frames/frame_iterator.h"
#include "views/input/click.h"

namespace oldpack {
namespace {

/// A view of one colour that does what a test says when it is clicked or idles.
class Patch : public VView {
public:
    Patch(VView* parent, const VRect& bounds, ColorRef color = kRedRGB) : VView(parent), color_(color) {
        SetBounds(bounds, RedrawMode::kInvalidate);
    }

    void Draw(VPainter& painter) override {
        painter.SetFillColorRGB(color_);
        // Paints 5 pixels beyond its own edges, so missing clipping shows up in the drawing.
        painter.PaintRect(GetLocalBounds().InsetBy(-5, -5));
    }
    bool MouseDown(VClic& click) override {
        // Recorded before the answer is given, so a patch that declines a click shows that it was
        // asked.
        pressed_at = click;
        return takes_clicks;
    }
    void Idle(bool) override {
        ++idles;
        // Runs from a copy, because the action may delete this patch and its on_idle with it.
        if (const auto action = on_idle) action();
    }
    void SetColor(ColorRef color) { color_ = color; }

    bool takes_clicks = true;
    std::optional<VPoint> pressed_at;
    int idles = 0;
    std::function<void()> on_idle;

private:
    ColorRef color_;
};

class Scrolled : public VView {
public:
    using VView::VView;
    bool HasScrolledContent() const override { return true; }
    // A fixed origin, so places inside come out 10 further left and 20 higher.
    VPoint GetScrollOrigin() const override { return {10, 20}; }
};

class ViewTest : public testing::Test {
protected:
    ViewTest() { root.SetBounds({0, 0, 300, 200}, RedrawMode::kNone); }

    TestArea root;
};

TEST_F(ViewTest, WindowOriginFollowsMovesScrollingAndNewParents) {
    auto& outer = root.MakeSubFrame<Patch>(VRect(5, 5, 100, 100));
    auto& scrolled = outer.MakeSubFrame<Scrolled>();
    auto& inner = scrolled.MakeSubFrame<VFrame>(VRect(50, 60, 10, 10));
    EXPECT_EQ(scrolled.GetBounds(), VRect(0, 0, 100, 100));
    // The frame is at 5 + 50 - 10 = 45 and 5 + 60 - 20 = 45. The scrolled view was given no bounds
    // and fills its parent.
    EXPECT_EQ(inner.GetWindowOrigin(), (VPoint{45, 45}));

    outer.SetPosition(15, 25, RedrawMode::kNone);
    EXPECT_EQ(inner.GetWindowOrigin(), (VPoint{55, 65}));
    EXPECT_TRUE(root.ContainsFrame(inner, false));
    // With true only direct children count, and inner is a grandchild.
    EXPECT_FALSE(root.ContainsFrame(inner, true));

    inner.SetParent(&root);
    // The position in the parent is kept, so without the offsets of the old parents it is also the
    // place in the window.
    EXPECT_EQ(inner.GetWindowOrigin(), (VPoint{50, 60}));
    EXPECT_TRUE(scrolled.GetSubFrames().IsEmpty());
}

TEST_F(ViewTest, PlacesAreConvertedAndCompared) {
    const auto& large = root.MakeSubFrame<Patch>(VRect(10, 20, 30, 40));
    auto& small = root.MakeSubFrame<Patch>(VRect(40, 60, 5, 5));
    // Goes through the window: 1 + 10 - 40 = -29 and 2 + 20 - 60 = -38, with the size unchanged. A
    // null target means the window itself.
    EXPECT_EQ(VFrame::ConvertRect(large, &small, {1, 2, 3, 4}), VRect(-29, -38, 3, 4));
    EXPECT_EQ(VFrame::ConvertPoint(large, nullptr, {1, 2}), (VPoint{11, 22}));
    EXPECT_EQ(VFrame::CompareByPosition(large, small), -1);
    // The large frame ends at 40, 60, just where the small one begins. Touching corners count as
    // overlapping, and one pixel further apart no longer does.
    EXPECT_TRUE(large.OverlapsFrame(small));
    small.SetPosition(41, 60, RedrawMode::kNone);
    EXPECT_FALSE(large.OverlapsFrame(small));
}

TEST_F(ViewTest, TitlesTakeTextsOfTheCodePage) {
    // The first byte is the length, so the question mark after the four counted characters must
    // not appear.
    constexpr uint8_t kCounted[] = {4, 'T', 'h', 0xE9, '!', '?'};
    root.SetTitlePString(kCounted);
    EXPECT_EQ(root.GetTitle()->ToWide(), L"Th\u00E9!");
    root.SetTitleCString("\x80");
    EXPECT_EQ(root.GetTitle()->ToWide(), L"\u20AC");
    // A null text gives an empty title, not the one set before.
    root.SetTitleCString(nullptr);
    EXPECT_EQ(root.GetTitle()->ToWide(), L"");
}

TEST_F(ViewTest, FrameIsVisibleOnlyWhileAllItsAncestorsAreShown) {
    auto& outer = root.MakeSubFrame<VView>();
    auto& middle = outer.MakeSubFrame<VView>();
    auto& leaf = middle.MakeSubFrame<VFrame>();

    middle.SetVisible(false);
    outer.SetVisible(false);
    // Showing the outer view again must not show the leaf, because the middle one is still hidden
    // by its own setting.
    outer.SetVisible(true);
    EXPECT_FALSE(leaf.IsVisible());

    outer.SetVisible(false);
    middle.SetVisible(true);
    EXPECT_FALSE(leaf.IsVisible());
    // IsShown tells the frame's own setting, whatever its ancestors do.
    EXPECT_TRUE(leaf.IsShown());

    outer.SetVisible(true);
    EXPECT_TRUE(leaf.IsVisible());
}

TEST_F(ViewTest, ClickGoesFromTheTopDownUntilAFrameTakesIt) {
    auto& bottom = root.MakeSubFrame<Patch>(VRect(10, 10, 50, 50));
    // Later frames lie above earlier ones, so at 30, 30 the order from the top is deaf, declining,
    // bottom.
    auto& declining = root.MakeSubFrame<Patch>(VRect(20, 20, 50, 50));
    auto& deaf = root.MakeSubFrame<Patch>(VRect(25, 25, 50, 50));
    declining.takes_clicks = false;
    deaf.SetMouseEnabled(false);

    VClic click(30, 30);
    EXPECT_TRUE(root.DispatchClick(click));
    EXPECT_FALSE(deaf.pressed_at);
    // Each patch gets the point in its own coordinates: 30 - 20 = 10 here and 30 - 10 = 20 in the
    // one below.
    EXPECT_EQ(declining.pressed_at, (VPoint{10, 10}));
    EXPECT_EQ(bottom.pressed_at, (VPoint{20, 20}));
    // The click is moved into each frame's coordinates on the way down and must be back as it was
    // for the caller.
    EXPECT_EQ(click.GetStartPoint(), (VPoint{30, 30}));

    // HitTest also finds a frame with the mouse switched off, while FindFrameAt with true passes
    // over it.
    EXPECT_EQ(root.HitTest({30, 30}), &deaf);
    EXPECT_EQ(root.FindFrameAt({30, 30}, true), &declining);
    VClic context(30, 30, {.context = true});
    EXPECT_FALSE(root.DispatchClick(context));
}

TEST_F(ViewTest, WheelAsksForScrollingExceptOverThinFrames) {
    root.MakeSubFrame<VFrame>(VRect(0, 0, 50, 5));
    // The frame under this point is only 5 high, and no scrolling is asked for over it.
    VClic thin(1, 1, {.wheel_delta = 1});
    root.DispatchMouseWheel(thin);
    EXPECT_EQ(root.TakeNotices(), HeardNotices{});

    VClic sideways(1, 10, {.keys = {.shift = true}, .wheel_delta = 1});
    root.DispatchMouseWheel(sideways);
    // Shift turns the wheel sideways, and the scrolling is enclosed by a beginning and an end. One
    // unit of the wheel gives 48, with the sign reversed.
    EXPECT_EQ(
        root.TakeNotices(),
        (HeardNotices{{notice::kScrollBegins}, {notice::kScrollHorizontally, -48}, {notice::kScrollEnds}}));
}

TEST_F(ViewTest, IdlePassSurvivesHandlersThatDeleteFrames) {
    auto& group = root.MakeSubFrame<VView>();
    auto& killer = group.MakeSubFrame<Patch>(VRect());
    // This one follows the killer in the same group, so it must be gone before its turn comes.
    group.MakeSubFrame<Patch>(VRect()).on_idle = [] { FAIL(); };
    auto& hidden = root.MakeSubFrame<Patch>(VRect());
    auto& last = root.MakeSubFrame<Patch>(VRect());
    hidden.SetVisible(false);
    // Deletes the group together with the patch whose action is running, in the middle of the
    // pass.
    killer.on_idle = [&group] { DeleteFrame(&group); };

    root.DispatchIdle(false);
    EXPECT_EQ(hidden.idles, 0);
    EXPECT_EQ(last.idles, 1);
    // The hidden and the last patch remain. The pass went on to the last one after the group had
    // vanished.
    EXPECT_EQ(root.GetSubFrames().Count(), 2u);
}

TEST_F(ViewTest, IteratorWalksDepthFirstBothWays) {
    auto& a = root.MakeSubFrame<VView>();
    VFrame* a1 = &a.MakeSubFrame<VFrame>();
    VFrame* a2 = &a.MakeSubFrame<VFrame>();
    VFrame* b = &root.MakeSubFrame<VFrame>();
    const auto walk = [](VFrameIterator&& iterator, VFrame* (VFrameIterator::*step)()) {
        std::vector<VFrame*> frames;
        while (VFrame* frame = (iterator.*step)()) frames.push_back(frame);
        return frames;
    };
    struct Leaves : VFrameIterator {
        using VFrameIterator::VFrameIterator;
        // A rejected view is left out of the result but is still entered, or a1 and a2 would not
        // be found.
        bool Accept(const VFrame& frame) const override { return !frame.IsView(); }
    };

    EXPECT_EQ(walk({root, true}, &VFrameIterator::Next), (std::vector<VFrame*>{&a, a1, a2, b}));
    // A new iterator starts at the end when it is first asked for the previous frame, and the
    // order is the exact reverse, with a view after its children.
    EXPECT_EQ(walk({root, true}, &VFrameIterator::Previous), (std::vector<VFrame*>{b, a2, a1, &a}));
    EXPECT_EQ(walk({root, false}, &VFrameIterator::Next), (std::vector<VFrame*>{&a, b}));
    EXPECT_EQ(walk(Leaves(root, true), &VFrameIterator::Next), (std::vector<VFrame*>{a1, a2, b}));

    VFrameIterator iterator(root, true);
    iterator.Last();
    // Reset gives up the old place and root, so the walk begins with the first child of a.
    iterator.Reset(a, false);
    EXPECT_EQ(iterator.Current(), a1);
}

TEST_F(ViewTest, CloneCopiesTheTreeUnderItsNewParent) {
    auto& model = root.MakeSubFrame<VView>();
    model.MakeSubFrame<VFrame>(VRect(1, 2, 3, 4)).SetTitle(L"leaf");
    auto& home = root.MakeSubFrame<Patch>(VRect(100, 100, 50, 50));

    const VFrame* leaf = static_cast<VView*>(model.Clone(&home))->GetSubFrames().First();
    ASSERT_NE(leaf, nullptr);
    // The copy sits at 0, 0 in its new parent, so the leaf is at 100 + 1 and 100 + 2.
    EXPECT_EQ(leaf->GetWindowBounds(), VRect(101, 102, 3, 4));
    EXPECT_EQ(VStringView(*leaf->GetTitle()).View(), L"leaf");
}

TEST(ViewDrawingTest, SubFramesAreClippedAndStackedInOrder) {
    TestArea root;
    root.SetFlat(true);
    root.SetSize(8, 4, RedrawMode::kNone);
    auto& red = root.MakeSubFrame<Patch>(VRect(1, 1, 4, 2), kRedRGB);
    // Covers columns 0 and 1 from row 2 down, but within the red parent only the single pixel at
    // 1, 2 remains.
    red.MakeSubFrame<Patch>(VRect(-1, 1, 2, 5), kBlueRGB);
    root.MakeSubFrame<Patch>(VRect(4, 0, 3, 2), kGreenRGB);
    root.MakeSubFrame<Patch>(VRect(0, 0, 8, 4), kBlueRGB).SetVisible(false);

    Canvas canvas(8, 4);
    root.DoDraw(canvas);
    // Green came after red and covers its last column in row 1. The hidden blue patch would
    // otherwise cover everything.
    EXPECT_EQ(canvas.Rows(), (Drawing{"....ggg.", ".rrrggg.", ".brrr...", "........"}));

    VRegion visible;
    red.GetVisibleRegion(visible);
    EXPECT_TRUE(visible.ContainsPoint({4, 2}));
    // Green lies above red at this point, so it is taken out of red's visible region.
    EXPECT_FALSE(visible.ContainsPoint({4, 1}));
}

TEST(ViewDrawingTest, RedrawModesInvalidateOrRepaintAtOnce) {
    TestWindow window(100, 100);
    auto& patch = window.Area().MakeSubFrame<Patch>(VRect(10, 20, 30, 30));
    window.Pump();

    patch.SetColor(kGreenRGB);
    patch.Invalidate(RedrawMode::kNone);
    EXPECT_TRUE(window.InvalidBounds().IsEmpty());
    patch.InvalidateRect({1, 2, 3, 4}, RedrawMode::kLater);
    EXPECT_EQ(window.InvalidBounds(), VRect(11, 22, 3, 4));
    // The area is only marked as invalid, so the old colour is still on the screen.
    EXPECT_EQ(window.PixelAt(patch, {2, 3}), kRedRGB);

    patch.Invalidate(RedrawMode::kNow);
    EXPECT_EQ(window.PixelAt(patch, {20, 20}), kGreenRGB);
    // Painting at once also settles the rectangle that was waiting.
    EXPECT_TRUE(window.InvalidBounds().IsEmpty());
}

TEST(ViewDrawingTest, ScrollPixelsMovesThemAndTellsWhatIsUncovered) {
    TestWindow window(100, 100);
    auto& patch = window.Area().MakeSubFrame<Patch>(VRect(10, 20, 30, 30));
    patch.MakeSubFrame<Patch>(VRect(0, 10, 30, 1), kBlueRGB);
    window.Pump();

    VRegion uncovered;
    // The pixels move up by 4, so the blue line goes from 10 to 6 and the lowest 4 rows, from 26
    // on, have to be painted anew.
    patch.ScrollPixels(0, -4, uncovered);
    EXPECT_EQ(uncovered.Bounds(), VRect(0, 26, 30, 4));
    EXPECT_EQ(window.PixelAt(patch, {5, 6}), kBlueRGB);

    // This distance has no positive counterpart in 32 bits. Nothing of the old picture stays in
    // view, so the whole frame is uncovered.
    patch.ScrollPixels(INT32_MIN, 0, uncovered);
    EXPECT_EQ(uncovered.Bounds(), VRect(0, 0, 30, 30));
}

}  // namespace
}  // namespace oldpack
