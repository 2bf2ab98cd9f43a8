/*
 * Checks which redraw mode is used when scrolling arrives as a notice, and that a scroller can
 * paint its view on its own. The noting classes replace the methods that would scroll, so a notice
 * leaves just its mode behind and nothing moves. The last test uses a real scroller and reads the
 * pixels it drew.
 */
#include <gtest/gtest.h>

#include "support/canvas_view.h"
#include "views/splitters/pane_splitter.h"

namespace oldpack {
namespace {

class NotingScroller : public VViewScroller {
public:
    explicit NotingScroller(VView* parent) : VViewScroller(parent, {}) {}
    void ScrollByDelta(VPoint, RedrawMode mode) override { modes.push_back(mode); }

    std::vector<RedrawMode> modes;
};

class NotingSplitter : public VPaneSplitter {
public:
    using VPaneSplitter::VPaneSplitter;
    void ScrollPanes(VPoint, VPaneIndex, RedrawMode mode, PerAxis<bool>) override { modes.push_back(mode); }

    std::vector<RedrawMode> modes;
};

// The first notice comes before SetScrollMode and gets the default, kNow. The three that follow
// cover both axes singly and together, and must carry the mode that was set.
TEST(ScrollMode, GovernsTheStepsThatArriveAsNotices) {
    using enum RedrawMode;
    CanvasView root(100, 100);
    auto& scroller = root.MakeSubFrame<NotingScroller>();
    auto& splitter = root.MakeSubFrame<NotingSplitter>();
    auto* pane = new VSplittedPane(&splitter);
    splitter.SetFirstPane(*pane, Relayout::kNo);

    // Generic because the scroller and the splitter record through different methods; both have
    // Notify, SetScrollMode and modes.
    const auto check = [pane](auto& view) {
        view.Notify(pane, notice::kScrollBoth, {1, 1});
        view.SetScrollMode(kInvalidate);
        for (const auto code : {notice::kScrollHorizontally, notice::kScrollVertically, notice::kScrollBoth})
            view.Notify(pane, code, {1, 1});
        EXPECT_EQ(view.modes, (std::vector{kNow, kInvalidate, kInvalidate, kInvalidate}));
    };
    check(scroller);
    check(splitter);
}

/// Red on the tenth row of its content.
class Ruled : public VScrolledView {
public:
    using VScrolledView::VScrolledView;
    void Draw(VPainter& painter) override {
        painter.SetFillColorRGB(kRedRGB);
        painter.PaintRect({0, 10, 40, 1});
    }
};

TEST(ScrollMode, AScrollerMayDrawByItselfDuringAGesture) {
    CanvasView root(40, 40);
    auto& scroller = root.MakeSubFrame<VViewScroller>(VScrollerOptions());
    auto& view = scroller.MakeSubFrame<Ruled>();
    scroller.SetScrolledView(&view, Relayout::kYes);
    view.SetContentSize(40, 200, Relayout::kYes, RedrawMode::kNone);
    // Turns off the usual redraw, so the pixel below has to come from the scroller's drawing
    // during the gesture.
    scroller.SetRedrawOnScroll(false);

    scroller.Notify(&view, notice::kScrollBegins);
    scroller.Notify(&view, notice::kScrollVertically, 4);
    // After a step of 4 the line at content row 10 appears at 10 - 4 = 6. No Repaint is called
    // before this check.
    EXPECT_EQ(root.GetCanvas().At(3, 6), kRedRGB);
    // Closes the gesture that kScrollBegins opened.
    scroller.Notify(&view, notice::kScrollEnds);
}

}  // namespace
}  // namespace oldpack
