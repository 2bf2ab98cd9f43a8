// Edit boxes and drop-downs in a real window, worked with the real keyboard and mouse.

#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "support/pointer_driver.h"
#include "support/test_host.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "text/controls/edit_box.h"
#include "text/controls/text_drop_down.h"
#include "values/arrays/array_value.h"
#include "views/controls/drop_down_list.h"
#include "views/frames/focus_mgr.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

// The controls made by Make share this one command, and with it one value and one list of choices.
constexpr CommandID kCommand = 100;

/// Stands between the controls and the area, and notes the value with which each command arrives.
class Listener : public VView {
public:
    using VView::VView;

    void Draw(VPainter& painter) override { DrawPart(painter, LookPart::kBackground); }
    // The value is noted before the handler runs, so a refused command is heard too. Returning
    // false refuses it; without a handler it is accepted.
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument) override {
        if (code != kCommand) return VView::Notify(sender, code, argument);
        heard.push_back(GetCommandValueText(code));
        return !handler || handler();
    }

    std::vector<std::wstring> heard;
    std::function<bool()> handler;
};

using Texts = std::vector<std::wstring>;

// Tests drive the controls in two ways. Type calls KeyDown directly and is done when it returns,
// while PointerDriver plays real input when Run is called. Either way a control sends kCommand to
// the Listener, and the tests compare what was heard with the command's value and the field's
// text.
class FieldControlsTest : public testing::Test {
protected:
    FieldControlsTest() { window.Area().commands.AddCommand(kCommand, L""); }

    template <typename Control>
    Control& Make(int16_t id) {
        // The id chooses the resource that describes the control: an XEDT for an edit box, an XDRP
        // for a drop-down.
        return parent.MakeSubFrame<Control>(VControlSource{painter, &resources, id, kCommand});
    }

    [[nodiscard]] std::wstring Value() const { return parent.GetCommandValueText(kCommand); }

    // This needs no pumping and does not go through the window's keyboard focus. Return carries a
    // key code; other characters come with kNone.
    static void Type(VFrame& control, std::wstring_view text) {
        for (const wchar_t character : text) {
            VKeySwitch key(character, character == L'\r' ? key::kReturn : key::kNone);
            control.KeyDown(key);
        }
    }

    static PointerDriver Open(const VDropDown& drop_down) {
        PointerDriver driver;
        // The arrow lies at the right edge. Nothing is played until the caller's Run, so further
        // steps can be added that then reach the open list.
        driver.MoveTo(drop_down, {drop_down.GetWidth() - 8, 10}).Click();
        return driver;
    }

    /// The middle of a visible row of the pop-up, in the drop-down's coordinates.
    static VPoint RowPoint(const VDropDown& drop_down, int32_t row) {
        // Rows count from 1. With a row height of 16 and a control 21 high, row 2 would be aimed
        // at 21 + 2 + 32 - 8 = 47, the middle of that row.
        const int32_t height = VTextDropDownList::GetStandardRowHeight();
        return {20, drop_down.GetHeight() + 2 + row * height - height / 2};
    }

    // Members are destroyed in reverse order, so the resources and the painter, to which the
    // controls are given access, outlive the window that holds them.
    TestResources resources{R"(
        resource 'STR#' 7 name="Sides" { "Top"; "Left" }
        resource 'XEDT' 1 left=10 top=10 width=100 height=21 filter=integer
        resource 'XDRP' 1 left=10 top=10 width=100 height=21 rows=3 { "Ash"; "Beech"; "Birch"; "Elm"; "Oak"; "Yew" }
        resource 'XDRP' 2 left=10 top=10 width=100 height=21 source='LONG' flags=editable|sorted { "12"; "9"; "24" }
        resource 'XDRP' 3 source='STR#' { "7" }
        resource 'XDRP' 4 source='STR#' title="Sides"
        resource 'XDRP' 5 source='STR#' { "8" }
        resource 'XDRP' 6 source='RES#' { "STR#" }
        resource 'XDRP' 7 source='HEOR' title="Later"
        resource 'XDRP' 8 title="Empty"
        resource 'XDRP' 9 source='REAL' { "1.5"; ":7,1" }
        resource 'XDRP' 10 { ":7,2"; "Cut off" }
    )"};
    VComputingPainter painter;
    TestWindow window{240, 160};
    // The window's area makes the listener, and this is only a reference to it.
    Listener& parent = window.Area().MakeSubFrame<Listener>();
};

TEST_F(FieldControlsTest, EditBoxSendsChangedTextAndTakesARefusalBack) {
    parent.SetCommandValueLong(kCommand, 7);
    auto& box = Make<VEditBox>(1);
    ASSERT_TRUE(box.RequestFocus());
    EXPECT_EQ(box.GetEditFlags(), edit_flag::kCut | edit_flag::kCopy | edit_flag::kPaste | edit_flag::kClear);
    // The first Return sends nothing, as nothing has changed yet. The typing replaces the 7, the
    // integer filter drops "x", and the second Return sends -42. The third again finds nothing
    // new.
    Type(box, L"\r-4x2\r\r");
    EXPECT_EQ(parent.heard, Texts{L"-42"});

    parent.handler = [] { return false; };
    box.Notify(nullptr, command_id::kClear);
    Type(box, L"5");
    // Asking whether the focus may leave sends the typed 5. The refusal keeps the focus in the box
    // and puts -42 back into both the command and the field.
    EXPECT_FALSE(box.CanLoseFocus());
    EXPECT_EQ(parent.heard.back(), L"5");
    EXPECT_EQ(Value(), L"-42");
    EXPECT_EQ(box.GetField()->GetText(), L"-42");
}

TEST_F(FieldControlsTest, OnlyWhatWasTypedIsSentWhenTheFocusLeaves) {
    parent.SetCommandValueString(kCommand, L"12");
    auto& sizes = Make<VTextDropDown>(2);
    sizes.RequestFocus();
    VKeySwitch left(0, key::kLeft);
    // Moving the caret is a key press but no change to the text, so leaving afterwards sends
    // nothing.
    sizes.KeyDown(left);
    EXPECT_TRUE(sizes.CanLoseFocus());
    EXPECT_EQ(parent.heard, Texts{});

    // A press on the arrow of a drop-down without choices takes the focus from it.
    sizes.GetCommand()->SetChoiceList(nullptr);
    Type(sizes, L"7");
    // The 7 is sent as the focus goes, and just once.
    Open(sizes).Run();
    EXPECT_FALSE(sizes.HasFocus());
    EXPECT_EQ(parent.heard.size(), 1u);
}

TEST_F(FieldControlsTest, AListFromWhichNothingIsChosenSendsNothing) {
    auto& trees = Make<VTextDropDown>(1);
    trees.RequestFocus();
    EXPECT_TRUE(trees.CanLoseFocus());
    EXPECT_EQ(parent.heard, Texts{});
}

TEST_F(FieldControlsTest, FieldTakesReturnAndSelectsAllWhenAsked) {
    auto& field = parent.MakeSubFrame<VNatifEditFrame>(VRect(10, 10, 100, 60));
    field.GainFocus();
    Type(field, L"a\rb");
    EXPECT_EQ(field.GetText(), L"ab");
    field.SetTakesReturn(true);
    // The Return that was dropped above is now kept as a character, which makes the four
    // characters selected below.
    Type(field, L"\rc");
    EXPECT_EQ(field.GetText(), L"ab\rc");

    field.SetAlignment(HorizontalAlign::kRight);
    field.SetSelectsAllOnDoubleClick(true);
    VClic click(5, 5, {.click_count = 2});
    field.MouseDown(click);
    EXPECT_EQ(field.GetSelection().Length(), 4);
}

TEST_F(FieldControlsTest, EditBoxTakesAClickAndLosesItsFieldWhenHidden) {
    parent.SetCommandValueLong(kCommand, 7);
    auto& model = Make<VEditBox>(1);
    auto& box = static_cast<VEditBox&>(*model.Clone(&parent));
    // The copy has to work without its model, whose reference must not be used from here on. The
    // command's value stays 7.
    DeleteFrame(&model);
    TestWindow::Pump();
    EXPECT_EQ(Value(), L"7");
    // The click falls right of the text, so the caret stands after the 7 and the new digit gives
    // 75, not 57.
    PointerDriver().MoveTo(box, {80, 10}).Click().Type('5').Run();
    ASSERT_TRUE(box.HasFocus());
    EXPECT_EQ(box.GetField()->GetText(), L"75");
    TestWindow::Pump();
    box.GetField()->SetModified(false);
    box.GetFocusMgr()->MarkFocusModified();
    EXPECT_TRUE(box.TakesEditCommands());
    box.SetVisible(false);
    EXPECT_FALSE(box.HasFocus());
    // The field is gone together with the focus, so a pointer from GetField must not be kept
    // across such a change.
    EXPECT_EQ(box.GetField(), nullptr);
}

TEST_F(FieldControlsTest, HandlerMayTakeTheFocusAwayOrDeleteTheControl) {
    parent.SetFocusable(true);
    for (const bool deletes : {false, true}) {
        for (VFieldControl* control :
             std::initializer_list<VFieldControl*>{&Make<VEditBox>(1), &Make<VTextDropDown>(2)}) {
            parent.heard.clear();
            parent.handler = [&] {
                // In the second round the control is deleted while its own KeyDown is still
                // running.
                deletes ? DeleteFrame(control) : static_cast<void>(parent.RequestFocus());
                return !deletes;
            };
            control->RequestFocus();
            // Return has to be the last character: after it the control may no longer exist, and
            // Type would call KeyDown on it again.
            Type(*control, L"31\r");
            EXPECT_EQ(parent.heard, Texts{L"31"});
        }
    }
}

TEST_F(FieldControlsTest, ResourcesGiveTheChoicesAndTheFirstValue) {
    // The cut leaves the first entry of resource 10 whole and loses "Cut off", hence its count of
    // 1.
    resources.Truncate(FourCC("XDRP"), 10, 66 + 66 + 30);
    const struct {
        int16_t id;
        int32_t count;
        const wchar_t* value;
    } cases[] = {{2, 3, L"9"},     {3, 2, L"Top"}, {4, 2, L"Top"}, {5, 0, L"8"},    {6, 1, L"Sides"},
                 {7, 0, L"Later"}, {8, 0, L""},    {9, 2, L"1.5"}, {10, 1, L"Left"}};
    for (const auto& [id, count, value] : cases) {
        // The command is shared, so the choices of the previous case must go before the next
        // control is made.
        parent.FindCommand(kCommand)->SetChoiceList(nullptr);
        EXPECT_EQ(Make<VTextDropDown>(id).GetCommand()->CountChoices(), count) << id;
        EXPECT_EQ(Value(), value) << id;
    }
}

TEST_F(FieldControlsTest, DropDownChoosesByClickByDragAndAfterScrolling) {
    auto& model = Make<VTextDropDown>(1);
    auto& trees = static_cast<VTextDropDown&>(*model.Clone(&parent));
    DeleteFrame(&model);
    Open(trees)
        .MoveTo(trees, RowPoint(trees, 2))

        .Click()
        .Run();
    // Pressing on the control, moving and releasing over a row chooses in one stroke, without a
    // second click.
    PointerDriver().Drag(trees, {20, 10}, RowPoint(trees, 3)).Run();
    // Three of the six choices show at a time. Oak, the fifth, is hit in row 3, so the wheel has
    // brought Birch to the top.
    Open(trees).TurnWheel(-2).TurnWheel(-1).MoveTo(trees, RowPoint(trees, 3)).Click().Run();
    // The fourth row lies outside: the copy shows three, like its model.
    Open(trees).MoveTo(trees, RowPoint(trees, 4)).Click().Run();
    EXPECT_EQ(parent.heard, (Texts{L"Beech", L"Birch", L"Oak"}));
    EXPECT_TRUE(trees.CanLoseFocus());
    EXPECT_EQ(parent.heard.size(), 3u);
}

TEST_F(FieldControlsTest, KeysChooseOnReturnAndEscapeRestoresValueAndField) {
    auto& sizes = Make<VTextDropDown>(2);
    // The driver's Type takes virtual key codes, not characters. Both steps down are undone by
    // Escape, and nothing is sent.
    Open(sizes).Type(VK_DOWN).Type(VK_DOWN).Type(VK_ESCAPE).Run();
    EXPECT_EQ(Value(), L"9");
    EXPECT_EQ(sizes.GetField()->GetText(), L"9");

    // In the open list the digit 2 finds 24, and Return takes it. After that a typed 7 replaces
    // the whole text.
    PointerDriver().Type(VK_DOWN).Type('2').Type(VK_RETURN).Run();
    PointerDriver().Type('7').Type(VK_RETURN).Run();
    // In a text this moves the caret, and opens no list that would take what is typed next for one of its
    // choices.
    PointerDriver().Type(VK_HOME).Type('1').Type(VK_RETURN).Run();
    EXPECT_EQ(parent.heard, (Texts{L"24", L"7", L"17"}));
}

// Escape means the list, not the text over which it opened.
TEST_F(FieldControlsTest, WhatWasTypedIsSentThoughNothingWasChosenFromTheList) {
    auto& sizes = Make<VTextDropDown>(2);
    sizes.RequestFocus();
    Type(sizes, L"7");
    VKeySwitch down(0, key::kDown);
    VKeySwitch escape(0, key::kEscape);
    // KeyDown with the down key does not return while the list is open. The spy is called from
    // within that wait, and its Escape ends it.
    const ServiceSpy host(Service::kYield, [&](ServiceRecord&) {
        sizes.KeyDown(down);
        sizes.KeyDown(escape);
    });
    sizes.KeyDown(down);
    Type(sizes, L"5");
    EXPECT_TRUE(sizes.CanLoseFocus());
    EXPECT_EQ(parent.heard, Texts{L"75"}) << "nothing was selected, to be typed over";

    // With no list open, Escape is for the text: the 8 is dropped and the last value sent, 75,
    // comes back.
    Type(sizes, L"8");
    sizes.KeyDown(escape);
    EXPECT_EQ(sizes.GetField()->GetText(), L"75") << "this is given up";
    sizes.KeyDown(down);
    EXPECT_TRUE(sizes.CanLoseFocus());
    EXPECT_EQ(parent.heard, Texts{L"75"});
}

TEST_F(FieldControlsTest, KeysReachTheListWhileNoWindowHasTheFocus) {
    auto& trees = Make<VTextDropDown>(1);
    int yields = 0;
    const ServiceSpy host(Service::kYield, [&](ServiceRecord&) {
        ::SetFocus(nullptr);
        // If the keys never arrived, the list would stay open forever. Deactivating at the 500th
        // yield ends it, and the count below then fails the test.
        if (++yields == 500) trees.ActivateAll(false);
    });
    Open(trees).Type(VK_DOWN).Type(VK_RETURN).Run();
    EXPECT_LT(yields, 500);
    EXPECT_EQ(parent.heard, Texts{L"Beech"});
}

TEST_F(FieldControlsTest, ClosingWithoutACurrentChoiceChangesNothing) {
    auto& trees = Make<VTextDropDown>(1);
    // "Pine" is not among the choices, so the list opens with no row current. Closing it by
    // deactivation must not put a choice in its place.
    parent.SetCommandValueString(kCommand, L"Pine");
    const ServiceSpy deactivate(Service::kYield, [&](ServiceRecord&) { trees.ActivateAll(false); });
    trees.RequestFocus();
    VKeySwitch down(0, key::kDown);
    trees.KeyDown(down);
    EXPECT_TRUE(trees.CanLoseFocus());
    EXPECT_EQ(Value(), L"Pine");
    EXPECT_EQ(parent.heard, Texts{});
}

TEST_F(FieldControlsTest, PopupEndsWhenTheHostDeletesItsListAndItsControl) {
    auto& trees = Make<VTextDropDown>(1);
    int32_t round = 0;
    const ServiceSpy host(Service::kYield, [&](ServiceRecord&) {
        // The first yield takes away the choices under the open list, the second sends a key to
        // the control, and the third deletes it.
        if (++round == 1) parent.FindCommand(kCommand)->SetChoiceList(nullptr);
        if (round == 2) Type(trees, L"e");
        if (round == 3) DeleteFrame(&trees);
    });
    VKeySwitch down(0, key::kDown);
    trees.KeyDown(down);
    // Exactly three shows that the loop stopped at once. A fourth yield would mean that it went on
    // after its control was deleted.
    EXPECT_EQ(round, 3);
    EXPECT_EQ(::GetCapture(), nullptr);
    EXPECT_EQ(parent.heard, Texts{});
}

}  // namespace
}  // namespace oldpack
