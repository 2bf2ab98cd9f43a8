#include "devhost/services/processes.h"

#include <algorithm>
#include <vector>

#include "abi/mac_layer/system.h"
#include "abi/mac_layer/windows.h"
#include "abi/ticks.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

constexpr SIZE_T kStackSize = 1 << 20;

int32_t GivenProcess(const ServiceRecord& record) {
    return static_cast<int32_t>(record.param1);
}

std::vector<HWND> WindowsOfPlugIn() {
    std::vector<HWND> windows;
    const WNDENUMPROC collect = [](HWND window, LPARAM list) -> BOOL {
        if (mac::GetWindowTraits(mac::GetWindowPort(window)).variant != mac::WindowVariant::kUnknown) {
            ParamAddress<std::vector<HWND>>(list)->push_back(window);
        }
        return TRUE;
    };
    ::EnumThreadWindows(::GetCurrentThreadId(), collect, AddressParam(&windows));
    return windows;
}

}  // namespace

Processes::Processes() {
    processes_[kMainProcess].name = L"Main";
}

Processes::~Processes() {
    for (const auto& [number, process] : processes_) {
        if (number != kMainProcess) ::DeleteFiber(process.fiber);
    }
    if (converted_thread_) ::ConvertFiberToThread();
}

void Processes::AddServices(ServiceTable& services) {
    services.Add(Service::kGetCurrentProcess, [this](ServiceRecord& record) { record.param1 = current_; });
    services.AddWide(Service::kNewProcess, [this](WideServiceRecord& record) {
        record.main.param1 = Start(reinterpret_cast<void (*)()>(record.main.handle), record.second_text);
    });
    services.Add(Service::kFinishProcess, [this](ServiceRecord&) { Finish(); });
    services.Add(Service::kDelayProcess,
                 [this](ServiceRecord& record) { Delay(GivenProcess(record), record.param2); });
    services.Add(Service::kSuspendProcess, [this](ServiceRecord& record) { Suspend(GivenProcess(record)); });
    for (Service service : {Service::kWakeProcess, Service::kSignalProcess}) {
        services.Add(service, [this](ServiceRecord& record) { Wake(GivenProcess(record)); });
    }
    for (Service service : {Service::kYield, Service::kYieldAbsolute}) {
        services.Add(service, [this](ServiceRecord&) { YieldForPlugIn(); });
    }
    // The services bracket a loop that tracks the mouse, which needs nothing of this host.
    for (Service service : {Service::kResumeTracking, Service::kPauseTracking}) {
        services.Add(service, [](ServiceRecord&) {});
    }
}

std::wstring Processes::NameOf(int32_t process) const {
    const auto found = processes_.find(process);
    return found == processes_.end() || found->second.has_ended ? L"" : found->second.name;
}

void Processes::Yield() {
    const int32_t next = NextReady();
    if (next == current_) return;
    current_ = next;
    const mac::Context context = mac::SaveContext();
    ::SwitchToFiber(processes_[next].fiber);
    mac::RestoreContext(context);
    // Whatever has ended meanwhile has left its stack for good.
    std::erase_if(processes_, [](const auto& entry) {
        if (entry.second.has_ended) ::DeleteFiber(entry.second.fiber);
        return entry.second.has_ended;
    });
}

void Processes::YieldForPlugIn() {
    if (current_ == kMainProcess) DispatchForPlugIn();
    Yield();
}

bool Processes::DispatchNext(HWND window) {
    MSG message;
    if (!::PeekMessageW(&message, window, 0, 0, PM_REMOVE)) return false;
    ::TranslateMessage(&message);
    ::DispatchMessageW(&message);
    return true;
}

void Processes::DispatchForPlugIn() {
    for (const HWND window : WindowsOfPlugIn()) {
        while (DispatchNext(window)) continue;
    }
    if (MSG paint; ::PeekMessageW(&paint, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE)) {
        ::DispatchMessageW(&paint);
    }
}

int32_t Processes::Start(void (*entry)(), std::wstring name) {
    if (Process& main = processes_[kMainProcess]; !main.fiber) {
        converted_thread_ = !::IsThreadAFiber();
        main.fiber = converted_thread_ ? ::ConvertThreadToFiber(nullptr) : ::GetCurrentFiber();
    }
    void* fiber = ::CreateFiberEx(0, kStackSize, FIBER_FLAG_FLOAT_SWITCH, RunProcess, this);
    if (!fiber) return 0;
    processes_[++last_number_] = {.name = std::move(name), .entry = entry, .fiber = fiber};
    return last_number_;
}

void CALLBACK Processes::RunProcess(void* processes) {
    auto& self = *static_cast<Processes*>(processes);
    self.processes_[self.current_].entry();
    self.Finish();
}

void Processes::Finish() {
    if (current_ == kMainProcess) return;
    processes_[current_].has_ended = true;
    Yield();
}

void Processes::Delay(int32_t process, int64_t ticks) {
    if (Process* found = Find(process)) {
        found->asleep_until = ::GetTickCount64() + MillisecondsOf(std::max<int64_t>(ticks, 0));
    }
    if (process != current_) return;
    YieldForPlugIn();
    // Only the main process has turns in its sleep, in which it serves the windows.
    while (processes_[current_].asleep_until > ::GetTickCount64()) {
        ::Sleep(1);
        YieldForPlugIn();
    }
}

void Processes::Suspend(int32_t process) {
    // The main process has to stay ready, or nobody might be left to wake the others.
    if (Process* found = Find(process); found && process != kMainProcess) found->is_suspended = true;
    if (process == current_) Yield();
}

void Processes::Wake(int32_t process) {
    if (Process* found = Find(process)) {
        found->is_suspended = false;
        found->asleep_until = 0;
    }
}

Processes::Process* Processes::Find(int32_t process) {
    const auto found = processes_.find(process);
    return found == processes_.end() ? nullptr : &found->second;
}

int32_t Processes::NextReady() const {
    const auto next = std::find_if(processes_.upper_bound(current_), processes_.end(), [](const auto& entry) {
        const Process& process = entry.second;
        return !process.has_ended && !process.is_suspended && process.asleep_until <= ::GetTickCount64();
    });
    return next == processes_.end() ? kMainProcess : next->first;
}

}  // namespace devhost
