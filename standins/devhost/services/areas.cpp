#include "devhost/services/areas.h"

#include "devhost/service_table.h"
#include "devhost/value.h"

namespace devhost {

void Areas::AddServices(ServiceTable& services) {
    services.Add(Service::kSetAreaOptions, [this](ServiceRecord& record) {
        Named(record.param1).options = static_cast<uint32_t>(record.param2);
    });
    services.Add(Service::kGetAreaOptions,
                 [this](ServiceRecord& record) { record.param2 = Named(record.param1).options; });
    services.Add(Service::kGetAreaDropFlags, [this](ServiceRecord& record) {
        const auto& flags = Named(AddressParam(record.handle)).drop_flags;
        record.param1 = flags[0];
        record.param2 = flags[1];
        record.param3 = flags[2];
        record.param4 = flags[3];
    });
    services.AddWide(Service::kSetAreaExpanded, [this](WideServiceRecord& record) {
        Named(AddressParam(record.pointer)).is_expanded = record.main.param1 != 0;
    });
    AddListServices(services);
    AddDrawingServices(services);
}

void Areas::AddDrawingServices(ServiceTable& services) {
    services.Add(Service::kRedrawArea, [this](ServiceRecord& record) {
        const Area& area = Named(AddressParam(record.handle));
        if (!area.window) return;
        const HostRect* part = ParamAddress<HostRect>(record.param2);
        const HostRect rect = part ? *part : area.bounds;
        const RECT edges = {rect.left, rect.top, rect.right, rect.bottom};
        ::InvalidateRect(area.window, &edges, FALSE);
        if (record.param1 != 0) ::UpdateWindow(area.window);
    });
    services.Add(Service::kUpdateArea, [this](ServiceRecord& record) {
        if (const HWND window = Named(AddressParam(record.handle)).window) ::UpdateWindow(window);
    });
}

void Areas::AddListServices(ServiceTable& services) {
    services.Add(Service::kSetAreaList, [this](ServiceRecord& record) {
        if (auto* list = GivenList(record)) {
            list->clear();
            for (const Value& item : Value::CopyOf(*static_cast<HostValue*>(record.handle)).Items()) {
                list->push_back(item.AsText());
            }
        }
    });
    services.Add(Service::kGetAreaList, [this](ServiceRecord& record) {
        if (const auto* list = GivenList(record)) {
            *static_cast<HostValue*>(record.handle) = Value::TextArray(*list).Release();
        }
    });
}

std::vector<std::wstring>* Areas::GivenList(ServiceRecord& record) {
    if (record.param2 == 1 || record.param2 == 2) return &Named(record.param1).lists[record.param2 - 1];
    record.error = kServiceFailed;
    return nullptr;
}

}  // namespace devhost
