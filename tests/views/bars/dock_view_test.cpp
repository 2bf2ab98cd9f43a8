/*
 * Builds dock views from resources written as text and checks where the bars, their items and the
 * content view end up. The fixture makes a 250 by 200 dock, and Load writes the bars a test
 * describes into fresh resources before the dock reads them. Most tests then compare positions
 * worked out from the sizes of the three buttons. Others change bars after loading to check when a
 * layout takes place, what is saved and how damaged data is read. The last test drives a real
 * window with the pointer.
 */
#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "support/pointer_driver.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/bars/tool_bar.h"
#include "views/controls/push_button.h"

namespace oldpack {
namespace {

/// With `button 1` alone a bar is 100 by 24; with `button 2`, 24 by 64.
constexpr char kItems[] = R"(
    resource 'XBUT' 1 command=100 width=96 height=20
    resource 'XBUT' 2 command=101 width=20 height=60
    resource 'XBUT' 3 command=102 width=24 height=22
    resource 'XDOK' 1 { bar 1; bar 2; bar 3; bar 4 }
)";

class DockViewTest : public testing::Test {
protected:
    DockViewTest() {
        dock.SetSize(250, 200, RedrawMode::kNone);
        // The content view gets whatever area the bars leave free, which is how the tests measure
        // the space that bars take.
        dock.SetContentView(&dock.MakeSubFrame<VView>());
        // The buttons use 100 to 102, and the group test uses 105.
        for (CommandID id = 100; id <= 105; ++id) dock.commands.AddCommand(id);
    }

    /// Each text is what follows the id in the source of a bar; they get the ids from 1.
    void Load(std::initializer_list<std::string> bars) {
        std::string source = kItems;
        int id = 0;
        for (const std::string& bar : bars)
            source += "resource 'XBAR' " + std::to_string(++id) + " " + bar + "\n";
        // This destroys the resources of an earlier call before the new ones are built.
        resources.emplace(source);
        // The dock lists bars 1 to 4 however many were given, so loading has to skip those that
        // are missing.
        dock.LoadFromResource(painter, *resources, 1);
    }
    // The bar must exist, as the result of FindBar is dereferenced unchecked.
    VToolBar& Bar(int16_t id) { return *dock.FindBar(id); }
    std::vector<VPoint> Positions() {
        std::vector<VPoint> positions;
        // The loop ends at the first id without a bar, so bars behind a gap in the ids would be
        // left out.
        for (int16_t id = 1; dock.FindBar(id); ++id) positions.push_back(Bar(id).GetPosition());
        return positions;
    }
    VRect Content() { return dock.GetContentView()->GetBounds(); }
    static std::vector<VRect> ItemBounds(const VView& bar) {
        std::vector<VRect> bounds;
        // The first subframe of a bar comes before the items named in its resource and is passed
        // over here.
        for (const VFrame* item : bar.GetSubFrames().After(bar.GetSubFrames().First())) {
            bounds.push_back(item->GetBounds());
        }
        return bounds;
    }

    VComputingPainter painter;
    // Declared before `dock`, so that it is destroyed after it.
    std::optional<TestResources> resources;
    TestArea dock;
};

using Points = std::vector<VPoint>;

TEST_F(DockViewTest, TopBarsWrapWhenTheyReachTheEdge) {
    EXPECT_EQ(Content(), VRect(0, 0, 250, 200));
    const std::string bar = "side=top flags=shown { button 1 }";
    // The third bar asks for a place far outside and is brought back to the left edge. It starts a
    // second row because 202 + 100 = 302 exceeds the width of 250.
    Load({bar, bar, "side=top left=-10000 top=-10000 flags=shown { button 1 }"});
    EXPECT_EQ(Positions(), (Points{{0, 0}, {101, 0}, {0, 24}}));
    EXPECT_EQ(Content(), VRect(0, 48, 250, 152));
    EXPECT_EQ(dock.GetSubFrames().Last(), &Bar(3));
    EXPECT_EQ(dock.HitTest({100, 100}), dock.GetContentView()) << "the missing fourth bar covers nothing";

    // Bars lie one unit apart, so the third would cover 202 to 302. A width of 302 is still too
    // small, since a bar that just reaches the edge wraps; 303 is enough.
    dock.SetSize(302, 200, RedrawMode::kNone);
    EXPECT_EQ(Bar(3).GetTop(), 24);
    dock.SetSize(303, 200, RedrawMode::kNone);
    EXPECT_EQ(Bar(3).GetPosition(), (VPoint{202, 0}));
    // The row of 24 is higher than the view, and the content height stops at 0 instead of becoming
    // -14.
    dock.SetSize(303, 10, RedrawMode::kNone);
    EXPECT_EQ(Content().height, 0);
}

TEST_F(DockViewTest, BottomBarsStackUpFromTheStatusBarAndOwnRowsSpanTheView) {
    const std::string bar = "side=bottom flags=shown { button 1 }";
    Load({bar, "side=bottom left=50 flags=shown|own_row { button 1 }", bar});
    auto& status = dock.MakeSubFrame<VView>();
    // The width of 1 does not matter: the dock stretches the status bar to its own width and keeps
    // the height.
    status.SetSize(1, 16, RedrawMode::kNone);
    dock.SetStatusBar(&status);

    EXPECT_EQ(status.GetBounds(), VRect(0, 184, 250, 16));
    // The rows go up in steps of 24 from the top of the status bar at 184. Bars 1 and 3 would fit
    // side by side, but the bar with its own row stands between them.
    EXPECT_EQ(Positions(), (Points{{0, 160}, {0, 136}, {0, 112}}));
    EXPECT_EQ(Bar(2).GetWidth(), 250);
    EXPECT_EQ(Content(), VRect(0, 0, 250, 112));
    // The status bar is counted along with the three tool bars.
    EXPECT_EQ(dock.CountBars(), 4);
}

TEST_F(DockViewTest, SideBarsSlideDownOrFormFurtherColumns) {
    const auto bar = [](std::string side, int top) {
        return "side=" + side + " top=" + std::to_string(top) + " flags=shown { button 2 }";
    };
    Load({bar("left", -5), bar("left", 49), bar("left", 48), bar("right", 2000000000)});
    // A bar at 49 slides below the first one, to 0 + 64 + 1 = 65, while one at 48 keeps its height
    // and opens a second column at 24. The bar on the right is pulled back to 170, so that 30 of
    // its 64 units remain in view.
    EXPECT_EQ(Positions(), (Points{{0, 0}, {0, 65}, {24, 48}, {226, 170}}));
    EXPECT_EQ(Content(), VRect(48, 0, 178, 200));
}

TEST_F(DockViewTest, LayoutWaitsForIdleTimeOrForTheViewToShow) {
    const std::string bar = "side=top flags=shown { button 1 }";
    Load({bar, bar});
    VToolBar& first = Bar(1);
    // Removing a bar takes it out of the layout but does not delete it, so `first` can be docked
    // again below.
    dock.RemoveBar(first, VDockView::Relayout::kAtIdle);
    EXPECT_EQ(Bar(2).GetLeft(), 101);
    dock.DispatchIdle(false);
    EXPECT_EQ(Bar(2).GetLeft(), 0);

    dock.SetVisible(false);
    // Even kNow does not lay out a hidden dock; the bar moves to 101, behind the remaining one,
    // when the dock is shown.
    dock.DockBar(first, DockSide::kTop, std::nullopt, VDockView::Relayout::kNow);
    EXPECT_EQ(first.GetLeft(), 0);
    dock.SetVisible(true);
    EXPECT_EQ(first.GetLeft(), 101);

    // Deleting the frame also takes the bar off the dock's list.
    DeleteFrame(&first);
    EXPECT_EQ(dock.CountBars(), 1);
}

TEST_F(DockViewTest, ItemsAreLaidOutForTheBarsSide) {
    Load({"side=top flags=shown|movable { separator; button 3; separator; button 2 }"});
    EXPECT_EQ(Bar(1).GetBounds().Size(), (VExtent{66, 64}));
    // The leading separator has nothing to separate and is moved far out of view. The others
    // follow each other from 10: 10 + 24 = 34, 34 + 8 = 42. The lower button is centred on the
    // higher one, at 2 + (60 - 22) / 2 = 21.
    EXPECT_EQ(ItemBounds(Bar(1)),
              (std::vector<VRect>{{1000, 1000, 8, 8}, {10, 21, 24, 22}, {34, 2, 8, 60}, {42, 2, 20, 60}}));

    dock.DockBar(Bar(1), DockSide::kLeft, std::nullopt, VDockView::Relayout::kNow);
    EXPECT_EQ(Bar(1).GetBounds().Size(), (VExtent{28, 104}));
    // On a side the same items run downwards from 10, and the separator turns to 24 by 8. Button 2
    // stays at the left instead of being centred.
    EXPECT_EQ(ItemBounds(Bar(1)),
              (std::vector<VRect>{{1000, 1000, 8, 8}, {2, 10, 24, 22}, {2, 32, 24, 8}, {2, 40, 20, 60}}));
}

TEST_F(DockViewTest, FloatingSizeIsTheWrappingClosestToFourByThree) {
    std::string items;
    for (int i = 0; i < 12; ++i) items += "button 3;";
    Load({"side=top flags=shown|movable {" + items + "}"});
    // Four buttons fit in a row, which makes the width 4 * 24 + 4 = 100.
    EXPECT_EQ(Bar(1).GetFloatingSize(), (VExtent{100, 98}));

    Bar(1).SetSide(DockSide::kFloating);
    Bar(1).SetSize(0, 0, RedrawMode::kNone);
    // Index 4 is the fifth button, the first of the second row. The rows hold although the bar was
    // given no size.
    EXPECT_EQ(ItemBounds(Bar(1))[4], VRect(2, 26, 24, 22));
}

TEST_F(DockViewTest, GroupHoldsTheButtonsThatDirectlyFollowAlsoInACopy) {
    // The gap ends the group, so button 3 stays outside it, and the item of unknown type is
    // dropped.
    Load({"side=top flags=shown { group 105; button 1; button 2; gap; button 3; item 'WHAT' 1 }"});
    for (const VFrame* frame : {static_cast<VFrame*>(&Bar(1)), Bar(1).Clone(&dock)}) {
        const auto& items = static_cast<const VView*>(frame)->GetSubFrames();
        ASSERT_EQ(items.Count(), 5u);
        const auto* second = static_cast<VPushButton*>(items.At(2));
        EXPECT_EQ(second->GetGroupCommandID(), 105);
        // In the copy the neighbour must be the copy's own button, not the one in the model.
        EXPECT_EQ(second->GetPreviousInGroup(), items.At(1));
        EXPECT_EQ(second->GetNextInGroup(), nullptr);
        EXPECT_FALSE(static_cast<VPushButton*>(items.At(4))->HasGroup());
    }
    // The group starts with the command of its first button as its value.
    EXPECT_EQ(dock.GetCommandValueLong(105), 100);
}

TEST_F(DockViewTest, SavedStateComesBack) {
    Load({"side=top flags=shown { button 1 }", "side=top flags=shown { button 2 }"});
    Bar(1).Notify(&Bar(1), command_id::kHideBar);
    dock.DockBar(Bar(2), DockSide::kRight, VPoint{0, 30}, VDockView::Relayout::kNow);
    // The order matters: the bar is docked at the right before it floats, and that last docked
    // place is what the saved state must bring back.
    dock.DockBar(Bar(2), DockSide::kFloating, VPoint{5, 5}, VDockView::Relayout::kNow);
    for (VToolBar* bar : dock.GetAllBars()) bar->SaveState(*resources);

    TestArea restored;
    restored.SetSize(250, 200, RedrawMode::kNone);
    restored.LoadFromResource(painter, *resources, 1);
    EXPECT_FALSE(restored.IsBarShown(1));
    EXPECT_EQ(restored.FindBar(2)->GetSide(), DockSide::kRight);
    EXPECT_EQ(restored.FindBar(2)->GetPosition(), (VPoint{226, 30}));
}

TEST_F(DockViewTest, DamagedResourcesGiveWhatIsSound) {
    // Load is not used, as the data has to be damaged before the dock reads it.
    resources.emplace(std::string(kItems) + R"(
        resource 'XBAR' 1 side=left flags=shown { button 1; button 2 }
        resource 'XBAR' 2 side=left flags=shown { button 1 }
        resource 'XBAR' 3 side=left flags=shown { button 1 }
    )");
    // The unknown side makes the bar fall back to the top, though its source says left.
    VLockedResource(*resources, FourCC("XBAR"), 1).Bytes()[0] = 200;
    // This leaves the first item of 6 bytes whole and cuts the second short, so one item is
    // loaded.
    resources->Truncate(FourCC("XBAR"), 1, 44 + 6 + 5);
    // Too short for the 44 bytes that come before the items, so the whole bar is skipped.
    resources->Truncate(FourCC("XBAR"), 2, 30);
    // Two whole ids of 2 bytes remain and half of the third, which is why the intact bar 3 is not
    // loaded either.
    resources->Truncate(FourCC("XDOK"), 1, 6 + 2 * 2 + 1);
    dock.LoadFromResource(painter, *resources, 1);

    EXPECT_EQ(dock.CountBars(), 1);
    EXPECT_EQ(Bar(1).GetSide(), DockSide::kTop);
    EXPECT_EQ(ItemBounds(Bar(1)).size(), 1u);
}

TEST(DockedBarTest, ButtonSendsItsCommandAndTheContextMenuHidesTheBar) {
    TestResources resources(R"(
        resource 'XCOM' 1 { command 31 ""; command 33 ""; command 100 "Open"; command 101 "Mark"; command 102 "Grid" }
        resource 'cicn' 1 { color "r" 0xCC2222; "..##.."; ".#rr#."; "#rrrr#"; "#rrrr#"; ".#rr#."; "..##.." }
        resource 'XBUT' 1 command=100 title="Open"
        resource 'XBUT' 2 command=101 icon=1 width=22 height=22 flags=toggle
        resource 'XCHK' 3 command=102 title="Grid"
        resource 'XBAR' 1 side=top flags=shown|movable { button 1; button 2; separator; item 'XCHK' 3 }
        resource 'XBAR' 2 side=left flags=shown|movable { button 2; separator; button 2 }
        resource 'XDOK' 1 { bar 1; bar 2 }
    )");
    TestWindow window(320, 200);
    TestArea& area = window.Area();
    area.commands.LoadCommands(resources, 1);
    area.SetContentView(&area.MakeSubFrame<VView>());
    area.LoadFromResource(*VDrawScope(area), resources, 1);
    const VToolBar& bar = *area.FindBar(1);

    const auto screenshot = [&](const char* name) {
        // The name is captured by value because the returned function runs after this call has
        // ended.
        return [&window, name] { window.SaveScreenshot(name); };
    };
    PointerDriver()
        .MoveToCentre(*bar.GetSubFrames().At(2))
        .Press()
        .Do(screenshot("bar_pressed"))
        .Release()
        .Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{101}});

    const auto right = PointerDriver::Button::kRight;
    // The right click opens the menu of the bar, and the second click picks the entry under the
    // moved pointer.
    PointerDriver().Click(right).MoveBy(30, 10).Do(screenshot("bar_menu")).Click().Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{notice::kBarsChanged}});
    EXPECT_FALSE(area.IsBarShown(1));
    // The other bar is docked on the left, so nothing takes space at the top any more.
    EXPECT_EQ(area.GetContentView()->GetTop(), 0);
}

}  // namespace
}  // namespace oldpack
