/*
 * Exercises tasks that run in processes of the host engine, and the windows and floating bars that
 * belong to them. Start calls the opening hook at once, but steps run only when the test yields to
 * the engine. The tests therefore alternate between giving an order, yielding and reading a log or
 * a window's state. The docking tests check how a bar's floater task comes and goes, and what
 * happens when no process can be had.
 */
#include "views/windows/task.h"

#include <gtest/gtest.h>

#include "core/scope_exit.h"
#include "graphics/painter/computing_painter.h"
#include "host/engine/engine.h"
#include "support/test_host.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/bars/tool_bar.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

/// Works three steps.
class Worker : public VTask {
public:
    // The log is held by reference, so it has to be declared before the worker and outlive it.
    explicit Worker(std::string& log) : VTask(nullptr, L"Worker", 0, true), log_(log) { loop_ = Loop::kWork; }

    void Starting() override { log_ += '<'; }
    // Counts by the length of the log, which must hold just the opening mark at first. The steps
    // make it 2, 3 and 4 long, and at 4 the task ends.
    bool RunStep() override { return (log_ += '.').size() < 4; }
    void Finishing() override { log_ += '>'; }
    void Idle() override { log_ += 'i'; }

private:
    std::string& log_;
};

TEST(Task, RunsInAProcessOfItsOwnUntilItEndsOrIsStopped) {
    std::string log;
    Worker finished(log);
    ASSERT_TRUE(finished.Start());
    EXPECT_EQ(log, "<");
    EXPECT_NE(finished.GetProcess(), gEngine->GetCurrentProcess());
    gEngine->Yield(10);
    EXPECT_EQ(log, "<...>");
    EXPECT_EQ(finished.GetProcess(), 0);

    // RunStep counts by the log's length, so what the first worker wrote would end the second one
    // too early.
    log.clear();
    Worker stopped(log);
    ASSERT_TRUE(stopped.Start());
    // No yield came in between, so no step has run, yet the closing hook is still called.
    stopped.Stop();
    EXPECT_EQ(log, "<>");
}

TEST(Task, WaitsUntilItIsWokenAndIdlesOnceInABlink) {
    for (const bool suspends : {false, true}) {
        SCOPED_TRACE(suspends);
        std::string log;
        Worker worker(log);
        ASSERT_TRUE(worker.Start());
        // Both ways of waiting must outlast the yield below, and Wake must end either of them.
        suspends ? worker.Suspend() : worker.Delay(60000);
        gEngine->Yield(10);
        EXPECT_EQ(log, "<");
        worker.Wake();
        gEngine->Yield(10);
        EXPECT_EQ(log, "<...>");

        worker.IdleIfDue();
        // The second call comes within the same blink, so it does nothing and the log gains a
        // single mark.
        EXPECT_FALSE(worker.IdleIfDue());
        EXPECT_EQ(log, "<...>i");
    }
}

TEST(Task, HidesItsWindowsAndShowsThemAgain) {
    std::string log;
    Worker owner(log);
    VWindow window(owner, WindowKind::kFloating, {});
    window.SetVisible(true);
    for (const bool shown : {false, true}) {
        SCOPED_TRACE(shown);
        owner.ShowWindows(shown);
        EXPECT_EQ(::IsWindowVisible(window.GetNativeWindow()), shown);
        // Hiding through the task leaves the window's own flag set, which tells a hidden window
        // from one that was never shown.
        EXPECT_TRUE(window.IsVisible());
    }
}

TEST(Task, AKeyGoesToTheFrontWindow) {
    class Field : public VFrame {
    public:
        using VFrame::VFrame;
        KeyResult KeyDown(VKeySwitch& key) override {
            typed += key.GetCharacter();
            return KeyResult::kHandled;
        }
        std::wstring typed;
    };
    TestArea owner;
    // Declared before the windows that refer to it, so that it is destroyed after them.
    VTask task(&owner, L"Palettes", 0, true);
    ASSERT_TRUE(task.Start());
    VWindow first(&owner, WindowKind::kFloating, {});
    VWindow second(&owner, WindowKind::kFloating, {});
    std::vector<Field*> fields;
    for (VWindow* window : {&first, &second}) {
        window->SetTask(&task);
        Field& field = *fields.emplace_back(&window->MakeSubFrame<Field>());
        window->SetBounds({400, 300, 80, 40}, RedrawMode::kInvalidate);
        window->SetVisible(true);
        field.SetFocusable(true);
        field.RequestFocus();
    }
    // Begins with the window that was set up last and then changes to the other, so the second
    // pass needs a real change of the front window.
    for (const VWindow* front : {&second, &first}) {
        ::SetActiveWindow(front->GetNativeWindow());
        ::PostMessageW(front->GetNativeWindow(), WM_KEYDOWN, front == &first ? '1' : '2', 0);
        // Posted messages wait in the queue until the engine gets its turn.
        gEngine->Yield(10);
    }
    EXPECT_EQ(fields[0]->typed, L"1");
    EXPECT_EQ(fields[1]->typed, L"2");
    task.Stop();
}

TEST(Task, WhatAFloatingBarPostedReachesTheAreaWhenItDocksAgain) {
    TestResources resources("resource 'XBAR' 1 side=left flags=shown {}");
    const TestWindow window(200, 100);
    TestArea& dock = window.Area();
    VComputingPainter painter;
    auto& bar = dock.MakeSubFrame<VToolBar>(painter, resources, int16_t{1});
    dock.DockBar(bar, DockSide::kFloating, VPoint{50, 50}, VDockView::Relayout::kNow);
    VFloaterTask* task = dock.GetActiveFloaterTask();
    ASSERT_NE(task, nullptr);
    // Both notices are still waiting in the task when the bar docks again below.
    for (const int32_t code : {77, notice::kClose})
        task->PostNotice(std::make_unique<VMessage>(&bar, code, VNoticeArgument()));
    dock.DockBar(bar, DockSide::kLeft, VPoint{0, 0}, VDockView::Relayout::kNow);
    // Empties the list of what docking itself has sent, so that only notices passed on during Idle
    // are compared. Of the two posted, 77 arrives, while the close notice is dropped with the
    // floater.
    dock.TakeNotices();
    dock.Idle(false);
    EXPECT_EQ(dock.GetActiveFloaterTask(), nullptr);
    EXPECT_EQ(dock.TakeNotices(), HeardNotices{{77}});
}

TEST(Task, ABarStaysDockedWhenTheHostHasNoProcess) {
    devhost::ServiceTable& services = TestHost().Services();
    // The replacement leaves the record untouched, so a caller gets no process from it. The former
    // service comes back at the end of the scope, or later tests would fail to start their tasks.
    const auto real = services.AddWide(Service::kNewProcess, [](WideServiceRecord&) {});
    const ScopeExit restore([&] { services.AddWide(Service::kNewProcess, real); });
    TestResources resources("resource 'XBAR' 1 side=left flags=shown {}");
    TestArea dock;
    VComputingPainter painter;
    auto& bar = dock.MakeSubFrame<VToolBar>(painter, resources, int16_t{1});
    dock.DockBar(bar, DockSide::kFloating, VPoint{50, 50}, VDockView::Relayout::kNow);
    // Floating was asked for, but the bar must stay in its old place and visible rather than end
    // up nowhere.
    EXPECT_EQ(dock.GetBars(DockSide::kLeft), std::vector{&bar});
    EXPECT_TRUE(bar.IsVisible());
}

}  // namespace
}  // namespace oldpack
