/*
 * Places check boxes, radio buttons, push buttons, drop-downs and combo boxes in cells and checks
 * how they exchange values with the variables of the host. Many tests work a control through Use,
 * others drive the pointer and keys through the window. What a program changes in a variable
 * reaches the controls with links_.Notify(), so a test that leaves this out has a control that
 * still shows the former state. Choices are undone through the sheet's undo command, and what is
 * refused shows in alerts_ or StHostRefusals.
 */
#include "devhost/database/links.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "model/allowed_names.h"
#include "model/host_refusals.h"
#include "sheet/controls/cell_control.h"
#include "sheet/controls/control_cell.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/move_cells.h"
#include "sheet/editing/paste_text.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/input/input_fixture.h"
#include "sheet/undo/undo_manager.h"
#include "support/canvas.h"
#include "support/pointer_driver.h"
#include "support/test_host.h"
#include "text/controls/text_drop_down.h"
#include "values/streams/ptr_stream.h"
#include "views/controls/control.h"

namespace {

using devhost::Value;
using enum tsControlKind;

class CellControls : public InputTest {
protected:
    // Several tests count the alerts, so whatever was shown while the fixture was set up is taken
    // away first.
    CellControls() { alerts_.TakeShown(); }
    // The variables belong to the host and not to the fixture, so they would stay for the next
    // test. This runs before the base destructor, while the sheet still exists.
    ~CellControls() override { variables_.Clear(); }

    // The reference is a variable's name, or a name with an element counted from 1, as in
    // flags{2}. Without a method the name passed on is empty.
    void Place(std::wstring_view cell, tsControlKind kind, const wchar_t* reference,
               const wchar_t* method = L"") {
        sheet_.SetCell(At(cell), std::make_unique<tsControlCell>(
                                     tsControlSettings::Make(kind, reference, method, L"Title")));
    }
    // Gives null where the cell holds no control, which the tests use to see that one has gone.
    VFrame* View(std::wstring_view cell) { return sheet_.GetAttachedView(At(cell)); }
    // Neither the view nor the command is checked for null, so the cell must hold a control.
    VCommand& Command(std::wstring_view cell) {
        return *View(cell)->FindCommand(tsControlSettings::kCommand);
    }
    /// What the inner control does when the user has worked it.
    void Use(std::wstring_view cell, const wchar_t* value) {
        // The value must be in place before the notice, which carries only the number of the
        // command.
        Command(cell).SetValueString(nullptr, value);
        View(cell)->Notify(nullptr, tsControlSettings::kCommand);
        window_.Send(AreaEvent::kIdle);
    }

    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
    devhost::Links& links_ = TestHost().Get<devhost::Links>();
    devhost::Alerts& alerts_ = TestHost().Get<devhost::Alerts>();
};

TEST_F(CellControls, ButtonsReadAndWriteOnlyWhatTheyAreBoundTo) {
    RecordingMethod method(L"OnUse");
    variables_.Set(L"flags", Value::RealArray({0, 1, 0}));
    Place(L"B3", kCheckBox, L"flags{2}", L"OnUse");
    Place(L"B4", kCheckBox, L"flags{4}");
    Place(L"B5", kCheckBox, L"flags");
    Place(L"B6", kPushButton, L"flags");
    variables_.Set(L"pointer", Value::Adopt(HostValue(HostKind::kPointer)));
    Place(L"B7", kCheckBox, L"pointer");
    // Element 2 of {0, 1, 0} is 1, so the box starts ticked.
    EXPECT_EQ(Command(L"B3").GetValueLong(), 1);

    const auto is_refused = [&](const wchar_t* cell, const wchar_t* value) {
        // It lives for one use only, so a refusal counts for the cell that caused it.
        const StHostRefusals refusals;
        Use(cell, value);
        return refusals.Any();
    };
    EXPECT_FALSE(is_refused(L"B3", L"0"));
    EXPECT_TRUE(is_refused(L"B4", L"1")) << "there is no fourth element";
    EXPECT_TRUE(is_refused(L"B5", L"1")) << "it is no single value";
    EXPECT_FALSE(is_refused(L"B6", L"1")) << "its method is given the array";
    EXPECT_TRUE(is_refused(L"B7", L"1")) << "a flag would cost the pointer";
    const HostValue& flags = variables_.At(L"flags").Record();
    // B5 is bound to the whole array. Had its click been stored, a single number would stand here
    // instead of the array.
    ASSERT_EQ(flags.kind, HostKind::kRealArray);
    // Element 2 was cleared through B3; the other two were 0 from the start and must not have been
    // touched.
    for (const int32_t index : {1, 2, 3}) EXPECT_EQ(VEngine::GetArrayElementReal(flags, index), 0);
    const auto calls = method.TakeCalls();
    ASSERT_EQ(calls.size(), 1u);
    // Of these controls only B3 names a method, hence the single call. It is told the cell as
    // column 2 and row 3.
    EXPECT_EQ(calls[0][1], 2);
    EXPECT_EQ(calls[0][2], 3);

    variables_.Set(L"flags", Value::RealArray({0, 1, 0}));
    links_.Notify();
    EXPECT_EQ(Command(L"B3").GetValueLong(), 1);

    // While the variable cannot be read, a click must not write either: element 2 keeps its 1
    // although the box was set to 0.
    for (const Service service : {Service::kGetProcessVariable, Service::kGetVariableDirect})
        TestHost().Services().Refuse(service, 100);
    Use(L"B3", L"0");
    for (const Service service : {Service::kGetProcessVariable, Service::kGetVariableDirect})
        TestHost().Services().Refuse(service, 0);
    EXPECT_EQ(VEngine::GetArrayElementReal(variables_.At(L"flags").Record(), 2), 1);
}

// A press shows on the button as a number, which replaced texts and dates and cut reals.
TEST_F(CellControls, APushButtonLeavesItsVariableToTheMethod) {
    variables_.Set(L"order", Value::Text(L"INV-7"));
    variables_.Set(L"rates", Value::RealArray({2.5}));
    Place(L"A1", kPushButton, L"order");
    Place(L"A2", kPushButton, L"rates{1}");
    // Nothing has set this variable, so the press itself has to bring it into being.
    Place(L"A3", kPushButton, L"uses");
    for (const wchar_t* cell : {L"A1", L"A2", L"A3"}) Use(cell, L"0");
    TestHost().Services().Refuse(Service::kGetProcessVariable, 100);
    TestHost().Services().Refuse(Service::kGetVariableDirect, 100);
    // A failed read must not be taken for a missing variable, which a press would create as it
    // does with uses. The text in order has to survive.
    Use(L"A1", L"0");
    TestHost().Services().Refuse(Service::kGetProcessVariable, 0);
    TestHost().Services().Refuse(Service::kGetVariableDirect, 0);
    EXPECT_EQ(variables_.At(L"order").AsText(), L"INV-7");
    EXPECT_EQ(VEngine::GetArrayElementReal(variables_.At(L"rates").Record(), 1), 2.5);
    EXPECT_NE(variables_.At(L"uses").Kind(), HostKind::kUndefined) << "its method may count in it";
}

TEST_F(CellControls, ListsSetTheCurrentElementAndAComboBoxElementZero) {
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M", L"L"}));
    Place(L"A1", kDropDown, L"sizes");
    Place(L"A2", kComboBox, L"sizes");
    const HostValue& sizes = variables_.At(L"sizes").Record();
    Use(L"A1", L"L");
    // L is the third text, and elements count from 1.
    EXPECT_EQ(sizes.array.current, 3);

    // XL is not in the list, so it goes into element 0 and no element is current. M is in the
    // list, so it goes into element 0 and also makes element 2 current.
    for (const auto& [text, current] : {std::pair{L"XL", 0}, {L"M", 2}}) {
        SCOPED_TRACE(text);
        Use(L"A2", text);
        VText entry;
        VEngine::GetArrayElementText(sizes, 0, entry);
        EXPECT_EQ(entry.ToWide(), text);
        EXPECT_EQ(sizes.array.current, current);
    }
    links_.Notify();
    // A1 is bound to the same array and follows the choice made in A2 once the host has told of
    // it.
    EXPECT_EQ(Command(L"A1").GetValueText(), L"M");

    // A number would become 0 by a text that is none.
    variables_.Set(L"rates", Value::RealArray({5, 10}));
    Place(L"A3", kComboBox, L"rates");
    // The passes build on each other: 7.5 is stored first, so the refused abc must leave 7.5 in
    // element 0, and 10 then replaces it.
    for (const auto& [text, is_refused] : {std::pair{L"7.5", false}, {L"abc", true}, {L"10", false}}) {
        const StHostRefusals refusals;
        Use(L"A3", text);
        EXPECT_EQ(refusals.Any(), is_refused) << text;
        const double entry = VEngine::GetArrayElementReal(variables_.At(L"rates").Record(), 0);
        EXPECT_EQ(entry, is_refused ? 7.5 : std::wcstod(text, nullptr));
    }
    variables_.Set(L"times", Value::Array(HostKind::kTimeArray, {Value::Time(0), Value::Time(60)}));
    Place(L"A4", kComboBox, L"times");
    for (const auto& [text, is_refused] : {std::pair{L"9:30", false}, {L"soon", true}}) {
        const StHostRefusals refusals;
        Use(L"A4", text);
        EXPECT_EQ(refusals.Any(), is_refused) << text;
        // Half past nine is 9 * 3600 + 30 * 60 = 34200 seconds. The refused text comes second and
        // must leave that time in place.
        EXPECT_EQ(VEngine::GetArrayElementTime(variables_.At(L"times").Record(), 0), 34200);
    }
}

// The host tells of a change only when it has time, and a list may stay open for long.
TEST_F(CellControls, AChoiceIsTheTextThatWasChosenThoughAProgramHasSortedTheList) {
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M", L"L"}));
    Place(L"A1", kDropDown, L"sizes");
    Place(L"A2", kComboBox, L"sizes");
    for (const wchar_t* cell : {L"A1", L"A2"}) {
        SCOPED_TRACE(cell);
        const bool is_combo = cell[1] == L'2';
        variables_.Set(L"sizes", Value::TextArray({L"S", L"M", L"L"}));
        links_.Notify();
        // No notice follows, so the control still offers S, M, L while the array already has
        // another order.
        variables_.Set(L"sizes", Value::TextArray({L"L", L"M", L"S", L"XL"}));
        Use(cell, L"L");
        // L was third in the list on show and is first in the array now. Storing the old position
        // would have made S current.
        EXPECT_EQ(variables_.At(L"sizes").Record().array.current, 1);
        links_.Notify();

        // What is there no longer can only be typed.
        variables_.Set(L"sizes", Value::TextArray({L"XS", L"M"}));
        const StHostRefusals refusals;
        Use(cell, L"S");
        // The index is 0 for two reasons: the drop-down stores nothing, and the combo box puts S
        // into element 0 because no element matches it.
        EXPECT_EQ(variables_.At(L"sizes").Record().array.current, 0);
        EXPECT_EQ(refusals.Any(), !is_combo);
        EXPECT_EQ(Command(cell).GetValueText(), is_combo ? L"S" : L"");
    }
}

// What a click replaces stands nowhere but in the host.
TEST_F(CellControls, AChoiceIsUndoneWhileTheHostStillHoldsIt) {
    // A quarter is neither of the values a check box stores, so undo has to bring back the former
    // value and cannot just flip the box.
    variables_.Set(L"share", Value::Real(0.25));
    variables_.Set(L"flags", Value::RealArray({0, 1}));
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M", L"L"}));
    Place(L"A1", kCheckBox, L"share");
    Place(L"A2", kRadioButton, L"flags{1}");
    Place(L"A3", kComboBox, L"sizes");
    // Joins all three variables into one text, so that each comparison also shows that a step left
    // the others alone. After the first choice it reads "0.250000 0.000000 M2".
    const auto state = [this] {
        VText size;
        VEngine::GetArrayElementText(variables_.At(L"sizes").Record(), 0, size);
        return std::to_wstring(variables_.At(L"share").AsReal()) + L' ' +
               std::to_wstring(VEngine::GetArrayElementReal(variables_.At(L"flags").Record(), 1)) + L' ' +
               size.ToWide() + std::to_wstring(variables_.At(L"sizes").Record().array.current);
    };
    // Made before the first state is noted, so that the later XL has a former choice to return to.
    // Its own undo is not part of the loops.
    Use(L"A3", L"M");
    std::vector<std::wstring> states = {state()};
    for (const auto& [cell, value] : {std::pair{L"A1", L"1"}, {L"A2", L"1"}, {L"A3", L"XL"}}) {
        Use(cell, value);
        EXPECT_NE(state(), states.back());
        states.push_back(state());
    }
    // The condition counts down before the body runs, so the steps are 2, 1, 0 and the unsigned
    // counter is not used after it wraps.
    for (size_t step = 3; step-- > 0;) {
        sheet_.Notify(nullptr, command_id::kUndo);
        EXPECT_EQ(state(), states[step]);
    }
    // The box itself has to follow the undo, not just the variable.
    EXPECT_EQ(Command(L"A3").GetValueText(), L"M");
    for (size_t step = 1; step <= 3; ++step) {
        sheet_.Notify(nullptr, command_id::kRedo);
        EXPECT_EQ(state(), states[step]);
    }

    // XL had left the index at 0. With 3 there the array is no longer as the choice left it, so
    // the undo changes nothing and shows one alert.
    VEngine::SetArrayCurrentElement(variables_.At(L"sizes").Record(), 3);
    const std::wstring changed = state();
    sheet_.Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(state(), changed);
    EXPECT_EQ(alerts_.TakeShown().size(), 1u);

    // Another text may have come into the place of the former choice.
    Use(L"A3", L"L");
    Use(L"A3", L"S");
    // Undoing S would make element 3 current again, which held L when it was chosen. Now it holds
    // XXL, so going back by position would choose a text that nobody picked.
    EXPECT_TRUE(gEngine->SetArrayElementText(variables_.At(L"sizes").Record(), 3, VText(L"XXL")));
    const std::wstring chosen = state();
    sheet_.Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(state(), chosen);
    EXPECT_EQ(alerts_.TakeShown().size(), 1u);
}

// As where the method of a combo box adds what is new to the choices.
TEST_F(CellControls, AChoiceIsUndoneThoughItsListHasGrown) {
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    RecordingMethod method(L"OnEntry", [&] {
        HostValue& sizes = variables_.At(L"sizes").Record();
        EXPECT_TRUE(gEngine->ResizeArray(sizes, sizes.array.count + 1));
        // The array has already grown here, so its count is the index of the new last element.
        EXPECT_TRUE(gEngine->SetArrayElementText(sizes, sizes.array.count, VText(L"XL")));
        return Value();
    });
    Place(L"A1", kComboBox, L"sizes", L"OnEntry");
    Place(L"A2", kDropDown, L"sizes", L"OnEntry");
    const auto entry = [&] {
        VText text;
        VEngine::GetArrayElementText(variables_.At(L"sizes").Record(), 0, text);
        return text.ToWide() + std::to_wstring(variables_.At(L"sizes").Record().array.current);
    };
    Use(L"A1", L"XL");
    // The entry was stored before the method added XL to the list, so the index stays 0 although
    // the text is now element 3.
    EXPECT_EQ(entry(), L"XL0");
    Use(L"A2", L"M");
    // A drop-down only moves the index. Element 0 still holds the XL that was typed in the other
    // control.
    EXPECT_EQ(entry(), L"XL2");
    EXPECT_EQ(method.TakeCalls().size(), 2u);
    sheet_.Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(entry(), L"XL0");
    sheet_.Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(entry(), L"0");
    // Each of the two calls added an element, so 2 became 4. Undo takes back the choices but not
    // what the method did to the list.
    EXPECT_EQ(variables_.At(L"sizes").Record().array.count, 4);
    EXPECT_EQ(alerts_.TakeShown(), std::vector<std::wstring>());
}

// A button is bound to a place in the array, and somebody means what they see beside it. Nothing in the array
// tells where that is now.
TEST_F(CellControls, AButtonLeavesAnElementAloneThatAProgramHasSortedIntoItsPlace) {
    // Writes the four elements as a row of marks, so {0, 1, 1, 0} reads "-xx-".
    const auto states = [this] {
        std::wstring all;
        for (int32_t index = 1; index <= 4; ++index)
            all += VEngine::GetArrayElementReal(variables_.At(L"flags").Record(), index) != 0 ? L'x' : L'-';
        return all;
    };
    // Tells whether the undo was met with an alert. Taking the alerts also empties the list, so
    // each call answers for itself.
    const auto undo = [this] {
        sheet_.Notify(nullptr, command_id::kUndo);
        return !alerts_.TakeShown().empty();
    };
    variables_.Set(L"flags", Value::RealArray({0, 1, 0, 0}));
    Place(L"B3", kCheckBox, L"flags{3}");
    Use(L"B3", L"1");
    EXPECT_EQ(states(), L"-xx-");
    // The array has the same two ones in other places. Element 3 still holds the 1 that the click
    // stored, so looking at that element alone would not show the move.
    variables_.Set(L"flags", Value::RealArray({0, 0, 1, 1}));
    EXPECT_TRUE(undo());
    EXPECT_EQ(states(), L"--xx");

    // What else it has changed there moves nothing.
    variables_.Set(L"flags", Value::RealArray({0, 1, 1, 1}));
    EXPECT_FALSE(undo());
    EXPECT_EQ(states(), L"-x-x");

    // The click on a button also ends the edit of a cell.
    links_.Notify();
    window_.Show();
    window_.Settle();
    bool sorts = true;
    RecordingMethod method(L"OnEntry", [&] {
        // The exchange lets the sort happen at the first call only; the second click has to find
        // the array at rest.
        if (std::exchange(sorts, false)) variables_.Set(L"flags", Value::RealArray({0, 0, 1, 1}));
        return Value();
    });
    sheet_.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), method.Name());
    const auto click = [&] {
        PointerDriver().MoveTo(*View(L"B3"), {8, 8}).Click().Run([&] { window_.Pump(); });
        window_.Settle();
    };
    Select(L"A1");
    Type(L"name");
    // The click first stores the name in A1, which runs the method and turns "-x-x" into "--xx"
    // before the box acts. The click was meant for the array as it stood before, so it is refused
    // with an alert.
    click();
    EXPECT_EQ(states(), L"--xx");
    EXPECT_FALSE(alerts_.TakeShown().empty());
    // By now the box shows the new order, so the same click is taken and clears element 3.
    click();
    EXPECT_EQ(states(), L"---x");
}

// As where the program shows another order in the same variables meanwhile.
TEST_F(CellControls, TheUndoOfAChoiceWaitsForItsValueThoughThePersonGoesOn) {
    variables_.Set(L"share", Value::Real(0.25));
    Place(L"A1", kCheckBox, L"share");
    Use(L"A1", L"1");
    const auto undo = [this] {
        sheet_.Notify(nullptr, command_id::kUndo);
        return !alerts_.TakeShown().empty();
    };
    // The click had stored 1. With 7 there, the undo would overwrite a value that is not its own,
    // so it is refused but not lost.
    variables_.Set(L"share", Value::Real(7));
    EXPECT_TRUE(undo());
    // A new edit lies on top of the refused undo and must not push it out.
    Put(L"C1", L"newer");
    variables_.Set(L"share", Value::Real(1));
    // Two undos are needed: one for the text in C1 and one for the click, which can go back to
    // 0.25 now that the variable holds 1 again.
    EXPECT_FALSE(undo());
    EXPECT_FALSE(undo());
    EXPECT_EQ(Shown(L"C1"), L"");
    EXPECT_EQ(variables_.At(L"share").AsReal(), 0.25);
}

TEST_F(CellControls, ALockHoldsForTheUndoOfAChoice) {
    variables_.Set(L"share", Value::Real(0.25));
    Place(L"A1", kCheckBox, L"share");
    Use(L"A1", L"1");
    {
        // Were the lock recorded, the undo below would merely unlock the cell. Unrecorded, it
        // leaves the click as the latest step.
        const StUndoSuspension unrecorded(sheet_.UndoMgr());
        sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    }
    sheet_.Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(variables_.At(L"share").AsReal(), 1);
    EXPECT_EQ(alerts_.TakeShown().size(), 1u);
}

// Typed text must not vanish without a word.
TEST_F(CellControls, ALockedOneLeavesItsVariableAloneAndSaysSo) {
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    Place(L"A1", kComboBox, L"sizes");
    sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    Use(L"A1", L"XL");
    // The box goes back to element 0, which is empty, so the alert is the place where the typed
    // text can still be read.
    EXPECT_EQ(Command(L"A1").GetValueText(), L"");
    const std::vector<std::wstring> shown = alerts_.TakeShown();
    ASSERT_EQ(shown.size(), 2u) << "why, and what was typed";
    EXPECT_TRUE(shown.back().ends_with(L": XL"));
}

TEST_F(CellControls, OneInACellWithHiddenContentsIsOutOfSightAndReach) {
    variables_.Set(L"on", Value::Boolean(true));
    Place(L"A1", kCheckBox, L"on");
    // The parent is what the pointer search starts from. It finds the control at this point while
    // that is visible, and only the parent itself once it is hidden.
    const VFrame& part = *View(L"A1")->GetParent();
    EXPECT_TRUE(View(L"A1")->IsVisible());
    EXPECT_NE(const_cast<VFrame&>(part).FindFrameAt({8, 8}, true), &part);
    sheet_.ApplyStyle(Block(L"A1"), {.hidden = tsFlag::kOn});
    EXPECT_FALSE(View(L"A1")->IsVisible());
    EXPECT_EQ(const_cast<VFrame&>(part).FindFrameAt({8, 8}, true), &part);
    // A1 is the current cell from the start, and a space would flip a visible box there.
    Press(L' ');
    EXPECT_TRUE(variables_.At(L"on").AsBoolean());
}

// A press beside an open list only closes it, and the second press of a double click belongs to the first.
TEST_F(CellControls, NoPressReachesWhatLiesBesideOrBelowAnOpenList) {
    variables_.Set(L"on", Value::Boolean(false));
    variables_.Set(L"sites", Value::TextArray({L"Mill Lane", L"Town Hall", L"1st Street"}));
    Place(L"B2", kDropDown, L"sites");
    Place(L"B3", kCheckBox, L"on");
    Place(L"D2", kCheckBox, L"on");
    window_.Show();
    window_.Settle();
    const auto run = [&](PointerDriver driver) {
        driver.Run([&] { window_.Pump(); });
        window_.Settle();
    };
    // The second click lands beside the list, which is closed by it, and the box in D2 keeps its
    // value.
    run(PointerDriver().MoveTo(*View(L"B2"), {8, 8}).Click().MoveTo(*View(L"D2"), {8, 6}).Click());
    EXPECT_FALSE(variables_.At(L"on").AsBoolean());
    // The same point without an open list does flip the box, so the earlier click had not simply
    // missed.
    run(PointerDriver().MoveTo(*View(L"D2"), {8, 6}).Click());
    EXPECT_TRUE(variables_.At(L"on").AsBoolean());
    // The list covers the box, and has closed by the second press.
    run(PointerDriver().MoveTo(*View(L"B2"), {8, 8}).Click().MoveTo(*View(L"B3"), {8, 6}).DoubleClick());
    EXPECT_EQ(Command(L"B2").GetValueText(), L"Mill Lane");
    EXPECT_TRUE(variables_.At(L"on").AsBoolean());
    run(PointerDriver().MoveTo(*View(L"B3"), {8, 6}).Click());
    EXPECT_FALSE(variables_.At(L"on").AsBoolean());
}

// As long as the keyboard was in it, paper and pictures had it blank.
TEST_F(CellControls, AComboBoxShowsItsValueOnPaperWhereverTheKeyboardIs) {
    variables_.Set(L"sites", Value::TextArray({L"Mill Lane", L"Town Hall"}));
    Place(L"B4", kComboBox, L"sites");
    Use(L"B4", L"Kim");
    // Draws the control away from the window, as for a printout, and counts the black dots.
    const auto count_ink = [&] {
        Canvas canvas(200, 30);
        static_cast<tsCellControl*>(View(L"B4"))->DrawInRect(canvas, {0, 0, 200, 30});
        return canvas.Count(kBlackRGB);
    };
    const auto ink = count_ink();
    // Two blank pictures would be equal as well, so the first must show something.
    ASSERT_GT(ink, 0);
    Select(L"B4");
    // The K is typed but not stored, so the picture must still show Kim with the same amount of
    // ink.
    Type(L"K");
    EXPECT_EQ(count_ink(), ink);
}

TEST_F(CellControls, AClickEndsTheEditAndTabLeavesAComboBox) {
    variables_.Set(L"on", Value::Boolean(false));
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    Place(L"B2", kCheckBox, L"on");
    Place(L"B4", kComboBox, L"sizes");
    window_.Show();
    window_.Settle();
    const auto click = [&](std::wstring_view cell) {
        PointerDriver().MoveTo(*View(cell), {8, 8}).Click().Run([&] { window_.Pump(); });
        window_.Settle();
    };

    // The text goes into A1, and the click on B2 has to do two things: store it and tick the box.
    Type(L"x");
    click(L"B2");
    EXPECT_EQ(Shown(L"A1"), L"x");
    EXPECT_TRUE(sheet_.HasFocus());
    // The tick must not turn the boolean into a number.
    EXPECT_EQ(variables_.At(L"on").Kind(), HostKind::kBoolean);
    EXPECT_TRUE(variables_.At(L"on").AsBoolean());

    click(L"B4");
    Type(L"XL");
    // Tab stores the text in element 0, gives the keyboard back to the sheet and moves on from B4
    // to C4; with shift it goes to A4.
    Press(key::kTab);
    EXPECT_TRUE(sheet_.HasFocus());
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"C4"));
    VText entry;
    VEngine::GetArrayElementText(variables_.At(L"sizes").Record(), 0, entry);
    EXPECT_EQ(entry.ToWide(), L"XL");
    click(L"B4");
    Press(key::kTab, {.shift = true});
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A4"));

    // The host tells of the variable's change, which leaves the text selected for what is typed next.
    click(L"B4");
    EXPECT_TRUE(gEngine->SetArrayElementText(variables_.At(L"sizes").Record(), 0, VText(L"L")));
    links_.Notify();
    Type(L"XS");
    // Had the notice dropped the selection, the typed letters would join the L instead of
    // replacing it.
    Press(key::kReturn);
    EXPECT_EQ(Command(L"B4").GetValueText(), L"XS");

    // The field would lie over the bars.
    Select(L"B4");
    Type(L"M");
    // After this scroll the box still has the keyboard. After the one to 400 the sheet has it
    // again, and the M that was being typed is stored.
    sheet_.ScrollPanes({0, 2}, {1, 1}, RedrawMode::kNone, {true, true});
    EXPECT_FALSE(sheet_.HasFocus());
    sheet_.ScrollPanes({0, 400}, {1, 1}, RedrawMode::kNone, {true, true});
    EXPECT_TRUE(sheet_.HasFocus());
    EXPECT_EQ(Command(L"B4").GetValueText(), L"M");
}

// No Redo would bring the text back. Once it is stored, the sheet can undo it.
TEST_F(CellControls, UndoLeavesWhatIsBeingTypedInAComboBox) {
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    Place(L"B4", kComboBox, L"sizes");
    Use(L"B4", L"M");
    window_.Show();
    window_.Settle();
    // The inner field has the keyboard, so it is the one asked whether undo is offered and the one
    // that gets the command.
    VFrame* const inner = static_cast<VView*>(View(L"B4"))->GetSubFrames().First();
    inner->RequestFocus();
    const auto offers_undo = [&] { return (inner->GetEditFlags() & edit_flag::kUndo) != 0; };
    EXPECT_TRUE(offers_undo());
    Type(L"XL");
    EXPECT_FALSE(offers_undo());
    // Sent although it is not offered, as the typed XL has to outlast the command too.
    inner->Notify(nullptr, command_id::kUndo);
    Press(key::kReturn);
    EXPECT_EQ(Command(L"B4").GetValueText(), L"XL");
    // Nothing is being typed any more, so the same command from the same field now undoes the
    // stored choice.
    inner->Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(Command(L"B4").GetValueText(), L"M");
}

// Typed text vanished without a word, and a box that was ticked by a click took no key.
TEST_F(CellControls, KeysWorkTheOneInTheCurrentCell) {
    RecordingMethod method(L"OnPress");
    variables_.Set(L"on", Value::Boolean(false));
    variables_.Set(L"woods", Value::TextArray({L"Ash", L"Oak", L"Pine"}));
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    Place(L"A1", kComboBox, L"woods");
    Place(L"A2", kCheckBox, L"on");
    Place(L"A3", kPushButton, L"uses", L"OnPress");
    Place(L"A4", kDropDown, L"sizes");
    // The lock does not keep a push button from calling its method, which is counted below.
    sheet_.ApplyStyle(Block(L"A3"), {.locked = tsFlag::kOn});
    window_.Show();
    window_.Settle();
    Select(L"A1");

    Type(L"Elm");
    Press(key::kReturn);
    EXPECT_EQ(Command(L"A1").GetValueText(), L"Elm");
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A2"));
    EXPECT_TRUE(sheet_.HasFocus());
    // Return had moved on to A2, so this goes back to the combo box in A1.
    Press(key::kUp);
    Type(L"Oak");
    // Escape drops the typed Oak. Delete then empties the stored value, and Return moves to A2
    // without an alert.
    Press(key::kEscape);
    Press(key::kDelete);
    Press(key::kReturn);
    EXPECT_EQ(Command(L"A1").GetValueText(), L"");
    EXPECT_EQ(alerts_.TakeShown(), std::vector<std::wstring>());

    Type(L" ");
    EXPECT_TRUE(variables_.At(L"on").AsBoolean());
    // Three letters are refused here, but a single alert is expected.
    Type(L"yes");
    EXPECT_EQ(alerts_.TakeShown(), std::vector{MessageText(tsMessage::kControlsTakeNoText)})
        << "once for all";
    // Delete empties a combo box, yet it must not remove a check box from its cell.
    Press(key::kDelete);
    EXPECT_NE(View(L"A2"), nullptr);

    Press(key::kReturn);
    Type(L" ");
    // The method gets idle time before its calls are counted, as in Use.
    window_.Send(AreaEvent::kIdle);
    EXPECT_EQ(method.TakeCalls().size(), 1u);

    Press(key::kReturn);
    {
        // The space opens the list, which is worked while that call is still running. So the keys
        // come from within the host's yield service: m goes to M and Return takes it. The braces
        // end the spy once the list has closed.
        const ServiceSpy host(Service::kYield, [&](ServiceRecord&) {
            VKeySwitch m(L'm', 0);
            VKeySwitch enter(0, key::kReturn);
            auto& view = static_cast<VView&>(*View(L"A4"));
            for (VKeySwitch* key : {&m, &enter})
                static_cast<VTextDropDown&>(*view.GetSubFrames().First()).KeyDown(*key);
        });
        Type(L" ");
    }
    EXPECT_EQ(variables_.At(L"sizes").Record().array.current, 2);
    EXPECT_TRUE(sheet_.HasFocus());
}

// A clock of the program may do that at any time.
TEST_F(CellControls, AListStaysOpenThoughAProgramMakesAnotherCellCurrent) {
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    for (const tsControlKind kind : {kDropDown, kComboBox}) {
        Place(L"A4", kind, L"sizes");
        window_.Show();
        window_.Settle();
        Select(L"A4");
        const ServiceSpy host(Service::kYield, [&](ServiceRecord&) {
            // Plays the program that selects another cell while the list is open, before a choice
            // is made.
            Select(L"C9");
            VKeySwitch m(L'm', 0);
            VKeySwitch enter(0, key::kReturn);
            auto& view = static_cast<VView&>(*View(L"A4"));
            for (VKeySwitch* key : {&m, &enter})
                static_cast<VTextDropDown&>(*view.GetSubFrames().First()).KeyDown(*key);
        });
        auto& view = static_cast<VView&>(*View(L"A4"));
        // Ten units from the right edge lies the arrow that opens the list.
        VClic arrow(view.GetWidth() - 10, 5);
        view.GetSubFrames().First()->MouseDown(arrow);
        // The choice still goes to the variable of A4, and the sheet stays at C9 where the program
        // has put it.
        EXPECT_EQ(variables_.At(L"sizes").Record().array.current, 2);
        EXPECT_EQ(sheet_.GetCurrentCell(), At(L"C9"));
        EXPECT_TRUE(sheet_.HasFocus());
        // Without a fresh array the second kind would find element 2 already current, and the
        // check would pass even if nothing was stored.
        variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    }
}

TEST_F(CellControls, ATextThatIsPastedOverOneIsRefusedAndSaysWhy) {
    Place(L"B4", kCheckBox, L"share");
    Select(L"B3");
    // The two lines would fill B3 and B4. As B4 holds a control the whole paste is refused, so B3
    // stays empty too.
    EXPECT_EQ(PasteText(sheet_, L"one\rtwo"), tsMessage::kControlsTakeNoText);
    EXPECT_EQ(Shown(L"B3"), L"");
    EXPECT_NE(View(L"B4"), nullptr);
}

TEST_F(CellControls, TypingGoesOnInAnotherPaneWhenItsOwnIsRemoved) {
    variables_.Set(L"sizes", Value::TextArray({L"S", L"M"}));
    Place(L"B4", kComboBox, L"sizes");
    window_.Show();
    window_.Settle();
    ASSERT_TRUE(sheet_.CreateSplit(Axis::kColumns, 1, 200));
    const VCellScrolledView* second = VCellView::GetPartView(sheet_.GetLastPane());
    // After the split B4 has a view in each pane. The keyboard goes to the one in the last pane,
    // which is removed below.
    static_cast<VView*>(sheet_.GetAttachedView(At(L"B4"), second))->GetSubFrames().First()->RequestFocus();
    Type(L"XX");
    sheet_.RemoveSplit(Axis::kColumns, 1);
    // The L has to join the XX typed before, so both the unfinished text and the keyboard must
    // pass to the remaining pane.
    Type(L"L");
    Press(key::kReturn);
    EXPECT_EQ(Command(L"B4").GetValueText(), L"XXL");
}

TEST_F(CellControls, ARestrictedSheetNeitherReadsNorWritesNorCalls) {
    RecordingMethod method(L"OnUse");
    variables_.Set(L"secret", Value::Long(1));
    sheet_.AllowedNames().SetRestriction(true);
    Place(L"A1", kCheckBox, L"secret", L"OnUse");
    // A null value shows that the variable was not even read.
    EXPECT_EQ(Command(L"A1").GetValue(), nullptr);
    Use(L"A1", L"0");
    EXPECT_EQ(variables_.At(L"secret").AsLong(), 1);
    EXPECT_TRUE(method.TakeCalls().empty());

    // A program may list the names once the document is open, which nobody has to save for that.
    sheet_.AllowedNames().variables = {VText(L"secret")};
    // Cleared here, so that the last check sees only what following the names does to the
    // document.
    sheet_.SetModified(false);
    FollowAllowedNames(sheet_);
    // The control reads its variable anew only after idle time, and then finds the 1 that the
    // earlier click could not change.
    window_.Send(AreaEvent::kIdle);
    EXPECT_EQ(Command(L"A1").GetValueLong(), 1);
    EXPECT_FALSE(sheet_.IsModified());
}

TEST_F(CellControls, AFormulaFollowsTheVariableThatAControlChanges) {
    variables_.Set(L"gift", Value::Real(0));
    Place(L"A1", kCheckBox, L"gift");
    sheet_.SetCell(At(L"B1"), sheet_.MakeFormulaCell(At(L"B1"), VText(L"=gift+1")));
    EXPECT_EQ(sheet_.GetCellText(At(L"B1")).ToWide(), L"1");
    Use(L"A1", L"1");
    // The tick makes gift 1, and the notice lets the formula count 1 + 1.
    links_.Notify();
    EXPECT_EQ(sheet_.GetCellText(At(L"B1")).ToWide(), L"2");
}

TEST_F(CellControls, TheLinkOutlivesThePaneInWhichTheControlWasMade) {
    variables_.Set(L"on", Value::Long(0));
    Place(L"A1", kCheckBox, L"on");
    ASSERT_TRUE(sheet_.CreateSplit(Axis::kRows, 1, 100));
    // Both panes show the control through one command, which therefore has two dependents.
    EXPECT_EQ(Command(L"A1").GetDependents().Count(), 2u);
    sheet_.RemoveSplit(Axis::kRows, 1);
    variables_.Set(L"on", Value::Long(1));
    // One view has gone with its pane, and the other must still hear of the change.
    links_.Notify();
    EXPECT_EQ(Command(L"A1").GetValueLong(), 1);
    sheet_.SetCell(At(L"A1"), nullptr);
    // The link goes with the cell and not with a view.
    EXPECT_EQ(links_.Count(), 0u);
}

TEST_F(CellControls, AControlGoesWithItsCellAndComesBackWithUndo) {
    Place(L"B1", kRadioButton, L"on");
    Put(L"A1", L"2");
    Put(L"A2", L"1");
    // The names are captured by value, because the returned function runs long after this call has
    // ended.
    const auto move = [this](const wchar_t* from, const wchar_t* to) {
        return [=, this] { MoveCells(sheet_, tsRange::OfCell(At(from)), At(to), tsMoveKind{}); };
    };
    // Each edit is paired with the cell where the control must be afterwards, or null where it
    // must be gone.
    const std::pair<std::function<void()>, const wchar_t*> edits[] = {
        {[&] {
             // A1 holds 2 and A2 holds 1, so sorting swaps the rows and takes the control from B1
             // to B2.
             SortLines(sheet_, Axis::kRows, Block(L"A1:C2"), std::array{tsSortKey{1, true}});
         },
         L"B2"},
        {move(L"B1", L"D4"), L"D4"},
        {move(L"A1", L"B1"), nullptr},
        {[&] { sheet_.DeleteLines(Axis::kColumns, 2, 1, AdjustSelection::kYes); }, nullptr},
        {[&] { Put(L"B1", L"text"); }, nullptr},
        {[&] {
             sheet_.SetSelection(Block(L"B1"), SelectionChange::kReplace, At(L"B1"), RedrawMode::kNone);
             ClearCells(sheet_, {.styles = false, .borders = false});
         },
         nullptr},
    };
    for (const auto& [edit, place] : edits) {
        SCOPED_TRACE(place);
        edit();
        EXPECT_EQ(View(L"B1"), nullptr);
        // A moved control keeps exactly one link; a second would mean that the former place had
        // not let go of its own.
        EXPECT_EQ(links_.Count(), place ? 1u : 0u);
        if (place) {
            ASSERT_NE(View(place), nullptr);
            EXPECT_EQ(View(place)->GetBounds(), sheet_.GetCellRect(At(place), Zoom::kZoomed));
        }
        // Besides being checked itself, the undo puts the sheet back for the next edit, as each of
        // them expects the control in B1.
        sheet_.Notify(nullptr, command_id::kUndo);
        ASSERT_NE(View(L"B1"), nullptr);
        EXPECT_EQ(links_.Count(), 1u);
    }
}

TEST(ControlRecord, KeepsItsLayoutAndRefusesWhatItCannotMean) {
    // Builds a record with the kind at byte 0, the version at byte 4 and the scope at byte 6, and
    // returns the kind of error that reading it throws, or kErrorNone.
    const auto read = [](uint8_t kind, uint8_t version, uint8_t scope) {
        const std::vector<uint8_t> bytes{kind, 0, 0, 0, version, 0, scope, 0, 0, 0, 0,
                                         0,    0, 0, 0, 0,       7, 0,     0, 0, 0};
        VPtrStream stream(bytes);
        stream.OpenReading();
        try {
            std::ignore = tsControlSettings::Read(stream);
            return kErrorNone;
        } catch (const tsLanguageError& error) {
            return error.Kind();
        }
    };
    // Kind 5 is still accepted and 6 is not. Version 3 is reported as newer and not as damaged,
    // while scope 10 counts as damage.
    EXPECT_EQ(read(5, 2, 2), kErrorNone);
    EXPECT_EQ(read(6, 2, 1), kErrorDamagedData);
    EXPECT_EQ(read(1, 3, 1), kErrorNewerVersion);
    EXPECT_EQ(read(1, 2, 10), kErrorDamagedData);
}

}  // namespace
