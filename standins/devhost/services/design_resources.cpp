#include "devhost/services/design_resources.h"

#include "devhost/host.h"
#include "devhost/services/folders.h"

namespace devhost {
namespace {

// The services below run while the design's file is the layer's current one.

OSType GivenType(const ServiceRecord& record) {
    return static_cast<OSType>(record.param1);
}

/// A request names a resource by its handle, or else by its name, or else by its id.
mac::Handle GivenResource(const ServiceRecord& record) {
    if (record.handle) return static_cast<mac::Handle>(record.handle);
    if (!record.name.View().empty()) return mac::Get1NamedResource(GivenType(record), record.name.bytes);
    return mac::Get1Resource(GivenType(record), static_cast<int16_t>(record.param2));
}

void AnswerResource(ServiceRecord& record, mac::Handle resource) {
    record.handle = resource;
    record.flag = 1;  // No handle needs the second kind of release.
}

void AddResource(ServiceRecord& record) {
    const OSType type = GivenType(record);
    const int16_t id = record.flag ? mac::Unique1ID(type) : static_cast<int16_t>(record.param2);
    mac::AddResource(static_cast<mac::Handle>(record.handle), type, id, record.name.bytes);
    record.param2 = id;
}

void GetInfo(ServiceRecord& record) {
    const mac::Handle resource = GivenResource(record);
    const mac::ResInfo info = mac::GetResInfo(resource);
    record.param1 = info.type;
    record.param2 = info.id;
    record.param3 = mac::GetResourceSizeOnDisk(resource);
    std::ranges::copy(info.name, record.name.bytes);
}

void SetName(ServiceRecord& record) {
    const auto id = static_cast<int16_t>(record.param2);
    mac::SetResInfo(mac::Get1Resource(GivenType(record), id), id, record.name.bytes);
}

void Write(ServiceRecord& record) {
    mac::ChangedResource(GivenResource(record));
    mac::WriteResource(GivenResource(record));
}

void Lock(ServiceRecord& record) {
    const mac::Handle resource = GivenResource(record);
    if (!record.flag) return mac::UnlockHandle(resource);
    mac::LoadResourceData(resource);
    mac::LockHandle(resource);
}

template <typename Element>
void AnswerList(ServiceRecord& record, int32_t count, Element element_at) {
    std::vector<decltype(element_at(1))> list;
    for (int32_t index = 1; index <= count; ++index) list.push_back(element_at(index));
    record.handle =
        list.empty() ? nullptr : mac::NewHandleFromData(list.data(), std::span(list).size_bytes());
}

void GetIDs(ServiceRecord& record) {
    const OSType type = GivenType(record);
    AnswerList(record, mac::Count1Resources(type),
               [&](int32_t index) { return mac::GetResInfo(mac::Get1IndResource(type, index)).id; });
}

void GetNames(ServiceRecord& record) {
    const OSType type = GivenType(record);
    AnswerList(record, mac::Count1Resources(type), [&](int32_t index) {
        const mac::ResInfo info = mac::GetResInfo(mac::Get1IndResource(type, index));
        CountedText<kDesignResourceNameLength> name = {};
        name.Assign({reinterpret_cast<const char*>(info.name + 1), info.name[0]});
        return name;
    });
}

const std::pair<Service, void (*)(ServiceRecord&)> kResourceServices[] = {
    {Service::kGetDesignResource,
     [](ServiceRecord& record) { AnswerResource(record, GivenResource(record)); }},
    {Service::kGetIndDesignResource,
     [](ServiceRecord& record) {
         AnswerResource(record, mac::Get1IndResource(GivenType(record), record.param2));
     }},
    {Service::kReleaseDesignResource,
     [](ServiceRecord& record) { mac::ReleaseResource(GivenResource(record)); }},
    {Service::kDetachDesignResource,
     [](ServiceRecord& record) { mac::DetachResource(GivenResource(record)); }},
    {Service::kRemoveDesignResource,
     [](ServiceRecord& record) { mac::RemoveResource(GivenResource(record)); }},
    {Service::kCountDesignResources,
     [](ServiceRecord& record) { record.param3 = mac::Count1Resources(GivenType(record)); }},
    {Service::kGetUniqueDesignResourceID,
     [](ServiceRecord& record) { record.param2 = mac::Unique1ID(GivenType(record)); }},
    {Service::kGetDesignResourceTypes,
     [](ServiceRecord& record) { AnswerList(record, mac::Count1Types(), mac::Get1IndType); }},
    {Service::kUpdateDesignResFile, [](ServiceRecord&) { mac::UpdateResFile(mac::CurResFile()); }},
    {Service::kAddDesignResource, AddResource},
    {Service::kGetDesignResourceInfo, GetInfo},
    {Service::kSetDesignResourceName, SetName},
    {Service::kWriteDesignResource, Write},
    {Service::kLockDesignResource, Lock},
    {Service::kGetDesignResourceIDs, GetIDs},
    {Service::kGetDesignResourceNames, GetNames},
};

}  // namespace

DesignResources::DesignResources(Host& host) {
    const std::wstring path = host.Get<Folders>().RunFolder() + L"Design.RSR";
    const mac::ResFileRef current = mac::CurResFile();
    mac::CreateResFile(path.c_str());
    file_ = mac::OpenResFile(path.c_str());
    mac::UseResFile(current);
}

DesignResources::~DesignResources() {
    mac::CloseResFile(file_);
}

void DesignResources::AddServices(ServiceTable& services) {
    AddFileServices(services);
    for (const auto& [service, run] : kResourceServices) {
        services.Add(service, [this, run = run](ServiceRecord& record) {
            if (record.table != kDesign || file_ == mac::kNoResFile) {
                record.error = mac::kResFileNotOpen;
                return;
            }
            const mac::ResFileRef current = mac::CurResFile();
            mac::UseResFile(file_);
            mac::SetResLoad(loading_);
            run(record);
            record.error = mac::ResError();
            mac::SetResLoad(true);
            mac::UseResFile(current);
        });
    }
    services.Add(Service::kSetDesignResourceLoading,
                 [this](ServiceRecord& record) { record.flag = std::exchange(loading_, record.flag != 0); });
    services.Add(Service::kReleaseTrackedDesignResource, [](ServiceRecord&) {});
}

void DesignResources::AddFileServices(ServiceTable& services) {
    services.Add(Service::kGetDesignResFile, [this](ServiceRecord& record) {
        record.table = kDesign;
        record.field = file_;
    });
    services.Add(Service::kUseDesignResFile, [this](ServiceRecord& record) {
        record.table = std::exchange(current_design_, int16_t{record.table});
    });
    // The database has one design, which stays open.
    for (Service service :
         {Service::kOpenDesignResFile, Service::kOpenDesignResFileWithValues, Service::kCloseDesignResFile}) {
        services.Add(service, [](ServiceRecord& record) {
            record.table = record.field = mac::kNoResFile;
            record.error = kServiceFailed;
        });
    }
}

}  // namespace devhost
