// Reading a fork. resource_fork_writing.cpp changes it.

#include "files/resources/resource_fork.h"

#include "files/fs/file.h"
#include "files/resources/resource_names.h"
#include "files/resources/swap_resource.h"
#include "values/intl/intl_manager.h"
#include "values/strings/pstring.h"

namespace oldpack {
namespace {

// The stored name is converted to Unicode anew on each call; the resource itself keeps the bytes
// as they came from the map.
VResourceInfo InfoOf(const fork_format::Reference& reference) {
    return {reference.type, reference.id, GetDefaultIntlMgr().MacToUni(reference.name)};
}

}  // namespace

VMacRsrcFork::VMacRsrcFork(std::unique_ptr<VFile> file, int16_t ref_num)
    : file_(std::move(file)), ref_num_(ref_num) {
    // Without a file or a readable map file_ ends up null and resources_ empty, so IsOpen() is
    // false and the lookups below find nothing.
    if (file_ && !ReadMap()) file_.reset();
}

// The map must be written before the file is closed. WriteMap's error is dropped here, so a caller
// that needs it calls WriteMap before letting go of the fork.
VMacRsrcFork::~VMacRsrcFork() {
    if (!IsOpen()) return;
    WriteMap();
    file_->Close();
}

// Reads the header first, because it tells where the map lies and how long it is. The members are
// filled only when every step has succeeded, so a failure leaves no half-read state behind.
bool VMacRsrcFork::ReadMap() {
    uint8_t header_bytes[fork_format::kHeaderSize];
    if (file_->ReadBlockAt(header_bytes, sizeof header_bytes, 0) != kNoError) return false;
    const auto header = fork_format::DecodeHeader(header_bytes, std::max(file_->GetSize(), 0));
    if (!header) return false;

    std::vector<uint8_t> map_bytes(header->map_length);
    if (file_->ReadBlockAt(map_bytes.data(), header->map_length, header->map_offset) != kNoError)
        return false;
    std::optional<fork_format::Map> map = fork_format::DecodeMap(map_bytes);
    if (!map) return false;

    header_ = *header;
    map_attributes_ = map->attributes;
    // Each resource starts without a handle. LoadResourceData supplies one on first use.
    for (fork_format::Reference& reference : map->references)
        resources_.push_back({std::move(reference), {}});
    return true;
}

// Returns the first resource of the type that satisfies the predicate. The error gets more precise
// on the way: a closed fork gives kErrorResFileNotOpen, an open one kErrorResTypeMissing, and once
// a resource of the type has been seen without a match it becomes if_missing. The predicate is
// called for resources of the type only, which FindNth relies on.
template <class Predicate>
VMacRsrcFork::Found VMacRsrcFork::FindInType(OSType type, VError if_missing, Predicate matches) const {
    VError error = IsOpen() ? kErrorResTypeMissing : kErrorResFileNotOpen;
    for (size_t index = 0; index < resources_.size(); ++index) {
        if (resources_[index].type != type) continue;
        if (matches(resources_[index])) return {kNoError, index};
        error = if_missing;
    }
    return {error};
}

VMacRsrcFork::Found VMacRsrcFork::Find(OSType type, int16_t id) const {
    return FindInType(type, kErrorResIDMissing, [&](const Resource& resource) { return resource.id == id; });
}

// Counts in the predicate, which runs once for each resource of the type. With three resources of
// the type, index 2 stops at the second, index 4 gives kErrorResIndexOutside, and 0 or less never
// matches since the count starts at 1.
VMacRsrcFork::Found VMacRsrcFork::FindNth(OSType type, int32_t index) const {
    int32_t count = 0;
    return FindInType(type, kErrorResIndexOutside, [&](const Resource&) { return ++count == index; });
}

VMacRsrcFork::Found VMacRsrcFork::FindNamed(OSType type, std::wstring_view name) const {
    const auto is_named = [](const Resource& resource) { return !resource.name.empty(); };
    // An empty name, or a fork without any named resource, gives kErrorResNameMissing even if the
    // type is missing too. A closed fork passes this test so that FindInType reports it as not
    // open.
    if (IsOpen() && (name.empty() || std::ranges::none_of(resources_, is_named)))
        return {kErrorResNameMissing};
    return FindInType(type, kErrorResNameMissing, [&](const Resource& resource) {
        // Resources without a name are skipped before the name is converted and compared.
        return is_named(resource) &&
               GetDefaultIntlMgr().CompareUniText(name, InfoOf(resource).name, CaseMode::kSensitive) == 0;
    });
}

VMacRsrcFork::Found VMacRsrcFork::Find(VHandle handle) const {
    // A null handle must not be looked up: resources that are not loaded hold null as well, and
    // the first of them would match.
    for (size_t index = 0; handle && index < resources_.size(); ++index) {
        if (resources_[index].data.Get() == handle) return {kNoError, index};
    }
    return {IsOpen() ? kErrorResHandleUnknown : kErrorResFileNotOpen};
}

std::vector<OSType> VMacRsrcFork::GetTypes() const {
    return fork_format::TypesOf(resources_);
}

VForkResult<int32_t> VMacRsrcFork::CountTypes() const {
    return {IsOpen() ? kNoError : kErrorResFileNotOpen, static_cast<int32_t>(GetTypes().size())};
}

VForkResult<OSType> VMacRsrcFork::GetIndType(int32_t index) const {
    const std::vector<OSType> types = GetTypes();
    if (index >= 1 && index <= std::ssize(types)) return {kNoError, types[index - 1]};
    return {IsOpen() ? kErrorResIndexOutside : kErrorResFileNotOpen};
}

// Searching for the first resource of the type supplies the error: none if there is one, otherwise
// a missing type or a closed fork. The count is 0 in both failing cases.
VForkResult<int32_t> VMacRsrcFork::CountResources(OSType type) const {
    return {FindNth(type, 1).error,
            static_cast<int32_t>(std::ranges::count(resources_, type, &Resource::type))};
}

std::vector<VResourceInfo> VMacRsrcFork::ListResources(OSType type) const {
    std::vector<VResourceInfo> infos;
    for (const Resource& resource : resources_) {
        if (resource.type == type) infos.push_back(InfoOf(resource));
    }
    return infos;
}

std::vector<int16_t> VMacRsrcFork::GetResourceIDs(OSType type) const {
    return IDsOf(ListResources(type));
}

std::vector<std::wstring> VMacRsrcFork::GetResourceNames(OSType type) const {
    std::vector<std::wstring> names = NamesOf(ListResources(type));
    // The named ones keep their order. Since the unnamed move to the end, an entry here need not
    // belong to the entry of GetResourceIDs at the same index.
    std::stable_partition(names.begin(), names.end(), [](const std::wstring& name) { return !name.empty(); });
    return names;
}

bool VMacRsrcFork::HasResource(OSType type, int16_t id) const {
    return Find(type, id).error == kNoError;
}

bool VMacRsrcFork::OwnsHandle(VHandle handle) const {
    return Find(handle).error == kNoError;
}

// The callback tells which ids are taken. Only this fork and this type are looked at.
int16_t VMacRsrcFork::NewUniqueID(OSType type) const {
    return IsOpen() ? DrawFreeResourceID(0, [&](int16_t id) { return HasResource(type, id); })
                    : kNoResourceID;
}

VForkResult<int16_t> VMacRsrcFork::GetIndResourceID(OSType type, int32_t index) const {
    const auto [error, found] = FindNth(type, index);
    if (error == kNoError) return {kNoError, resources_[found].id};
    // An open fork reports a missing type as an index outside too, unlike GetIndResource, which
    // passes on kErrorResTypeMissing.
    return {IsOpen() ? kErrorResIndexOutside : error, kNoResourceID};
}

VForkResult<int16_t> VMacRsrcFork::GetResourceIDByName(OSType type, std::wstring_view name) const {
    const auto [error, found] = FindNamed(type, name);
    return {error, error == kNoError ? resources_[found].id : kNoResourceID};
}

VForkResult<int16_t> VMacRsrcFork::GetResourceIDByPName(OSType type, const uint8_t* name) const {
    return GetResourceIDByName(type, GetDefaultIntlMgr().MacToUni(PStrView(name)));
}

VForkResult<std::wstring> VMacRsrcFork::GetResourceName(OSType type, int16_t id) const {
    const auto [error, found] = Find(type, id);
    return {error, error == kNoError ? InfoOf(resources_[found]).name : std::wstring()};
}

VForkResult<VResourceInfo> VMacRsrcFork::GetResourceInfo(VHandle handle) const {
    const auto [error, found] = Find(handle);
    return {error, error == kNoError ? InfoOf(resources_[found]) : VResourceInfo()};
}

VForkResult<uint16_t> VMacRsrcFork::GetResourceAttributes(VHandle handle) const {
    const auto [error, found] = Find(handle);
    return {error, error == kNoError ? resources_[found].attributes : uint8_t{0}};
}

VForkResult<uint32_t> VMacRsrcFork::GetResourceSize(VHandle handle) {
    return GetSize(Find(handle));
}

VForkResult<uint32_t> VMacRsrcFork::GetResourceSizeByID(OSType type, int16_t id) {
    return GetSize(Find(type, id));
}

// Loaded data answer from their handle, so a size changed in memory counts before it is written.
// Otherwise only the length in the file is read, and nothing is loaded.
VForkResult<uint32_t> VMacRsrcFork::GetSize(Found found) {
    if (found.error != kNoError) return {found.error};
    const Resource& resource = resources_[found.value];
    return resource.data ? VForkResult<uint32_t>{kNoError, resource.data.Size()} : ReadLength(resource);
}

// Reads the length stored in front of the data and checks it against the file before anyone
// allocates that much. The sums are in 64 bits so that large offsets cannot wrap.
VForkResult<uint32_t> VMacRsrcFork::ReadLength(const Resource& resource) {
    const int64_t start = int64_t{header_.data_offset} + resource.data_offset;
    // The bytes left after the length field. With a file of 1000 bytes and a start of 990, the 4
    // bytes of the length leave room for 6, so a stored length of 7 is refused.
    const int64_t room = file_->GetSize() - start - fork_format::kLengthSize;
    if (room < 0) return {kErrorEndOfStream};
    uint8_t bytes[fork_format::kLengthSize];
    if (const VError error = file_->ReadBlockAt(bytes, sizeof bytes, start)) return {error};
    const auto length = LoadScalar<uint32_t>(bytes, ByteOrder::kBigEndian);
    if (length > room) return {kErrorEndOfStream};
    return {kNoError, length};
}

// The common end of all the getters: an error of the search goes through unchanged, and a handle
// is given only for data that are loaded.
VForkResult<VHandle> VMacRsrcFork::HandOut(Found found) {
    const VError error = found.error != kNoError ? found.error : LoadResourceData(resources_[found.value]);
    return {error, error == kNoError ? resources_[found.value].data.Get() : nullptr};
}

// Makes sure the data are in memory. A second call costs nothing unless kReload is set, in which
// case the file's bytes replace those in memory, unwritten changes included.
VError VMacRsrcFork::LoadResourceData(Resource& resource) {
    if (resource.data && !(resource.attributes & kReload)) return kNoError;
    const auto [length_error, length] = ReadLength(resource);
    if (length_error != kNoError) return length_error;

    // The resource gets its data only once they are whole and converted.
    std::vector<uint8_t> bytes(length);
    const uint32_t start = header_.data_offset + resource.data_offset + fork_format::kLengthSize;
    if (const VError error = file_->ReadBlockAt(bytes.data(), length, start)) return error;
    if (const VError error = ConvertData(kSwapToNative, resource.type, bytes)) return error;

    // A reload fills the existing handle, so handles given out earlier remain those of the
    // resource. Its size may differ from the stored length, hence the resizing.
    if (!resource.data) resource.data.Reset(gMemoryMgr->NewHandle(length));
    if (!resource.data || !gMemoryMgr->SetHandleSize(resource.data.Get(), length)) return kErrorNoMemory;
    std::ranges::copy(bytes, VHandleLock(resource.data).Data());
    // Memory and file now agree, so there is nothing to reload or to write.
    resource.attributes &= ~(kReload | kChanged);
    return kNoError;
}

// Converts in place. The converters are asked in order, unset ones are skipped, and the first that
// returns true ends the search.
VError VMacRsrcFork::ConvertData(uint8_t direction, OSType type, std::span<uint8_t> data) const {
    for (VSwapProc converter : converters_) {
        if (converter && converter(direction, type, static_cast<int32_t>(data.size()), data.data()))
            return kNoError;
    }
    return kErrorResNotConverted;
}

std::vector<int16_t> IDsOf(std::span<const VResourceInfo> infos) {
    std::vector<int16_t> ids;
    for (const VResourceInfo& info : infos) ids.push_back(info.id);
    return ids;
}

std::vector<std::wstring> NamesOf(std::span<const VResourceInfo> infos) {
    std::vector<std::wstring> names;
    for (const VResourceInfo& info : infos) names.push_back(info.name);
    return names;
}

}  // namespace oldpack
