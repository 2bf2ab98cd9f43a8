#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

int32_t Resolve(VEngine& engine, int32_t process) {
    return process == VEngine::kCurrentProcess ? engine.GetCurrentProcess() : process;
}

}  // namespace

int32_t VEngine::GetCurrentProcess() {
    return static_cast<int32_t>(CallHost(Service::kGetCurrentProcess).param1);
}

void VEngine::DelayProcess(int32_t ticks, int32_t process) {
    CallHost(Service::kDelayProcess, Resolve(*this, process), ticks);
}

void VEngine::Yield(int32_t count) {
    if (count < 1) CallHost(Service::kYieldAbsolute);
    for (int32_t i = 0; i < count; ++i) CallHost(Service::kYield);
}

int32_t VEngine::NewProcess(void (*entry)(), const VStringView& name, int32_t stack_size, bool is_local) {
    WideServiceRecord record;
    ToTextField(std::wstring(is_local ? L"$" : L"").append(name.View()), record.second_text);
    record.main.handle = reinterpret_cast<void*>(entry);
    record.main.param3 = -int64_t{stack_size};
    CallHost(Service::kNewProcess, record);
    return static_cast<int32_t>(record.main.param1);
}

void VEngine::FinishProcess() {
    CallHost(Service::kFinishProcess);
}

void VEngine::SuspendProcess(int32_t process) {
    CallHost(Service::kSuspendProcess, process);
}

void VEngine::WakeProcess(int32_t process) {
    CallHost(Service::kWakeProcess, Resolve(*this, process));
}

void VEngine::SignalProcess(int32_t process) {
    CallHost(Service::kSignalProcess, Resolve(*this, process));
}

void VEngine::ResumeTracking() {
    CallHost(Service::kResumeTracking);
}

void VEngine::PauseTracking() {
    CallHost(Service::kPauseTracking);
}

}  // namespace oldpack
