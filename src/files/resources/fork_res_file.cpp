#include "files/resources/fork_res_file.h"

#include "abi/color_icon.h"
#include "files/resources/swap_resource.h"

namespace oldpack {
namespace {

VMacResMgr& Manager() {
    return VMacResMgr::Get();
}

VHandle ToHandle(VResourceHandle resource) {
    return reinterpret_cast<VHandle>(resource);
}

VResourceHandle FromHandle(VHandle handle) {
    return reinterpret_cast<VResourceHandle>(handle);
}

}  // namespace

template <class Interface>
VMacResourceImpl<Interface>::VMacResourceImpl(std::wstring_view path, VFile::Access access, bool create) {
    int16_t ref_num = Manager().OpenFork(path, access);
    if (ref_num == VMacResMgr::kNoFork && create) ref_num = Manager().CreateFork(path, true);
    Take(ref_num);
    owns_fork_ = true;
}

template <class Interface>
void VMacResourceImpl<Interface>::Take(int16_t ref_num) {
    fork_ = Manager().GetFork(ref_num);
    owns_fork_ = false;
    if (fork_) fork_->SetConverter(SwapRsrcProc);
}

template <class Interface>
void VMacResourceImpl<Interface>::LetGo() {
    if (!fork_) return;
    const int16_t ref_num = fork_->GetRefNum();
    fork_.Reset();
    if (owns_fork_) Manager().CloseFork(ref_num);
}

template <class Interface>
void VMacResourceImpl<Interface>::SetRefNum(int16_t ref_num) {
    if (fork_ && fork_->GetRefNum() == ref_num) return;
    this->ForgetStringList();
    LetGo();
    Take(ref_num);
}

template <class Interface>
VResourceHandle VMacResourceImpl<Interface>::GetResource(OSType type, int16_t id, bool* host_flag) {
    if (host_flag) *host_flag = false;
    return fork_ ? FromHandle(Manager().GetResource(type, id)) : nullptr;
}

template <class Interface>
VResourceHandle VMacResourceImpl<Interface>::GetIndResource(OSType type, int32_t index, bool* host_flag) {
    if (host_flag) *host_flag = false;
    return fork_ ? FromHandle(Manager().GetIndResource(type, index)) : nullptr;
}

template <class Interface>
void* VMacResourceImpl<Interface>::LockResource(VResourceHandle resource) {
    return gMemoryMgr->LockHandle(ToHandle(resource));
}

template <class Interface>
void VMacResourceImpl<Interface>::UnlockResource(VResourceHandle resource) {
    gMemoryMgr->UnlockHandle(ToHandle(resource));
}

template <class Interface>
void VMacResourceImpl<Interface>::ReleaseResource(VResourceHandle resource) {
    if (fork_) Manager().ReleaseResource(ToHandle(resource));
}

template <class Interface>
void VMacResourceImpl<Interface>::ReleaseResourceByID(OSType type, int16_t id) {
    if (const VResourceHandle resource = GetResource(type, id)) ReleaseResource(resource);
}

template <class Interface>
VHandle VMacResourceImpl<Interface>::DetachResource(VResourceHandle resource) {
    if (!fork_) return nullptr;
    const OSType type = Manager().GetResourceInfo(ToHandle(resource)).type;
    Manager().DetachResource(ToHandle(resource));
    if (Manager().GetError() != kNoError) return nullptr;
    VOwnedHandle data(ToHandle(resource));
    if (type != kColorIconType) return data.Detach();
    return VOwnedHandle::FromBytes(WidenColorIcon(VHandleLock(data).Bytes())).Detach();
}

template <class Interface>
int32_t VMacResourceImpl<Interface>::GetResourceSize(VResourceHandle resource) {
    return static_cast<int32_t>(gMemoryMgr->GetHandleSize(ToHandle(resource)));
}

template <class Interface>
bool VMacResourceImpl<Interface>::SetResourceSize(VResourceHandle resource, int32_t size) {
    if (!fork_ || size < 0 || !gMemoryMgr->SetHandleSizeClear(ToHandle(resource), size)) return false;
    Manager().MarkResourceChanged(ToHandle(resource));
    return true;
}

template <class Interface>
int16_t VMacResourceImpl<Interface>::GetResourceIDOfHandle(VResourceHandle resource) {
    return fork_ ? Manager().GetResourceInfo(ToHandle(resource)).id : 0;
}

template <class Interface>
std::wstring VMacResourceImpl<Interface>::GetResourceNameOfHandle(VResourceHandle resource) {
    return fork_ ? Manager().GetResourceInfo(ToHandle(resource)).name : std::wstring();
}

template <class Interface>
bool VMacResourceImpl<Interface>::ResourceExists(OSType type, int16_t id) {
    return fork_ && Manager().GetResourceName(type, id).has_value();
}

template <class Interface>
std::vector<VResourceInfo> VMacResourceImpl<Interface>::List(OSType type) const {
    return fork_ ? Manager().ListResources(type) : std::vector<VResourceInfo>();
}

template <class Interface>
int32_t VMacResourceImpl<Interface>::CountResources(OSType type) {
    return static_cast<int32_t>(List(type).size());
}

template <class Interface>
int32_t VMacResourceImpl<Interface>::GetResourceSizeByID(OSType type, int16_t id) {
    const std::optional<uint32_t> size = fork_ ? Manager().GetResourceSizeByID(type, id) : std::nullopt;
    return size ? static_cast<int32_t>(*size) : -1;
}

template <class Interface>
std::wstring VMacResourceImpl<Interface>::GetResourceName(OSType type, int16_t id) {
    return fork_ ? Manager().GetResourceName(type, id).value_or(std::wstring()) : std::wstring();
}

template <class Interface>
int16_t VMacResourceImpl<Interface>::GetIndResourceID(OSType type, int32_t index) {
    if (!fork_) return 0;
    const std::vector<VResourceInfo> infos = List(type);
    return index >= 1 && index <= std::ssize(infos) ? infos[index - 1].id : kNoResourceID;
}

template <class Interface>
int16_t VMacResourceImpl<Interface>::GetResourceIDForName(OSType type, std::wstring_view name) {
    return fork_ ? Manager().GetResourceIDByName(type, name).value_or(kNoResourceID) : 0;
}

template <class Interface>
std::vector<OSType> VMacResourceImpl<Interface>::GetResourceTypes() {
    return fork_ ? Manager().GetTypes() : std::vector<OSType>();
}

template <class Interface>
std::vector<int16_t> VMacResourceImpl<Interface>::GetResourceIDs(OSType type) {
    return IDsOf(List(type));
}

template <class Interface>
std::vector<std::wstring> VMacResourceImpl<Interface>::GetResourceNames(OSType type) {
    return NamesOf(List(type));
}

template <class Interface>
int16_t VMacResourceImpl<Interface>::UniqueResourceID(OSType type) {
    return fork_ ? Manager().NewUniqueID(type) : 0;
}

template <class Interface>
void VMacResourceImpl<Interface>::PushCurrentFile() {
    saved_forks_.push_back(Manager().GetCurrentRefNum());
    Manager().SetCurrentFork(fork_ ? fork_->GetRefNum() : VMacResMgr::kNoFork);
}

template <class Interface>
void VMacResourceImpl<Interface>::PopCurrentFile() {
    if (saved_forks_.empty()) return;
    if (saved_forks_.back() != VMacResMgr::kNoFork) Manager().SetCurrentFork(saved_forks_.back());
    saved_forks_.pop_back();
}

template <class Interface>
VSwapProc VMacResourceImpl<Interface>::SetSwapProc(VSwapProc procedure) {
    return fork_ ? fork_->SetConverter(procedure) : procedure;
}

template class VMacResourceImpl<VResourceFile>;
template class VMacResourceImpl<VResourceFile_rw>;

}  // namespace oldpack
