/*
 * Drives a dragger through whole presses and single steps, and checks the moves it reports, where
 * it ends, how fast it scrolls and which frame it finds. Recorder stands in for a real dragger: it
 * writes down the calls it gets instead of acting on them. Handle starts one on a press and keeps
 * it, so a test can look at it after the loop has ended. Plane is a scrolled view with fixed
 * steps, which makes the scrolling speeds predictable.
 */
#include "views/dragging/dragger.h"

#include <gtest/gtest.h>

#include "support/pointer_driver.h"
#include "support/test_window.h"
#include "text/text_edit_locator.h"
#include "views/scrolling/scrolled_view.h"
#include "views/windows/cursor.h"

namespace oldpack {
namespace {

class Recorder : public VDragger {
public:
    using VDragger::Step;
    using VDragger::VDragger;

    void BeginTracking(DragDropInfo&) override { ++begun; }
    void TrackMouse(VFrame*, VFrame* target, int32_t dx, int32_t dy, DragDropInfo&) override {
        moves.push_back({dx, dy});
        targets.push_back(target);
    }
    void EndTracking(VFrame*, DragDropInfo&) override { ++ended; }
    // Nothing is scrolled here, so the view stays where it is and the step can be compared.
    void AutoScroll(int32_t dx, int32_t dy) override { scrolled = {dx, dy}; }

    int begun = 0;
    int ended = 0;
    std::vector<VPoint> moves;
    std::vector<VFrame*> targets;
    VPoint scrolled;
};

class Handle : public VFrame {
public:
    using VFrame::VFrame;

    bool MouseDown(VClic& click) override {
        // A fresh dragger for each press starts its counts at 0, and it outlives MouseDown for the
        // test to read.
        dragger.emplace(*this, click);
        dragger->SetWatchedKeys({.shift = true});
        dragger->SetDragCursor(cursor::kMove);
        dragger->Track();
        // Read once Track is over, when the drag cursor should have given way to that of the frame
        // under the pointer.
        cursor_after = gCursor->GetCursorId();
        return true;
    }

    std::optional<Recorder> dragger;
    CursorID cursor_after = cursor::kUnchanged;
};

TEST(DraggerTest, FollowsTheRealPointerAndTheWatchedKeys) {
    TestWindow window(200, 100);
    auto& handle = window.Area().MakeSubFrame<Handle>(VRect(10, 10, 20, 20));
    auto& other = window.Area().MakeSubFrame<VFrame>(VRect(100, 10, 50, 50));
    other.SetCursor(cursor::kText);

    PointerDriver().MoveTo(handle, {5, 5}).Click().Run();
    EXPECT_EQ(std::tuple(handle.dragger->begun, handle.dragger->ended), std::tuple(1, 1));
    // A press and release in one place begins and ends tracking but reports no move.
    EXPECT_TRUE(handle.dragger->moves.empty());

    // The press is at 15, 15 in the window. Moving by 300 leaves the 200 wide window, so there is
    // no target. Control is not watched and reports nothing. The next point is 103, 14, a move of
    // -212, -1. Shift is watched and reports a move of 0, 0.
    PointerDriver()
        .Press()
        .MoveBy(300, 0)
        .Type(VK_CONTROL)
        .MoveTo(other, {3, 4})
        .KeyDown(VK_SHIFT)
        .Release()
        .KeyUp(VK_SHIFT)
        .Run();
    const Recorder& dragger = *handle.dragger;
    EXPECT_EQ(dragger.moves, (std::vector<VPoint>{{300, 0}, {-212, -1}, {0, 0}}));
    EXPECT_EQ(dragger.targets, (std::vector<VFrame*>{nullptr, &other, &other}));
    // The moves add up: 300 - 212 + 0 = 88.
    EXPECT_EQ(dragger.GetTotalOffset(), (VPoint{88, -1}));
    EXPECT_EQ(dragger.GetStartPoint(VDragger::Coordinates::kWindow), (VPoint{15, 15}));
    EXPECT_EQ(dragger.GetStartPoint(VDragger::Coordinates::kTopLevel), (VPoint{15, 15}));
    EXPECT_EQ(dragger.GetCurrentPoint(VDragger::Coordinates::kWindow), (VPoint{103, 14}));
    EXPECT_EQ(handle.cursor_after, cursor::kText);
}

// One that had to wait, as for a calculation, is handled when the pointer has gone elsewhere, perhaps to
// press again. It ends where the button was released: a click stays a click, and a drag reaches its last
// cell.
TEST(DraggerTest, APressThatIsOverEndsWhereItWasReleased) {
    TestWindow window(200, 100);
    auto& handle = window.Area().MakeSubFrame<Handle>(VRect(10, 10, 20, 20));
    PointerDriver().MoveTo(window.Area(), {150, 50}).Click().Run();
    // MouseDown is called by hand while the button is up and the pointer is far away, so a dragger
    // that went by the present position would report a move.
    VClic click(5, 5);
    handle.MouseDown(click);
    EXPECT_TRUE(handle.dragger->moves.empty());

    const VPoint press = handle.GetScreenOrigin() + click;
    const VPoint release = press + VPoint{60, 30};
    // The input is only queued here. No message is handled until the test asks for it, which
    // imitates a program that was busy.
    const auto input = [](DWORD flags, VPoint point) {
        ::SetCursorPos(point.x, point.y);
        ::mouse_event(flags, 0, 0, 0, 0);
    };
    for (const bool pressed_again : {false, true}) {
        input(MOUSEEVENTF_LEFTDOWN, press);
        input(MOUSEEVENTF_LEFTUP, release);
        if (pressed_again) input(MOUSEEVENTF_LEFTDOWN, release + VPoint{20, 0});
        // The pointer ends at the place of the press, so its present position would give no move
        // at all and could not be mistaken for the release.
        input(MOUSEEVENTF_MOVE, press);
        MSG message;
        // Only the first press is taken out of the queue. The release has to stay there for Track
        // to find.
        ASSERT_TRUE(::PeekMessageW(&message, nullptr, WM_LBUTTONDOWN, WM_LBUTTONDOWN, PM_REMOVE));
        handle.MouseDown(click);
        // The second press is still held and must be released, or the button would stay down for
        // later tests.
        if (pressed_again) input(MOUSEEVENTF_LEFTUP, press);
        ASSERT_EQ(handle.dragger->moves, (std::vector<VPoint>{{60, 30}})) << pressed_again;
        // Clears out the messages left over, so the next round starts with an empty queue.
        TestWindow::Pump();
    }
}

class Plane : public VScrolledView {
public:
    explicit Plane(VView* parent) : VScrolledView(parent) {
        SetSize(100, 100, RedrawMode::kNone);
        SetContentSize(1000, 1000, Relayout::kYes, RedrawMode::kNone);
        // There is room to scroll up, down and to the right but not to the left, and the test of
        // speeds relies on it.
        ScrollTo({0, 500}, Relayout::kNo, RedrawMode::kNone);
    }
    int32_t GetLineStep(Axis, ScrollDirection) const override { return 3; }
    int32_t GetPageStep(Axis, ScrollDirection) const override { return 90; }
};

TEST(DraggerTest, AutoScrollSpeedGrowsWithTheDistance) {
    using enum VDragger::ScrollSpeed;
    TestArea area;
    auto& plane = area.MakeSubFrame<Plane>();
    const struct {
        VPoint pointer;
        VDragger::ScrollSpeed speed;
        VPoint step;
    } cases[] = {
        {{100, 100}, kPlain, {0, 0}},    {{132, 50}, kPlain, {3, 0}},     {{133, -1}, kPlain, {90, -3}},
        {{-10, 50}, kPlain, {0, 0}},     {{50, 156}, kGraded, {0, 11}},   {{50, 157}, kGraded, {0, 22}},
        {{50, -104}, kGraded, {0, -45}}, {{50, -105}, kGraded, {0, -90}},
    };
    for (const auto& [pointer, speed, step] : cases) {
        // A new dragger for each case keeps the step of the one before out of the result.
        Recorder dragger(plane, VClic(0, 0));
        dragger.SetAutoScrollView(&plane);
        DragDropInfo info;
        dragger.Step(pointer, info, speed);
        EXPECT_EQ(dragger.scrolled, step) << pointer.x << ", " << pointer.y;
    }
}

TEST(DraggerTest, SurvivesAScrolledViewThatIsClosedByItsOwnScrolling) {
    class Closing : public Plane {
    public:
        using Plane::Plane;
        bool Notify(VObject*, int32_t, VNoticeArgument) override {
            // Nothing of the object is touched after this. The scrolling in the constructor of
            // Plane cannot end up here, because the object is not a Closing yet at that time.
            delete this;
            return true;
        }
    };
    class Scroller : public Recorder {
    public:
        using Recorder::Recorder;
        // Goes past Recorder to the real scrolling, which is what sends the notice that deletes
        // the view.
        void AutoScroll(int32_t dx, int32_t dy) override { VDragger::AutoScroll(dx, dy); }
    };
    TestArea area;
    auto& plane = area.MakeSubFrame<Closing>();
    // The dragger's source is the area and not the plane, so it remains when the plane goes.
    Scroller dragger(area, VClic(0, 0));
    dragger.SetAutoScrollView(&plane);
    DragDropInfo info;
    // 110 is 10 below the view, so the first step scrolls and deletes it. The second has to manage
    // without a view and still report its move.
    for (int step = 0; step < 2; ++step) dragger.Step({50, 110}, info, VDragger::ScrollSpeed::kPlain);
    EXPECT_EQ(dragger.GetAutoScrollView(), nullptr);
    EXPECT_EQ(dragger.moves.size(), 2u);
}

TEST(DraggerTest, TheTypedLookUpAnswersOnlyTextEditors) {
    TestWindow window(200, 100);
    auto& editor =
        window.Area().MakeSubFrame<VFrameTextEdit>(TextOptions{text_option::kShown}, VRect(10, 10, 50, 20));
    const HWND native = window.Area().GetNativeWindow();
    VDropFrameLocator locator;
    EXPECT_EQ(FindTextEdit(locator, native, {20, 20}), &editor);
    // There is a frame at this point, so the null on the next line comes from its type and not
    // from an empty spot.
    EXPECT_NE(locator.FindFrame(native, {100, 50}), nullptr);
    EXPECT_EQ(FindTextEdit(locator, native, {100, 50}), nullptr);
}

}  // namespace
}  // namespace oldpack
