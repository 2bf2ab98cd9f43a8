// An entry ends by what means its end: Return, Tab, an arrow, a click on another cell, a command that needs
// it, or Escape. After anything else the next key goes on where the last one was, and brings the cell back
// into sight. Otherwise "1234" would become "34" without a word.

#include <functional>

#include "abi/mac_layer/windows.h"
#include "devhost/forms/forms.h"
#include "devhost/window/input_events.h"
#include "support/scratch_folder.h"
#include "system/person_fixture.h"

namespace {

/// Where, beside the sheet in which somebody types, there is another one.
enum class Beside { kNothing, kWindow, kAreaOfForm };

// The constructor builds the surroundings that the parameter asks for and leaves the sheet of
// window_ active and focused, with the other sheet, if there is one, beside it. The test then
// types into the first sheet alone, and uses the second only to disturb it.
class TypingGoesOn : public PersonTest, public testing::WithParamInterface<Beside> {
protected:
    // The order is top, left, bottom, right, so the two halves meet at 320 from the top.
    static constexpr HostRect kWholeForm{0, 0, 640, 1000};
    static constexpr HostRect kUpperHalf{0, 0, 320, 1000};
    static constexpr HostRect kLowerHalf{320, 0, 640, 1000};

    TypingGoesOn() {
        if (GetParam() == Beside::kWindow) {
            other_window_ = std::make_unique<devhost::AreaWindow>(host_, L"Other");
        } else if (GetParam() == Beside::kAreaOfForm) {
            // The first area gives up the lower half before the second one is put there, in the
            // port of the same window.
            window_.Area().SetBounds(kUpperHalf);
            other_area_ = std::make_unique<devhost::FormArea>(
                host_, mac::GetWindowPort(window_.Handle()), kLowerHalf,
                devhost::AreaSetup{.object_name = L"Other", .form_page = 1});
            other_area_->ShowPage(1, 0);
            Activate(*other_area_, true);
        }
        // This comes after the other area was activated, so that the sheet in which somebody types
        // is the last one activated and has the focus.
        Activate(window_.Area(), true);
        window_.Area().Focus();
    }

    // Null with Beside::kNothing, as the constructor then fills neither pointer.
    devhost::FormArea* Other() { return other_window_ ? &other_window_->Area() : other_area_.get(); }

    static void Activate(devhost::FormArea& area, bool active) {
        area.Activate(active);
        area.Send(AreaEvent::kIdle);
    }
    /// In the midst of the area.
    void TurnWheel(devhost::FormArea& area, HWND window, int notches) {
        RECT client = {};
        ::GetClientRect(window, &client);
        POINT where = {300, client.bottom - 150};
        ::ClientToScreen(window, &where);
        EventRecord wheel = MakeAreaEvent(AreaEvent::kMouseWheel);
        // A Point of the Mac holds the vertical coordinate first, so y goes before x.
        wheel.where = {static_cast<int16_t>(where.y), static_cast<int16_t>(where.x)};
        wheel.message = notches;
        area.Send(wheel);
    }

    // Members of this class are destroyed before those of its base, so other_area_ goes before
    // window_, whose port it was given.
    std::unique_ptr<devhost::AreaWindow> other_window_;
    std::unique_ptr<devhost::FormArea> other_area_;
};

TEST_P(TypingGoesOn, AfterWhateverDoesNotMeanItsEnd) {
    const ScratchFolder folder;
    Variable(L"path") = devhost::Value::Text(folder.Path(L"typed.tes"));
    // The document gets its path here, since the happening "Save" names none.
    Run("SaveDocument $area $path 0 0 0");
    struct Happening {
        std::string_view name;
        std::function<void()> act;
    };
    devhost::FormArea& area = window_.Area();
    // Must agree with what the constructor has set, because happenings that change the size return
    // to these bounds.
    const HostRect bounds = GetParam() == Beside::kAreaOfForm ? kUpperHalf : kWholeForm;
    const auto resize = [&](int16_t bottom, int16_t right) {
        area.SetBounds({0, 0, bottom, right});
        area.Send(AreaEvent::kIdle);
    };
    // Whether to save the changes.
    const auto answer_question = [&](const wchar_t* button, const std::function<void()>& act) {
        // The question is switched on for this one act, and the answer is lined up before the act
        // that raises it. Left on, it could come up in later happenings, which expect no form.
        Run("SetAreaOption $area $AskToSave 1");
        host_.Get<devhost::Forms>().Expect(L"TSDirtyDocument").Click(button);
        act();
        Run("SetAreaOption $area $AskToSave 0");
    };
    // They run in this order, twice over, on the same sheet. Whatever one changes has to be put
    // back by itself or by the next, as "no zoom" does for "zoom".
    std::vector<Happening> happenings = {
        {"Save", [&] { person_.User().Press('S', kEventCommandKey); }},
        {"New, cancelled",
         [&] { answer_question(L"b1", [&] { person_.User().Press('N', kEventCommandKey); }); }},
        {"Close, cancelled", [&] { answer_question(L"b1", [&] { area.Close(false); }); }},
        {"New, but not saved",
         [&] {
             Run("EnableAreaCommand $area $Save 0");
             answer_question(L"b0", [&] { person_.User().Press('N', kEventCommandKey); });
             // Otherwise the command would still be disabled when "Save" has its turn in the
             // second round.
             Run("EnableAreaCommand $area $Save 1");
         }},
        {"a bar", [&] { Run("Choose 151\nChoose 151"); }},
        {"a scroll bar",
         [&] {
             // On the right edge, above the lower corner: 992, 580 in the whole form, and 992, 260
             // in the upper half.
             person_.User().Click({bounds.right - 8, bounds.bottom - 60});
         }},
        {"wheel", [&] { TurnWheel(area, window_.Handle(), -20); }},
        {"scroll by a program", [&] { Run("ScrollArea $area 9 60 2"); }},
        {"another program", [&] { person_.User().SwitchAwayAndBack(); }},
        {"another page", [&] { person_.User().TurnPageAndBack(); }},
        {"the same page", [&] { area.ShowPage(1, 1); }},
        {"the host saves", [&] { area.Send(AreaEvent::kStoreDocument); }},
        {"a smaller window",
         [&] {
             resize(200, 300);
             resize(bounds.bottom, bounds.right);
         }},
        {"a tiny window",
         [&] {
             resize(30, 40);
             resize(bounds.bottom, bounds.right);
         }},
        {"a window of its own",
         [&] {
             // The same command is chosen twice, to go there and back, with the messages of the
             // window handled after each.
             for (int shown = 0; shown < 2; ++shown) {
                 Run("Choose 20");
                 window_.Pump();
             }
             resize(bounds.bottom, bounds.right);
         }},
        {"zoom", [&] { Run("SetAreaOption $area 36 150"); }},
        {"no zoom", [&] { Run("SetAreaOption $area 36 100"); }},
        {"redraw", [&] { Run("RefreshArea $area"); }},
        {"a timer that saves", [&] { Run("blob = DocumentToBlob $area"); }},
        {"a timer that writes here", [&] { Run("SetCellReal $area 4 4 7"); }},
        {"a timer that goes elsewhere", [&] { Run("SetCurrentCell $area 1 1"); }},
        {"a new window",
         [&] {
             area.Activate(false);
             // Destroyed at the end of the lambda, when the first area is active again, so the
             // entry has to outlast that too.
             devhost::AreaWindow fresh(host_, L"Fresh");
             fresh.Area().Activate(true);
             fresh.Area().Activate(false);
             area.Activate(true);
         }},
    };
    if (devhost::FormArea* other = Other()) {
        const HWND window = other_window_ ? other_window_->Handle() : window_.Handle();
        // The pointer and the handle are captured by value, because they end with this block and
        // the lambdas run in the loop below.
        happenings.push_back({"wheel elsewhere", [this, other, window] { TurnWheel(*other, window, -3); }});
        happenings.push_back({"other page elsewhere", [other] { other->ShowPage(1, 2); }});
        happenings.push_back({"both activated", [&, other] {
                                  area.Activate(false);
                                  other->Activate(true);
                                  other->Activate(false);
                                  area.Activate(true);
                              }});
    }
    // In a bound cell, the record is the same though a method works out its stock from what is typed so far.
    Run("GotoRecord \"Products\" 1\nmethod WorkOut\nstock = Evaluate \"[Products]Price+1\"\n"
        "SetCellReal $area 9 9 $stock\nend");
    const std::string clear = "SelectRange $area 1 1 9 90 0\nRunAreaCommand $area $ClearAll\n";
    // Cell 4 4 shows the price and 9 9 the stock of one record. For a price of 1234, WorkOut
    // enters 1235 as the stock.
    const std::string bind =
        "SetCellField $area 4 4 1 2\nSetCellField $area 9 9 1 3\nSetEventMethod $area 9 \"WorkOut\"\n";
    // The bound cells come last, since clear does not take the event method away again.
    for (const std::string& prepare : {clear, bind}) {
        for (const auto& [name, act] : happenings) {
            // That is another value of the host's, of which the person is told.
            if (prepare == bind && name == "a timer that writes here") continue;
            SCOPED_TRACE(prepare + std::string(name));
            // EndEditing comes first, so that an entry left open by a failed round does not run
            // into this one.
            Run("EndEditing $area\n" + prepare + "SelectCell $area 4 4 0");
            person_.User().Type(L"12");
            act();
            person_.User().Type(L"34\r");
            // An entry that broke off at the happening would leave 34, and one that lost the later
            // keys 12.
            EXPECT_EQ(Run("print GetCellReal $area 4 4"), "1234");
            // Some happenings activate another area, and the next round types here again.
            area.Focus();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, TypingGoesOn,
                         testing::Values(Beside::kNothing, Beside::kWindow, Beside::kAreaOfForm));

}  // namespace
