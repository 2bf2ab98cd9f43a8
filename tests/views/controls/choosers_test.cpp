// Controls that open a menu, and those that only show something.

#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "support/pointer_driver.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "views/controls/check_list.h"
#include "views/controls/choosers.h"
#include "views/controls/drop_down_list.h"
#include "views/controls/icon_control.h"
#include "views/controls/key_listener.h"
#include "views/controls/menu_button.h"
#include "views/controls/progress_indicator.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

// Gives the tests a window whose area knows the commands, and resources and a painter from which
// controls are built. The members are built in the order written, so area can bind to window. They
// are destroyed in reverse, so the window goes before the painter and the resources that its
// controls were handed.
class ChoosersTest : public testing::Test {
protected:
    ChoosersTest() {
        // Covers 100, which the choosers work on, 101 for the menu and 102 to 104 for its entries.
        for (CommandID id = 100; id < 110; ++id) area.commands.AddCommand(id, L"");
    }

    template <typename Control>
    Control& Make(int16_t id, CommandID command = command_id::kNone) {
        // With kNone the control works on the command that its resource names, as the choosers do
        // with 100.
        return area.MakeSubFrame<Control>(VControlSource{painter, &resources, id, command});
    }

    /// Ink is whatever differs from the corner of the sample.
    int32_t CountSampleInk(VControl& chooser, int32_t value) {
        // The value goes to the command and not to the control, so choosers that share command 100
        // see one another's values.
        chooser.GetCommand()->SetValueLong(nullptr, value);
        Canvas canvas(chooser.GetWidth(), chooser.GetHeight());
        chooser.Draw(canvas);
        // Three pixels are left out on each side to keep the border out of the count.
        return canvas.Count(kBlackRGB, chooser.GetLocalBounds().InsetBy(3, 3));
    }

    // Value 5 stands twice in XICO, with icon 1 before icon 2, and the icon test depends on that
    // order. The third menu entry has the parameter 4, which differs from its place and from its
    // command, so a result of 4 can only be the parameter.
    TestResources resources{R"(
        resource 'cicn' 1 { color "r" 0xFF0000; "rrrr"; "rrrr"; "rrrr"; "rrrr" }
        resource 'cicn' 2 { color "b" 0x0000FF; "bbbb"; "bbbb"; "bbbb"; "bbbb" }
        resource 'XMNU' 1 command=101 { text 102 "None"; text 103 "Thin" parameter=1; text 104 "Thick" parameter=4 }
        resource 'XMBU' 1 command=101 title="%xEdit" menu=1
        resource 'XCCH' 1 command=100 left=10 top=10 width=46 height=26 menu=1
        resource 'XCCH' 2 command=100 icon=1
        resource 'XICO' 1 command=100 width=20 height=20 { value 5 icon=1; value 6 icon=2; value 5 icon=2 }
        resource 'XKLI' 1 command=-900 title="CAPS"
    )"};
    VComputingPainter painter;
    TestWindow window{320, 220};
    TestArea& area = window.Area();
};

TEST_F(ChoosersTest, CopyOfAMenuButtonRunsItsMenuAfterTheModelIsGone) {
    auto& model = Make<VMenuButton>(1);
    EXPECT_EQ(model.GetTitle()->ToWide(), L"Edit");
    ASSERT_NE(model.GetMenu(), nullptr);
    // Clone returns the base type. The copy is made before the model is deleted, so a menu that
    // was merely borrowed from the model would be gone by the time of the click.
    auto& button = static_cast<VMenuButton&>(*model.Clone(&area));
    DeleteFrame(&model);

    int32_t held_value = 0;
    // The steps are queued and carried out by Run. The value is read between the click and the
    // first key, while the menu is still open. In a menu with nothing selected, Up goes to the
    // last entry, here 104 with parameter 4.
    PointerDriver()
        .MoveToCentre(button)
        .Click()
        .Do([&] { held_value = area.GetCommandValueLong(101); })
        .Type(VK_UP)
        .Type(VK_RETURN)
        .Run();
    EXPECT_EQ(held_value, command_value::kPressed);
    EXPECT_EQ(area.GetCommandValueLong(101), command_value::kOff);
    // Only the chosen entry is heard: the change of command 101 to pressed and back sends no
    // notice.
    EXPECT_EQ(area.TakeNotices(), (HeardNotices{{104, 4}}));

    button.SetSide(DockSide::kLeft);
    EXPECT_EQ(button.GetWidth(), area.GetWidth() - 8);
    // For a button on the left side the menu opens at its top right corner instead of beneath it.
    EXPECT_EQ(button.GetMenuPosition(), (button.GetScreenOrigin() + VPoint{button.GetWidth(), 0}));
}

TEST_F(ChoosersTest, MenusOpenUnderTheirButtonInAWindowFromRightToLeft) {
    const auto& button = Make<VMenuButton>(1);
    // A mirrored window counts x from its right edge, so the button's right side in frame
    // coordinates is its left side on the screen. That is why GetRight is subtracted from the
    // right edge of the window.
    const HWND native = window.Window().GetNativeWindow();
    ::SetWindowLongW(native, GWL_EXSTYLE, ::GetWindowLongW(native, GWL_EXSTYLE) | WS_EX_LAYOUTRTL);
    RECT edges = {};
    ::GetWindowRect(native, &edges);
    const VPoint corner = button.GetMenuPosition();
    // One pixel of tolerance allows for mirroring, which may count an edge from either side of its
    // pixel.
    EXPECT_NEAR(corner.x, edges.right - button.GetRight(), 1);
    EXPECT_EQ(corner.y, edges.top + button.GetBottom());
}

TEST_F(ChoosersTest, SamplesShowTheValueAndNothingForOneOutOfRange) {
    // Resource 2 gives an icon but no place or size, so these bounds are worked out by the chooser
    // itself.
    EXPECT_EQ(Make<VColorChooser>(2).GetBounds(), VRect(0, 0, 14, 8));

    auto& color = Make<VColorChooser>(1);
    // The resource is 46 by 26, and CountSampleInk takes 3 off each side, which leaves 40 by 20.
    constexpr int32_t kWholeSample = 40 * 20;
    // The low 24 bits are those of black, so a sample that ignored the high byte would be inked
    // all over instead of staying empty.
    constexpr auto kText = static_cast<int32_t>(0xFF000000);
    EXPECT_EQ(CountSampleInk(color, 0), kWholeSample);
    color.GetCommand()->SetChoiceList(std::make_unique<VArrayString>(VArrayString{L"", L"HH"}));
    EXPECT_EQ(CountSampleInk(color, kText), 0);

    auto& pattern = Make<VPatternChooser>(1);
    auto& dash = Make<VLineDashChooser>(1);
    // Counts are not negative, so a sum of 0 means that both samples are empty. The two extremes
    // also catch an index that overflows when it is shifted by one.
    for (const int32_t value : {0, -1, 1000, INT32_MIN, INT32_MAX}) {
        EXPECT_EQ(CountSampleInk(pattern, value) + CountSampleInk(dash, value), 0) << value;
    }
    EXPECT_GT(CountSampleInk(pattern, 2), 0);
    EXPECT_GT(CountSampleInk(dash, 1), 0);
    // A line of width 1 is one row of pixels across the 40 that are counted.
    EXPECT_EQ(CountSampleInk(Make<VLineWidthChooser>(1), 1), 40);
}

TEST_F(ChoosersTest, LineWidthChooserTakesTheParameterOfTheChosenEntry) {
    auto& chooser = Make<VLineWidthChooser>(1);
    // The value is 1 before anything is chosen, so the 4 below must come from the menu.
    EXPECT_EQ(area.GetCommandValueLong(100), 1);
    // Up selects the last entry, whose parameter 4 becomes the value of command 100. The notice
    // comes from 100 too, and not from the entry's own command 104.
    PointerDriver().MoveToCentre(chooser).Click().Type(VK_UP).Type(VK_RETURN).Run();
    EXPECT_EQ(area.GetCommandValueLong(100), 4);
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{100}});
}

TEST_F(ChoosersTest, CopiesOfPaletteChoosersTakeTheClickedCell) {
    const auto choose = [this](VFrame& model, VPoint in_menu) {
        // Starts each choice from the same value, without a notice, as the count of four at the
        // end shows.
        area.SetCommandValueLong(100, 1);
        // The copy is added last and so lies above the model and the earlier copies in the same
        // place, which lets it receive the click.
        VFrame& chooser = *model.Clone(&area);
        PointerDriver()
            .MoveToCentre(chooser)
            .Click()
            .MoveTo(chooser, in_menu + VPoint{0, chooser.GetHeight()})
            .Click()
            .Run();
        return area.GetCommandValueLong(100);
    };
    EXPECT_EQ(choose(Make<VColorChooser>(1), {13, 8}), 0xCCFFFF);
    EXPECT_EQ(choose(Make<VPatternChooser>(1), {27, 10}), 2);
    EXPECT_EQ(choose(Make<VLineDashChooser>(1), {40, 28}), 2);
    EXPECT_EQ(choose(Make<VLineWidthChooser>(1), {20, 47}), 4);
    // Round brackets make a list of four equal notices, one for each choice.
    EXPECT_EQ(area.TakeNotices(), HeardNotices(4, {100}));
}

TEST_F(ChoosersTest, KeyListenerFollowsTheLock) {
    // Flips the toggle bit in the key table of this thread. Two calls cancel out, so the test has
    // to end with a second one to leave the state as it found it.
    const auto switch_lock = [] {
        BYTE keys[256];
        ::GetKeyboardState(keys);
        keys[VK_CAPITAL] ^= 1;
        ::SetKeyboardState(keys);
    };
    auto& listener = *Make<VKeyListener>(1).Clone(&area);
    // Painting first empties the invalid area, so whatever turns up later was caused by
    // DispatchIdle.
    window.Pump();
    listener.DispatchIdle(false);
    EXPECT_TRUE(window.InvalidBounds().IsEmpty());
    switch_lock();
    listener.DispatchIdle(false);
    EXPECT_EQ(window.InvalidBounds(), listener.GetWindowBounds());
    switch_lock();
}

TEST_F(ChoosersTest, IconControlFollowsTheValueAndClearsItsIcon) {
    auto& control = *Make<VIconControl>(1).Clone(&area);
    const auto centre_at = [&](int32_t value) {
        area.SetCommandValueLong(100, value);
        window.Pump();
        // This is the middle of the 20 by 20 control, a point that either icon covers.
        return window.PixelAt(control, {10, 10});
    };
    const ColorRef background = centre_at(0);
    // Two entries match 5, and the first one wins.
    EXPECT_EQ(centre_at(5), kRedRGB);
    EXPECT_EQ(centre_at(6), kBlueRGB);
    // Going straight from 6 to 7, which has no entry, shows that the blue icon is erased and not
    // just left standing.
    EXPECT_EQ(centre_at(7), background);

    resources.Truncate(FourCC("XICO"), 1, 62);
    area.SetCommandValueLong(100, 6);
    // The complete resource maps 6 to icon 2. Once it is cut short, a new control reports 0, which
    // means no icon.
    EXPECT_EQ(Make<VIconControl>(1).CurrentIconID(), 0);
}

TEST_F(ChoosersTest, ProgressGrowsInStepsAndSurvivesAnyMaximum) {
    auto& bar = area.MakeSubFrame<VProgressIndicator>(painter, nullptr, 0, 0, 316);
    // The total runs from 1 to 5 out of 316. A single unit may leave the width as it was, but it
    // is kept and counts towards the next pixel.
    for (const int32_t width : {0, 0, 1, 1, 2}) {
        bar.Advance(1);
        EXPECT_EQ(bar.GetBarWidth(), width);
    }
    // Added to the 5 already there, this passes the range of 32 bits, and the bar still has to
    // stop at its full width.
    bar.Advance(INT32_MAX);
    EXPECT_EQ(bar.GetBarWidth(), VProgressIndicator::kFullBarWidth);

    // A maximum of 0 leaves nothing to divide by, and the bar stays empty.
    auto& empty = area.MakeSubFrame<VProgressIndicator>(painter, nullptr, 0, 0, 0);
    empty.Advance(5);
    EXPECT_EQ(empty.GetBarWidth(), 0);
}

TEST_F(ChoosersTest, CheckListTogglesOnlyItsOwnRows) {
    VArrayBoolean marks(2);
    VArrayString names{L"Standard", L"Format"};
    auto& scroller = area.MakeSubFrame<VViewScroller>(VScrollerOptions{});
    // The list is created with new and left to its parent, so it is not deleted here by itself.
    auto& list = *new VCheckList(&scroller, 100, 0);
    scroller.SetScrolledView(&list, Relayout::kYes);
    list.SetLists(marks, names);
    const auto click = [&](int32_t x, int32_t y) {
        VClic press(x, y);
        list.DispatchClick(press);
    };
    const auto press = [&](KeyCode code) {
        VKeySwitch key(0, code);
        return list.KeyDown(key);
    };

    // No row is current yet, so the space bar has nothing to toggle.
    press(key::kSpace);
    EXPECT_EQ(area.TakeNotices(), HeardNotices{});
    // The first click hits the mark of row 2 and sets it. The second falls below the last row and
    // does nothing. The third hits the name in row 1, which makes that row current but leaves its
    // mark alone.
    click(5, 20);
    click(5, 100);
    click(50, 5);
    EXPECT_EQ(names.GetCurrentElement(), 1);
    EXPECT_EQ(std::pair(marks.GetBoolean(1), marks.GetBoolean(2)), std::pair(false, true));

    area.TakeNotices();
    // From row 1, Up has nowhere to go, Down moves to row 2, the next Down stays there and the
    // space bar clears the mark. That makes two notices, one for the move and one for the mark.
    for (const KeyCode code : {key::kUp, key::kDown, key::kDown, key::kSpace}) press(code);
    EXPECT_FALSE(marks.GetBoolean(2));
    EXPECT_EQ(area.TakeNotices().size(), 2u);
    EXPECT_EQ(press(key::kReturn), KeyResult::kNotHandled);

    // A height of 0 would be a division by zero when a click is turned into a row.
    list.SetRowHeight(0);
    scroller.SetSize(0, 0, RedrawMode::kNow);
    click(5, 5);
    scroller.SetSize(100, 50, RedrawMode::kNow);
    click(100, 0);
    // The keys left row 2 current, so the 1 shows that a click still finds a row after the height
    // was set to 0.
    EXPECT_EQ(names.GetCurrentElement(), 1);
    list.RemoveColumn(marks);
    // Columns count from 1, and the names move up when the marks are taken out.
    EXPECT_EQ(list.GetColumnArray(1), &names);
    // The list refers to the two local arrays, while the area outlives this function. The frames
    // must therefore go before the arrays do.
    DeleteFrame(&scroller);
}

TEST_F(ChoosersTest, ASampleFollowsTheNameOfASymbolFont) {
    const auto ink_after_name = [](const wchar_t* font) {
        Canvas canvas(200, 20);
        VTextDropDownList::DrawRow(canvas, true, font, {0, 0, 200, 20}, LookState::kNormal);
        // The strip runs from 80 to 200, to the right of where the short names end, so ink in it
        // belongs to the sample.
        return canvas.Count(kBlackRGB, {80, 0, 120, 20});
    };
    EXPECT_EQ(ink_after_name(L"Arial"), 0);
    EXPECT_GT(ink_after_name(L"Wingdings"), 0);
    EXPECT_GT(ink_after_name(L"\u540D"), 0) << "not a symbol font, but one without these letters";
}

TEST_F(ChoosersTest, ChoicesKeepTheirKindAndAreFoundByExactTextFirst) {
    VCommand& command = *area.FindCommand(100);
    auto sizes = std::make_unique<VArrayReal>();
    for (const double size : {8.0, 10.5}) sizes->AppendReal(size);
    command.SetChoiceList(std::move(sizes));
    // Choices count from 1, so this is 10.5, and it must stay a real number rather than become a
    // text or an integer.
    command.SetValueFromChoice(nullptr, 2);
    EXPECT_EQ(command.GetValue()->GetKind(), ValueKind::kReal);
    EXPECT_EQ(command.FindChoice(), 2);

    // The first two texts differ only in case. A search that ignored case would stop at 1 for the
    // second, so the exact text has to be tried first.
    command.SetChoiceList(std::make_unique<VArrayString>(VArrayString{L"mmm", L"MMM", L"@"}));
    for (const int32_t index : {2, 3}) {
        command.SetValueFromChoice(nullptr, index);
        EXPECT_EQ(command.FindChoice(), index);
    }
}

}  // namespace
}  // namespace oldpack
