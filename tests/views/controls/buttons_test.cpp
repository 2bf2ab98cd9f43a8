/*
 * Runs push buttons, check boxes, radio buttons, switch buttons and text boxes in a real window.
 * Controls are made from resources through Make and are mostly bound to command 100, so a test
 * reads the outcome from that command's value and from the notices the area has heard. Input comes
 * either from PointerDriver, which plays a whole gesture, or from a direct call with a VClic,
 * which fixes the click position regardless of the pointer. TakeNotices empties the list, so each
 * check covers what happened since the one before.
 */
#include <gtest/gtest.h>

#include "devhost/host.h"
#include "devhost/services/alerts.h"
#include "graphics/painter/computing_painter.h"
#include "graphics/shapes/icon.h"
#include "support/pointer_driver.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/controls/check_radio_button.h"
#include "views/controls/push_button.h"
#include "views/controls/text_box.h"
#include "views/input/click.h"
#include "views/windows/tip.h"

namespace oldpack {
namespace {

class ControlsTest : public testing::Test {
protected:
    ControlsTest() {
        // The title matters in the help tag test, where it becomes the text of the tip.
        for (CommandID id = 100; id < 105; ++id) area.commands.AddCommand(id, L"Paste");
    }

    template <typename Control>
    Control& Make(int16_t id, CommandID command = command_id::kNone) {
        // With kNone the command comes from the resource; another id takes its place.
        return area.MakeSubFrame<Control>(VControlSource{painter, &resources, id, command});
    }

    TestResources resources{R"(
        resource 'cicn' 1 { color "r" 0xFF0000; "rr"; "rr" }
        resource 'cicn' 2 { color "b" 0x0000FF; "bb"; "bb" }
        resource 'XIC#' 3 { u16 1 2 0 0 }
        resource 'XBUT' 1 command=100 left=10 top=10 width=60 title="Go"
        resource 'XBUT' 2 command=100 left=10 top=10 width=60 height=20 flags=toggle
        resource 'XBUT' 3 command=100 left=10 top=10 flags=auto_repeat
        resource 'XBUT' 4 command=100 icon=1
        resource 'XBUT' 5 command=100 icon=3 flags=icon_set|frameless
        resource 'XCHK' 1 command=100 left=10 top=10 flags=tri_state
        resource 'XCHK' 2 command=100 left=10 top=40 title="Wrap"
        resource 'XTXT' 1 command=100 width=150 height=20 column_width=100
    )"};
    VComputingPainter painter;
    TestWindow window{200, 100};
    // Must follow `window`, since members are initialised in the order of declaration.
    TestArea& area = window.Area();
};

TEST_F(ControlsTest, ResourcesGiveSizesAndDamagedOnesCountAsMissing) {
    // The icon is 2 by 2, and the frame adds 2 on each side. Without a frame the button is as
    // large as its icon.
    EXPECT_EQ(Make<VPushButton>(4).GetBounds(), VRect(0, 0, 6, 6));
    EXPECT_EQ(Make<VPushButton>(5).GetBounds(), VRect(0, 0, 2, 2));
    EXPECT_EQ(Make<VPushButton>(3).GetBounds(), VRect(10, 10, 16, 16));
    EXPECT_EQ(Make<VPushButton>(1, 101).GetCommandID(), 101);
    EXPECT_EQ(Make<VCheckBox>(1).GetBounds(), VRect(10, 10, 120, 20));

    resources.Truncate(FourCC("XBUT"), 1, 40);
    // The cut resource is treated as if there were none: the position and the command are lost,
    // and a default size is used.
    const auto& damaged = Make<VPushButton>(1);
    EXPECT_EQ(damaged.GetBounds(), VRect(0, 0, 60, 20));
    EXPECT_EQ(damaged.GetCommand(), nullptr);
}

TEST_F(ControlsTest, CopyShowsTheIconOfItsStateAfterTheModelIsGone) {
    auto& model = Make<VPushButton>(5);
    VFrame* copy = model.Clone(&area);
    // The copy must not draw with anything that the model owned, as the model is gone before the
    // first painting.
    DeleteFrame(&model);
    window.Pump();
    EXPECT_EQ(window.PixelAt(*copy, {0, 0}), kRedRGB);
    area.SetCommandValueLong(100, command_value::kOn);
    window.Pump();
    EXPECT_EQ(window.PixelAt(*copy, {0, 0}), kBlueRGB);
}

TEST_F(ControlsTest, PlainButtonSendsItsCommandOnlyWhenReleasedInside) {
    auto& button = Make<VPushButton>(1);
    int32_t held_value = 0;
    PointerDriver()
        .MoveToCentre(button)
        .Press()
        .Do([&] { held_value = area.GetCommandValueLong(100); })
        .Release()
        .Run();
    EXPECT_EQ(held_value, command_value::kPressed);
    EXPECT_EQ(area.GetCommandValueLong(100), command_value::kOff);
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{100}});

    // The release lies below the button. This and the click on the disabled button are checked
    // together, and neither may send anything.
    PointerDriver().Drag(button, {5, 5}, {5, 60}).Run();
    area.SetCommandEnabled(100, false);
    PointerDriver().MoveToCentre(button).Click().Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{});
}

TEST_F(ControlsTest, AfterAPressTheButtonLooksAsARepaintShowsIt) {
    for (const bool in_tool_bar : {false, true}) {
        auto& button = Make<VPushButton>(1);
        button.SetToolBarButton(in_tool_bar);
        const auto look = [&] {
            std::vector<ColorRef> pixels;
            for (int32_t x = 0; x < button.GetWidth(); ++x) pixels.push_back(window.PixelAt(button, {x, 1}));
            return pixels;
        };
        PointerDriver().MoveToCentre(button).Click().Run();
        window.Pump();
        const std::vector<ColorRef> shown = look();
        // The first row of pixels comes from what the click itself has drawn, the second from a
        // complete repaint, and the two must agree.
        button.Invalidate();
        window.Pump();
        EXPECT_EQ(shown, look());
        // Deleted so that it does not lie under the button of the next round.
        DeleteFrame(&button);
    }
}

// A click that had to wait, as for a calculation, is handled when the pointer has gone elsewhere.
TEST_F(ControlsTest, AClickCountsWhereItWasMade) {
    VControl* const controls[] = {&Make<VPushButton>(1), &Make<VPushButton>(2), &Make<VCheckBox>(2)};
    // The pointer rests outside the three controls, so only the position in the click can make
    // them respond.
    PointerDriver().MoveTo(area, {150, 90}).Run();
    for (VControl* control : controls) {
        VClic click(5, 5);
        control->MouseDown(click);
        EXPECT_EQ(area.TakeNotices(), HeardNotices{{100}});
    }
}

TEST_F(ControlsTest, ToggleButtonSwitchesItsValue) {
    auto& button = Make<VPushButton>(2);
    // The click switches the value on, and the drag that ends outside must not switch it back.
    PointerDriver().MoveToCentre(button).Click().Drag(button, {5, 5}, {5, 60}).Run();
    EXPECT_EQ(area.GetCommandValueLong(100), command_value::kOn);
    PointerDriver().MoveToCentre(button).Click().Run();
    EXPECT_EQ(area.GetCommandValueLong(100), command_value::kOff);
    EXPECT_EQ(area.TakeNotices(), (HeardNotices{{100}, {100}}));
}

TEST_F(ControlsTest, AutoRepeatButtonRepeatsAfterTheDoubleClickTime) {
    auto& button = Make<VPushButton>(3);
    PointerDriver().MoveToCentre(button).Run();
    // The pointer button is not held during this call, so the command is sent once and no
    // repetition starts.
    VClic released_already(1, 1);
    button.MouseDown(released_already);
    EXPECT_EQ(area.TakeNotices().size(), 1u);

    // Held longer than the double click time, the button sends at least three times in all.
    PointerDriver().Press().Wait(::GetDoubleClickTime() + 100).Release().Run();
    EXPECT_GT(area.TakeNotices().size(), 2u);
}

TEST_F(ControlsTest, GroupSelectsTheEnabledButtonUnderTheRelease) {
    std::vector<VPushButton*> buttons;
    for (const CommandID id : {101, 102, 103}) {
        auto& button = Make<VPushButton>(1, id);
        button.SetPosition((id - 101) * 60, 0, RedrawMode::kNone);
        button.SetGroupCommand(104);
        if (!buttons.empty()) {
            // Both directions are linked by hand here, since no tool bar does it for these
            // buttons.
            button.SetPreviousInGroup(buttons.back());
            buttons.back()->SetNextInGroup(&button);
        }
        buttons.push_back(&button);
    }
    area.SetCommandEnabled(103, false);
    EXPECT_EQ(area.GetCommandValueLong(104), 101);

    // The click hits the button that is already selected, and the second gesture ends on the
    // disabled one, so neither changes the group or sends a notice.
    PointerDriver().MoveToCentre(*buttons[0]).Click().Press().MoveToCentre(*buttons[2]).Release().Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{});
    EXPECT_EQ(area.GetCommandValueLong(101), command_value::kOn);

    PointerDriver().MoveToCentre(*buttons[0]).Press().MoveToCentre(*buttons[1]).Release().Run();
    // The notice carries the group's command with the chosen button as its value, not the command
    // of the button.
    EXPECT_EQ(area.TakeNotices(), (HeardNotices{{104, 102}}));
    EXPECT_EQ(area.GetCommandValueLong(101), command_value::kOff);
    EXPECT_EQ(area.GetCommandValueLong(102), command_value::kOn);
}

TEST_F(ControlsTest, CheckBoxesAndRadioButtonsStepThroughTheirValues) {
    const auto press = [&](VControl& control, int32_t value) {
        // Setting the value directly sends no notice, so the counts below come from the clicks
        // alone.
        area.SetCommandValueLong(100, value);
        PointerDriver().MoveTo(control, {5, 5}).Click().Run();
        return area.GetCommandValueLong(100);
    };
    auto& model = Make<VCheckBox>(1);
    auto& tri_state = static_cast<VCheckBox&>(*model.Clone(&area));
    DeleteFrame(&model);
    // A value that is none of the three states goes to on. From there a tri-state box moves to
    // mixed and then to off.
    EXPECT_EQ(press(tri_state, 5), command_value::kOn);
    EXPECT_EQ(press(tri_state, command_value::kOn), command_value::kMixed);
    EXPECT_EQ(press(tri_state, command_value::kMixed), command_value::kOff);
    EXPECT_EQ(press(Make<VCheckBox>(2), command_value::kOn), command_value::kOff);
    EXPECT_EQ(area.TakeNotices().size(), 4u);

    // A radio button that is on stays on and sends nothing. The drag after it ends at 150, outside
    // the width of 120.
    EXPECT_EQ(press(Make<VRadioButton>(2), command_value::kOn), command_value::kOn);
    PointerDriver().Drag(tri_state, {5, 5}, {150, 5}).Run();
    EXPECT_EQ(area.TakeNotices(), HeardNotices{});
}

TEST_F(ControlsTest, APlainControlStartsAtZeroAndSendsItsCommand) {
    auto& control = area.MakeSubFrame<VControl>(CommandID{100});
    EXPECT_EQ(control.CopyValue(), L"0");
    VClic click(1, 1);
    control.DispatchClick(click);
    EXPECT_EQ(area.TakeNotices(), HeardNotices{{100}});
}

TEST_F(ControlsTest, SwitchButtonCyclesThroughItsChoices) {
    auto& button = area.MakeSubFrame<VSwitchButton>(painter, std::make_unique<VIcon>(&resources, int16_t{1}),
                                                    L"", CommandID{100});
    EXPECT_EQ(button.GetBounds(), VRect(0, 0, 6, 6));
    for (const wchar_t* choice : {L"a", L"b"}) button.AddChoice(choice);
    VClic click(1, 1);
    // Choices count from 1, and after the last one the button returns to the first.
    for (const int32_t expected : {1, 2, 1}) {
        button.MouseDown(click);
        EXPECT_EQ(area.GetCommandValueLong(100), expected);
    }
    EXPECT_EQ(VStringView(*button.GetTitle()).View(), L"a");
    area.SetCommandValueLong(100, 2);
    // Brings the title in line with a value that did not come from a click on the button.
    button.UpdateFromValue();
    EXPECT_EQ(VStringView(*button.GetTitle()).View(), L"b");
}

TEST_F(ControlsTest, TextBoxPutsEachFieldInItsColumn) {
    auto& box = *Make<VTextBox>(1).Clone(&area);
    const auto picture_of = [&](const wchar_t* text) {
        area.SetCommandValueString(100, text);
        Canvas canvas(150, 20);
        box.Draw(canvas);
        return canvas.Rows();
    };
    const Drawing one = picture_of(L"H");
    const Drawing two = picture_of(L"H\tH\t");
    // Makes sure that the letter leaves a mark, as the comparison below would also hold for two
    // blank pictures.
    EXPECT_NE(one, picture_of(L""));
    // Text begins at 4, and the second field one column of 100 further, at 104. The closing tab
    // must not disturb the fields before it.
    for (size_t y = 0; y < one.size(); ++y) EXPECT_EQ(two[y].substr(104, 20), one[y].substr(4, 20));
}

TEST_F(ControlsTest, HelpTagShowsOnceWhileThePointerRests) {
    std::vector<std::wstring> tips;
    auto& show_tip = devhost::Host::Current().Get<devhost::Alerts>().GetUser().show_tip;
    // The function refers to the local `tips`, so it is taken out again at the end of the test,
    // before the host could call it with the vector gone.
    show_tip = [&](const std::wstring& text, HostRect) { tips.push_back(text); };
    // The tip adds the shortcut to the command's title; the button's own title "Go" is not used.
    area.shortcuts.Add({100, 'V', {.control = true}});
    auto& button = Make<VPushButton>(1);
    PointerDriver().MoveToCentre(button).Run();
    VClic click(5, 5);

    gTip->SetShowing(true);
    button.MouseEnter(click);
    button.Idle(false);
    EXPECT_TRUE(tips.empty()) << "after user input the full delay applies";

    gTip->SetShowing(false);
    button.MouseEnter(click);
    // Three idle calls in a row must give a single tip.
    for (const bool after_user_event : {true, false, false}) button.Idle(after_user_event);
    EXPECT_EQ(tips, std::vector<std::wstring>{L"Paste (Ctrl+V)"});
    show_tip = nullptr;
}

}  // namespace
}  // namespace oldpack
