/*
 * Checks how an area calls the host's methods for events and commands, and what those methods may
 * do to the area meanwhile. Names are registered in the sheet's hooks or, for events, in the
 * package; a `RecordingMethod` stands behind each name and notes the arguments it gets. The tests
 * then cause the event directly, by a key or by an idle event, and compare the noted calls.
 * Several methods remove, close or dispose of what is calling them, and weak references show when
 * the area really goes.
 */
#include "devhost/services/variables.h"
#include "host/package/tessera_package.h"
#include "sheet/area/host_hooks.h"
#include "sheet/area/queued_callback.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/arrays/string_array.h"
#include "values/numbers.h"

namespace {

using Calls = std::vector<RecordingMethod::Call>;
using devhost::Value;

void Register(tsTessera& sheet, tsHostEvent event, const VStringView& method) {
    sheet.HostHooks().events.Set(static_cast<int32_t>(event), method);
}

// The area's method returns a Boolean true and the call yields true. The package's method returns
// the number 1, which does not count.
TEST(HostEvents, TheAreasMethodComesBeforeThePackagesAndOnlyTrueCounts) {
    const OffScreenArea area;
    const auto reference = static_cast<int32_t>(area->GetAreaReference());
    RecordingMethod own(L"Own", [] { return Value::Boolean(true); });
    RecordingMethod shared(L"Shared", [] { return Value::Long(1); });
    // Without a method in either place the call yields false.
    EXPECT_FALSE(area.Sheet().CallHostAreaEvent(tsHostEvent::kSorted));

    tsPackage::Get().SetGlobalEventCallback(14, std::make_unique<VEngineCallback>(shared.Name()));
    Register(area.Sheet(), tsHostEvent::kSorted, own.Name());
    EXPECT_TRUE(area.Sheet().CallHostAreaEvent(tsHostEvent::kSorted, {3, 0}, 2));
    // The arguments are the area, the event's number, 0, the column, the row and the extra value
    // that was passed.
    EXPECT_EQ(own.TakeCalls(), (Calls{{reference, 14, 0, 3, 0, 2}}));

    // An empty name takes the area's method away, so the package's one gets its turn. Its single
    // call also shows that it was left out while the area had its own.
    Register(area.Sheet(), tsHostEvent::kSorted, L"");
    EXPECT_FALSE(area.Sheet().CallHostAreaEvent(tsHostEvent::kSorted));
    EXPECT_EQ(shared.TakeCalls().size(), 1u);
    // The package outlives this test, and later tests would otherwise still call the shared
    // method.
    tsPackage::Get().SetGlobalEventCallback(14, nullptr);
}

TEST(HostEvents, AKeysCodeIsInItsVariableBeforeTheMethodRuns) {
    const OffScreenArea area;
    int32_t seen = 0;
    const RecordingMethod method(L"OnKey", [&] {
        // Read inside the method, since the value must be there by the time the method runs.
        seen = TestHost().Get<devhost::Variables>().At(L"KeyCode").AsLong();
        return Value();
    });
    Register(area.Sheet(), tsHostEvent::kKeyDown, method.Name());
    // 158 and 169 come out 280 lower, as -122 and -111, 9 stays as it is, and 200 gives 0.
    for (const auto& [key, code] : {std::pair<KeyCode, int32_t>{158, -122}, {169, -111}, {9, 9}, {200, 0}}) {
        area.Sheet().CallHostAreaEvent(tsHostEvent::kKeyDown, {1, 1}, 0, key);
        EXPECT_EQ(seen, code);
    }
}

TEST(HostEvents, MovingReportsTheCurrentCellThenTheSelection) {
    const OffScreenArea area;
    const auto reference = static_cast<int32_t>(area->GetAreaReference());
    RecordingMethod method(L"OnMove");
    Register(area.Sheet(), tsHostEvent::kSelectionChanged, method.Name());
    Register(area.Sheet(), tsHostEvent::kCurrentCellChanged, method.Name());
    area.Sheet().SetCurrentCell(At(L"B3"), ScrollIntoView::kNo, RedrawMode::kNone);
    // Event 8 with column 2 and row 3 comes before event 7, although they were registered the
    // other way round.
    EXPECT_EQ(method.TakeCalls(), (Calls{{reference, 8, 0, 2, 3, 0}, {reference, 7, 0, 0, 0, 0}}));
    EXPECT_EQ(area.Sheet().HostHooks().previous_current_cell, At(L"A1"));
}

TEST(HostEvents, AMethodMayRemoveItselfAndDisposeOfItsArea) {
    // Made without an `OffScreenArea`, because the method itself disposes of the area.
    tsPlugIn& area = tsPlugIn::MakeOffScreen();
    const uint32_t reference = area.GetAreaReference();
    const VWeakRef<tsPlugIn> watched(&area);
    const RecordingMethod method(L"Drastic", [&] {
        Register(*area.GetSheet(), tsHostEvent::kCurrentCellChanged, L"");
        area.Dispose();
        return Value();
    });
    Register(*area.GetSheet(), tsHostEvent::kCurrentCellChanged, method.Name());
    {
        // The open scope keeps the disposed area alive. The package no longer finds it by its
        // reference, yet its sheet can still be asked for the current cell. It goes when the scope
        // ends.
        const tsPlugIn::Scope command(area, tsPlugIn::Activity::kLanguageCommand);
        area.GetSheet()->SetCurrentCell(At(L"B3"), ScrollIntoView::kNo, RedrawMode::kNone);
        EXPECT_EQ(tsPackage::Get().FindPlugIn(reference), nullptr);
        EXPECT_EQ(area.GetSheet()->GetCurrentCell(), At(L"B3"));
    }
    EXPECT_EQ(watched.Get(), nullptr);
}

TEST(HostEvents, AContextClickIsReportedOnceAtIdleTime) {
    const SheetWindow window;
    RecordingMethod method(L"OnContext");
    Register(window.Sheet(), tsHostEvent::kContextClickEnded, method.Name());
    window.PlugIn().NoteContextClick({4, 0});
    // The click is only noted before this. The first idle event reports it, and the second finds
    // nothing left.
    window.Send(AreaEvent::kIdle);
    window.Send(AreaEvent::kIdle);
    EXPECT_EQ(method.TakeCalls(), (Calls{{static_cast<int32_t>(window.Reference()), 15, 0, 4, 0, 0}}));
}

TEST(AreaCallbacks, AShortcutReachesTheCommandsMethodUnlessTheCommandIsForbidden) {
    const SheetWindow window;
    RecordingMethod method(L"OnFill");
    window.Sheet().HostHooks().commands.Set(area_command::kFillRight, method.Name());
    EXPECT_EQ(window.PressKey('R', kEventCommandKey), AreaAnswer::kUsed);
    EXPECT_EQ(method.TakeCalls(), (Calls{{static_cast<int32_t>(window.Reference()), 135, 0}}));

    // Once forbidden, neither the shortcut nor the direct request below reaches the method, so the
    // record stays empty.
    window.Sheet().SetAreaCommandAllowed(area_command::kFillRight, false);
    window.PressKey('R', kEventCommandKey);
    const tsPlugIn::Scope command(window.PlugIn(), tsPlugIn::Activity::kLanguageCommand);
    EXPECT_FALSE(window.PlugIn().RunCommandCallback(area_command::kFillRight));
    EXPECT_EQ(method.TakeCalls(), Calls());
}

TEST(AreaCallbacks, TheQueueWaitsWhileTheAreaIsBusyAndDoesNotRunFromWithin) {
    const SheetWindow window;
    RecordingMethod method(L"OnButton", [&] {
        // An idle event from within a running callback, which must not start the queue again.
        window.Send(AreaEvent::kIdle);
        return Value();
    });
    for (const int32_t number : {1, 2}) {
        auto callback = std::make_unique<tsCallback>(method.Name());
        callback->AddArgument(std::make_unique<VLong>(number));
        window.PlugIn().QueueCallback(std::move(callback));
    }
    {
        // During a command the callbacks stay queued, and none is lost: both run afterwards, in
        // the order in which they were queued.
        const tsPlugIn::Scope command(window.PlugIn(), tsPlugIn::Activity::kLanguageCommand);
        window.Send(AreaEvent::kIdle);
        EXPECT_EQ(method.TakeCalls(), Calls());
    }
    window.Send(AreaEvent::kIdle);
    window.Send(AreaEvent::kIdle);
    EXPECT_EQ(method.TakeCalls(), (Calls{{1}, {2}}));
}

TEST(AreaCallbacks, AMethodMayCloseTheFormInTheMiddleOfAnEvent) {
    const SheetWindow window;
    const VWeakRef<tsPlugIn> watched(&window.PlugIn());
    const RecordingMethod method(L"CloseForm", [&] {
        EXPECT_TRUE(window.Area().Close());
        // Closing succeeds at once, but the plug-in has to last until the key event that led here
        // has returned. The weak reference is empty after that.
        EXPECT_NE(watched.Get(), nullptr);
        return Value();
    });
    window.Sheet().HostHooks().commands.Set(area_command::kFillRight, method.Name());
    window.PressKey('R', kEventCommandKey);
    EXPECT_EQ(watched.Get(), nullptr);
}

}  // namespace
