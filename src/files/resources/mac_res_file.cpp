#include "files/resources/mac_res_file.h"

#include "core/memory/handle_bytes.h"
#include "core/memory/memory_manager.h"
#include "files/fs/path.h"
#include "files/fs/path_text.h"
#include "files/resources/resource_names.h"
#include "files/resources/swap_resource.h"

namespace oldpack {
namespace {

constexpr OSType kPictureResource = FourCC("PICT");
constexpr std::wstring_view kFileExtension = L".RSR";

mac::Handle ToLayer(VResourceHandle resource) {
    return reinterpret_cast<mac::Handle>(resource);
}

VResourceHandle FromLayer(mac::Handle handle) {
    return reinterpret_cast<VResourceHandle>(handle);
}

bool LayerSucceeded() {
    return mac::ResError() == mac::kResNoError;
}

struct CountedName {
    explicit CountedName(std::wstring_view name) { WriteCountedName(bytes, name); }
    uint8_t bytes[sizeof mac::ResInfo::name];
};

/// Makes a file current for a scope in which lookups consult its map alone and load no data.
class StMapLookups {
public:
    explicit StMapLookups(mac::ResFileRef file) : current_(file) { mac::SetResLoad(false); }
    ~StMapLookups() { mac::SetResLoad(true); }

private:
    StResFileSetter current_;
};

}  // namespace

StResFileSetter::StResFileSetter(mac::ResFileRef file) : previous_(mac::CurResFile()) {
    if (file != mac::kNoResFile) mac::UseResFile(file);
}

StResFileSetter::~StResFileSetter() {
    mac::UseResFile(previous_);
}

VMacResFile_mac::VMacResFile_mac(std::wstring_view path, IfMissing if_missing) : owns_file_(true) {
    Open(path, if_missing);
}

VMacResFile_mac::VMacResFile_mac(const VPath& path, IfMissing if_missing)
    : VMacResFile_mac(path.GetPathString(), if_missing) {}

VMacResFile_mac::~VMacResFile_mac() {
    Close();
}

std::wstring VMacResFile_mac::GetResourceFilePath(std::wstring_view path) {
    const size_t extension_length = GetExtensionFromPath(path).size();
    if (extension_length <= kFileExtension.size()) path.remove_suffix(extension_length);
    return std::wstring(path).append(kFileExtension);
}

void VMacResFile_mac::Open(std::wstring_view path, IfMissing if_missing) {
    const std::wstring file_path = MakeWin32Path(GetResourceFilePath(path));
    const StResFileSetter keep_current(mac::kNoResFile);
    file_ = mac::OpenResFile(file_path.c_str());
    if (!IsOpen() && if_missing == IfMissing::kCreate) {
        mac::CreateResFile(file_path.c_str());
        file_ = mac::OpenResFile(file_path.c_str());
    }
    if (IsOpen()) mac::SetResSwapProc(file_, SwapRsrcProc);
}

void VMacResFile_mac::Close() {
    if (!IsOpen()) return;
    mac::UpdateResFile(file_);
    if (owns_file_) mac::CloseResFile(file_);
}

void VMacResFile_mac::SetRefNum(mac::ResFileRef file) {
    if (file == file_) return;
    ForgetStringList();
    Close();
    file_ = file;
    owns_file_ = false;
}

mac::Handle VMacResFile_mac::Find(OSType type, int16_t id) const {
    if (!IsOpen()) return nullptr;
    return one_file_only_ ? mac::Get1Resource(type, id) : mac::GetResource(type, id);
}

mac::Handle VMacResFile_mac::FindByIndex(OSType type, int32_t index) const {
    if (!IsOpen()) return nullptr;
    return one_file_only_ ? mac::Get1IndResource(type, index) : mac::GetIndResource(type, index);
}

std::vector<mac::ResInfo> VMacResFile_mac::GetInfos(OSType type) {
    std::vector<mac::ResInfo> infos(CountResources(type));
    const StMapLookups lookups(file_);
    for (int32_t i = 0; i < std::ssize(infos); ++i) infos[i] = mac::GetResInfo(FindByIndex(type, i + 1));
    return infos;
}

VResourceHandle VMacResFile_mac::GetResource(OSType type, int16_t id, bool* host_flag) {
    if (host_flag) *host_flag = false;
    const StResFileSetter current(file_);
    return FromLayer(IsOpen() && type == kPictureResource ? mac::GetPicture(id) : Find(type, id));
}

VResourceHandle VMacResFile_mac::GetIndResource(OSType type, int32_t index, bool* host_flag) {
    if (host_flag) *host_flag = false;
    const StResFileSetter current(file_);
    return FromLayer(FindByIndex(type, index));
}

void* VMacResFile_mac::LockResource(VResourceHandle resource) {
    const mac::Handle handle = ToLayer(resource);
    if (handle && !*handle) mac::LoadResourceData(handle);
    return mac::LockHandle(handle);
}

void VMacResFile_mac::UnlockResource(VResourceHandle resource) {
    mac::UnlockHandle(ToLayer(resource));
}

void VMacResFile_mac::ReleaseResource(VResourceHandle resource) {
    if (!(mac::GetResAttrs(ToLayer(resource)) & mac::kResChanged)) mac::ReleaseResource(ToLayer(resource));
}

void VMacResFile_mac::ReleaseResourceByID(OSType type, int16_t id) {
    const StMapLookups lookups(file_);
    if (const mac::Handle handle = Find(type, id)) mac::ReleaseResource(handle);
}

VHandle VMacResFile_mac::DetachResource(VResourceHandle resource) {
    if (!IsOpen()) return nullptr;
    const StResFileSetter current(file_);
    mac::DetachResource(ToLayer(resource));
    return LayerSucceeded() ? gMemoryMgr->ImportHandle(resource, NativeHandleKind::kMacLayer) : nullptr;
}

int32_t VMacResFile_mac::GetResourceSize(VResourceHandle resource) {
    return static_cast<int32_t>(mac::GetHandleSize(ToLayer(resource)));
}

bool VMacResFile_mac::SetResourceSize(VResourceHandle resource, int32_t size) {
    if (!IsOpen()) return false;
    const StResFileSetter current(file_);
    const bool resized = mac::SetHandleSize(ToLayer(resource), size);
    mac::ChangedResource(ToLayer(resource));
    return resized;
}

int16_t VMacResFile_mac::GetResourceIDOfHandle(VResourceHandle resource) {
    return IsOpen() ? mac::GetResInfo(ToLayer(resource)).id : 0;
}

std::wstring VMacResFile_mac::GetResourceNameOfHandle(VResourceHandle resource) {
    return IsOpen() ? ReadCountedName(mac::GetResInfo(ToLayer(resource)).name) : std::wstring();
}

bool VMacResFile_mac::ResourceExists(OSType type, int16_t id) {
    const StMapLookups lookups(file_);
    return Find(type, id) != nullptr;
}

int32_t VMacResFile_mac::CountResources(OSType type) {
    if (!IsOpen()) return 0;
    const StResFileSetter current(file_);
    return one_file_only_ ? mac::Count1Resources(type) : mac::CountResources(type);
}

int32_t VMacResFile_mac::GetResourceSizeByID(OSType type, int16_t id) {
    const StMapLookups lookups(file_);
    const mac::Handle handle = Find(type, id);
    return handle ? mac::GetResourceSizeOnDisk(handle) : 0;
}

std::wstring VMacResFile_mac::GetResourceName(OSType type, int16_t id) {
    const StMapLookups lookups(file_);
    const mac::Handle handle = Find(type, id);
    return handle ? GetResourceNameOfHandle(FromLayer(handle)) : std::wstring();
}

int16_t VMacResFile_mac::GetIndResourceID(OSType type, int32_t index) {
    if (!IsOpen()) return 0;
    const StMapLookups lookups(file_);
    const mac::Handle handle = FindByIndex(type, index);
    return handle ? mac::GetResInfo(handle).id : kNoResourceID;
}

int16_t VMacResFile_mac::GetResourceIDForName(OSType type, std::wstring_view name) {
    if (!IsOpen()) return 0;
    const CountedName counted(name);
    const StMapLookups lookups(file_);
    const mac::Handle handle =
        (one_file_only_ ? mac::Get1NamedResource : mac::GetNamedResource)(type, counted.bytes);
    return handle ? mac::GetResInfo(handle).id : kNoResourceID;
}

std::vector<OSType> VMacResFile_mac::GetResourceTypes() {
    if (!IsOpen()) return {};
    const StResFileSetter current(file_);
    std::vector<OSType> types(one_file_only_ ? mac::Count1Types() : mac::CountTypes());
    for (int32_t i = 0; i < std::ssize(types); ++i) {
        types[i] = one_file_only_ ? mac::Get1IndType(i + 1) : mac::GetIndType(i + 1);
    }
    return types;
}

std::vector<int16_t> VMacResFile_mac::GetResourceIDs(OSType type) {
    std::vector<int16_t> ids;
    for (const mac::ResInfo& info : GetInfos(type)) ids.push_back(info.id);
    return ids;
}

std::vector<std::wstring> VMacResFile_mac::GetResourceNames(OSType type) {
    std::vector<std::wstring> names;
    for (const mac::ResInfo& info : GetInfos(type)) names.push_back(ReadCountedName(info.name));
    return names;
}

int16_t VMacResFile_mac::UniqueResourceID(OSType type) {
    if (!IsOpen()) return 0;
    const StResFileSetter current(file_);
    return mac::Unique1ID(type);
}

void VMacResFile_mac::PushCurrentFile() {
    saved_files_.push_back(mac::CurResFile());
    mac::UseResFile(file_);
}

void VMacResFile_mac::PopCurrentFile() {
    if (saved_files_.empty()) return;
    if (saved_files_.back() != mac::kNoResFile) mac::UseResFile(saved_files_.back());
    saved_files_.pop_back();
}

int16_t VMacResFile_mac::AddResource(OSType type, int16_t id, std::wstring_view name,
                                     std::span<const uint8_t> data) {
    if (!IsOpen()) return 0;
    // Copied first: the data may be those of the resource that is about to be replaced.
    mac::OwnedHandle copy = NewLayerHandle(data);
    if (!copy) return kNoResourceID;

    const StMapLookups lookups(file_);
    if (id == kNoResourceID) {
        id = one_file_only_ ? mac::Unique1ID(type) : mac::UniqueID(type);
    } else if (const mac::Handle old = mac::Get1Resource(type, id); old && !RemoveResource(FromLayer(old))) {
        return kNoResourceID;
    }
    mac::AddResource(copy.get(), type, id, CountedName(name).bytes);
    if (!LayerSucceeded()) return kNoResourceID;
    std::ignore = copy.release();
    return id;
}

bool VMacResFile_mac::RemoveResource(VResourceHandle resource) {
    if (!IsOpen() || !resource) return false;
    mac::RemoveResource(ToLayer(resource));
    return LayerSucceeded();
}

bool VMacResFile_mac::RemoveResourceByID(OSType type, int16_t id) {
    const StMapLookups lookups(file_);
    return IsOpen() && RemoveResource(FromLayer(mac::Get1Resource(type, id)));
}

bool VMacResFile_mac::RemoveAllResources(OSType type) {
    if (!IsOpen()) return false;
    const StMapLookups lookups(file_);
    while (const mac::Handle handle = mac::Get1IndResource(type, 1)) {
        if (!RemoveResource(FromLayer(handle))) return false;
    }
    return true;
}

void VMacResFile_mac::SetResourceName(OSType type, int16_t id, std::wstring_view name) {
    if (!IsOpen()) return;
    const StMapLookups lookups(file_);
    if (const mac::Handle handle = mac::Get1Resource(type, id))
        mac::SetResInfo(handle, id, CountedName(name).bytes);
}

void VMacResFile_mac::WriteResource(VResourceHandle resource) {
    if (!IsOpen()) return;
    const StResFileSetter current(file_);
    mac::ChangedResource(ToLayer(resource));
    if (LayerSucceeded()) mac::WriteResource(ToLayer(resource));
}

VError VMacResFile_mac::UpdateFile() {
    if (!IsOpen()) return kErrorNoResFile;
    mac::UpdateResFile(file_);
    return mac::ResError();
}

}  // namespace oldpack
