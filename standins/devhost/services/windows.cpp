#include "devhost/services/windows.h"

#include "abi/mac_layer/windows.h"
#include "devhost/service_table.h"
#include "devhost/window/form_area.h"

namespace devhost {
namespace {

mac::Port GivenPort(const ServiceRecord& record) {
    return static_cast<mac::Port>(record.handle);
}

}  // namespace

HWND GivenWindow(const ServiceRecord& record) {
    return mac::GetPortWindow(GivenPort(record));
}

void Windows::AddServices(ServiceTable& services) {
    services.Add(Service::kAnnounceWindow, [this](ServiceRecord& record) {
        windows_.try_emplace(mac::GetPortWindow(GivenPort(record)));
    });
    services.Add(Service::kMoveWindow, [](ServiceRecord& record) {
        mac::MoveWindowContent(GivenPort(record), record.table, record.field);
    });
    services.Add(Service::kSizeWindow, [](ServiceRecord& record) {
        mac::SizeWindowContent(GivenPort(record), record.table, record.field);
    });
    services.Add(Service::kGetWindowValue, [this](ServiceRecord& record) {
        if (!record.handle) record.handle = mac::GetWindowPort(::GetActiveWindow());
        record.param1 = Lookup(record).process;
    });
    services.Add(Service::kSetWindowOption,
                 [this](ServiceRecord& record) { At(GivenWindow(record)).option = record.flag; });
    services.Add(Service::kGetWindowOption,
                 [this](ServiceRecord& record) { record.flag = Lookup(record).option; });
    // Asked for after a click, which has brought the window to the front already.
    services.Add(Service::kResetWindowState, [](ServiceRecord&) {});
    services.Add(Service::kGetWindowState, [](ServiceRecord& record) {
        const HWND window = GivenWindow(record);
        record.flag = window && window == ::GetActiveWindow();
    });
    // The emulation layer knows the kind of its windows.
    services.Add(Service::kSetWindowKindCode, [](ServiceRecord&) {});
    services.Add(Service::kGetInterfaceLook, [](ServiceRecord& record) { record.param1 = kSystemLook; });
}

Windows::Window Windows::Lookup(ServiceRecord& record) const {
    const auto found = windows_.find(GivenWindow(record));
    if (found != windows_.end()) return found->second;
    record.error = kServiceFailed;
    return {};
}

}  // namespace devhost
