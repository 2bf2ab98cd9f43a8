/*
 * Exercises windows against real native ones: which object answers for a handle, how bounds,
 * titles and notices travel, and how the mouse, focus, drawing and input method reach the frames
 * inside. Pointer positions enter in window coordinates and arrive in those of the frame they hit.
 * Most tests build a small host window of 100 by 80 and send events to it directly or through a
 * driven pointer. Shorter tests cover the cursor object, window regions and the colour palette.
 */
#include <gtest/gtest.h>

#include "devhost/host.h"
#include "devhost/services/cursors.h"
#include "graphics/shapes/region.h"
#include "support/pointer_driver.h"
#include "support/test_window.h"
#include "values/strings/string.h"
#include "views/frames/focus_mgr.h"
#include "views/input/click.h"
#include "views/input/input_context.h"
#include "views/windows/cursor.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

class Spot : public VFrame {
public:
    Spot(VView* parent, const VRect& bounds, std::string& log) : VFrame(parent, bounds), log_(log) {}

    // The x logged is relative to the frame, so a move to 11 over a frame at 10 logs 1.
    void MouseEnter(VClic& click) override { log_ += "enter" + std::to_string(click.x) + " "; }
    void MouseMove(VClic& click) override { log_ += "move" + std::to_string(click.x) + " "; }
    void MouseLeave() override { log_ += "leave "; }
    bool MouseDown(VClic&) override { return log_ += "down ", true; }
    // Holds on to the focus, which is what the test of a press outside the focus frame relies on.
    bool CanLoseFocus() override { return false; }

private:
    std::string& log_;
};

TEST(WindowTest, NewestLivingObjectStandsForTheNativeWindow) {
    TestWindow host(100, 80);
    const HWND native = host.Window().GetNativeWindow();
    // Two more objects are laid over the same native window, which then has three to choose from.
    auto middle = std::make_unique<VWindow>(nullptr, host.Window().GetPort());
    auto newest = std::make_unique<VWindow>(nullptr, host.Window().GetPort());
    newest->SetSize(5, 5, RedrawMode::kNone);
    // The size of 5 by 5 is not taken: the object keeps the bounds of the native window.
    EXPECT_EQ(newest->GetBounds().Size(), (VExtent{100, 80}));

    // Goes out of order on purpose. The newest must still answer, and once it has gone the search
    // must fall back to the host and not to the object destroyed here.
    middle.reset();
    EXPECT_EQ(VWindow::FindWindowByNative(native), newest.get());
    newest.reset();
    EXPECT_EQ(VWindow::FindWindowByNative(native), &host.Window());
    EXPECT_EQ(VWindow::FindWindowByNative(::GetDesktopWindow()), nullptr);
}

TEST(WindowTest, OwnWindowFollowsItsFrameAndGoesWithIt) {
    TestArea owner;
    auto window = std::make_unique<VWindow>(&owner, WindowKind::kDocument, VWindowFeatures{true, true, true});
    const HWND native = window->GetNativeWindow();
    auto& content = window->MakeSubFrame<VFrame>();
    window->SetBounds({120, 130, 200, 90}, RedrawMode::kInvalidate);
    window->SetTitle(L"Palette");
    window->SetVisible(true);

    window->UpdateWindowOrigin();
    EXPECT_EQ(window->GetBounds(), VRect(120, 130, 200, 90));
    // Made without bounds, the content fills the window and follows its size.
    EXPECT_EQ(content.GetBounds(), VRect(0, 0, 200, 90));
    EXPECT_EQ(content.GetScreenOrigin(), (VPoint{120, 130}));
    EXPECT_EQ(window->GetTitle()->ToWide(), L"Palette");
    // Ten pixels of the window stay within reach at the left and top: 10 - 200 = -190 and 10 - 90
    // = -80.
    EXPECT_EQ(window->GetPositionLimits().Position(), (VPoint{-190, -80}));
    owner.commands.AddCommand(5);
    // The command belongs to the owner, so the search has to climb from the content through the
    // window.
    EXPECT_NE(content.FindCommand(5), nullptr);
    EXPECT_TRUE(content.Notify(&content, notice::kDrawSizeBox));
    EXPECT_TRUE(content.IsVisible() && content.IsAtSizeBox());
    // Three pixels short of the right edge, the content no longer touches the corner with the size
    // box.
    content.SetSize(197, 90, RedrawMode::kNone);
    EXPECT_FALSE(content.IsAtSizeBox());

    // The second toggle has to bring back the bounds from before the first.
    window->ToggleZoom();
    window->ToggleZoom();
    EXPECT_EQ(window->GetBounds(), VRect(120, 130, 200, 90));
    content.Notify(&content, notice::kClose);
    EXPECT_EQ(owner.TakeNotices(), HeardNotices{{notice::kClose}});

    window.reset();
    EXPECT_FALSE(::IsWindow(native));
}

TEST(WindowTest, MouseMovesEnterAndLeaveFrames) {
    std::string log;
    TestWindow host(100, 80);
    host.Area().MakeSubFrame<Spot>(VRect(10, 0, 20, 80), log);
    auto& second = host.Area().MakeSubFrame<Spot>(VRect(30, 0, 20, 80), log);
    const auto move_to = [&](int32_t x) {
        VClic click(x, 5);
        host.Window().MouseMoved(click);
    };
    // 11 enters the first spot and 12 moves in it. 33 leaves it for the second, 500 leaves that
    // one with nothing entered, and 34 enters it again. After the deletion 15 enters the first,
    // and no leave is logged, since the deleted frame must not be called.
    for (const int32_t x : {11, 12, 33, 500, 34}) move_to(x);
    DeleteFrame(&second);
    move_to(15);
    EXPECT_EQ(log, "enter1 move2 leave enter3 leave enter4 enter5 ");
}

TEST(WindowTest, HeldButtonDragsTheFrameOrTheWindow) {
    class Grip : public VFrame {
    public:
        using VFrame::VFrame;
        bool WantsMouseDrag() const override { return true; }
        void MouseDrag(VClic&) override { ++drags; }
        bool MouseDown(VClic&) override {
            // Without a window the press starts an ordinary drag of the frame. With one, the drag
            // goes to the window instead.
            if (window) window->DragWindow();
            return true;
        }
        VWindow* window = nullptr;
        int drags = 0;
    };
    TestWindow host(100, 80);
    auto& grip = host.Area().MakeSubFrame<Grip>(VRect(10, 10, 50, 50));
    PointerDriver().MoveTo(grip, {5, 5}).Press().MoveBy(9, 4).Release().Run();
    // How many moves arrive depends on the driver, so only their presence is checked.
    EXPECT_GT(grip.drags, 0);

    VWindow floating(&host.Area(), WindowKind::kFloating, {});
    floating.SetBounds({400, 300, 80, 40}, RedrawMode::kInvalidate);
    grip.window = &floating;
    PointerDriver().MoveTo(grip, {5, 5}).Press().MoveBy(30, 20).Release().Run();
    // The window moves by just what the pointer moved, 400 + 30 and 300 + 20.
    EXPECT_EQ(floating.GetPosition(), (VPoint{430, 320}));
}

TEST(WindowTest, PressOutsideAStubbornFocusFrameIsSwallowed) {
    std::string log;
    TestWindow host(100, 80);
    host.Area().MakeSubFrame<Spot>(VRect(0, 0, 20, 80), log).RequestFocus();
    host.Area().MakeSubFrame<Spot>(VRect(20, 0, 20, 80), log);

    VClic outside(25, 5);
    // The press counts as handled although no frame saw it: the focus frame at the left refuses to
    // let go, so the second spot must not react.
    EXPECT_TRUE(host.Window().DispatchClick(outside));
    EXPECT_EQ(log, "");
    VClic inside(5, 5);
    host.Window().DispatchClick(inside);
    EXPECT_EQ(log, "down ");
}

TEST(WindowTest, SharedFocusManagerTakesTheChainAndOutlivesItsMaker) {
    TestArea owner;
    VWindow window(&owner, WindowKind::kPlainBox, {});
    auto& field = window.MakeSubFrame<VFrame>();
    field.SetFocusable(true);
    // The test keeps no pointer of its own, so the manager lives on only through the window. The
    // field then finds it by way of its parents.
    window.SetFocusMgr(std::make_shared<VFocusMgr>(owner));
    field.GetFocusMgr()->FocusNext();
    EXPECT_TRUE(field.HasFocus());
}

TEST(WindowTest, DrawingDoesNotNest) {
    TestWindow host(100, 80);
    auto& frame = host.Area().MakeSubFrame<VFrame>(VRect(7, 9, 10, 10));
    {
        const VDrawScope painter(frame);
        ASSERT_TRUE(painter);
        EXPECT_EQ(painter->GetOrigin(), (VPoint{7, 9}));
        EXPECT_FALSE(VDrawScope(frame));
        // Asked twice because the destructor of the first refused scope has already run by now.
        // Had it ended the outer drawing, this one would be granted.
        EXPECT_FALSE(VDrawScope(frame)) << "the refused scope must not end the drawing";
    }
    // The outer scope ended with its block, so drawing can begin again.
    EXPECT_TRUE(VDrawScope(frame));
}

TEST(WindowTest, InputMethodFollowsTheCaretAndItsFont) {
    TestWindow host(100, 80);
    auto& frame = host.Area().MakeSubFrame<VFrame>(VRect(10, 20, 50, 50));
    frame.SetCompositionFont(L"Arial", 9, true, false, {5, 6});
    const InputContext context(host.Window().GetNativeWindow());
    ASSERT_NE(context.Get(), nullptr);
    LOGFONTW font = {};
    ::ImmGetCompositionFontW(context.Get(), &font);
    // Nine points at 96 dots per inch are 9 * 96 / 72 = 12 pixels. The negative sign asks for the
    // height of the characters rather than that of the cell.
    EXPECT_EQ(std::tuple(font.lfHeight, font.lfWeight), std::tuple(-12, FW_BOLD));

    ::ImmSetOpenStatus(context.Get(), TRUE);
    // Moving the frame alone must carry the composition window along, without the font or caret
    // being set again. The caret at 5, 6 then gives 30 + 5 - 1 = 34 and 20 + 6 = 26.
    frame.SetPosition(30, 20, RedrawMode::kNone);
    COMPOSITIONFORM place = {};
    ::ImmGetCompositionWindow(context.Get(), &place);
    EXPECT_EQ(std::tuple(place.ptCurrentPos.x, place.ptCurrentPos.y), std::tuple(34, 26));
}

TEST(CursorTest, HostShowsStandardAndResourceCursors) {
    const auto& host = devhost::Host::Current().Get<devhost::Cursors>();
    gCursor->SetCursor(cursor::kDefault, true);
    const HCURSOR arrow = host.Current();
    gCursor->SetCursor(cursor::kWatch);
    EXPECT_NE(host.Current(), arrow);

    gCursor->SetCursor(cursor::kHand);
    const HCURSOR hand = host.Current();
    ICONINFO shape = {};
    // GetIconInfo hands out a copy of the mask, which the caller has to delete. The cursor itself
    // stays usable.
    ASSERT_TRUE(::GetIconInfo(hand, &shape));
    ::DeleteObject(shape.hbmMask);
    EXPECT_EQ(shape.xHotspot, 8u);
    // Asking for the same cursor again keeps its handle, but passing through kUnchanged makes the
    // next request load a new one.
    gCursor->SetCursor(cursor::kHand);
    EXPECT_EQ(host.Current(), hand);
    gCursor->SetCursor(cursor::kUnchanged);
    gCursor->SetCursor(cursor::kHand);
    EXPECT_NE(host.Current(), hand) << "made anew";

    // No cursor exists under this number, so the arrow appears.
    gCursor->SetCursor(4321);
    EXPECT_EQ(host.Current(), arrow);

    // The handle at the lower right, dragged across the opposite edge.
    gCursor->SetCursor(VCursor::GetDirectionCursor(9));
    gCursor->ToggleDirectionCursor();
    EXPECT_EQ(gCursor->GetCursorId(), cursor::kSizeRising);
    // Numbers past the last handle give the default cursor.
    EXPECT_EQ(VCursor::GetDirectionCursor(10), cursor::kDefault);
}

TEST(NativeWindowTest, RegionsAreInvalidatedAndValidated) {
    const TestWindow host(100, 80);
    const HWND native = host.Window().GetNativeWindow();
    // Takes care of pending painting first, so that only the areas marked below are found invalid.
    TestWindow::Pump();
    VRegion region;
    region.SetFromRect({10, 20, 30, 40});
    InvalidateWindowRegion(native, &region, false);
    EXPECT_EQ(host.InvalidBounds(), VRect(10, 20, 30, 40));
    // The last argument chooses validation. Taking the top 15 of 40 rows away leaves 25, starting
    // at 35.
    region.SetFromRect({10, 20, 30, 15});
    InvalidateWindowRegion(native, &region, true);
    EXPECT_EQ(host.InvalidBounds(), VRect(10, 35, 30, 25));
    // Without a region the call applies to the whole window.
    InvalidateWindowRegion(native, nullptr, true);
    EXPECT_TRUE(host.InvalidBounds().IsEmpty());
}

TEST(NativeWindowTest, ColourCubeFollowsTheSystemColours) {
    const HPALETTE palette = CreateColourCubePalette();
    PALETTEENTRY colors[256] = {};
    // The 20 colours Windows reserves come first, followed by a cube of 6 * 6 * 6 = 216, which
    // makes 236.
    EXPECT_EQ(::GetPaletteEntries(palette, 0, 256, colors), 236u);
    ::DeleteObject(palette);
    // Blue runs fastest through the cube in steps of 255 / 5 = 51, so the entry after the cube's
    // first has one step of blue. The last entry has full red.
    EXPECT_EQ(colors[21].peBlue, 51);
    EXPECT_EQ(colors[235].peRed, 255);
}

}  // namespace
}  // namespace oldpack
