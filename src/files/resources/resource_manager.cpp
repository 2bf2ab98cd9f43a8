/*
 * Keeps the open forks in one chain, the newest first, and finds the fork that has to answer a
 * request. Requests go to the current fork alone, to the current one and then the older ones, to
 * the whole chain, or to the fork that owns a handle. Most pass through AskFork, which calls the
 * fork's method and stores its error in error_ for GetMacError. The chain holds the references
 * that keep forks alive, while current_ is a bare pointer into it and has to be moved whenever
 * that fork is closed.
 */
#include "files/resources/resource_manager.h"

#include "abi/mac_layer/resources.h"
#include "files/resources/resource_names.h"
#include "values/intl/intl_manager.h"
#include "values/strings/pstring.h"

namespace oldpack {
namespace {

constexpr int16_t kFirstRefNum = 2;
// Both ends count, so at most 127 forks can have a number at a time.
constexpr int16_t kLastRefNum = 128;

VMacResMgr* gManager = nullptr;

/// Lets an operation that answers only an error be treated like the others.
struct Nothing {};

// The two overloads give AskFork one result type, whether a method returns a bare error or an
// error with a value.
VForkResult<Nothing> AsResult(VError error) {
    return {error};
}

template <class T>
VForkResult<T> AsResult(VForkResult<T> result) {
    return result;
}

template <class T>
std::optional<T> ValueIfFound(VForkResult<T> result) {
    return result.error == kNoError ? std::optional(std::move(result.value)) : std::nullopt;
}

}  // namespace

// Made on first use. After Dispose the next call makes a new manager with an empty chain, and
// references obtained earlier are no longer valid.
VMacResMgr& VMacResMgr::Get() {
    if (!gManager) gManager = new VMacResMgr;
    return *gManager;
}

void VMacResMgr::Dispose() {
    delete std::exchange(gManager, nullptr);
}

int32_t VMacResMgr::GetMacError() const {
    if (error_ == kNoError) return mac::kResNoError;
    // The fork is in the chain but its map could not be read. The next line is for a request that
    // found no fork at all.
    if (error_ == kErrorResFileNotOpen) return mac::kResMapDamaged;
    if (error_ == kErrorNoResFile) return mac::kResFileNotOpen;
    // A range test: it relies on the errors for missing things standing next to each other in
    // VError.
    if (error_ >= kErrorResTypeMissing && error_ <= kErrorResHandleUnknown) return mac::kResNotFound;
    if (error_ == kErrorResIDTaken || error_ == kErrorResNotConverted) return mac::kResAddFailed;
    // Whatever is left, such as a full disk or a failed read, ends up here.
    return mac::kResMemoryFull;
}

// Runs a method on one fork and records its error. Without a fork the method is not called, since
// decltype only asks for its type; the result is then a default value with kErrorNoResFile.
template <class Operation, class... Arguments>
auto VMacResMgr::AskFork(VMacRsrcFork* fork, Operation operation, Arguments... arguments) {
    decltype(AsResult((fork->*operation)(arguments...))) result = {kErrorNoResFile};
    if (fork) result = AsResult((fork->*operation)(arguments...));
    error_ = result.error;
    return result;
}

template <class Operation, class... Arguments>
auto VMacResMgr::AskHolder(Operation operation, VHandle handle, Arguments... arguments) {
    VMacRsrcFork* holder = FindForkOfHandle(handle);
    auto result = AskFork(holder, operation, handle, arguments...);
    // Replaces the kErrorNoResFile that AskFork stored for the missing fork: here the handle is
    // what is unknown.
    if (!holder) error_ = kErrorResHandleUnknown;
    return result.value;
}

// Asks the current fork, then each older one until one succeeds. With forks 4, 3 and 2 in the
// chain and 3 current, 3 and 2 are asked but not 4. Any error leads on to the next fork, and the
// last one asked leaves its error.
template <class Operation, class... Arguments>
auto VMacResMgr::AskFromCurrent(Operation operation, Arguments... arguments) {
    // Gives the result its type and the error that stands if there is no current fork.
    auto result = AskFork(nullptr, operation, arguments...);
    auto fork = std::ranges::find(chain_, current_, &VRef<VMacRsrcFork>::Get);
    for (; fork != chain_.end() && result.error != kNoError; ++fork)
        result = AskFork(fork->Get(), operation, arguments...);
    return result;
}

VRef<VMacRsrcFork> VMacResMgr::GetFork(int16_t ref_num) const {
    const auto fork = std::ranges::find(chain_, ref_num, &VMacRsrcFork::GetRefNum);
    return fork == chain_.end() ? nullptr : *fork;
}

// The temporary reference from GetFork is gone on return, so the pointer is valid only as long as
// the chain holds the fork. CloseFork depends on that when it reads the reference count.
VMacRsrcFork* VMacResMgr::Require(int16_t ref_num) {
    VMacRsrcFork* fork = GetFork(ref_num).Get();
    error_ = fork ? kNoError : kErrorNoResFile;
    return fork;
}

// The lowest free number, so numbers of closed forks are used again.
int16_t VMacResMgr::GetFreeRefNum() const {
    for (int16_t ref_num = kFirstRefNum; ref_num <= kLastRefNum; ++ref_num) {
        if (!GetFork(ref_num)) return ref_num;
    }
    return kNoFork;
}

// The new fork becomes the first of the chain and the current one. This holds even if its map
// cannot be read; the fork then has a number but answers kErrorResFileNotOpen.
int16_t VMacResMgr::Adopt(std::unique_ptr<VFile> file, int16_t ref_num) {
    current_ = chain_.insert(chain_.begin(), MakeRef<VMacRsrcFork>(std::move(file), ref_num))->Get();
    return ref_num;
}

int16_t VMacResMgr::OpenFork(std::wstring_view path, VFile::Access access) {
    auto file = std::make_unique<VFile>(path);
    const int16_t ref_num = GetFreeRefNum();
    // The number is tested first, so no file is opened that could not enter the chain.
    const bool opened = ref_num != kNoFork && file->Open(access) == kNoError;
    error_ = opened ? kNoError : kErrorNoResFile;
    return opened ? Adopt(std::move(file), ref_num) : kNoFork;
}

int16_t VMacResMgr::CreateFork(std::wstring_view path, bool open) {
    auto file = std::make_unique<VFile>(path);
    const int16_t ref_num = GetFreeRefNum();
    const bool created =
        (!open || ref_num != kNoFork) && file->CreateResourceFile(VFile::IfExists::kFail, open) == kNoError;
    error_ = created ? kNoError : kErrorNoResFile;
    return created && open ? Adopt(std::move(file), ref_num) : kNoFork;
}

int16_t VMacResMgr::OpenForkP(const uint8_t* path, VFile::Access access) {
    return OpenFork(GetDefaultIntlMgr().MacToUni(PStrView(path)), access);
}

void VMacResMgr::CreateForkP(const uint8_t* path) {
    CreateFork(GetDefaultIntlMgr().MacToUni(PStrView(path)), false);
}

void VMacResMgr::CloseFork(int16_t ref_num) {
    VMacRsrcFork* fork = Require(ref_num);
    // A count above 1 means that others beside the chain hold the fork. It then stays open and in
    // the chain, and error_ remains kNoError.
    if (!fork || fork->GetRefCount() > 1) return;
    // Must be settled before the erase, which destroys the fork and, through its destructor,
    // writes a changed map.
    const bool was_current = fork == current_;
    const auto older = chain_.erase(std::ranges::find(chain_, fork, &VRef<VMacRsrcFork>::Get));
    if (!was_current) return;
    // The next newer fork, or else the newest that is left.
    current_ = chain_.empty() ? nullptr : (older == chain_.begin() ? older : older - 1)->Get();
}

void VMacResMgr::WriteFork(int16_t ref_num) {
    AskFork(Require(ref_num), &VMacRsrcFork::WriteMap);
}

uint16_t VMacResMgr::GetForkAttributes(int16_t ref_num) {
    const VMacRsrcFork* fork = Require(ref_num);
    return fork ? fork->GetMapAttributes() : 0;
}

void VMacResMgr::SetForkAttributes(int16_t ref_num, uint16_t attributes) {
    // Replaces all the bits, so whether kMapChanged is among them decides if WriteMap will write
    // anything.
    if (VMacRsrcFork* fork = Require(ref_num)) fork->SetMapAttributes(attributes);
}

void VMacResMgr::SetCurrentFork(int16_t ref_num) {
    if (VMacRsrcFork* fork = Require(ref_num)) current_ = fork;
}

VSwapProc VMacResMgr::SetForkConverter(int16_t ref_num, VSwapProc converter) {
    // Uses GetFork rather than Require, so error_ keeps its value.
    const VRef<VMacRsrcFork> fork = GetFork(ref_num);
    return fork ? fork->SetConverter(converter) : nullptr;
}

// Searches the whole chain, newer forks than the current one included. A null handle belongs to
// none.
VMacRsrcFork* VMacResMgr::FindForkOfHandle(VHandle handle) const {
    const auto fork =
        std::ranges::find_if(chain_, [&](const auto& open) { return open->OwnsHandle(handle); });
    return fork == chain_.end() ? nullptr : fork->Get();
}

int16_t VMacResMgr::GetRefNumOfHandle(VHandle handle) {
    const VMacRsrcFork* fork = FindForkOfHandle(handle);
    error_ = fork ? kNoError : kErrorNoResFile;
    return fork ? fork->GetRefNum() : kNoFork;
}

// The id is free in every fork of the chain, not just in the current one.
int16_t VMacResMgr::NewUniqueID(OSType type) const {
    return DrawFreeResourceID(1, [&](int16_t id) {
        return std::ranges::any_of(chain_, [&](const auto& fork) { return fork->HasResource(type, id); });
    });
}

std::vector<OSType> VMacResMgr::GetTypes() {
    error_ = chain_.empty() ? kErrorNoResFile : kNoError;
    std::vector<OSType> types;
    for (const VRef<VMacRsrcFork>& fork : chain_)
        std::ranges::copy(fork->GetTypes(), std::back_inserter(types));
    // Sorted as signed numbers, so types with the top bit set come first. Sorting also brings
    // equal types together, which unique needs to drop those found in several forks.
    std::ranges::sort(types, {}, [](OSType type) { return static_cast<int32_t>(type); });
    types.erase(std::unique(types.begin(), types.end()), types.end());
    return types;
}

OSType VMacResMgr::GetIndType(int32_t index) {
    const std::vector<OSType> types = GetTypes();
    if (index >= 1 && index <= std::ssize(types)) return types[index - 1];
    // For an index of 1 or more and an empty chain, the kErrorNoResFile from GetTypes stays.
    if (index < 1 || !chain_.empty()) error_ = kErrorResIndexOutside;
    return 0;
}

// Forks are listed from the newest on and nothing is merged, so an id present in two forks appears
// twice.
std::vector<VResourceInfo> VMacResMgr::ListResources(OSType type) {
    if (chain_.empty()) error_ = kErrorNoResFile;
    std::vector<VResourceInfo> infos;
    for (const VRef<VMacRsrcFork>& fork : chain_)
        std::ranges::move(fork->ListResources(type), std::back_inserter(infos));
    return infos;
}

// The index runs through the whole chain from the newest fork on. With 2, 0 and 3 resources of the
// type, index 4 becomes 2 after the first fork and names the second resource of the third.
VHandle VMacResMgr::GetIndResource(OSType type, int32_t index) {
    if (chain_.empty()) error_ = kErrorNoResFile;
    for (const VRef<VMacRsrcFork>& fork : chain_) {
        const int32_t count = fork->CountResources(type).value;
        // Forks without the type are passed over, even for an index of 0 or less.
        if (count > 0 && index <= count)
            return AskFork(fork.Get(), &VMacRsrcFork::GetIndResource, type, index).value;
        index -= count;
    }
    return nullptr;
}

VHandle VMacResMgr::GetResource(OSType type, int16_t id) {
    return AskFromCurrent(&VMacRsrcFork::GetResource, type, id).value;
}

VHandle VMacResMgr::GetNamedResource(OSType type, std::wstring_view name) {
    return AskFromCurrent(&VMacRsrcFork::GetNamedResource, type, name).value;
}

std::optional<int16_t> VMacResMgr::GetResourceIDByName(OSType type, std::wstring_view name) {
    return ValueIfFound(AskFromCurrent(&VMacRsrcFork::GetResourceIDByName, type, name));
}

std::optional<std::wstring> VMacResMgr::GetResourceName(OSType type, int16_t id) {
    return ValueIfFound(AskFromCurrent(&VMacRsrcFork::GetResourceName, type, id));
}

std::optional<uint32_t> VMacResMgr::GetResourceSizeByID(OSType type, int16_t id) {
    return ValueIfFound(AskFromCurrent(&VMacRsrcFork::GetResourceSizeByID, type, id));
}

int32_t VMacResMgr::CountCurrentTypes() {
    return AskFork(current_, &VMacRsrcFork::CountTypes).value;
}

OSType VMacResMgr::GetCurrentIndType(int32_t index) {
    return AskFork(current_, &VMacRsrcFork::GetIndType, index).value;
}

int32_t VMacResMgr::CountCurrentResources(OSType type) {
    return AskFork(current_, &VMacRsrcFork::CountResources, type).value;
}

VHandle VMacResMgr::GetCurrentResource(OSType type, int16_t id) {
    return AskFork(current_, &VMacRsrcFork::GetResource, type, id).value;
}

VHandle VMacResMgr::GetCurrentIndResource(OSType type, int32_t index) {
    return AskFork(current_, &VMacRsrcFork::GetIndResource, type, index).value;
}

VHandle VMacResMgr::GetCurrentNamedResource(OSType type, std::wstring_view name) {
    return AskFork(current_, &VMacRsrcFork::GetNamedResource, type, name).value;
}

int16_t VMacResMgr::NewCurrentUniqueID(OSType type) {
    const VMacRsrcFork* fork = Require(GetCurrentRefNum());
    // Without a current fork the answer is 0; a fork that is not open answers kNoResourceID.
    return fork ? fork->NewUniqueID(type) : 0;
}

void VMacResMgr::AddResource(VHandle handle, OSType type, int16_t id, std::wstring_view name) {
    // After an error the handle is still the caller's; on success it belongs to the current fork.
    AskFork(current_, &VMacRsrcFork::AddResource, handle, type, id, name);
}

// clang-format off
void VMacResMgr::LoadResource(VHandle handle) { AskHolder(&VMacRsrcFork::LoadResource, handle); }
void VMacResMgr::ReleaseResource(VHandle handle) { AskHolder(&VMacRsrcFork::ReleaseResource, handle); }
// On success the caller owns the handle, and the chain no longer knows it.
void VMacResMgr::DetachResource(VHandle handle) { AskHolder(&VMacRsrcFork::DetachResource, handle); }
void VMacResMgr::RemoveResource(VHandle handle) { AskHolder(&VMacRsrcFork::RemoveResource, handle); }
void VMacResMgr::WriteResource(VHandle handle) { AskHolder(&VMacRsrcFork::WriteResource, handle); }
void VMacResMgr::MarkResourceChanged(VHandle handle) { AskHolder(&VMacRsrcFork::MarkResourceChanged, handle); }
// clang-format on

uint32_t VMacResMgr::GetResourceSize(VHandle handle) {
    return AskHolder(&VMacRsrcFork::GetResourceSize, handle);
}

uint16_t VMacResMgr::GetResourceAttributes(VHandle handle) {
    return AskHolder(&VMacRsrcFork::GetResourceAttributes, handle);
}

void VMacResMgr::SetResourceAttributes(VHandle handle, uint16_t attributes) {
    AskHolder(&VMacRsrcFork::SetResourceAttributes, handle, attributes);
}

VResourceInfo VMacResMgr::GetResourceInfo(VHandle handle) {
    // If no fork owns the handle, or the search fails, the caller gets a default VResourceInfo.
    return AskHolder(&VMacRsrcFork::GetResourceInfo, handle);
}

void VMacResMgr::SetResourceInfo(VHandle handle, int16_t id, std::wstring_view name) {
    AskHolder(&VMacRsrcFork::SetResourceInfo, handle, id, name);
}

// Makes another fork current for the lifetime of the object. kNoFork leaves the current one in
// place.
StResForkSetter::StResForkSetter(int16_t ref_num) : previous_(VMacResMgr::Get().GetCurrentRefNum()) {
    if (ref_num != VMacResMgr::kNoFork) VMacResMgr::Get().SetCurrentFork(ref_num);
}

StResForkSetter::~StResForkSetter() {
    // Goes back by number, so if that fork has been closed meanwhile the current one stays.
    // SetCurrentFork sets error_, so errors of the calls in between must be read before this runs.
    VMacResMgr::Get().SetCurrentFork(previous_);
}

}  // namespace oldpack
