/*
 * Checks the menus that offer colours, patterns, line dashes and fonts for a single command. The
 * tests draw into a canvas and call TrackMouse with points, which answers the item there and moves
 * the highlight from the item passed as the last one. Choices are then read back from the
 * command's value and the notices heard. A menu is opened, and so measured, before its points mean
 * anything.
 */
#include <gtest/gtest.h>

#include "host/system/system.h"
#include "support/test_window.h"
#include "values/arrays/string_array.h"
#include "views/menus/color_menu.h"
#include "views/menus/font_menu.h"
#include "views/menus/line_dash_menu.h"
#include "views/menus/pattern_menu.h"

namespace oldpack {
namespace {

constexpr CommandID kCommand = 300;

class PaletteMenuTest : public testing::Test {
protected:
    PaletteMenuTest() { area.commands.AddCommand(kCommand); }

    // Builds the native menu and measures it. It has to be called again when the choices change,
    // as the size may grow.
    VExtent Open(VMenu& menu) {
        menu.BuildNativeMenu(canvas, VMenu::Use::kResident, VMenu::Nesting::kTopLevel);
        return menu.GetMenuSize(canvas);
    }
    MenuItemNumber ItemAt(VMenu& menu, VPoint point) {
        return menu.TrackMouse(canvas, menu.GetMenuSize(canvas), point, VMenu::kNothingHilited);
    }

    Canvas canvas{200, 260};
    TestArea area;
};

TEST_F(PaletteMenuTest, ColourMenuStoresColoursAndTextChoices) {
    VColorMenu menu(&area, kCommand);
    // Fits 16 by 16 cells of 10 pixels with a 1 pixel margin, plus room below them.
    EXPECT_EQ(Open(menu), (VExtent{162, 194}));
    area.FindCommand(kCommand)->SetChoiceList(std::make_unique<VArrayString>(VArrayString{L"One", L"Two"}));
    const VExtent size = Open(menu);
    menu.DrawMenu(canvas, size);
    EXPECT_EQ(canvas.At(15, 5), MakeRGB(0xFF, 0xFF, 0xCC));

    const std::vector<std::string> plain = canvas.Rows();
    const MenuItemNumber hilited = menu.TrackMouse(canvas, size, {15, 15}, 0);
    // Point (15, 15) is in the second column and second row: 16 + 2 = 18.
    EXPECT_EQ(hilited, 18);
    EXPECT_NE(canvas.Rows()[10], plain[10]);
    // Passing the last highlighted item lets the menu erase it, so the row of pixels returns to
    // its plain state.
    EXPECT_EQ(menu.TrackMouse(canvas, size, {15, 161}, hilited), 0) << "below the last row of cells";
    EXPECT_EQ(canvas.Rows()[10], plain[10]);
    EXPECT_EQ(ItemAt(menu, {15, size.height - 4}), 258);

    menu.SelectItem(2);
    // Item 2 is the colour drawn at (15, 5). The value holds blue in its high byte, so FF, FF, CC
    // is stored as 0xCCFFFF.
    EXPECT_EQ(area.GetCommandValueLong(kCommand), 0xCCFFFF);
    menu.SelectItem(258);
    // Choosing the current item again, or a number outside the list, must send nothing.
    for (const MenuItemNumber idle : {258, 259, 0}) menu.SelectItem(idle);
    // Text choices follow the 256 colours, so 258 is the second text, stored as 2 under a top byte
    // of 0xFF.
    EXPECT_EQ(area.GetCommandValueLong(kCommand), static_cast<int32_t>(0xFF000002));
    EXPECT_EQ(area.TakeNotices(), (HeardNotices{{kCommand}, {kCommand}}));
}

TEST_F(PaletteMenuTest, PatternsAndDashesEndWithTheirLists) {
    VPatternMenu patterns(&area, kCommand);
    const VExtent size = Open(patterns);
    patterns.DrawMenu(canvas, size);
    EXPECT_EQ(canvas.Count(kBlackRGB, {28, 2, 24, 16}), 24 * 16);
    // Six columns of 26 pixels and six rows of 18, behind a 1 pixel margin, end at x = 156 and y =
    // 108. One pixel further is no item.
    EXPECT_EQ(ItemAt(patterns, {156, 108}), 36);
    EXPECT_EQ(ItemAt(patterns, {157, 5}), 0);
    EXPECT_EQ(ItemAt(patterns, {5, 109}), 0);

    VLineDashMenu dashes(&area, kCommand);
    // Eight rows of 16 pixels after a 1 pixel margin end at y = 128, although the size given is
    // 140 high.
    EXPECT_EQ(dashes.TrackMouse(canvas, {128, 140}, {5, 128}, 0), 8);
    EXPECT_EQ(dashes.TrackMouse(canvas, {128, 140}, {5, 129}, 8), 0);
    canvas.Clear();
    dashes.DrawMenu(canvas, {128, 140});
    const std::vector<std::string> plain = canvas.Rows();
    dashes.TrackMouse(canvas, {128, 140}, {5, 40}, 0);
    // Point y = 40 is in the third row, which covers pixel row 37. Tracking below the list with 3
    // as the last item erases it again.
    EXPECT_NE(canvas.Rows()[37], plain[37]);
    dashes.TrackMouse(canvas, {128, 140}, {5, 139}, 3);
    EXPECT_EQ(canvas.Rows()[37], plain[37]);

    Canvas samples(8, 2);
    VLineDashMenu::DrawDash(samples, {0, 0, 8, 1}, std::vector<int16_t>{2, 2});
    // A negative gap draws a solid line.
    VLineDashMenu::DrawDash(samples, {0, 1, 8, 1}, std::vector<int16_t>{2, -2});
    EXPECT_EQ(samples.Rows(), (Drawing{"##..##..", "########"}));
}

TEST_F(PaletteMenuTest, FontMenuMarksTheCommandsFont) {
    const VArrayString& names = gSystem->GetFontNameList(true);
    // The test moves the check from the first font to the second, so at least two must be
    // installed.
    ASSERT_GE(names.GetCount(), 2);
    area.SetCommandValueLong(kCommand, 5);
    VFontMenu menu(&area, kCommand, true);
    const auto state_of = [](VMenu& fonts, UINT position) {
        return ::GetMenuState(fonts.GetNativeMenu(), position, MF_BYPOSITION);
    };
    Open(menu);
    EXPECT_EQ(state_of(menu, 0), UINT{MF_CHECKED});

    menu.SelectItem(2);
    EXPECT_EQ(area.FindCommand(kCommand)->GetValueText(), names.GetText(2).View());
    EXPECT_EQ(state_of(menu, 0), 0u);
    EXPECT_EQ(state_of(menu, 1), UINT{MF_CHECKED});

    // No command has this number, so the entries are disabled and a choice sends nothing.
    VFontMenu orphan(&area, kCommand + 1, true);
    Open(orphan);
    orphan.SelectItem(1);
    EXPECT_EQ(state_of(orphan, 0), UINT{MFS_DISABLED});
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{kCommand}});
}

TEST_F(PaletteMenuTest, FontMenuDrawnWholeScrolls) {
    VFontMenu menu(&area, kCommand, true);
    // Four lines show at a time, so six fonts leave room for the two scrolling steps below.
    ASSERT_GE(menu.CountItems(), 6);
    // Must come first, because the item's height is known only after measuring.
    menu.GetMenuSize(canvas);
    const int32_t line = menu.GetItemRect(1).height;
    const VExtent size = menu.GetMenuSize(canvas, 4 * line);
    EXPECT_EQ(size.height, 4 * line);
    const auto track = [&](int32_t y) { return menu.TrackMouse(canvas, size, {5, y}, 0); };
    EXPECT_EQ(track(line + 1), 2);

    // The lowest of the four lines is the scrolling band, and each call there moves the list on by
    // one font.
    for (int step = 0; step < 2; ++step) EXPECT_EQ(track(3 * line + 1), 0);
    EXPECT_EQ(track(line + 1), 3) << "below the upper band";
    for (int step = 0; step < 2; ++step) EXPECT_EQ(track(1), 0);
    // Back at the top there is no upper band, so the same point now chooses the first font.
    EXPECT_EQ(track(1), 1);
}

}  // namespace
}  // namespace oldpack
