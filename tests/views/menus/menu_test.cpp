/*
 * Checks menus from resource text through native entries to the commands they send. The fixture
 * loads commands and shortcuts into a test area, and the tests either inspect the native menu by
 * position or choose items and read the notices the area heard. The pop-up tests drive a real
 * pointer and keyboard: a right click on a Trigger opens the menu, and the steps queued behind it
 * act while the menu is up. Item numbers start at 1 and 0 means no item, whereas native positions
 * start at 0.
 */
#include <gtest/gtest.h>

#include "support/pointer_driver.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/input/click.h"
#include "views/menus/menu_hook.h"
#include "views/menus/menu_lines.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

// Menus 3 and 4 name each other, and 4 also names itself, to form cycles. Command 999 is missing
// from the command list on purpose of the lookup that must fail.
constexpr char kMenus[] = R"(
    resource 'XCOM' 1 {
        command 3 "Cut"; command 4 "Copy"; command 10 "Menu"; command 11 "Wrap"; group 12 "Sides"
    }
    resource 'XCOM' 2 name="Sides" { command 13 "Left"; command 14 "Right" }
    resource 'cicn' 1 { color "r" 0xFF0000; "rrrrrrrr"; "rrrrrrrr"; "rrrrrrrr"; "rrrrrrrr" }
    resource 'XMNU' 1 title="%xEdit" command=10 {
        text 3 "Cut out" parameter=-7
        name 4 icon=1
        line
        name 11 flags=checkable
        submenu 12 2
    }
    resource 'XMNU' 2 title="Align" { name 13; name 14 }
    resource 'XMNU' 3 title="Ring" command=10 { submenu 10 4; submenu 999 2 }
    resource 'XMNU' 4 title="Back" { submenu 10 3; submenu 10 4 }
)";

struct NativeEntry {
    std::wstring text;
    UINT state;
    UINT type;
    // True when the entry has a check bitmap of its own instead of the system's check mark.
    bool has_own_mark;
};

// Reads one native entry by its position, counted from 0. Texts longer than 63 characters would be
// cut to fit the buffer.
NativeEntry EntryAt(const VMenu& menu, UINT position) {
    wchar_t text[64] = {};
    MENUITEMINFOW info = {};
    info.cbSize = sizeof info;
    info.fMask = MIIM_STRING | MIIM_STATE | MIIM_FTYPE | MIIM_CHECKMARKS;
    info.dwTypeData = text;
    // On input cch is the size of the buffer, so it must be set before the call.
    info.cch = std::size(text);
    ::GetMenuItemInfoW(menu.GetNativeMenu(), position, TRUE, &info);
    return {text, info.fState, info.fType, info.hbmpChecked != nullptr};
}

class MenuTest : public testing::Test {
protected:
    MenuTest() {
        area.commands.LoadCommands(resources, 1);
        area.shortcuts.Add({3, 'X', {.control = true}});
        area.shortcuts.Add({4, 'C', {.control = true}});
    }

    TestResources resources{kMenus};
    Canvas canvas{200, 200};
    TestWindow window{320, 220};
    // Refers into window, which therefore has to be declared first.
    TestArea& area = window.Area();
};

TEST_F(MenuTest, ResidentMenuFollowsItsCommandsUntilReleased) {
    VTextMenu menu(&area, command_id::kNone, &resources, 1);
    menu.BuildNativeMenu(canvas, VMenu::Use::kResident, VMenu::Nesting::kTopLevel);
    // The "%x" in front of the title is a marker and is stripped.
    EXPECT_EQ(menu.GetTitle(), L"Edit");
    // The tab separates the text from the shortcut, which Windows sets in a column of its own.
    EXPECT_EQ(EntryAt(menu, 0).text, L"Cut out\tCtrl+X");
    // An icon makes the entry owner-drawn.
    EXPECT_EQ(EntryAt(menu, 1).type, UINT{MFT_OWNERDRAW});
    EXPECT_EQ(EntryAt(menu, 2).type, UINT{MFT_SEPARATOR});
    // The entry takes the title of menu 2, not "Sides", the title of command 12.
    EXPECT_EQ(EntryAt(menu, 4).text, L"Align");

    // The menu isn't rebuilt from here on, so the native entries must change with the commands
    // themselves.
    area.SetCommandEnabled(3, false);
    area.SetCommandTitle(11, L"Wrap Text");
    area.SetCommandValueLong(11, command_value::kMixed);
    // Command 12 is a group whose value names the chosen member: 14 checks "Right" and leaves
    // "Left" unchecked.
    area.SetCommandValueLong(12, 14);
    EXPECT_EQ(EntryAt(menu, 0).state, UINT{MFS_DISABLED});
    EXPECT_EQ(EntryAt(menu, 3).text, L"Wrap Text");
    EXPECT_TRUE(EntryAt(menu, 3).has_own_mark);
    EXPECT_EQ(EntryAt(*menu.GetSubMenuOf(12), 0).state, 0u);
    EXPECT_EQ(EntryAt(*menu.GetSubMenuOf(12), 1).state, UINT{MFS_CHECKED});

    // Command 10 belongs to the menu as a whole, so disabling it disables the entries inside.
    area.SetCommandEnabled(10, false);
    // MFS_DISABLED has two bits, so the masked state is compared with the full value rather than
    // tested for non-zero.
    EXPECT_EQ(EntryAt(menu, 3).state & MFS_DISABLED, UINT{MFS_DISABLED});
    EXPECT_FALSE(menu.GetItem(2)->IsEnabledFlag());

    const UINT id = ::GetMenuItemID(menu.GetNativeMenu(), 0);
    EXPECT_EQ(WinMenuLine::LookUp(id)->number, 1);
    menu.ReleaseNativeMenu();
    // Release must also drop the id from the lookup and detach the submenu from command 14, or
    // later changes would reach a menu that is gone.
    EXPECT_FALSE(WinMenuLine::LookUp(id));
    EXPECT_TRUE(area.FindCommand(14)->GetMenus().IsEmpty());
}

TEST_F(MenuTest, EnteredTextsKeepTheirAmpersands) {
    VTextMenu menu(&area, 10);
    menu.AddItem<VMenuItemText>(3, L"R&D");
    // Builds the native menu again on every call, so that it picks up the current ampersand
    // setting.
    const auto native_text = [&] {
        menu.BuildNativeMenu(canvas, VMenu::Use::kPopUp, VMenu::Nesting::kTopLevel);
        return EntryAt(menu, 0).text;
    };
    EXPECT_EQ(native_text(), L"R&D\tCtrl+X") << "a resource may underline a letter";
    menu.ShowAmpersands();
    // Windows takes a single & as the mark for an underlined letter and draws && as one, so the
    // native text is doubled while the item's own text stays as entered.
    EXPECT_EQ(native_text(), L"R&&D\tCtrl+X");
    EXPECT_EQ(menu.GetItem(1)->GetText(), L"R&D");
}

TEST_F(MenuTest, ChoiceTogglesOrSelectsAndSendsItsCommand) {
    VTextMenu menu(&area, command_id::kNone, &resources, 1);
    menu.SelectItem(4);
    EXPECT_EQ(menu.GetItem(4)->GetMark(), MenuMark::kChecked);
    // The setting changes which kind of mark a checked item reports, not whether it is checked.
    menu.SetNativeMarks(true);
    EXPECT_EQ(menu.GetItem(4)->GetMark(), MenuMark::kCheckCharacter);
    menu.SetNativeMarks(false);
    menu.SelectItem(4);
    EXPECT_EQ(menu.GetItem(4)->GetMark(), MenuMark::kNone);
    // Of these just item 1 sends anything: 0 is no item, 3 is the line, and 6 lies past the last
    // of the five.
    for (const MenuItemNumber number : {0, 1, 3, 6}) menu.SelectItem(number);
    menu.GetSubMenuOf(12)->SelectItem(2);

    // The choice in the submenu is sent as the group's command 12, not as 14, the member chosen.
    EXPECT_EQ(area.TakeNotices(), (HeardNotices{{11}, {11}, {3, -7}, {12}}));
    EXPECT_EQ(menu.FindItemOf(14)->GetMark(), MenuMark::kChecked);
}

TEST_F(MenuTest, CyclesAndDamageLeaveEntriesOut) {
    VTextMenu ring(&area, command_id::kNone, &resources, 3);
    const VMenu* back = ring.GetItem(1)->PeekSubMenu();
    ASSERT_NE(back, nullptr);
    // Menus 3 and 4 are both already open on the way here, so neither entry may open them again.
    EXPECT_EQ(back->GetItem(1)->PeekSubMenu(), nullptr);
    EXPECT_EQ(back->GetItem(2)->PeekSubMenu(), nullptr);
    EXPECT_EQ(ring.GetItem(2)->GetText(), L"") << "no such command";

    // These 133 bytes leave one whole entry. ReadItems adds to the two items already present,
    // which makes three.
    resources.Truncate(FourCC("XMNU"), 1, 38 + 48 + 47);
    ring.ReadItems(&resources, 1);
    EXPECT_EQ(ring.CountItems(), 3);
    // Too short to yield even a title, so the one read from menu 1 remains.
    resources.Truncate(FourCC("XMNU"), 2, 20);
    ring.ReadItems(&resources, 2);
    EXPECT_EQ(ring.GetTitle(), L"Edit");
}

// Followed in full, menu 1 would open 20 copies of menu 2, 400 of menu 3 and so on down the chain.
// Building it must stop early yet still keep the 20 entries of the first menu.
TEST_F(MenuTest, MenusThatNameEachOtherManyTimesStayBounded) {
    std::string source;
    for (int id = 1; id < 15; ++id) {
        source += "resource 'XMNU' " + std::to_string(id) + " {";
        for (int copy = 0; copy < 20; ++copy) source += "submenu 10 " + std::to_string(id + 1) + ";";
        source += "}\n";
    }
    TestResources bomb(source);
    EXPECT_EQ(VTextMenu(&area, 10, &bomb, 1).CountItems(), 20);
}

TEST_F(MenuTest, TallMenuBreaksIntoEvenColumns) {
    // With a screen of 1080 pixels and menu rows of 20, this gives 53 rows, of which a column uses
    // 51. The 152 items then break at 51 and 102, leaving 50 in the last column.
    const int rows = (::GetSystemMetrics(SM_CYSCREEN) - 1) / ::GetSystemMetrics(SM_CYMENU);
    VTextMenu menu(&area, 10);
    for (int i = 0; i < 3 * (rows - 2) - 1; ++i) menu.AddItem<VMenuItemName>(3);
    menu.BuildNativeMenu(canvas, VMenu::Use::kPopUp, VMenu::Nesting::kTopLevel);

    std::vector<int> breaks;
    for (int i = 0; i < menu.CountItems(); ++i) {
        if (EntryAt(menu, i).type & MFT_MENUBARBREAK) breaks.push_back(i);
    }
    EXPECT_EQ(breaks, (std::vector{rows - 2, 2 * (rows - 2)}));
}

TEST_F(MenuTest, MenuDrawnWholeTracksEntriesAndScrolls) {
    VTextMenu menu(&area, 10);
    for (int i = 0; i < 20; ++i) menu.AddItem<VMenuItemName>(3);
    menu.InsertItem(std::make_unique<VMenuItemLine>(menu), 2);
    // Measures the items; the heights read below depend on it.
    menu.GetMenuSize(canvas);
    const int32_t line = menu.GetItem(1)->GetHeight();
    EXPECT_EQ(menu.GetItem(2)->GetHeight(), line / 2);

    const VExtent size = menu.GetMenuSize(canvas, 6 * line);
    // Entry 2 is the half-height line, so six entries take 5.5 lines. A seventh would need 6.5 and
    // pass the limit of 6, and no entry is shown in part.
    EXPECT_EQ(size.height, 5 * line + line / 2);
    const auto track = [&](int32_t y) { return menu.TrackMouse(canvas, size, {5, y}, 0); };
    EXPECT_EQ(track(1), 1);
    // The pointer is over the separator, which can be found but not chosen.
    EXPECT_EQ(track(line + 1), 0);
    EXPECT_EQ(menu.GetItemAt(size, {5, line + 1}), 2);
    EXPECT_EQ(track(2 * line), 3);

    // While more entries follow, the lowest line is a band that scrolls instead of choosing.
    EXPECT_EQ(track(size.height - 1), 0);
    EXPECT_EQ(track(line + 1), 4) << "three entries on, below the upper band";
    for (int i = 0; i < 30; ++i) track(size.height - 1);
    // At the end the band is gone, and the same point chooses the last of the 21 items.
    EXPECT_EQ(track(size.height - 1), 21);
    for (int i = 0; i < 30; ++i) track(1);
    EXPECT_EQ(track(1), 1);
}

/// Runs `action` at a context click.
class Trigger : public VFrame {
public:
    Trigger(VView* parent, std::function<void()> action) : VFrame(parent), action_(std::move(action)) {}
    // The action may run a menu's own message loop, so this call can last until the menu closes.
    bool ContextMouseUp(VClic&) override { return action_(), true; }

private:
    std::function<void()> action_;
};

// Queues the right click that opens the menu. Callers add the steps meant for the open menu and
// then call Run.
PointerDriver Opening(const VFrame& trigger) {
    return PointerDriver().MoveTo(trigger, {5, 5}).Click(PointerDriver::Button::kRight);
}

TEST_F(MenuTest, PopUpSendsWhatThePointerOrTheKeysChoose) {
    area.SetCommandValueLong(11, command_value::kOn);
    auto& trigger = area.MakeSubFrame<Trigger>([this] { area.PopUpMenu(&resources, 1, {20, 20}, false); });

    Opening(trigger).MoveTo(area, {60, 30}).Click().Run();
    EXPECT_EQ(area.TakeNotices(), (HeardNotices{{3, -7}}));

    // With nothing highlighted, Up goes to the last entry, the submenu. Right opens it on its
    // first entry, so Return chooses command 13 within group 12.
    Opening(trigger)
        .Type(VK_UP)
        .Type(VK_RIGHT)
        .Do([this] { window.SaveScreenshot("pop_up"); })
        .Type(VK_RETURN)
        .Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{12}});
    EXPECT_EQ(area.GetCommandValueLong(12), 13);

    Opening(trigger).Type(VK_ESCAPE).Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{});
}

TEST_F(MenuTest, PopUpMayEndAtItsPointAndKeepsTheChoice) {
    VTextMenu menu(&area, command_id::kNone, &resources, 1);
    auto& trigger = area.MakeSubFrame<Trigger>([&] {
        // The menu's right edge lies at x = 200, so the click at x = 180 falls inside it.
        menu.ShowPopup(area.GetScreenOrigin() + VPoint{200, 20}, VMenu::Align::kRight);
    });
    Opening(trigger).MoveTo(area, {180, 30}).Click().Run();
    EXPECT_EQ(menu.GetChosenItem(), 1);
}

TEST_F(MenuTest, StringListAnswersTheNumberChosen) {
    int32_t chosen = -1;
    auto& trigger = area.MakeSubFrame<Trigger>([&] { chosen = PopUpStringList({80, 80}, {L"one", L"two"}); });
    Opening(trigger).Type(VK_UP).Type(VK_RETURN).Run();
    // Up picks the last string, and the answer counts from 1.
    EXPECT_EQ(chosen, 2);
}

/// Two cells side by side, drawn and tracked whole.
class Palette : public VMenu {
public:
    using VMenu::VMenu;

    bool IsCustom() const override { return true; }
    VExtent GetMenuSize(VPainter&, int32_t) override { return {100, 40}; }
    // The border lies at half the width: with 100 pixels, x = 49 is cell 1 and x = 50 is cell 2.
    MenuItemNumber TrackMouse(VPainter&, VExtent size, VPoint point, MenuItemNumber) override {
        return point.x < size.width / 2 ? 1 : 2;
    }
    void BuildNativeMenu(VPainter&, Use use, Nesting) override {
        // The native menu must exist before an entry can be appended to it.
        EnsureNativeMenu(use);
        ::AppendMenuW(GetNativeMenu(), MF_OWNERDRAW, 0, reinterpret_cast<LPCWSTR>(&whole_));
    }

private:
    // The native entry keeps this object's address, so it has to live as long as the native menu
    // does.
    VMenuFull whole_{*this};
};

TEST_F(MenuTest, PaletteCellIsChosenByAClickButNotByEscape) {
    Palette palette(&area, 10);
    auto& trigger = area.MakeSubFrame<Trigger>([&] {
        palette.TrackPopup(area.GetScreenOrigin() + VPoint{20, 20});
    });

    // The menu opens at x = 20, so x = 100 lies over the right cell. Escape must drop that
    // highlight without choosing it.
    Opening(trigger).MoveTo(area, {100, 40}).Type(VK_ESCAPE).Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{});

    // Leaving the menu has to clear the cell under the pointer, or a click outside would still
    // choose it.
    Opening(trigger).MoveTo(area, {100, 40}).MoveTo(area, {250, 150}).Click().Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{});

    Opening(trigger).MoveTo(area, {100, 40}).Click().Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{10}});
    // The number of the cell becomes the command's value.
    EXPECT_EQ(area.GetCommandValueLong(10), 2);
}

}  // namespace
}  // namespace oldpack
