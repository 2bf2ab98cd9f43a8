/*
 * Runs dialogs against the dev host with a scripted user and compares what their hooks wrote down.
 * A test first queues the user's steps for a form with Expect and then calls Run, which opens the
 * form, plays the steps and returns once the dialog has ended. TrialDialog and the area it makes
 * write into one shared Log, so the log shows the order of events across both. Service spies
 * record the requests that reach the host while the spies exist.
 */
#include "forms/dialog/dial_orbis.h"

#include "devhost/database/database.h"
#include "devhost/forms/form_window.h"
#include "devhost/host_texts.h"
#include "dialogs/popup_choices.h"
#include "forms/area/plug_in.h"
#include "graphics/painter/painter.h"
#include "support/dialog_test.h"
#include "values/arrays/string_array.h"

using namespace oldpack;
using devhost::Form;

namespace {

// The four numbers are left, top, width and height within the form. Radio buttons with the same
// word after "in" exclude each other, lists with the same word select and scroll together, and
// what follows "page 2" lies on the second page of vTab.
constexpr std::string_view kDesign = R"(
form 400 300 "Trial"
edit   vName    12  12 120  21
check  chkBold  12  40 120  18 "Bold"
radio  h0       12  62  56  18 "Left" in align value 1
radio  h1       72  62  56  18 "Right" in align
radio  v0       12  82  56  18 "Top" in place value 1
popup  arColors 12 106 120  21
list   arNames  12 134  70  80 in rows
list   arCells  82 134  50  80 in rows
area   vPreview 12 222 120  40
button +bQuiet 150 265  75  23 "Quiet" accept
button bOK     232 265  75  23 "OK" default accept
button bCancel 313 265  75  23 "Cancel" cancel
tabs   vTab    150  12 238 240 pages
page 2
button bMore   162  48  75  23 "More"
)";

using Log = std::vector<std::string>;

constexpr CommandID kAreaCommand = 77;

// An area that logs its clicks, its keys and its end. The Log must outlive it, because the
// destructor still writes to it.
class LoggingArea : public VPlugIn {
public:
    LoggingArea(IAreaDialog& dialog, AreaParameters& parameters, Log& log)
        : VPlugIn(&dialog, L"Preview", parameters), log_(log) {
        VPlugIn::SetFocusable(true);
        EXPECT_EQ(GetObjectName(), L"vPreview");
    }
    ~LoggingArea() override { log_.push_back("area gone"); }

    // Logs only while the log is empty, so further clicks that reach the area add no lines.
    bool DispatchClick(VClic&) override {
        if (log_.empty()) log_.push_back("area click");
        return true;
    }
    // Notify ends in TrialDialog::Notify, which logs the command, so one key gives the lines "area
    // key" and "command" in this order.
    KeyResult KeyDown(VKeySwitch&) override {
        log_.push_back("area key");
        Notify(this, kAreaCommand);
        return KeyResult::kHandled;
    }
    void DoDraw(VPainter& painter) override { painter.PaintRect({4, 4, 30, 20}); }

private:
    Log& log_;
};

/// Writes down the hooks that are called.
class TrialDialog : public VDialOrbis {
public:
    explicit TrialDialog(Log& log, std::string_view form = "Trial") : VDialOrbis(nullptr, form), log_(log) {}

    // Tests replace these functions to change a single hook without another subclass; the defaults
    // let the dialog run through.
    std::function<bool()> prepare = [] { return true; };
    std::function<bool()> init = [] { return true; };
    std::function<void(const VObjectName&)> on_object = [](const VObjectName&) {};
    std::function<void()> on_area = [] {};
    int refusals = 0;
    bool logs_input = false;

private:
    bool PrepareDialog() override { return prepare(); }
    bool InitDialog() override { return init(); }
    void HandleObjectEvent(const VObjectName& name, int16_t page) override {
        // Logged before the reaction, which may throw or delete the dialog, so no member may be
        // used after it. The number is the object's page, not its value.
        log_.push_back(std::string(name.View()) + " " + std::to_string(page));
        const auto react = on_object;  // A copy, as it may delete the dialog.
        react(name);
    }
    // With refusals at 1, the first call compares 1 <= 0 and refuses, the second compares 0 <= 0
    // and accepts.
    bool CanAccept(const VObjectName&, int16_t) override { return refusals-- <= 0; }
    bool Notify(VObject*, int32_t code, VNoticeArgument) override {
        if (code == kAreaCommand) log_.push_back("command");
        return code == kAreaCommand;
    }
    void ApplyDialog() override { log_.push_back("apply"); }
    void ExitDialog() override { log_.push_back("exit"); }
    void DoPaste() override { log_.push_back("paste"); }
    bool CanDrop(const VObjectName&, int16_t, const VFormDrop& drop) override {
        return drop.source_page != -1;
    }
    void DoClick(const VObjectName&, int16_t, const VFormClick& click) override {
        if (logs_input)
            log_.push_back("click " + std::to_string(click.where.x) + " " + std::to_string(click.where.y));
    }
    void DoAfterKeystroke(const VObjectName&, int16_t, const VKeySwitch&) override {
        if (logs_input) log_.push_back("typed " + std::to_string(GetEditedText().value_or(L"").GetLength()));
    }
    // The on_area function runs first, so a test can make the creation throw. For a name other
    // than vPreview the result is null, which means there is no area for it.
    std::unique_ptr<VPlugIn> CreateAreaObject(const VObjectName& name, AreaParameters& parameters) override {
        on_area();
        return name == "vPreview" ? std::make_unique<LoggingArea>(*this, parameters, log_) : nullptr;
    }

    Log& log_;
};

// Members are destroyed in reverse order: first the dialog, then the log it refers to, and last
// the leak check, once the dialog has let go of what it holds. The dialog is built before
// AddDesign runs, so its constructor must not need the design; only Run does.
class DialOrbis : public DialogTest {
protected:
    DialOrbis() { forms_.AddDesign(L"Trial", kDesign); }

    HostLeakCheck leaks_;
    Log log_;
    TrialDialog dialog_{log_};
};

// The refused click on bOK still logs its event but leaves the dialog open for the next steps. The
// button +bQuiet then accepts without an object event, so "apply" directly follows "bMore 2".
TEST_F(DialOrbis, AppliesOnlyOnceItMayBeAccepted) {
    dialog_.refusals = 1;
    Expect(L"Trial").Click(L"bOK").Choose(L"vTab", 2).Click(L"bMore").Click(L"+bQuiet");
    dialog_.SetArrayTexts("vTab", VArrayString{L"One", L"Two"});
    EXPECT_TRUE(dialog_.Run());
    EXPECT_EQ(log_, (Log{"bOK 1", "vTab 2", "bMore 2", "apply", "exit"}));
    EXPECT_EQ(dialog_.GetNativeWindow(), nullptr);
}

// Escape works through the cancel button, hence "bCancel 1" in the log. ExitDialog is called on
// cancelling too; only ApplyDialog is left out.
TEST_F(DialOrbis, CancellingAfterARefusedAcceptAppliesNothing) {
    dialog_.refusals = 1;
    Expect(L"Trial").Click(L"bOK").Escape();
    EXPECT_FALSE(dialog_.Run());
    EXPECT_EQ(log_, (Log{"bOK 1", "bCancel 1", "exit"}));
}

// The three dialogs fail at later and later points: PrepareDialog refuses before any request to
// open, the host has no form of the name, and InitDialog refuses when the form is already open and
// has to be closed again. ExitDialog is called in all three cases.
TEST_F(DialOrbis, EndsWithoutAStepWhenAHookOrTheHostRefuses) {
    const ServiceSpy opens(Service::kOpenForm), steps(Service::kRunFormStep), closes(Service::kCloseForm);
    dialog_.prepare = [] { return false; };
    EXPECT_FALSE(dialog_.Run());
    EXPECT_TRUE(opens.Calls().empty());

    EXPECT_FALSE(TrialDialog(log_, "Missing").Run());
    EXPECT_EQ(forms_.TakeReports(), std::vector<std::wstring>{L"dialog Missing: there is no such form"});
    EXPECT_TRUE(closes.Calls().empty());

    TrialDialog refusing(log_);
    refusing.init = [] { return false; };
    EXPECT_FALSE(refusing.Run(0, FormMode::kStaysOpen));
    EXPECT_EQ(closes.Calls().size(), 1u);
    EXPECT_TRUE(steps.Calls().empty());
    EXPECT_EQ(log_, (Log{"exit", "exit", "exit"}));

    const ServiceRecord& request = opens.Calls().back();
    // The plus makes a plain value of the record's field, so the macro does not have to bind a
    // reference to it.
    EXPECT_EQ(+request.integer_value, 1);
    EXPECT_EQ(+request.param3, 5);
    EXPECT_STREQ(reinterpret_cast<const char*>(request.name.bytes), "Trial");
}

TEST_F(DialOrbis, IsCancelledAndReportedWhenNobodyCanAnswer) {
    // The @ stands for any ending, so this disables bOK, bMore and bCancel. The click on bOK then
    // fails, and as the script has no further step, the host cancels the dialog instead of
    // waiting.
    dialog_.SetObjectEnabled("b@", false);
    Expect(L"Trial").Click(L"bOK");
    EXPECT_FALSE(dialog_.Run());
    EXPECT_EQ(forms_.TakeReports(),
              (std::vector<std::wstring>{L"dialog Trial: bOK cannot be used",
                                         L"dialog Trial: cancelled, as there is nobody to answer"}));
}

// The text set before Run and the two changes made in InitDialog add up to one begin and one end.
TEST_F(DialOrbis, ChangesOfOneHookAreOneUpdate) {
    const ServiceSpy begins(Service::kBeginFormUpdate), ends(Service::kEndFormUpdate);
    dialog_.SetObjectText("vName", L"Early");
    dialog_.init = [&] {
        dialog_.SetObjectValue("h1", 1);
        dialog_.SetObjectEnabled("chkBold", false);
        return true;
    };
    Expect(L"Trial").Then(ShowsText(L"vName", L"Early")).Then(IsDisabled(L"chkBold")).Escape();
    dialog_.Run();
    EXPECT_EQ(begins.Calls().size(), 1u);
    EXPECT_EQ(ends.Calls().size(), 1u);
}

// With three states, a box at 1 goes to 2 when clicked. Clicking h1 clears h0 but not v0, which is
// in another group. Deleting one element at 1 removes Ash, so choice 2 is the last name, and Birch
// is found at 1 although it is asked for in lower case.
TEST_F(DialOrbis, BoxesAndArraysFollowTheUser) {
    dialog_.SetObjectThreeState("chk@", true);
    dialog_.SetObjectValue("chkBold", 1);
    dialog_.SetArrayFromResource("arColors", FourCC("STR#"), kColorChoiceList);
    dialog_.SetArrayTexts("arNames", VArrayString{L"Ash", L"Birch", L"\x0416uniper"});
    dialog_.SetArrayTexts("vTab", VArrayString{L"One", L"Two"});
    dialog_.DeleteArrayElements("arNames", 1, 1);
    dialog_.AttachArea("vPreview");
    Expect(L"Trial")
        .Click(L"chkBold")
        .Click(L"h1")
        .Choose(L"arColors", L"Red")
        .Choose(L"arNames", 2)
        .Choose(L"vTab", 2)
        .Screenshot()
        .Click(L"bOK");
    ASSERT_TRUE(dialog_.Run());

    const std::pair<const char*, int32_t> values[] = {
        {"chkBold", 2}, {"h0", 0}, {"h1", 1}, {"v0", 1}, {"arColors", 5}};
    for (const auto& [name, value] : values) EXPECT_EQ(dialog_.GetObjectValue(name), value) << name;
    EXPECT_EQ(dialog_.GetArraySize("arColors"), 9);
    EXPECT_EQ(dialog_.GetArrayElementText("arNames", dialog_.GetObjectValue("arNames")).View(),
              L"\x0416uniper");
    EXPECT_EQ(dialog_.FindArrayElement("arNames", L"birch"), 1);
    EXPECT_LT(dialog_.FindArrayElement("arNames", L"Ash"), 1);
}

TEST_F(DialOrbis, ListsOfAGroupSelectAndScrollTogetherAndTabsFollowThePage) {
    const std::vector<std::wstring> rows(100, L"Row");
    dialog_.SetArrayTexts("arNames", rows);
    dialog_.SetArrayTexts("arCells", rows);
    dialog_.SetCurrentPage(2);
    Expect(L"Trial")
        .Then(ShowsValue(L"vTab", 2))
        .Choose(L"arCells", 3)
        .Then(ShowsValue(L"arNames", 3))
        .Then([](Form& form) {
            const HWND cells = form.Window()->ControlOf(form.At(L"arCells"));
            // Only a visible window paints, so the form is shown before UpdateWindow has the list
            // paint at once. After that, arNames must have the same top row as arCells.
            form.Window()->Show(true);
            ::SendMessageW(cells, LB_SETTOPINDEX, 40, 0);
            ::UpdateWindow(cells);
            EXPECT_EQ(::SendMessageW(form.Window()->ControlOf(form.At(L"arNames")), LB_GETTOPINDEX, 0, 0),
                      40);
        })
        .Screenshot(L"TrialLists")
        .Escape();
    dialog_.Run();
    const std::unique_ptr<VValue> value = dialog_.GetObjectHostValue("arNames");
    ASSERT_TRUE(dynamic_cast<const VArrayValue*>(value.get()));
    EXPECT_EQ(static_cast<const VArrayValue&>(*value).GetCount(), 100);
}

// While the list is open, the arrow keys only move the highlight: Down, Down, Escape leaves
// element 1, and Down, Return takes element 2. Just that one choice is logged, and the 1 in
// "arColors 1" is the page.
TEST_F(DialOrbis, APopUpTakesAnElementOnlyWhenItIsChosen) {
    dialog_.SetArrayTexts("arColors", std::vector<std::wstring>{L"Red", L"Green", L"Blue"});
    dialog_.SetObjectValue("arColors", 1);
    const auto open_and_press = [](std::initializer_list<WPARAM> keys, int32_t then_selected) {
        // The keys are copied into a vector, as the array behind an initializer_list is gone by
        // the time Run plays the step.
        return [=, keys = std::vector(keys)](Form& form) {
            form.Window()->Show(true);
            const HWND popup = form.Window()->ControlOf(form.At(L"arColors"));
            ::SetFocus(popup);
            ::SendMessageW(popup, CB_SHOWDROPDOWN, TRUE, 0);
            for (const WPARAM key : keys) ::SendMessageW(popup, WM_KEYDOWN, key, 0);
            // Windows counts the entries from 0 and the object counts from 1; with nothing
            // selected, CB_ERR, which is -1, would give 0.
            EXPECT_EQ(::SendMessageW(popup, CB_GETCURSEL, 0, 0) + 1, then_selected);
            EXPECT_EQ(form.At(L"arColors").number, then_selected);
        };
    };
    Expect(L"Trial")
        .Then(open_and_press({VK_DOWN, VK_DOWN, VK_ESCAPE}, 1))
        .Then(open_and_press({VK_DOWN, VK_RETURN}, 2))
        .Escape();
    dialog_.Run();
    EXPECT_EQ(log_, (Log{"arColors 1", "bCancel 1", "exit"}));
}

// The limit of 255 holds in both directions: the short setter cuts what it stores, and the short
// getter cuts its result even when 300 characters were stored with the long setter. An object that
// does not exist gives an empty text.
TEST_F(DialOrbis, ShortTextsAreCutAndLongOnesAreNot) {
    const std::wstring text(300, L'x');
    dialog_.SetObjectText("vName", text);
    EXPECT_EQ(dialog_.GetObjectLongText("vName").GetLength(), 255);
    dialog_.SetObjectLongText("vName", text);
    EXPECT_EQ(dialog_.GetObjectLongText("vName").GetLength(), 300);
    EXPECT_EQ(dialog_.GetObjectText("vName").GetLength(), 255);
    EXPECT_EQ(dialog_.GetObjectLongText("vMissing").GetLength(), 0);
}

// The text is entered as a whole, so there is a single keystroke line, with the length 4. Leaving
// the field brings 5000 down to the maximum of 400, and the scripted click on bOK arrives at 0 0.
TEST_F(DialOrbis, TypedNumbersAreHeldToTheirLimits) {
    dialog_.logs_input = true;
    dialog_.SetObjectMaximum("vName", 400);
    Expect(L"Trial").Type(L"vName", L"5000").Click(L"bOK");
    ASSERT_TRUE(dialog_.Run());
    EXPECT_EQ(log_, (Log{"typed 4", "vName 1", "click 0 0", "bOK 1", "apply", "exit"}));
    EXPECT_EQ(dialog_.GetObjectReal("vName"), 400);
}

TEST_F(DialOrbis, TranslatesTheHostsEvents) {
    dialog_.logs_input = true;
    dialog_.SetWindowFrame({78, 28, 400, 300});
    const auto send = [&](FormEvent number, EventRecord event) {
        const CountedText255 name = devhost::ToCounted(L"vName");
        return VDialOrbis::HandleFormEvent(dialog_.GetForm(), &event, &name, number);
    };
    Expect(L"Trial").Then([&](Form& form) {
        // The point has its vertical part first and is relative to the screen. Taking off the
        // corners of the window and of vName gives 100 - 78 - 12 = 10 across and 50 - 28 - 12 = 10
        // down, the "click 10 10" of the log.
        EXPECT_EQ(send(FormEvent::kClick, {.where = {50, 100}}), 0);
        // MAKELONG puts its first number into the low word. Both events with 262 are answered with
        // 1 and the one with 261 with 0, but only one of the three leads to DoPaste.
        EXPECT_EQ(send(FormEvent::kMenu, {.message = MAKELONG(5, 262)}), 1);
        EXPECT_EQ(send(FormEvent::kMenu, {.message = MAKELONG(2, 262)}), 1);
        EXPECT_EQ(send(FormEvent::kMenu, {.message = MAKELONG(5, 261)}), 0);
        EXPECT_EQ(send(FormEvent::kDragOver, {}), 1);
        // Ends the form without going through the cancel button, so the log has no "bCancel 1".
        form.Abandon();
    });
    dialog_.Run();
    EXPECT_EQ(log_, (Log{"click 10 10", "paste", "exit"}));
}

// An exception cannot cross the host's frames: it would end the host, with everybody's work.
TEST_F(DialOrbis, WhatAHookThrowsEndsItsDialogAndNeverTheHost) {
    // The handler catches what the hook throws and answers 0. Run throws it again, and by then
    // ExitDialog has been called and the form closed once.
    const ServiceSpy closes(Service::kCloseForm);
    dialog_.on_object = [](const VObjectName&) { throw std::bad_alloc(); };
    Expect(L"Trial").Then([&](Form&) {
        EventRecord event = {};
        const CountedText255 name = devhost::ToCounted(L"vName");
        EXPECT_EQ(VDialOrbis::HandleFormEvent(dialog_.GetForm(), &event, &name, FormEvent::kDataChange), 0);
    });
    EXPECT_THROW(dialog_.Run(), std::bad_alloc);
    EXPECT_EQ(log_, (Log{"vName 1", "exit"}));
    EXPECT_EQ(closes.Calls().size(), 1u);

    TrialDialog with_area(log_);
    int asked = 0;
    // An area that cannot be made does not end the dialog: Run returns false by way of Escape
    // instead of throwing, and the area is asked for just once.
    with_area.on_area = [&] {
        ++asked;
        throw std::bad_alloc();
    };
    with_area.AttachArea("vPreview");
    Expect(L"Trial").Escape();
    EXPECT_FALSE(with_area.Run());
    EXPECT_EQ(asked, 1);

    // A modeless dialog has no Run that could throw to a caller. It is still registered after the
    // exception, and CloseModeless deletes it, so there is no delete here.
    auto* modeless = new TrialDialog(log_);
    modeless->on_object = [](const VObjectName&) { throw std::bad_alloc(); };
    Expect(L"Trial").Click(L"chkBold");
    ASSERT_TRUE(modeless->OpenModeless(1, true));
    forms_.ServeModeless();
    ASSERT_EQ(VDialOrbis::FindDialog(modeless->GetForm()), modeless);
    modeless->CloseModeless();
}

TEST_F(DialOrbis, AnAreaLivesAsLongAsItsForm) {
    dialog_.AttachArea("vPreview");
    dialog_.AttachArea("vName");  // For which the dialog makes no area.
    Expect(L"Trial")
        .Then([](Form& form) { EXPECT_EQ(form.At(L"vPreview").area_reference >> 28, 6u); })
        .ClickArea(L"vPreview", {5, 5})
        .PressKeyInArea(L"vPreview", VK_DOWN)
        .Escape();
    // The number of live host texts must be the same after Run, or the form or its area has kept
    // one.
    const size_t texts = devhost::CountLiveTexts();
    dialog_.Run();
    EXPECT_EQ(devhost::CountLiveTexts(), texts);
    // The dialog still exists at this point, so "area gone" shows that the area ended with the
    // form, after ExitDialog. The click is also reported to the dialog as an event of vPreview;
    // the key is not.
    EXPECT_EQ(log_,
              (Log{"area click", "vPreview 1", "area key", "command", "bCancel 1", "exit", "area gone"}));
}

TEST_F(DialOrbis, FieldListsAreReleasedBeforeARefillAndAtTheEnd) {
    // The database belongs to the shared test host, so it is emptied before and after use.
    auto& database = TestHost().Get<devhost::Database>();
    database.Clear();
    AddSampleTables(database);
    const ServiceSpy releases(Service::kReleaseFieldList);
    // Showing table 2 in the same object releases the list of table 1, which is the first release;
    // the end of the dialog brings the second.
    dialog_.ShowFieldList("arNames", {.table = 1});
    dialog_.ShowFieldList("arNames", {.table = 2});
    EXPECT_EQ(releases.Calls().size(), 1u);
    dialog_.on_object = [&](const VObjectName&) {
        const HostField field = dialog_.GetFieldListSelection("arNames", false).field;
        EXPECT_EQ(std::pair(+field.table, +field.field), std::pair(2, 3));
        // Accepting from within the hook ends Run with true, although the script clicks no button.
        dialog_.AcceptDialog();
    };
    Expect(L"Trial").Choose(L"arNames", L"Opens");
    EXPECT_TRUE(dialog_.Run());
    EXPECT_EQ(releases.Calls().size(), 2u);
    database.Clear();
}

// Of the 110 bytes in the handle only the 100 given as the size count: the last ten are dropped
// and six zeros are added, 106 in all.
TEST_F(DialOrbis, APictureGoesToTheHostWithATrailerOfZeros) {
    const std::vector<uint8_t> bytes(110, 0xFF);
    dialog_.SetObjectPicture("vPreview", mac::OwnedHandle(mac::NewHandleFromData(bytes.data(), 110)), 100);
    std::vector<uint8_t> expected(100, 0xFF);
    expected.resize(106);
    EXPECT_EQ(forms_.Find(dialog_.GetForm())->At(L"vPreview").picture, expected);
}

TEST_F(DialOrbis, AModelessDialogDeletesItselfAlsoFromWithinAHook) {
    for (const wchar_t* button : {L"bOK", L"chkBold"}) {
        SCOPED_TRACE(button);
        const ServiceSpy opens(Service::kOpenForm);
        auto* dialog = new TrialDialog(log_);
        // Taken now, because the dialog deletes itself during ServeModeless and its pointer must
        // not be used afterwards. The lookup below needs only this number.
        const HostForm form = dialog->GetForm();
        dialog->on_object = [dialog](const VObjectName& name) {
            if (name == "chk@") dialog->CloseModeless();
        };
        Expect(L"Trial").Click(button);
        ASSERT_TRUE(dialog->OpenModeless(1, true));
        EXPECT_EQ(+opens.Calls().at(0).param3, 722);
        EXPECT_EQ(+opens.Calls().at(0).integer_value, 2);
        forms_.ServeModeless();
        EXPECT_EQ(VDialOrbis::FindDialog(form), nullptr);
    }
    // In a modeless dialog bOK leads to "exit" without "apply", unlike in one that is started with
    // Run.
    EXPECT_EQ(log_, (Log{"bOK 1", "exit", "chkBold 1", "exit"}));
}

// The 7 replaces the whole text of vName, Tab goes on to chkBold, Space checks it, Tab goes on to
// the radio buttons and Down moves from h0 to h1. The values can be read after Escape as well as
// after Return; only the result of Run differs.
TEST_F(DialOrbis, TheKeyboardWorksTheNativeControls) {
    for (const WPARAM last_key : {VK_RETURN, VK_ESCAPE}) {
        SCOPED_TRACE(last_key);
        TrialDialog dialog(log_);
        dialog.SetObjectText("vName", L"replaced");
        const auto press = [](std::vector<std::pair<UINT, WPARAM>> messages) {
            return [=](Form& form) {
                form.Window()->Show(true);
                // The keys are posted, not sent, so they pass through the message loop as typed
                // ones do. The focus is asked for anew with each message.
                for (const auto& [message, key] : messages) ::PostMessageW(::GetFocus(), message, key, 0);
                form.Window()->Pump();
            };
        };
        // With nothing to post, this step only handles the messages that are still queued after
        // the step before.
        const auto pump = press({});
        Expect(L"Trial")
            .Then(pump)
            .Then(press({{WM_CHAR, L'7'}}))
            .Then(pump)
            .Then(press({{WM_KEYDOWN, VK_TAB}}))
            .Then(pump)
            .Then(press({{WM_KEYDOWN, VK_SPACE}, {WM_KEYUP, VK_SPACE}}))
            .Then(pump)
            .Then(press({{WM_KEYDOWN, VK_TAB}}))
            .Then(pump)
            .Then(press({{WM_KEYDOWN, VK_DOWN}}))
            .Then(pump)
            .Then(press({{WM_KEYDOWN, last_key}}));
        EXPECT_EQ(dialog.Run(), last_key == VK_RETURN);
        EXPECT_EQ(dialog.GetObjectText("vName").View(), L"7");
        EXPECT_EQ(dialog.GetObjectValue("chkBold"), 1);
        EXPECT_EQ(dialog.GetObjectValue("h0"), 0);
        EXPECT_EQ(dialog.GetObjectValue("h1"), 1);
        EXPECT_EQ(dialog.GetObjectValue("v0"), 1);
    }
}

TEST(FormDesign, NamesTheLineOfAMistake) {
    for (const char* line : {"slider a 1 2 3 4", "edit a 1 2 3", "edit a 1 2 3 4 shiny"}) {
        try {
            (void)devhost::ParseFormDesign(std::string("form 10 10\n# note\n") + line);
            ADD_FAILURE() << line;
        } catch (const std::runtime_error& error) {
            EXPECT_TRUE(std::string_view(error.what()).starts_with("line 3: "));
        }
    }
}

}  // namespace
