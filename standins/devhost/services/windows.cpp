#include "devhost/services/windows.h"

#include "devhost/service_table.h"

namespace devhost {
namespace {

HWND GivenWindow(const ServiceRecord& record) {
    return static_cast<HWND>(record.handle);
}

}  // namespace

void Windows::AddServices(ServiceTable& services) {
    services.Add(Service::kRegisterWindow, [this](ServiceRecord& record) {
        At(GivenWindow(record)).process = static_cast<int32_t>(record.param1);
    });
    services.Add(Service::kGetWindowValue, [this](ServiceRecord& record) {
        if (!record.handle) record.handle = ::GetActiveWindow();
        record.param1 = Lookup(record).process;
    });
    services.Add(Service::kSetWindowOption,
                 [this](ServiceRecord& record) { At(GivenWindow(record)).option = record.flag; });
    services.Add(Service::kGetWindowOption, [this](ServiceRecord& record) { record.flag = Lookup(record).option; });
    services.Add(Service::kResetWindowState, [this](ServiceRecord& record) { At(GivenWindow(record)).state = 0; });
    services.Add(Service::kGetWindowState, [this](ServiceRecord& record) { record.flag = Lookup(record).state; });
    services.Add(Service::kSetWindowKindCode,
                 [this](ServiceRecord& record) { next_kind_code_ = static_cast<int16_t>(record.param1); });
    services.Add(Service::kGetInterfaceLook, [this](ServiceRecord& record) { record.param1 = interface_look_; });
}

Windows::Window Windows::Lookup(ServiceRecord& record) const {
    const auto found = windows_.find(GivenWindow(record));
    if (found != windows_.end()) return found->second;
    record.error = kServiceFailed;
    return {};
}

}  // namespace devhost
