/*
 * Exercises spreadsheet areas from the host's side: tests open a sheet in a window or off screen,
 * send it host events, Win32 messages or real input, and read the outcome from the sheet, the
 * plug-in, the database or the window's pixels. Much of the work is deferred, so many tests idle,
 * pump or settle before they check. Lambdas in RecordingMethod run in the middle of a calculation,
 * a redraw or a change of focus, and so cover re-entry. The update tests compare copies of the
 * screen, mostly to show that a partial redraw leaves the same pixels as a full one.
 */
#include "devhost/window/area_events.h"

#include <set>

#include "devhost/database/links.h"
#include "devhost/services/areas.h"
#include "files/resources/mac_res_file.h"
#include "forms/area/interface_store.h"
#include "graphics/gdi/gdi_objects.h"
#include "host/package/package.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/queued_callback.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "support/pointer_driver.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/numbers.h"

namespace {

using SizeState = VPlugIn::SizeState;

TEST(Areas, AreFoundByReferenceAndThoseOfFormsByName) {
    const OffScreenArea first;
    const OffScreenArea second;
    EXPECT_EQ(tsSharedState::FindSheet(second->GetAreaReference()), &second.Sheet());
    EXPECT_EQ(RoleOfReference(first->GetAreaReference()), AreaRole::kOffScreen);
    EXPECT_NE(first->GetTitleText(), second->GetTitleText());
    EXPECT_EQ(first->GetTemplatePrefix(), L"Tessera_");

    const SheetWindow window({.object_name = L"Budget"});
    // Taken before the area closes, because a closed area's Reference() answers 0 and the lookup
    // below would no longer ask about this one.
    const uint32_t reference = window.Reference();
    // The lower-case spelling is deliberate: names are matched without regard to case.
    EXPECT_EQ(tsSharedState::FindSheetByName(L"budget", first.Sheet()), &window.Sheet());
    EXPECT_EQ(window.PlugIn().GetTemplatePrefix(), L"Budget_");
    EXPECT_TRUE(window.Area().Close());
    EXPECT_EQ(tsPlugIn::Find(reference), nullptr);
    EXPECT_EQ(tsSharedState::FindSheetByName(L"Budget", first.Sheet()), nullptr);
}

TEST(Areas, OneThatFillsItsWindowTakesItsTitleAndCannotExpand) {
    const SheetWindow window({.table = -1});
    EXPECT_EQ(window.PlugIn().GetTitleText(), L"Test window");
    EXPECT_FALSE(window.PlugIn().IsCommandEnabled(command_id::kToggleExpansion));
    EXPECT_FALSE(window.PlugIn().IsCommandEnabled(area_command::kTemplates));
}

TEST(Areas, AStaleStoredInterfaceIsReplacedAndAFreshOneIsUsed) {
    VMacResFile* file = gPackage->GetPreferencesFile();
    const VInterfaceStore store{FourCC("TEST"), 12462, L"Area", {{file, L"Area"}}, file};
    // Three bytes stand for a block that no longer fits. Load() has to answer a full one of more
    // than 1000 bytes, and the count of 1 shows that it took the old resource's place instead of
    // joining it.
    store.Store(file, L"Area", {1, 2, 3});
    VInterfaceBlock block = store.Load();
    EXPECT_GT(block.size(), 1000u);
    EXPECT_EQ(file->CountResources(store.type), 1);

    // One extra byte makes the stored block differ from a newly built one, so equality below
    // proves that Load() read it from the file and did not build it again.
    block.push_back(0);
    store.Store(file, L"Area", block);
    EXPECT_EQ(store.Load(), block);
    // The preferences file belongs to the global package and outlives this test, so the resources
    // must not stay behind for others.
    file->RemoveAllResources(store.type);
}

// Each area would go to its own cell's record whenever it hears that the other has, and draw nothing any
// more.
TEST(Areas, TwoOnOneTableLeaveTheCurrentRecordToThePerson) {
    const SampleDatabase database;
    SheetWindow windows[2];
    const tsRecordSource price{SampleDatabase::kPrice, {}};
    for (SheetWindow& window : windows) {
        window.Sheet().Links().AttachColumns(1, SampleDatabase::kProducts,
                                             MakeRecordColumns(SampleDatabase::kProducts, 1, {&price, 1}));
        window.Settle();
    }
    devhost::Links& links = TestHost().Get<devhost::Links>();
    std::set<int32_t> current;
    // The position is noted after each window has been served, not once a round. A record that
    // went to and fro within one round would otherwise look as if it stood still.
    const auto serve = [&] {
        for (SheetWindow& window : windows) {
            window.Pump();
            links.Notify();
            current.insert(database.Products().Position());
        }
    };
    // Rows 2 and 3 go to windows 0 and 1, so that the two sheets want different records of the
    // same table.
    for (int32_t row : {2, 3})
        windows[row - 2].Sheet().SetCurrentCell({1, row}, ScrollIntoView::kNo, RedrawMode::kNow);
    // The first pass may still move the current record because of the new selections. Its
    // positions are dropped, and the ten samples of the five rounds after it must all be the same.
    serve();
    current.clear();
    for (int round = 0; round < 5; ++round) serve();
    EXPECT_EQ(current.size(), 1u);
}

// The host reports what changes in a field that a list shows, and not that it is another record's by now.
TEST(Areas, AListShowsToWhomItsRecordsBelongOnceTheyHaveMoved) {
    const SampleDatabase database;
    const SheetWindow window;
    const OffScreenArea other;
    const auto link = [](tsTessera& sheet, const std::vector<tsRecordSource>& sources) {
        sheet.Links().AttachColumns(1, SampleDatabase::kProducts,
                                    MakeRecordColumns(SampleDatabase::kProducts, 1, sources));
    };
    link(window.Sheet(), {{SampleDatabase::kName, {}}, {SampleDatabase::kSupplierName, {}}});
    link(other.Sheet(), {{SampleDatabase::kSupplier, {}}});
    // D1 depends on column B, the second of the linked sources, so reading it checks that formulas
    // follow the reloaded list as well as the list itself.
    window.Sheet().SetCellValue(At(L"D1"), std::make_unique<VText>(L"=B1"));
    // The order matters: the links are notified first, then an idle event lets the sheet act on
    // it, and only then is the text read.
    const auto supplier = [&] {
        TestHost().Get<devhost::Links>().Notify();
        window.Send(AreaEvent::kIdle);
        return window.Sheet().GetCellText(At(L"D1")).ToWide();
    };
    ASSERT_EQ(supplier(), L"North Lights");

    int16_t number = 2;
    // Writes to the current record directly in the database, past any sheet. It reads `number`
    // when it is called, so one method can move the product to supplier 2, then back to 1.
    const auto move = [&] {
        database.Products().Set(SampleDatabase::kSupplier.field, devhost::Value::Integer(number));
        database.Products().Save();
        return devhost::Value();
    };
    const RecordingMethod method(L"Move", move);
    window.Sheet().HostHooks().commands.Set(area_command::kFillRight, method.Name());
    window.PlugIn().ExecuteAreaCommand(nullptr, area_command::kFillRight);
    EXPECT_EQ(supplier(), L"Alder Woodworks") << "by a menu's method";
    number = 1;
    // A queued callback does not run here but at the idle event that follows, so `number` must be
    // set before that event.
    window.PlugIn().QueueCallback(std::make_unique<tsCallback>(method.Name()));
    window.Send(AreaEvent::kIdle);
    EXPECT_EQ(supplier(), L"North Lights") << "by a button's";
    number = 2;
    // Called as a plain function, with no command or callback of the area around it. The focus
    // event that follows is the only sign the sheet gets that something may have changed.
    move();
    window.Send(AreaEvent::kTakeFocus);
    EXPECT_EQ(supplier(), L"Alder Woodworks") << "by a form, from which somebody comes back";
    // A1 of the other sheet shows the supplier's number in the same table, so entering 1 there
    // writes to the record and brings back North Lights in this window.
    EXPECT_TRUE(other.Sheet().SetCellValue(At(L"A1"), std::make_unique<VReal>(1)));
    EXPECT_EQ(supplier(), L"North Lights") << "by an entry in another sheet";
}

// As it closes, the sheet has the focus back.
TEST(Areas, AFormulasMethodAlertsOnceBesideAListOfRelatedRecords) {
    const SampleDatabase database;
    const SheetWindow window;
    window.Sheet().Links().AttachColumns(
        1, SampleDatabase::kProducts,
        MakeRecordColumns(SampleDatabase::kProducts, 1,
                          std::vector<tsRecordSource>{{SampleDatabase::kSupplierName, {}}}));
    int alerts = 0;
    const RecordingMethod method(L"Warn", [&] {
        ++alerts;
        // Arrives while the formula is still being calculated. If the sheet took it as a return
        // from a form and reloaded the list at once, the formula would be calculated again and the
        // alert would come back.
        window.Send(AreaEvent::kTakeFocus);
        return devhost::Value::Long(5);
    });
    window.Sheet().SetCellValue(At(L"D1"), std::make_unique<VText>(L"=Warn(A1)"));
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(window.Sheet().GetCellText(At(L"D1")).ToWide(), L"5");
        window.Send(AreaEvent::kIdle);
    }
    EXPECT_EQ(alerts, 1);
    {
        // The turn must still be open when the focus comes back, since that is how the area can
        // tell a dialog of its own command from a visit to another form. The braces end it before
        // the checks.
        const StTurn command(window.PlugIn(), tsActor::kPerson);
        window.Send(AreaEvent::kTakeFocus);
    }
    EXPECT_EQ(window.Sheet().GetCellText(At(L"D1")).ToWide(), L"5");
    EXPECT_EQ(alerts, 1) << "after a command's own dialog";
}

TEST(AreaEvents, AreAnswered) {
    const SheetWindow window;
    for (const int code : {7, 27, 86, 700}) {
        EXPECT_EQ(AnswerOf(window.Send(static_cast<AreaEvent>(code))), AreaAnswer::kNotUsed) << code;
    }
    EXPECT_EQ(AnswerOf(window.Send(AreaEvent::kIsFocusable)), AreaAnswer::kFocusable);
    EXPECT_EQ(window.Send(AreaEvent::kReloadDocument).modifiers, 1536);
    // A key that the sheet has no use for is reported as not used, with the command key held as
    // well.
    EXPECT_EQ(window.PressKey(VK_F12, kEventCommandKey), AreaAnswer::kNotUsed);
    EXPECT_EQ(window.Send(AreaEvent::kKeyDown).message, 0);
}

TEST(AreaEvents, AnOlderHostOpensAreasWithoutARecord) {
    const SheetWindow window;
    HostRect bounds{0, 0, 100, 300};
    for (const auto& [mode, role] : {std::pair{uint16_t{1}, AreaRole::kForm}, {0, AreaRole::kOutput}}) {
        SCOPED_TRACE(mode);
        // Filled in by the initialize event and passed back with the close event, so it has to
        // outlive both calls of `send`.
        uint32_t reference = 0;
        const auto send = [&](AreaEvent code) {
            EventRecord event = MakeAreaEvent(code);
            // With no record to describe the area, the mode in the modifiers decides its role: 1
            // opens a form area with a sheet, 0 an output area for which no sheet is found.
            event.modifiers = mode;
            SendAreaEvent(TestHost().GetPlugIn(), event, window.PlugIn().GetPort(), bounds, L"Old",
                          reference);
        };
        send(AreaEvent::kInitialize);
        EXPECT_EQ(RoleOfReference(reference), role);
        EXPECT_EQ(tsSharedState::FindSheet(reference) != nullptr, role == AreaRole::kForm);
        send(AreaEvent::kClose);
        EXPECT_EQ(gPackage->FindObject(reference), nullptr);
    }
}

TEST(AreaEvents, RunTheCommandsOfTheHostsEditMenu) {
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    sheet.Settings().ask_to_save = 0;
    // Asks for the state of the menu before choosing from it, in the order in which a host opens a
    // menu and then runs an item.
    const auto choose = [&](AreaEvent item) {
        window.Send(AreaEvent::kQueryEditState);
        window.Send(item);
    };
    EXPECT_EQ(window.Send(AreaEvent::kQueryEditState).when & edit_flag::kUndo, 0u);
    sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"5"));
    EXPECT_NE(window.Send(AreaEvent::kQueryEditState).when & edit_flag::kUndo, 0u);

    choose(AreaEvent::kUndo);
    // Undo has to leave the cell without a number, which is not the same as a cell that holds 0.
    EXPECT_EQ(sheet.GetCellNumber(At(L"A1")), std::nullopt);
    choose(AreaEvent::kRedo);
    EXPECT_EQ(sheet.GetCellNumber(At(L"A1")), 5);
    choose(AreaEvent::kSelectAll);
    EXPECT_TRUE(sheet.IsRangeSelected(tsRange::WholeSheet()));

    for (const CommandID command : {command_id::kUndo, command_id::kCut})
        sheet.SetAreaCommandAllowed(command, false);
    window.PlugIn().UpdateCommands();
    EXPECT_FALSE(window.PlugIn().IsCommandEnabled(command_id::kUndo));
    EXPECT_EQ(window.Send(AreaEvent::kQueryEditState).when & (edit_flag::kUndo | edit_flag::kCut), 0u);
    // The host may send an item although its flag is off. Undo would empty A1, and so would Cut,
    // as the whole sheet is still selected from above; the 5 shows that neither ran.
    for (const AreaEvent item : {AreaEvent::kUndo, AreaEvent::kCut}) {
        choose(item);
        EXPECT_EQ(sheet.GetCellNumber(At(L"A1")), 5);
    }
}

TEST(AreaEvents, MoveTheFocusInAndOutOfTheSheet) {
    const SheetWindow window;
    EXPECT_TRUE(window.Sheet().HasFocus());
    window.Area().Activate(false);
    // Deactivation alone does not take the focus from the sheet; only the events below do.
    EXPECT_TRUE(window.Sheet().HasFocus());
    window.Send(AreaEvent::kGiveUpFocus);
    EXPECT_FALSE(window.Sheet().HasFocus());
    for (const bool gains : {true, false}) {
        EventRecord event = MakeAreaEvent(AreaEvent::kChangeFocus);
        // The modifiers carry the direction: 1 when the area gains the focus, 0 when it loses it.
        event.modifiers = gains;
        window.Area().Send(event);
        EXPECT_EQ(window.Sheet().HasFocus(), gains);
    }
    // As a dialog of the area does when it closes and opens.
    for (const int32_t notice : {notice::kActivate, notice::kDeactivate}) {
        window.PlugIn().Notify(nullptr, notice);
        EXPECT_EQ(window.Sheet().HasFocus(), notice == notice::kActivate);
    }
}

// "Fill this in first." The host may move the focus at once.
TEST(AreaEvents, AMethodThatHearsOfTheFocusMayKeepItThere) {
    SheetWindow window;
    constexpr auto kLost = static_cast<int32_t>(tsHostEvent::kFocusLost);
    tsCallbackTable& events = window.Sheet().HostHooks().events;
    const RecordingMethod method(L"Insist", [&] {
        // The method's name is replaced in the table before the focus moves, so that a further
        // loss of focus, now or as the window goes away, does not call it again.
        events.Set(kLost, VText());
        window.Area().Focus();
        return devhost::Value();
    });
    events.Set(kLost, method.Name());
    window.Send(AreaEvent::kGiveUpFocus);
    EXPECT_TRUE(window.PlugIn().HasFocus());
    EXPECT_TRUE(window.Sheet().HasFocus());
}

// Nobody would see in which of them they type.
TEST(AreaEvents, OneAreaOfAFormHasTheKeyboard) {
    SheetWindow window;
    // A HostRect runs top, left, bottom, right, so this area is 640 wide and 200 high and starts
    // at 400. Declared after the window whose port it uses, it is destroyed first.
    devhost::FormArea beside(TestHost(), mac::GetWindowPort(window.Handle()), {400, 0, 600, 640}, {});
    tsTessera& other = *tsSharedState::FindSheet(beside.Reference());
    window.Show();
    window.Area().Activate(true);
    // Both areas are now active, yet the keyboard stays with the first until the other is given
    // the focus.
    beside.Activate(true);
    EXPECT_TRUE(window.Sheet().HasKeyboard());
    EXPECT_FALSE(other.HasKeyboard());
    beside.Focus();
    EXPECT_FALSE(window.Sheet().HasKeyboard());
    EXPECT_TRUE(other.HasKeyboard());
}

TEST(AreaEvents, ATooSmallAreaRefusesTheFocusUntilItIsExpanded) {
    const SheetWindow window({.form_page = 1});
    tsPlugIn& area = window.PlugIn();
    EXPECT_FALSE(area.IsVisible());
    window.Area().ShowPage(1, 0);
    // Top 10, left 20, bottom 109 and right 320 make a width of 300 and a height of 99, which is
    // too small to take the focus.
    window.Area().SetBounds({10, 20, 109, 320});
    EXPECT_EQ(area.GetWindowBounds(), VRect(20, 10, 300, 99));
    EXPECT_EQ(AnswerOf(window.Send(AreaEvent::kTakeFocus)), AreaAnswer::kNotUsed);

    const OffScreenArea without_form;
    // Nothing is checked afterwards: the request only has to return for an area that lies on no
    // form.
    without_form->RequestExpand();
    const auto toggle = [&] {
        // The toggle runs inside an open turn. The host's flag is set by the time the turn is
        // over, but the area's size state is checked only after the page has been shown again.
        const StTurn busy(area, tsActor::kProgram);
        area.ExecuteAreaCommand(nullptr, command_id::kToggleExpansion);
    };
    toggle();
    EXPECT_TRUE(TestHost().Get<devhost::Areas>().At(window.Reference()).is_expanded);
    window.Area().ShowPage(1, 0);
    EXPECT_EQ(area.GetSizeState(), SizeState::kExpanded);
    EXPECT_EQ(area.GetCommandTitle(command_id::kToggleExpansion), L"Return to the Form");
    toggle();
    window.Area().ShowPage(1, 0);
    EXPECT_EQ(area.GetSizeState(), SizeState::kNormal);
}

TEST(AreaEvents, TheHostExpandsAPlaceholderThatIsClickedUntilTheWindowIsClosed) {
    SheetWindow window({.object_name = L"Placeholder", .form_page = 1}, {140, 90});
    window.Area().ShowPage(1, 0);
    window.Show();
    // The update event comes first so that the area can show or hide its child window. The topmost
    // child is then asked, and the answer is false too when there is none.
    const auto shows_editor = [&] {
        window.Send(AreaEvent::kUpdate);
        return ::IsWindowVisible(::GetTopWindow(window.Handle()));
    };
    EXPECT_FALSE(shows_editor());
    ::SendMessageW(window.Handle(), WM_LBUTTONDOWN, 0, 0);
    EXPECT_TRUE(shows_editor());
    EXPECT_EQ(window.PlugIn().GetSizeState(), SizeState::kExpanded);
    EXPECT_GT(window.PlugIn().GetWidth(), 500);
    ::SendMessageW(window.Handle(), WM_CLOSE, 0, 0);
    EXPECT_EQ(window.PlugIn().GetSizeState(), SizeState::kTooSmall);
    EXPECT_FALSE(shows_editor());
    window.PlugIn().RequestExpand();
    // The request is carried out from the message queue, so the state is expanded only after
    // pumping.
    window.Pump();
    EXPECT_EQ(window.PlugIn().GetSizeState(), SizeState::kExpanded);
}

/// After idle time that is longer than the delay of updates.
bool IsSoonInvalid(const SheetWindow& window) {
    constexpr DWORD kLongerThanTheDelay = 200;
    window.Send(AreaEvent::kIdle);
    ::Sleep(kLongerThanTheDelay);
    // The first idle event lets the delay begin, and this one, 200 ms later, finds it over.
    window.Send(AreaEvent::kIdle);
    // Without a rectangle to fill, this only tells whether an update region exists. It does not
    // validate the region, so asking leaves a pending paint in place.
    return ::GetUpdateRect(window.Handle(), nullptr, FALSE) != 0;
}

TEST(AreaEvents, WhatACommandChangesIsInvalidatedOnceAndLater) {
    SheetWindow window;
    window.Show();
    window.Settle();
    {
        const StTurn command(window.PlugIn(), tsActor::kProgram);
        window.Sheet().Invalidate();
        // While the turn is open the change is held back, even though the delay has passed; it
        // reaches the window once the turn has ended.
        EXPECT_FALSE(IsSoonInvalid(window));
    }
    EXPECT_TRUE(IsSoonInvalid(window));
    // Painting clears the update region. If the window were invalid again after this, the same
    // change would have been reported twice.
    window.Pump();
    EXPECT_FALSE(IsSoonInvalid(window));
}

TEST(AreaEvents, InAFormOfRecordsTheHostMayAskForTheRedraw) {
    SheetWindow window({.table = 1});
    window.Show();
    window.Settle();
    // The page goes in `when`. A request for page 2 does not concern this area and must leave the
    // redraw waiting; one for page 1 releases it.
    const auto ask = [&](uint32_t page) {
        EventRecord event = MakeAreaEvent(AreaEvent::kRedraw);
        event.when = page;
        event.message = 1;
        window.Area().Send(event);
    };
    window.Sheet().RequestRedraw();
    EXPECT_FALSE(IsSoonInvalid(window));
    ask(2);
    EXPECT_FALSE(IsSoonInvalid(window));
    ask(1);
    EXPECT_TRUE(IsSoonInvalid(window));
}

/// What the window shows of the sheet, without painting first.
std::vector<uint32_t> Shown(const SheetWindow& window) {
    const VRect sheet = window.Sheet().GetWindowBounds();
    const HDC dc = ::GetDC(window.Handle());
    const MemoryDC copy(dc, sheet.Size());
    ::BitBlt(copy.Get(), 0, 0, sheet.width, sheet.height, dc, sheet.left, sheet.top, SRCCOPY);
    ::ReleaseDC(window.Handle(), dc);
    // One value for each pixel, which fits a bitmap of 32 bits per pixel: a sheet of 300 by 99
    // gives 29,700 values or 118,800 bytes. The cast comes before the product so that it is not
    // computed as an int.
    std::vector<uint32_t> pixels(static_cast<size_t>(sheet.width) * sheet.height);
    ::GetBitmapBits(copy.GetBitmap(), static_cast<LONG>(pixels.size() * sizeof(uint32_t)), pixels.data());
    return pixels;
}

// Redraws the whole client area. UpdateWindow sends the paint message directly instead of queueing
// it, so the drawing is over when this returns.
void Update(const SheetWindow& window) {
    ::InvalidateRect(window.Handle(), nullptr, FALSE);
    ::UpdateWindow(window.Handle());
}

/// Updates the window, and has a formula that is drawn meanwhile call `then`. Answers what was shown before.
std::vector<uint32_t> UpdateWhileAFormulaCalls(SheetWindow& window, const std::function<void()>& then) {
    tsTessera& sheet = window.Sheet();
    sheet.Settings().ask_to_save = 0;
    // Stays false while the cells are filled in and settled, since the formula is calculated then
    // too and `then` must wait for the redraw.
    bool drawing = false;
    const RecordingMethod method(L"Watch", [&] {
        // The flag is cleared before the call, so `then` runs once even if it redraws the window
        // and has the formula called again.
        if (std::exchange(drawing, false)) then();
        return devhost::Value::Real(1);
    });
    sheet.SetCellValue(At(L"C3"), std::make_unique<VText>(L"=Watch(A1)"));
    window.Show();
    window.Settle();
    // Changes what C3 depends on and is not settled, so that the formula is left to be calculated
    // during the redraw below.
    sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"7"));
    const std::vector<uint32_t> before = Shown(window);
    drawing = true;
    Update(window);
    // Proves that the formula was called during the redraw. Otherwise `then` would not have run
    // and the callers would check nothing.
    EXPECT_FALSE(drawing);
    return before;
}

// White under the cells, seen for a moment at every key, is flicker.
TEST(AreaUpdates, ShowNothingBeforeAllIsDrawn) {
    SheetWindow window;
    std::vector<uint32_t> meanwhile;
    const auto before = UpdateWhileAFormulaCalls(window, [&] { meanwhile = Shown(window); });
    // Compared inside EXPECT_TRUE because EXPECT_EQ would print the pixel vectors when it fails.
    EXPECT_TRUE(meanwhile == before);
    EXPECT_FALSE(Shown(window) == before);
}

TEST(AreaUpdates, DrawAnAreaWhereverItLiesInItsWindow) {
    SheetWindow window;
    window.Sheet().SetCellValue(At(L"A1"), std::make_unique<VText>(L"text"));
    window.Show();
    const auto shown_in = [&](HostRect bounds) {
        window.Area().SetBounds(bounds);
        window.Settle();
        Update(window);
        EXPECT_EQ(window.PlugIn().GetWindowBounds().left, bounds.left);
        return Shown(window);
    };
    const std::vector<uint32_t> in_the_corner = shown_in({0, 0, 250, 350});
    // Both bounds are 350 wide and 250 high, so the two copies have the same size and differ only
    // if drawing depends on the position.
    EXPECT_TRUE(shown_in({30, 20, 280, 370}) == in_the_corner);
}

TEST(AreaUpdates, LeaveNothingOfATextThatAnotherAreaHasMadeShorter) {
    const SheetWindow prices({.object_name = L"Prices"});
    SheetWindow order({.object_name = L"Order"});
    // An empty or zero A1 in Prices gives the long text, which runs over the neighbouring cells; 5
    // gives a short 1.
    const VText formula(L"=IF(Prices.A1=0;\"a text that runs over the next cells\";1)");
    order.Sheet().SetCellValue(At(L"A1"), std::make_unique<VText>(formula));
    order.Show();
    // The same holds for a cell that has been scrolled out of sight.
    for (const int32_t scrolled : {0, order.Sheet().GetColumnWidth(1, Zoom::kZoomed)}) {
        order.Sheet().ScrollPanes({scrolled, 0}, kFirstPane, RedrawMode::kInvalidate);
        order.Settle();
        const std::vector<uint32_t> with_text = Shown(order);
        prices.Sheet().SetCellValue(At(L"A1"), std::make_unique<VText>(L"5"));
        order.Settle();
        // Taken after the sheet's own update, before everything is drawn again. If this and the
        // full redraw agree, no remains of the long text were left.
        const std::vector<uint32_t> shown = Shown(order);
        EXPECT_FALSE(shown == with_text) << scrolled;
        Update(order);
        EXPECT_TRUE(Shown(order) == shown) << scrolled;
        // Brings the long text back for the next pass.
        prices.Sheet().SetCellValue(At(L"A1"), std::make_unique<VText>(L"0"));
    }
}

TEST(AreaUpdates, WhatAMethodRedrawsDuringOneIsShownAfterIt) {
    SheetWindow window;
    // The inner redraw begins while the outer one is still calculating. The copy returned is of no
    // use here; what counts is that after settling the window looks as it does after a full
    // redraw.
    UpdateWhileAFormulaCalls(window, [&] {
        window.Sheet().SetCellValue(At(L"B1"), std::make_unique<VText>(L"5"));
        Update(window);
    });
    window.Settle();
    const std::vector<uint32_t> shown = Shown(window);
    Update(window);
    EXPECT_TRUE(Shown(window) == shown);
}

TEST(AreaWindow, ResizesItsSheetAndClosesItsArea) {
    const SheetWindow window;
    RECT outer = {};
    ::GetWindowRect(window.Handle(), &outer);
    ::MoveWindow(window.Handle(), 0, 0, outer.right - outer.left - 100, outer.bottom - outer.top + 50, TRUE);
    // The window was made 100 narrower and 50 higher by its outer size, which takes its area from
    // 640 by 400 to 540 by 450.
    EXPECT_EQ(window.PlugIn().GetLocalBounds(), VRect(0, 0, 540, 450));
    EXPECT_EQ(window.Sheet().GetBounds(), window.PlugIn().GetContentRect());
    ::SendMessageW(window.Handle(), WM_CLOSE, 0, 0);
    EXPECT_EQ(window.Reference(), 0u);
}

// What is typed next would else go behind what the cell holds.
TEST(AreaWindow, SeparateClicksThatHadToWaitAreNoDoubleClick) {
    SheetWindow window;
    window.Show();
    window.Settle();
    // The clicks below carry no position, so the pointer has to be over the sheet before they are
    // sent.
    PointerDriver().MoveToCentre(window.Sheet()).Run();
    for (const DWORD age : {3000, 1500}) {
        for (const DWORD action : {MOUSEEVENTF_LEFTDOWN, MOUSEEVENTF_LEFTUP}) {
            INPUT input = {.type = INPUT_MOUSE};
            // The time stamps lie 1.5 seconds apart, while both clicks are handled together once
            // the window settles. Only the stamps can tell them from a double click, which would
            // open the edit box.
            input.mi = {.dwFlags = action, .time = ::GetTickCount() - age};
            ::SendInput(1, &input, sizeof input);
        }
    }
    window.Settle();
    EXPECT_EQ(window.Sheet().Editor().GetEditBox(), nullptr);
}

TEST(AreaWindow, PassesOnTheRealWheelAndKeys) {
    SheetWindow window;
    window.Show();
    window.Settle();
    RecordingMethod method(L"OnFill");
    // The method takes the place of the fill command, so its recorded call shows that the key
    // combination arrived.
    window.Sheet().HostHooks().commands.Set(area_command::kFillRight, method.Name());
    PointerDriver()
        .MoveToCentre(window.Sheet())
        .TurnWheel(-2)
        .KeyDown(VK_CONTROL)
        .Type('R')
        .KeyUp(VK_CONTROL)
        .Run();
    EXPECT_GT(window.Sheet().GetFirstShownLine(Axis::kRows, 1), 1);
    const auto calls = method.TakeCalls();
    ASSERT_EQ(calls.size(), 1u);
    // Control on the keyboard must reach the method as the host's command key. The check of the
    // count above stops the test before this could index an empty list.
    EXPECT_EQ(calls[0][2], kEventCommandKey);
}

}  // namespace
