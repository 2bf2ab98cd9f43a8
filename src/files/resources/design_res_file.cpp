#include "files/resources/design_res_file.h"

#include <cstring>

#include "core/memory/handle_bytes.h"
#include "core/memory/memory_manager.h"
#include "files/resources/resource_names.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

/// Some services take a shorter name than the record has room for.
constexpr size_t kShortNameSize = 80;

mac::Handle ToLayer(void* handle) {
    return static_cast<mac::Handle>(handle);
}

}  // namespace

/// One service record, filled step by step. Without a design file nothing is sent, every request fails and
/// all answers are zero.
class VDesignResFile::Request {
public:
    explicit Request(int16_t design) { record_.table = design; }

    Request& For(OSType type, int32_t id_or_index = 0) {
        record_.param1 = type;
        record_.param2 = id_or_index;
        return *this;
    }
    Request& For(VResourceHandle resource) {
        record_.handle = resource;
        return *this;
    }
    Request& Named(std::wstring_view name, size_t size = sizeof(CountedText255)) {
        WriteCountedName({record_.name.bytes, size}, name);
        return *this;
    }
    Request& Flagged(bool flag) {
        record_.flag = flag;
        return *this;
    }

    Request& Send(Service service) {
        if (record_.table == kNoDesign) {
            record_ = {.table = kNoDesign, .error = kErrorNoResFile};
        } else {
            CallHost(service, record_);
        }
        return *this;
    }

    VError Error() const { return record_.error; }
    bool Succeeded() const { return record_.error == 0; }
    bool Flag() const { return record_.flag != 0; }
    int16_t Design() const { return record_.table; }
    int16_t ID() const { return static_cast<int16_t>(record_.param2); }
    int32_t Amount() const { return static_cast<int32_t>(record_.param3); }
    std::wstring Name() const { return ReadCountedName(record_.name.bytes); }
    VResourceHandle Resource() const { return static_cast<VResourceHandle>(record_.handle); }

    /// The elements of the handle that the host has answered, which is disposed of.
    template <class Element>
    std::vector<Element> TakeList() const {
        const mac::OwnedHandle handle(ToLayer(record_.handle));
        if (!handle || !Succeeded()) return {};
        const mac::HandleLock lock(handle.get());
        std::vector<Element> list(lock.Size() / sizeof(Element));
        if (!list.empty()) std::memcpy(list.data(), lock.Data(), list.size() * sizeof(Element));
        return list;
    }

private:
    ServiceRecord record_;
};

VDesignResFile::VDesignResFile(uint64_t host_file) {
    ServiceRecord record = {.handle = ParamAddress<void>(host_file)};
    Open(Service::kOpenDesignResFile, record);
}

VDesignResFile::VDesignResFile(uint64_t host_file, uint32_t first, uint32_t second) {
    ServiceRecord record = {
        .flag = 1, .handle = ParamAddress<void>(host_file), .param1 = first, .param2 = second};
    Open(Service::kOpenDesignResFileWithValues, record);
}

void VDesignResFile::Open(Service service, ServiceRecord& record) {
    if (!CallHost(service, record)) return;
    design_ = record.table;
    layer_file_ = record.field;
    owns_file_ = true;
}

VDesignResFile::~VDesignResFile() {
    if (!owns_file_) return;
    Request(design_).Send(Service::kCloseDesignResFile);
    if (layer_file_ != mac::kNoResFile) mac::CloseResFile(layer_file_);
}

VResourceHandle VDesignResFile::HandOut(Request& request, Service service, bool* host_flag) {
    const VResourceHandle resource = request.Flagged(host_flag != nullptr).Send(service).Resource();
    if (!host_flag) return resource;
    *host_flag = request.Flag();
    if (resource && !*host_flag) tracked_.insert(resource);
    return resource;
}

VResourceHandle VDesignResFile::GetResource(OSType type, int16_t id, bool* host_flag) {
    return HandOut(Request(design_).For(type, id), Service::kGetDesignResource, host_flag);
}

VResourceHandle VDesignResFile::GetIndResource(OSType type, int32_t index, bool* host_flag) {
    return HandOut(Request(design_).For(type, index), Service::kGetIndDesignResource, host_flag);
}

VResourceHandle VDesignResFile::GetNamedResource(OSType type, std::wstring_view name, bool* host_flag) {
    return HandOut(Request(design_).For(type).Named(name), Service::kGetDesignResource, host_flag);
}

VResourceHandle VDesignResFile::GetResourceByNameOrID(OSType type, std::wstring_view text, bool* host_flag) {
    return GetNamedResource(type, text, host_flag);
}

void* VDesignResFile::LockResource(VResourceHandle resource) {
    if (!HasDesign() || !resource) return nullptr;
    Request(design_).For(resource).Flagged(true).Send(Service::kLockDesignResource);
    return *ToLayer(resource);
}

void VDesignResFile::UnlockResource(VResourceHandle resource) {
    Request(design_).For(resource).Send(Service::kLockDesignResource);
}

void VDesignResFile::Untrack(VResourceHandle resource) {
    if (tracked_.erase(resource) > 0)
        Request(design_).For(resource).Send(Service::kReleaseTrackedDesignResource);
}

void VDesignResFile::ReleaseResource(VResourceHandle resource) {
    Untrack(resource);
    Request(design_).For(resource).Send(Service::kReleaseDesignResource);
}

VResourceHandle VDesignResFile::FindWithoutLoading(OSType type, int16_t id) {
    const bool was_loading = Request(design_).Send(Service::kSetDesignResourceLoading).Flag();
    const VResourceHandle resource = GetResource(type, id);
    Request(design_).Flagged(was_loading).Send(Service::kSetDesignResourceLoading);
    return resource;
}

void VDesignResFile::ReleaseResourceByID(OSType type, int16_t id) {
    if (!tracked_.empty()) Untrack(FindWithoutLoading(type, id));
    Request(design_).For(type, id).Send(Service::kReleaseDesignResource);
}

VHandle VDesignResFile::DetachResource(VResourceHandle resource) {
    if (!Request(design_).For(resource).Send(Service::kDetachDesignResource).Succeeded()) return nullptr;
    tracked_.erase(resource);
    return gMemoryMgr->ImportHandle(resource, NativeHandleKind::kMacLayer);
}

int32_t VDesignResFile::GetResourceSize(VResourceHandle resource) {
    return static_cast<int32_t>(mac::GetHandleSize(ToLayer(resource)));
}

bool VDesignResFile::SetResourceSize(VResourceHandle resource, int32_t size) {
    const mac::Handle handle = ToLayer(resource);
    const uint8_t state = mac::GetHandleState(handle);
    mac::UnlockHandle(handle);
    const bool resized = mac::SetHandleSize(handle, size);
    mac::SetHandleState(handle, state);
    return resized;
}

int16_t VDesignResFile::GetResourceIDOfHandle(VResourceHandle resource) {
    return Request(design_).For(resource).Send(Service::kGetDesignResourceInfo).ID();
}

std::wstring VDesignResFile::GetResourceNameOfHandle(VResourceHandle resource) {
    return resource ? Request(design_).For(resource).Send(Service::kGetDesignResourceInfo).Name()
                    : std::wstring();
}

bool VDesignResFile::ResourceExists(OSType type, int16_t id) {
    const VResourceHandle resource = GetResource(type, id);
    if (resource) ReleaseResource(resource);
    return resource != nullptr;
}

int32_t VDesignResFile::CountResources(OSType type) {
    Request request(design_);
    return request.For(type).Send(Service::kCountDesignResources).Succeeded() ? request.Amount() : 0;
}

int32_t VDesignResFile::GetResourceSizeByID(OSType type, int16_t id) {
    return Request(design_).For(type, id).Send(Service::kGetDesignResourceInfo).Amount();
}

std::wstring VDesignResFile::GetResourceName(OSType type, int16_t id) {
    return Request(design_).For(type, id).Send(Service::kGetDesignResourceInfo).Name();
}

int16_t VDesignResFile::GetIndResourceID(OSType type, int32_t index) {
    Request request(design_);
    request.For(type, index).Send(Service::kGetIndDesignResource);
    return request.Succeeded() && request.Resource() ? request.Send(Service::kGetDesignResourceInfo).ID() : 0;
}

int16_t VDesignResFile::GetResourceIDForName(OSType type, std::wstring_view name) {
    return Request(design_).For(type).Named(name, kShortNameSize).Send(Service::kGetDesignResourceInfo).ID();
}

std::vector<OSType> VDesignResFile::GetResourceTypes() {
    return Request(design_).Send(Service::kGetDesignResourceTypes).TakeList<OSType>();
}

std::vector<int16_t> VDesignResFile::GetResourceIDs(OSType type) {
    return Request(design_).For(type).Send(Service::kGetDesignResourceIDs).TakeList<int16_t>();
}

std::vector<std::wstring> VDesignResFile::GetResourceNames(OSType type) {
    using Name = CountedText<kDesignResourceNameLength>;
    std::vector<std::wstring> names;
    for (const Name& name :
         Request(design_).For(type).Send(Service::kGetDesignResourceNames).TakeList<Name>()) {
        names.push_back(ReadCountedName(name.bytes));
    }
    return names;
}

int16_t VDesignResFile::UniqueResourceID(OSType type) {
    Request request(design_);
    return request.For(type).Send(Service::kGetUniqueDesignResourceID).Succeeded() ? request.ID() : 0;
}

void VDesignResFile::PushCurrentFile() {
    if (HasDesign()) saved_designs_.push_back(Request(design_).Send(Service::kUseDesignResFile).Design());
}

void VDesignResFile::PopCurrentFile() {
    if (saved_designs_.empty()) return;
    ServiceRecord record = {.table = saved_designs_.back()};
    saved_designs_.pop_back();
    CallHost(Service::kUseDesignResFile, record);
}

int16_t VDesignResFile::AddResource(OSType type, int16_t id, std::wstring_view name,
                                    std::span<const uint8_t> data) {
    mac::OwnedHandle copy = NewLayerHandle(data);
    if (!copy) return kNoResourceID;
    Request request(design_);
    request.For(type, id).Named(name, kShortNameSize).Flagged(id == kNoResourceID);
    if (!request.For(reinterpret_cast<VResourceHandle>(copy.get()))
             .Send(Service::kAddDesignResource)
             .Succeeded())
        return kNoResourceID;
    std::ignore = copy.release();
    return request.ID();
}

bool VDesignResFile::RemoveResource(VResourceHandle resource) {
    return Request(design_).For(resource).Send(Service::kRemoveDesignResource).Succeeded();
}

bool VDesignResFile::RemoveResourceByID(OSType type, int16_t id) {
    return Request(design_).For(type, id).Send(Service::kRemoveDesignResource).Succeeded();
}

bool VDesignResFile::RemoveNamedResource(OSType type, std::wstring_view name) {
    // To the host, an empty name would mean the id 0.
    return !name.empty() &&
           Request(design_).For(type).Named(name).Send(Service::kRemoveDesignResource).Succeeded();
}

bool VDesignResFile::RemoveAllResources(OSType type) {
    return HasDesign() && std::ranges::all_of(GetResourceIDs(type),
                                              [&](int16_t id) { return RemoveResourceByID(type, id); });
}

void VDesignResFile::SetResourceName(OSType type, int16_t id, std::wstring_view name) {
    Request(design_).For(type, id).Named(name, kShortNameSize).Send(Service::kSetDesignResourceName);
}

void VDesignResFile::WriteResource(VResourceHandle resource) {
    Request(design_).For(resource).Send(Service::kWriteDesignResource);
}

VError VDesignResFile::UpdateFile() {
    return Request(design_).Send(Service::kUpdateDesignResFile).Error();
}

void VDesignResFile::SendService415(OSType type, int16_t id, std::wstring_view name) {
    Request(0).For(type, id).Named(name).Send(Service::kDesignResource415);
}

}  // namespace oldpack
