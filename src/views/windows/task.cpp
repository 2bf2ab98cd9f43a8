#include "views/windows/task.h"

#include <algorithm>

#include "abi/mac_layer/resources.h"
#include "abi/mac_layer/windows.h"
#include "abi/ticks.h"
#include "graphics/painter/port_setter.h"
#include "host/engine/host_call.h"
#include "host/engine/incoming_call.h"
#include "host/system/system.h"
#include "host/tasks/task_runner.h"
#include "host/tasks/yield.h"
#include "values/strings/text.h"
#include "views/windows/task_event_loop.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

constexpr int32_t kFloaterEventWait = 10;

/// The resource file of the process that is starting a task.
mac::ResFileRef gStartersResourceFile = 0;

bool IsRunning(const VTask* task) {
    return task && task->GetState() < VTask::State::kStopping;
}

bool IsAbortedByHost() {
    return CallHost(Service::kIsProcessAborted).flag != 0;
}

/// An exception ends no more than the step that threw it.
template <typename Step>
void Guarded(Step step) {
    if (!Attempt(step)) VSystem::Beep();
}

}  // namespace

VTask_Root::VTask_Root(VFrame* owner, uint32_t stack_size, Loop loop)
    : owner_(owner), loop_(loop), stack_size_(stack_size), idle_interval_(VSystem::GetCaretBlinkTime()) {}

std::unique_ptr<VMessage> VTask_Root::PopMessage() {
    if (messages_.empty()) return nullptr;
    std::unique_ptr<VMessage> oldest = std::move(messages_.front());
    messages_.pop_front();
    return oldest;
}

void VTask_Root::AddWindow(VWindow& window) {
    windows_.emplace_back(&window);
}

void VTask_Root::RemoveWindow(VWindow& window) {
    std::erase(windows_, &window);
}

bool VTask_Root::HasWindow(const VWindow* window) const {
    return window && std::count(windows_.begin(), windows_.end(), window) != 0;
}

void VTask_Root::IdleWindows() {
    for (const VWeakRef<VWindow>& window : GetWindows()) {
        if (window && window->IsVisible()) window->DispatchIdle(false);
    }
}

bool VTask_Root::IdleIfDue() {
    const uint32_t now = VSystem::GetTicks();
    if (std::max(now, last_idle_) - std::min(now, last_idle_) <= idle_interval_) return false;
    last_idle_ = now;
    IdleWindows();
    Idle();
    return true;
}

VTask::VTask(VFrame* owner, const VStringView& name, uint32_t stack_size, bool is_local)
    : VTask_Root(owner, stack_size != 0 ? stack_size : kDefaultStackSize, Loop::kEvents),
      name_(name.View()),
      is_local_(is_local) {}

bool VTask::Start() {
    VEngineTaskRunner runner(*this);
    gStartersResourceFile = mac::CurResFile();
    process_ = gEngine->NewProcess(ProcessMain, name_, static_cast<int32_t>(GetStackSize()), is_local_);
    if (process_ == 0) return false;
    runner.WaitUntilStarted();
    return true;
}

void VTask::ProcessMain() {
    gEngine->Yield(-1);
    if (VEngineTaskRunner* runner = VEngineTaskRunner::GetCurrent()) Run(runner->GetTask());
    gEngine->FinishProcess();
}

void VTask::Run(VTask& started) {
    const VWeakRef<VTask> task(&started);
    mac::UseResFile(gStartersResourceFile);
    Guarded([&] {
        const StPortSetter keep_port(mac::GetPort());
        task->Starting();
    });
    VEngineTaskRunner::SignalStarted();

    if (task && task->loop_ == Loop::kEvents) {
        VTaskEventLoop loop(*task);
        task->event_loop_ = &loop;
        while (IsRunning(task)) Guarded([&] { loop.RunTurn(task->event_wait_); });
        if (task) task->event_loop_ = nullptr;
    } else {
        for (bool more = true; more && IsRunning(task);) {
            gEngine->Yield();
            more = false;
            Guarded([&] { more = task && task->RunStep(); });
            if (IsRunning(task) && IsAbortedByHost()) task->VTask_Root::Stop();
        }
    }
    if (task) Guarded([&] { task->Finishing(); });
    if (task) task->process_ = 0;
}

void VTask::Stop() {
    VTask_Root::Stop();
    if (process_ == 0 || process_ == gEngine->GetCurrentProcess()) return;
    Wake();
    const VWeakRef<VTask> self(this);
    YieldWhile([&] { return self && process_ != 0; });
}

void VTask::Delay(int32_t milliseconds) {
    gEngine->DelayProcess(static_cast<int32_t>(TicksOf(milliseconds)), process_);
}

void VTask::Suspend() {
    gEngine->SuspendProcess(process_);
}

void VTask::Wake() {
    gEngine->WakeProcess(process_);
}

void VTask::SignalProcess() {
    gEngine->SignalProcess(process_);
}

VCommand* VTask::FindCommand(CommandID id) const {
    return owner_ ? owner_->FindCommand(id) : nullptr;
}

void VTask::AddWindow(VWindow& window) {
    VTask_Root::AddWindow(window);
    gEngine->RegisterWindow(window.GetNativeWindow(), process_);
}

void VTask::ShowWindows(bool show) {
    for (const VWindow* window : GetWindows()) {
        if (window->IsVisible()) mac::SetWindowVisible(window->GetPort(), show);
    }
}

void VTask::DisposeWindow(VOwnedFrame<VWindow> window) {
    window->SetVisible(false);
    window->SetTask(nullptr);
    if (event_loop_) event_loop_->KeepUntilTurnEnds(std::move(window));
}

VFloaterTask::VFloaterTask(VFrame& owner)
    : VTask(&owner, owner.GetTitle() ? owner.GetTitle()->ToWide() : std::wstring(), 0, true) {
    event_wait_ = kFloaterEventWait;
}

}  // namespace oldpack
