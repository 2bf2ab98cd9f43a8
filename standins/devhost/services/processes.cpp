#include "devhost/services/processes.h"

#include <algorithm>

#include "devhost/service_table.h"

namespace devhost {
namespace {

constexpr SIZE_T kStackSize = 1 << 20;
constexpr int64_t kTicksPerSecond = 60;

int32_t GivenProcess(const ServiceRecord& record) {
    return static_cast<int32_t>(record.param1);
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
        services.Add(service, [this](ServiceRecord&) { Yield(); });
    }
    // No process runs unless one yields, so there is nothing to hold back while the mouse is tracked.
    for (Service service : {Service::kResumeTracking, Service::kPauseTracking}) {
        services.Add(service, [](ServiceRecord&) {});
    }
}

std::wstring Processes::NameOf(int32_t process) const {
    const auto found = processes_.find(process);
    return found == processes_.end() || found->second.has_ended ? L"" : found->second.name;
}

void Processes::Yield() {
    const int32_t next = WaitForNextReady();
    if (next == current_) return;
    current_ = next;
    ::SwitchToFiber(processes_[next].fiber);
    // Whatever has ended meanwhile has left its stack for good.
    std::erase_if(processes_, [](const auto& entry) {
        if (entry.second.has_ended) ::DeleteFiber(entry.second.fiber);
        return entry.second.has_ended;
    });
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
        found->asleep_until = ::GetTickCount64() + std::max<int64_t>(ticks, 0) * 1000 / kTicksPerSecond;
    }
    if (process == current_) Yield();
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

int32_t Processes::WaitForNextReady() {
    for (auto next = processes_.upper_bound(current_);; ++next) {
        if (next == processes_.end()) next = processes_.begin();
        const Process& process = next->second;
        if (!process.has_ended && !process.is_suspended && process.asleep_until <= ::GetTickCount64()) {
            return next->first;
        }
        if (next->first == current_) ::Sleep(1);
    }
}

}  // namespace devhost
