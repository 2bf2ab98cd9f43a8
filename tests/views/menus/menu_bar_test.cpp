/*
 * Checks that a menu bar can take over the menu of a host's main window and later hand it back
 * unchanged. The fixture makes a real window with its own menu and procedure and registers it as
 * the main window, where the bars find it. Menu choices are sent as WM_COMMAND messages, and a
 * counter in the host's procedure tells which of them were passed on rather than kept by the bar.
 */
#include "views/menus/menu_bar.h"

#include <gtest/gtest.h>

#include "abi/mac_layer/system.h"
#include "graphics/painter/computing_painter.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/bars/menu_tool_bar.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

// Global because a window procedure has no fixture to reach; the fixture's constructor sets it
// back to 0 for each test.
int gHostCommands = 0;

LRESULT CALLBACK HostProcedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    if (message == WM_COMMAND) ++gHostCommands;
    return ::DefWindowProcW(window, message, wparam, lparam);
}

class MenuBarTest : public testing::Test {
protected:
    MenuBarTest() {
        area.commands.LoadCommands(resources, 1);
        SetWindowProcedure(main, HostProcedure);
        mac::SetMainWindow(main);
        gHostCommands = 0;
    }
    ~MenuBarTest() override {
        mac::SetMainWindow(previous_main);
        ::DestroyWindow(main);
    }

    TestResources resources{R"(
        resource 'XCOM' 1 { command 3 "Cut"; command 10 "One"; command 11 "Two" }
        resource 'XMNU' 1 title="One" command=10 { name 3 }
        resource 'XMNU' 2 title="Two" command=11 { line; name 3 }
        resource 'XMBR' 1 { menu 1; menu 2; menu 1 }
        resource 'XMBU' 1 command=10 title="One" menu=1
        resource 'XMBU' 2 command=11 title="Two" menu=2
        resource 'XMBA' 1 side=top flags=shown|menu_button { item 'XMBU' 1; item 'XMBU' 2 }
    )"};
    TestArea area;
    // Members are set up in this order and before the constructor's body, so the earlier main
    // window is read before it is replaced, and host_menu exists when the window takes it.
    HWND previous_main = mac::GetMainWindowRecord()->window;
    HMENU host_menu = ::CreateMenu();
    HWND main = ::CreateWindowW(L"STATIC", L"", WS_OVERLAPPEDWINDOW, 0, 0, 300, 200, nullptr, host_menu,
                                nullptr, nullptr);
};

TEST_F(MenuBarTest, BorrowsTheMainWindowAndGivesItBack) {
    // Cuts the list inside its third menu, so the bar ends up with two.
    resources.Truncate(FourCC("XMBR"), 1, 66 + 5);
    {
        VMenuBar bar(&area, &resources, 1);
        bar.Hide();
        EXPECT_EQ(::GetMenu(main), host_menu);
        // Calls to Show and Hide are counted: after two Shows, one Hide still leaves the bar in
        // place.
        bar.Show();
        bar.Show();
        bar.Hide();
        ASSERT_EQ(::GetMenuItemCount(::GetMenu(main)), 2);

        const HMENU second = ::GetSubMenu(::GetMenu(main), 1);
        // Native positions start at 0 and item numbers at 1, so position 1, after the line, is
        // item 2.
        const UINT entry = ::GetMenuItemID(second, 1);
        ::SendMessageW(main, WM_COMMAND, entry, 0);
        // The message just stores the choice. The command goes out when SelectItem is called on
        // the pending menu.
        EXPECT_EQ(bar.GetPendingChoice().number, 2);
        EXPECT_EQ(area.TakeNotices(), HeardNotices{});
        bar.GetPendingChoice().menu->SelectItem(2);
        EXPECT_EQ(area.TakeNotices(), HeardNotices{{3}});
        ::SendMessageW(main, WM_COMMAND, entry, reinterpret_cast<LPARAM>(main));
        ::SendMessageW(main, WM_COMMAND, 0x7000, 0);
        // The host gets the message that names a window in lparam and the one with an unknown id,
        // but not the first, which the bar kept.
        EXPECT_EQ(gHostCommands, 2);

        // Command 11 belongs to the second menu, so both its title and the entry inside turn grey.
        area.SetCommandEnabled(11, false);
        EXPECT_TRUE(::GetMenuState(::GetMenu(main), 1, MF_BYPOSITION) & MF_GRAYED);
        EXPECT_TRUE(::GetMenuState(second, 1, MF_BYPOSITION) & MF_GRAYED);
    }
    // Leaving the block destroyed the bar, which had to put back the menu and the window
    // procedure.
    EXPECT_EQ(::GetMenu(main), host_menu);
    EXPECT_EQ(GetWindowProcedure(main), &HostProcedure);
}

TEST_F(MenuBarTest, AMenuToolBarChangesWithItsSideAndLendsItsMenus) {
    area.SetSize(300, 200, RedrawMode::kNone);
    VComputingPainter painter;
    auto& bar = area.MakeSubFrame<VMenuToolBar>(painter, resources, int16_t{1});
    area.LayoutDockedViews();
    // The menu button is the last sub frame; docking the bar on the left hides it.
    const VFrame& button = *bar.GetSubFrames().Last();
    EXPECT_EQ(button.GetRight(), 296);
    area.DockBar(bar, DockSide::kLeft, std::nullopt, VDockView::Relayout::kNow);
    EXPECT_FALSE(button.IsVisible());

    // The tool bar hides while its two menus stand in the main window, and returns when they are
    // removed.
    bar.BuildMenuBar();
    EXPECT_FALSE(bar.IsVisible());
    ASSERT_EQ(::GetMenuItemCount(::GetMenu(main)), 2);
    EXPECT_EQ(::GetMenuItemCount(::GetSubMenu(::GetMenu(main), 1)), 2);
    bar.RemoveMenuBar();
    EXPECT_TRUE(bar.IsVisible());
    EXPECT_EQ(::GetMenu(main), host_menu);

    const size_t count = bar.GetSubFrames().Count();
    bar.SetMenuButtonShown(false);
    EXPECT_EQ(bar.GetSubFrames().Count(), count - 1);
    bar.SetMenuButtonShown(true);
    EXPECT_EQ(bar.GetSubFrames().Count(), count);
}

}  // namespace
}  // namespace oldpack
