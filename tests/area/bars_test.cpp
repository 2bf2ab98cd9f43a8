// The sheet area's menus and tool bars.

#include <set>

#include "area/border_menu.h"
#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "sheet/input/input_editor.h"
#include "sheet/input/sheet_editor.h"
#include "support/canvas.h"
#include "support/dialog_test.h"
#include "support/pointer_driver.h"
#include "support/test_area.h"
#include "views/bars/tool_bar.h"
#include "views/bars/tool_bar_window.h"
#include "views/controls/menu_button.h"
#include "views/menus/menu_item.h"
#include "views/toolkit_resources.h"

namespace {

using namespace area_command;

/// The arrangement of the bars is stored under the area's name, so each test has a name of its own.
class Bars : public DialogTest {
protected:
    // GoogleTest sets the current test before it builds the fixture, so Open() can already ask for
    // the test's name here.
    Bars() { Open(); }

    // Tests also call this halfway through, to get a new area that finds the arrangement which the
    // former one has left under the same name.
    void Open() {
        window_.reset();
        const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
        window_.emplace(devhost::AreaSetup{.object_name = std::wstring(name.begin(), name.end())},
                        SIZE{800, 500});
        Sheet().Settings().ask_to_save = 0;
        window_->Show();
        window_->Settle();
    }
    // Run() gets a callback that pumps the window's messages, so that the window can answer while
    // the gesture is under way. Settling afterwards lets the test look at a finished state.
    void Play(PointerDriver& gesture) {
        gesture.Run([this] { window_->Pump(); });
        window_->Settle();
    }

    tsPlugIn& Area() { return window_->PlugIn(); }
    tsTessera& Sheet() { return window_->Sheet(); }
    VToolBar& Bar(int16_t id) { return *Area().FindBar(id); }
    // The bar has to be floating, as its window is used without a check. A torn-off bar shows its
    // items in the window's first subframe, so pointer gestures must look them up here and not in
    // Bar().
    VView& FloatingCopy(int16_t id) {
        return *static_cast<VView*>(Bar(id).GetFloatingWindow()->GetSubFrames().First());
    }
    // The place counts from the area's top left corner. The screen origin is added because a
    // floating window stands in screen coordinates.
    void Float(int16_t id, VPoint place = {300, 250}) {
        Area().DockBar(Bar(id), DockSide::kFloating, Area().GetScreenOrigin() + place,
                       VDockView::Relayout::kNow);
        window_->Settle();
    }
    // A frame is asked whether it is a control before it is cast to one. A command that is not
    // found throws, since a reference cannot be empty.
    static VFrame& ItemOf(const VView& bar, CommandID command) {
        for (VFrame* item : bar.GetSubFrames()) {
            if (item->IsControl() && static_cast<VControl*>(item)->GetCommandID() == command) return *item;
        }
        throw std::logic_error("no such item");
    }
    // Column 1, row 1 is A1, the current cell of a sheet just opened, so a command chosen without
    // a selection acts on it.
    bool IsBold() { return Sheet().GetCellStyle({1, 1}).font.face[kFaceBold] == tsFlag::kOn; }

    std::optional<SheetWindow> window_;
};

// Goes down into submenus by recursion and notes the menus' own commands too, so that a group
// counts as found. Items are numbered from 1, and the first number without an item ends the loop.
void CollectCommands(const VMenu& menu, std::set<CommandID>& found) {
    found.insert(menu.GetCommandID());
    for (MenuItemNumber number = 1; menu.GetItem(number); ++number) {
        const VMenuItem& item = *menu.GetItem(number);
        EXPECT_TRUE(item.IsSeparator() || !item.GetText().empty()) << menu.GetCommandID() << ", " << number;
        found.insert(item.GetCommandID());
        if (item.PeekSubMenu()) CollectCommands(*item.PeekSubMenu(), found);
    }
}

TEST_F(Bars, EveryCommandIsInAMenuOrABar) {
    // Commands that have no routine, belong to the bars' context menus, or are groups.
    std::set<CommandID> found = {kHelp,       kLinkedRange,  command_id::kHideBar, command_id::kDockBar,
                                 -kAlignment, -kNumberFormat};
    // First the commands that a person can reach are gathered, then the lists are held against
    // them. The reverse is not checked: a command in a menu that no list names goes unnoticed.
    for (const VToolBar* bar : Area().GetAllBars()) {
        for (VFrame* item : bar->GetSubFrames()) {
            if (item->IsControl()) found.insert(static_cast<VControl*>(item)->GetCommandID());
            if (auto* title = dynamic_cast<VMenuButton*>(item)) CollectCommands(*title->GetMenu(), found);
        }
    }
    for (const int16_t list : {12462, 12463, 12464}) {
        // A list holds a 16-bit count, then a 32-bit command and a text per entry. The text is
        // read just to get to the next entry.
        VResourceReader commands(*gResourceChainFile, FourCC("XCOM"), list);
        ASSERT_TRUE(commands.Exists());
        for (int32_t left = commands.I16(); left > 0; --left) {
            const CommandID command = commands.I32();
            EXPECT_TRUE(found.contains(command)) << command;
            commands.Text();
        }
    }
}

/// Counts how often a title's menu opens.
class Openings : public ICommandMenu {
public:
    // The title has to be a control with a command, as the cast does not check it. The destructor
    // must take this object out again, or the command would keep a menu that no longer exists.
    explicit Openings(const VFrame& title) : command_(*static_cast<const VControl&>(title).GetCommand()) {
        command_.AddMenu(*this);
    }
    ~Openings() { command_.RemoveMenu(*this); }

    // The comparison adds 1 while the command is pressed and 0 otherwise, so other updates do not
    // count.
    void UpdateNativeMenu(VCommand&) override { count += command_.GetValueLong() == command_value::kPressed; }

    int count = 0;

private:
    VCommand& command_;
};

TEST_F(Bars, MenusOpenByThePointerAndFollowIt) {
    // The titles are found by their places, so this test depends on the order of the menus.
    const VFrame& view = *Bar(area_bar::kMenu).GetSubFrames().At(3);
    const VFrame& format = *Bar(area_bar::kMenu).GetSubFrames().At(5);
    const Openings of_format(format);
    PointerDriver choose;
    choose.MoveToCentre(format).Click();
    // Four steps down have to land on the entry for bold.
    for (int entry = 1; entry <= 4; ++entry) choose.Type(VK_DOWN);
    Play(choose.Type(VK_RETURN));
    EXPECT_TRUE(IsBold());

    // Without a move, both clicks land on the title where the pointer still is. The first opens
    // the menu, which makes the count 2; if the second opened it again, it would be 3.
    Play(PointerDriver().Click().Wait(600).Click());
    EXPECT_EQ(of_format.count, 2) << "the press that closes a menu opens none";

    // While a menu is open, a pointer that a program has moved stays there only for a moment.
    PointerDriver slide;
    slide.MoveToCentre(view).Click();
    for (int move = 0; move < 4; ++move) slide.MoveToCentre(format);
    Play(slide);
    EXPECT_GT(of_format.count, 2);
}

TEST_F(Bars, TypingGoesOnInTheSheetAfterAChoiceIsLeftAsItWas) {
    const VFrame& fonts = ItemOf(Bar(area_bar::kFont), kFontName);
    // Clicks 8 pixels from the field's right end, where its list opens.
    const auto open = [&] { return PointerDriver().MoveTo(fonts, {fonts.GetWidth() - 8, 8}).Click(); };
    Play(open().Type(VK_ESCAPE));
    Play(PointerDriver().Type('7').Type(VK_RETURN));
    // The click into the sheet just closes the list. The 7 went to A1 and Return moved on to A2,
    // so the 8 must land there and not where the pointer was.
    Play(open().MoveTo(Area(), {500, 400}).Click());
    Play(PointerDriver().Type('8').Type(VK_RETURN));
    EXPECT_EQ(Sheet().GetCellText({1, 1}), L"7");
    EXPECT_EQ(Sheet().GetCellText({1, 2}), L"8");

    const VFrame& sizes = ItemOf(Bar(area_bar::kFont), kFontSize);
    Play(PointerDriver().MoveTo(sizes, {10, 10}).Click().Type('3').Type(VK_ESCAPE));
    Play(PointerDriver().Type('9').Type(VK_RETURN));
    EXPECT_EQ(Sheet().GetCellText({1, 3}), L"9");
    // Return in a field that nobody has changed gives the keyboard back without moving the current
    // cell: the 6 follows in A4, right below the 9.
    Play(PointerDriver().MoveTo(sizes, {10, 10}).Click().Type(VK_RETURN));
    Play(PointerDriver().Type('6').Type(VK_RETURN));
    EXPECT_EQ(Sheet().GetCellText({1, 4}), L"6");
}

// There are no half points, but without its separator 9.5 would be 95, also where a comma divides decimals.
TEST_F(Bars, AFieldForWholeNumbersDropsWhatIsTypedBehindTheDecimalPoint) {
    // Puts the locale back even if ItemOf() throws, as later tests share the system object.
    const ScopeExit back([] { gSystem->ReadLocaleSettings(); });
    for (const WORD language : {LANG_ENGLISH, LANG_GERMAN, LANG_FINNISH}) {
        gSystem->ReadLocaleSettings(MAKELANGID(language, SUBLANG_DEFAULT));
        // The window is made anew after the change of locale, so that its fields are built under
        // it and A1 has its first size again.
        Open();
        const VFrame& sizes = ItemOf(Bar(area_bar::kFont), kFontSize);
        // The double click marks the old size, so that the 9 replaces it. The period key is used
        // in each language, though German and Finnish write a decimal comma.
        Play(PointerDriver()
                 .MoveTo(sizes, {10, 10})
                 .DoubleClick()
                 .Type('9')
                 .Type(VK_OEM_PERIOD)
                 .Type('5')
                 .Type(VK_RETURN));
        EXPECT_EQ(Sheet().GetCellStyle({1, 1}).font.size, 9) << language;
    }
}

TEST_F(Bars, AZoomWithoutANumberIsTheSmallestOne) {
    const VFrame& zoom = ItemOf(Bar(area_bar::kStandard), kZoom);
    Play(PointerDriver().MoveTo(zoom, {10, 10}).DoubleClick().Type(VK_DELETE).Type(VK_RETURN));
    EXPECT_EQ(Sheet().GetZoomPercent(), 25);
    EXPECT_EQ(Area().GetCommandValueText(kZoom), L"25");
}

TEST_F(Bars, TypingGoesOnInTheSheetAfterTabHasSentAField) {
    const VFrame& sizes = ItemOf(Bar(area_bar::kFont), kFontSize);
    Play(PointerDriver().MoveTo(sizes, {10, 10}).DoubleClick().Type('2').Type('4').Type(VK_TAB));
    Play(PointerDriver().Type('5').Type('0').Type(VK_RETURN));
    EXPECT_EQ(Sheet().GetCellStyle({1, 1}).font.size, 24);
    EXPECT_EQ(Sheet().GetCellText({1, 1}), L"50");
    // Had Tab moved on to the zoom field, the 50 would have changed the zoom instead of going into
    // A1.
    EXPECT_EQ(Sheet().GetZoomFactor(), 1);
}

TEST_F(Bars, TextTypedInTheEntryBarOutlastsAClickInAnotherBar) {
    const VFrame& entry = *Sheet().Editor().GetEntryEditor();
    const VFrame& sizes = ItemOf(Bar(area_bar::kFont), kFontSize);
    Play(PointerDriver().MoveTo(entry, {50, 8}).Click().Type('7'));
    // The click ends the entry begun in the entry bar, so A1 keeps its 7 and then also gets the
    // size.
    Play(PointerDriver().MoveTo(sizes, {10, 10}).DoubleClick().Type('2').Type('4').Type(VK_RETURN));
    EXPECT_EQ(Sheet().GetCellText({1, 1}), L"7");
    EXPECT_EQ(Sheet().GetCellStyle({1, 1}).font.size, 24);
}

TEST_F(Bars, TheBorderMenuChoosesTheLineOfThePresets) {
    tsBorderMenu menu(&Area(), kBorderLineStyle);
    Canvas canvas(60, 168);
    const VExtent size = menu.GetMenuSize(canvas);
    // The menu is 168 pixels high. So 167 still belongs to entry 14, while 168 lies below it and
    // gives 0, even with 14 as the entry marked before.
    EXPECT_EQ(menu.TrackMouse(canvas, size, {5, 167}, 0), 14);
    EXPECT_EQ(menu.TrackMouse(canvas, size, {5, 168}, 14), 0);

    const VFrame& chooser = ItemOf(Bar(area_bar::kBorder), kBorderLineStyle);
    // The second point counts from the chooser's top, so adding its height puts it 106 pixels down
    // in the open menu.
    Play(PointerDriver()
             .MoveToCentre(chooser)
             .Click()
             .MoveTo(chooser, {30, chooser.GetHeight() + 106})
             .Click());
    EXPECT_EQ(Sheet().Settings().current_border_line.style, kBorderFirstDouble);
}

TEST_F(Bars, ABarIsTornOffUsedAndDockedAgain) {
    VToolBar& bar = Bar(area_bar::kFont);
    const VPoint docked = bar.GetPosition();
    Play(PointerDriver().MoveTo(bar, {5, 10}).Press().MoveTo(Area(), {300, 300}).Release());
    // Must hold before FloatingCopy() is used, which relies on the window.
    ASSERT_NE(bar.GetFloatingWindow(), nullptr);
    EXPECT_TRUE(bar.IsVisible());

    Play(PointerDriver()
             .MoveToCentre(ItemOf(FloatingCopy(area_bar::kFont), kBold))
             .Press()
             .Wait(300)
             .Release());
    EXPECT_TRUE(IsBold());

    const VFrame& bold = ItemOf(FloatingCopy(area_bar::kFont), kBold);
    // The right click opens the bar's context menu, whose first entry docks it.
    Play(PointerDriver()
             .MoveToCentre(bold)
             .Click(PointerDriver::Button::kRight)
             .Wait(300)
             .Type(VK_DOWN)
             .Type(VK_RETURN));
    EXPECT_EQ(bar.GetSide(), DockSide::kTop);
    EXPECT_EQ(bar.GetTop(), docked.y);
    EXPECT_TRUE(bar.IsVisible());
    EXPECT_EQ(Area().GetActiveFloaterTask(), nullptr);
    EXPECT_TRUE(Sheet().HasFocus());
}

// The bar's window takes the keyboard as it opens. That must not end the entry, or take the field away.
TEST_F(Bars, AnEntryGoesOnAfterAChoiceInAFloatingBar) {
    Float(area_bar::kFont, {300, 550});  // Beside the window, which typing may raise.
    Play(PointerDriver().Type('7'));
    const VFrame& sizes = ItemOf(FloatingCopy(area_bar::kFont), kFontSize);
    Play(PointerDriver().MoveTo(sizes, {20, 10}).Press().Wait(300).Release().Wait(300));
    // Two Backspaces empty the field, as the old size has no more than two digits.
    Play(PointerDriver().Type(VK_BACK).Type(VK_BACK).Type('2').Type('4').Type(VK_RETURN).Wait(300));
    Play(PointerDriver().Type('5').Type(VK_RETURN));
    // The 7 was typed before the choice and the 5 after it. Had the entry ended in between, A1
    // would not hold both.
    EXPECT_EQ(Sheet().GetCellText({1, 1}), L"75");
    EXPECT_EQ(Sheet().GetCellStyle({1, 1}).font.size, 24);
}

TEST_F(Bars, AFloatingMenuBarShowsTheKeysOfItsCommands) {
    Float(area_bar::kMenu);
    const auto& edit = dynamic_cast<const VMenuButton&>(*FloatingCopy(area_bar::kMenu).GetSubFrames().At(2));
    const VMenuItem& undo = *edit.GetMenu()->GetItem(1);
    // A floating bar has menus of its own, so the key has to be there too. The check comes before
    // the shortcut is used.
    ASSERT_TRUE(undo.GetShortcut());
    EXPECT_EQ(undo.GetShortcut()->GetText(), L"Ctrl+Z");
}

TEST_F(Bars, AKeyBringsTheBarsBackWhenAllAreHidden) {
    for (VToolBar* bar : Area().GetAllBars()) bar->Notify(nullptr, command_id::kHideBar);
    Sheet().Editor().EditCellErased();
    // The form is announced before the keys that open it. The click hits the first line of the
    // list, the menu bar.
    Expect(L"ToolbarsUser").ClickArea(L"vCheckList", {10, 8}).Click(L"bOK");
    Play(PointerDriver().KeyDown(VK_CONTROL).KeyDown(VK_SHIFT).Type('T').KeyUp(VK_SHIFT).KeyUp(VK_CONTROL));
    EXPECT_TRUE(Area().IsBarShown(area_bar::kMenu));
}

TEST_F(Bars, ABarStaysAsTheProgramHasItWhileItsCommandIsForbidden) {
    Area().ShowBar(area_bar::kMenu, false);
    Sheet().SetAreaCommandAllowed(kShowMenuBar, false);
    // With its command forbidden the menu bar is not offered, so the same click now hits the
    // standard bar and hides it.
    Expect(L"ToolbarsUser").ClickArea(L"vCheckList", {10, 8}).Click(L"bOK");
    Area().Notify(nullptr, command_id::kChooseBars);
    EXPECT_FALSE(Area().IsBarShown(area_bar::kMenu));
    EXPECT_FALSE(Area().IsBarShown(area_bar::kStandard)) << "the first that the dialog offers";

    Float(area_bar::kFont);
    Sheet().SetAreaCommandAllowed(kShowFontBar, false);
    FloatingCopy(area_bar::kFont).Notify(nullptr, command_id::kHideBar);
    EXPECT_EQ(Bar(area_bar::kFont).GetSide(), DockSide::kTop);
    EXPECT_TRUE(Bar(area_bar::kFont).IsVisible()) << "nobody could bring it back";
}

TEST_F(Bars, FloatingBarsMakeWayForADialog) {
    Float(area_bar::kFont);
    // A modal dialog disables the window that owns it, which EnableWindow imitates here. The bar's
    // window is hidden and not destroyed, so its handle stays good.
    const HWND native = Bar(area_bar::kFont).GetFloatingWindow()->GetNativeWindow();
    ::EnableWindow(window_->Handle(), FALSE);
    EXPECT_FALSE(::IsWindowVisible(native));
    ::EnableWindow(window_->Handle(), TRUE);
    EXPECT_TRUE(::IsWindowVisible(native));
}

TEST_F(Bars, AnAreaClosesWhileAFloatingBarWaitsForItsCommand) {
    Float(area_bar::kFont);
    VToolBarWindow& window = *Bar(area_bar::kFont).GetFloatingWindow();
    // The handle is kept as a value, because the window object goes with the area and could not be
    // asked at the end.
    const HWND native = window.GetNativeWindow();
    // 8 pixels above the client area and 8 from its right edge lies the close box in the title
    // bar.
    const VPoint corner = window.GetPosition() + VPoint{window.GetWidth() - 8, -8};
    ::SetCursorPos(corner.x, corner.y);
    ::SendMessageW(native, WM_NCLBUTTONDOWN, HTCLOSE, MAKELPARAM(corner.x, corner.y));
    gEngine->Yield(5);
    // Proves that the command is still waiting, without which the rest would test nothing.
    ASSERT_NE(window.TakePendingMessage(), nullptr);

    window_.reset();
    EXPECT_FALSE(::IsWindow(native));
}

TEST_F(Bars, TheArrangementSurvivesTheArea) {
    Expect(L"ToolbarsUser").ClickArea(L"vCheckList", {10, 8}).Click(L"bCancel");
    Area().Notify(nullptr, command_id::kChooseBars);
    EXPECT_TRUE(Area().IsBarShown(area_bar::kMenu));
    Expect(L"ToolbarsUser").ClickArea(L"vCheckList", {10, 8}).Screenshot().Click(L"bOK");
    Area().Notify(nullptr, command_id::kChooseBars);

    // The drop near the area's left edge docks the bar there.
    Play(PointerDriver().MoveTo(Bar(area_bar::kBorder), {5, 10}).Press().MoveTo(Area(), {8, 250}).Release());
    Float(area_bar::kFont);
    Float(area_bar::kFormat);
    FloatingCopy(area_bar::kFormat).Notify(nullptr, command_id::kHideBar);

    // A new area of the same name reads what was stored. The font bar, left floating, comes back
    // docked at the top.
    Open();
    EXPECT_FALSE(Area().IsBarShown(area_bar::kMenu));
    EXPECT_FALSE(Area().IsBarShown(area_bar::kFormat));
    EXPECT_TRUE(Bar(area_bar::kFont).IsVisible());
    EXPECT_EQ(Bar(area_bar::kFont).GetSide(), DockSide::kTop);
    EXPECT_EQ(Bar(area_bar::kBorder).GetSide(), DockSide::kLeft);
}

TEST_F(Bars, FloatingAndHiddenBarsKeepTheirPlaces) {
    const auto order = [&](DockSide side = DockSide::kTop) {
        std::vector<int32_t> ids;
        for (const VToolBar* bar : Area().GetBars(side)) ids.push_back(bar->GetID());
        return ids;
    };
    const auto leave = [&] {
        Bar(area_bar::kStandard).Notify(nullptr, command_id::kHideBar);
        const std::vector<int32_t> torn_off = {area_bar::kBorder, area_bar::kFont, area_bar::kFormat};
        for (const int32_t id : torn_off) Float(static_cast<int16_t>(id));
        EXPECT_EQ(order(DockSide::kFloating), torn_off);
    };
    const std::vector<int32_t> at_first = order();
    leave();
    // Docked in another order than they were torn off, so a bar that was merely appended would end
    // up in the wrong place. The hidden standard bar counts in the order as well.
    for (const auto id : {area_bar::kBorder, area_bar::kFormat, area_bar::kFont}) {
        FloatingCopy(id).Notify(nullptr, command_id::kDockBar);
    }
    EXPECT_EQ(order(), at_first);

    window_->Settle();
    leave();
    Open();
    EXPECT_EQ(order(), at_first);
}

TEST_F(Bars, TheEntryBarFollowsTheSheetWhereverItIs) {
    // A floating entry bar has an editor of its own. The docked one lives on meanwhile, so the
    // same pointer must come back after docking.
    const tsInputEditor* docked = Sheet().Editor().GetEntryEditor();
    Float(area_bar::kEntry);
    EXPECT_EQ(Sheet().Editor().GetEntryEditor()->GetWindow(), Bar(area_bar::kEntry).GetFloatingWindow());
    FloatingCopy(area_bar::kEntry).Notify(nullptr, command_id::kDockBar);
    EXPECT_EQ(Sheet().Editor().GetEntryEditor(), docked);

    Float(area_bar::kMenu);
    FloatingCopy(area_bar::kMenu).Notify(nullptr, command_id::kDockBar);
    EXPECT_EQ(Area().GetBars(DockSide::kTop).front(), &Bar(area_bar::kMenu)) << "back in its own row";
}

}  // namespace
