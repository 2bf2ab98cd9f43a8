/*
 * Changes the resources of a fork in memory and brings them to its file. Adding, removing and
 * renaming touch only the resource list, the header and the map attributes; the bytes follow when
 * a resource is written, released or detached, or when the map is written. Each write of data goes
 * through WriteResourceData, after Place has found a new position if the old one is too small.
 * Offsets count from the start of the data area, and header_.data_length is where the next data
 * go. WriteMap comes last, because only the map makes new offsets, ids and names known to a later
 * reader.
 */
#include "files/fs/file.h"
#include "files/resources/resource_fork.h"
#include "files/resources/resource_names.h"
#include "files/resources/swap_resource.h"
#include "values/strings/pstring.h"

namespace oldpack {
namespace {

/// Data that are rewritten at the end of the data area are followed by this.
constexpr uint32_t kSpareByte = 1;

// Sends the name through a counted string, a length byte and at most 255 more, so that memory
// holds only what such a field can carry.
std::string StoredName(std::wstring_view name) {
    uint8_t field[UINT8_MAX + 1];
    WriteCountedName(field, name);
    return std::string(PStrView(field));
}

// Whether length, data and spare byte end within the limit. For offset 100 and size 20 the end is
// 100 + 4 + 20 + 1 = 125. The sum is in 64 bits because 32 could wrap and pass the test.
bool FitsDataArea(uint32_t offset, uint32_t size) {
    return uint64_t{offset} + fork_format::kLengthSize + size + kSpareByte <= fork_format::kDataAreaLimit;
}

}  // namespace

// Nothing is written yet: the resource gets its offset at the end of the data area and is marked
// kChanged, so WriteMap will write it. All tests on the caller's handle come before it is taken
// over, so after an error it is still the caller's.
VError VMacRsrcFork::AddResource(VHandle handle, OSType type, int16_t id, std::wstring_view name) {
    if (!IsOpen()) return kErrorResFileNotOpen;
    if (HasResource(type, id) || OwnsHandle(handle)) return kErrorResIDTaken;
    const uint32_t size = handle ? gMemoryMgr->GetHandleSize(handle) : 0;
    if (!FitsDataArea(header_.data_length, size)) return kErrorDiskFull;
    VOwnedHandle data(handle ? handle : gMemoryMgr->NewEmptyHandle());
    if (!data) return kErrorNoMemory;

    const auto last_of_type =
        std::ranges::find(resources_.rbegin(), resources_.rend(), type, &Resource::type);
    // Keeps the list grouped by type. base() of the reverse iterator points just behind the last
    // resource of the type: with types A A B, a new A goes to index 2, before B. A new type goes
    // to the end.
    resources_.insert(last_of_type == resources_.rend() ? resources_.end() : last_of_type.base(),
                      {{type, id, StoredName(name), kChanged, header_.data_length}, std::move(data)});
    header_.data_length += fork_format::kLengthSize + size;
    map_attributes_ |= kMapChanged;
    return kNoError;
}

VError VMacRsrcFork::AddResourceData(std::span<const uint8_t> data, OSType type, int16_t id,
                                     std::wstring_view name) {
    VOwnedHandle copy = VOwnedHandle::FromBytes(data);
    if (!copy) return kErrorNoMemory;
    const VError error = AddResource(copy.Get(), type, id, name);
    // The fork owns the handle now, so the local owner must let go or it would be freed twice.
    // After an error the copy is freed here.
    if (error == kNoError) std::ignore = copy.Detach();
    return error;
}

// The data in the file stay where they are, and data_length does not shrink, hence kMapHasGaps.
// The handle goes with the resource, and the indexes behind it move down by one.
VError VMacRsrcFork::Remove(Found found) {
    if (found.error != kNoError) return found.error;
    resources_.erase(resources_.begin() + found.value);
    map_attributes_ |= kMapChanged | kMapHasGaps;
    return kNoError;
}

VError VMacRsrcFork::SetResourceInfo(VHandle handle, int16_t id, std::wstring_view name) {
    if (IsOpen() && handle && id == kNoResourceID) return kErrorResIDTaken;
    const auto [error, found] = Find(handle);
    if (error != kNoError) return error;
    Resource& resource = resources_[found];
    for (const Resource& other : resources_) {
        // The resource itself is left out, so it may keep its id. With A holding id 1 and B
        // holding id 2, B cannot become 1, but A can become 2.
        const bool counts = &other < &resource || (&other > &resource && other.type == resource.type);
        if (counts && other.id == id) return kErrorResIDTaken;
    }
    resource.id = id;
    resource.name = StoredName(name);
    return kNoError;
}

VError VMacRsrcFork::SetResourceName(OSType type, int16_t id, std::wstring_view name) {
    if (IsOpen() && id == kNoResourceID) return kErrorResIDTaken;
    const auto [error, found] = Find(type, id);
    if (error == kNoError) resources_[found].name = StoredName(name);
    return error;
}

VError VMacRsrcFork::SetResourceAttributes(VHandle handle, uint16_t attributes) {
    const auto [error, found] = Find(handle);
    // Takes 0x0200 as the bit 0x02. Bits are only added, so this cannot clear one, and the low
    // byte is ignored.
    if (error == kNoError) resources_[found].attributes |= attributes >> 8;
    return error;
}

VError VMacRsrcFork::MarkResourceChanged(VHandle handle) {
    return SetResourceAttributes(handle, kChanged << 8);
}

// The data are freed only when nothing went wrong; after any error, kErrorResNotConverted
// included, they stay loaded. The resource remains in the map and can be loaded again.
VError VMacRsrcFork::ReleaseData(Found found) {
    const VError error = found.error != kNoError ? found.error : WriteIfChanged(resources_[found.value]);
    if (error == kNoError) resources_[found.value].data.Reset();
    return error;
}

VError VMacRsrcFork::DetachResource(VHandle handle) {
    const Found found = Find(handle);
    // Passes on a failed search, and carries out a pending reload before the handle leaves the
    // fork.
    VError error = HandOut(found).error;
    if (error == kNoError) error = WriteIfChanged(resources_[found.value]);
    if (error == kNoError) std::ignore = resources_[found.value].data.Detach();
    return error;
}

// Writes whether or not the data are marked as changed, unlike WriteIfChanged.
VError VMacRsrcFork::WriteResource(VHandle handle) {
    const auto [error, found] = Find(handle);
    if (error != kNoError) return error;
    if (!file_->IsOpenForWriting()) return kErrorNotOpenForWriting;
    map_attributes_ |= kMapChanged;
    const VError place_error = Place(resources_[found]);
    return place_error != kNoError ? place_error : WriteResourceData(resources_[found]);
}

// The smallest offset above the resource's own. With offsets 0, 30 and 80, the answer for 0 is 30,
// and for 80 there is none.
std::optional<uint32_t> VMacRsrcFork::GetNextDataOffset(const Resource& resource) const {
    uint32_t next = header_.data_length;
    for (const Resource& other : resources_) {
        if (other.data_offset > resource.data_offset) next = std::min(next, other.data_offset);
    }
    return next < header_.data_length ? std::optional(next) : std::nullopt;
}

VError VMacRsrcFork::Place(Resource& resource) {
    const uint32_t needed = fork_format::kLengthSize + resource.data.Size();
    const std::optional<uint32_t> next = GetNextDataOffset(resource);
    if (next) map_attributes_ |= kMapHasGaps;
    // With offset 0 and the next data at 30, up to 26 bytes fit behind the 4 of the length.
    if (next && *next - resource.data_offset >= needed) return kNoError;

    // The last data stay where they are and move the end of the area with them. Others go to the
    // end: 40 bytes moved to 100 make data_length 100 + 44 + 1 = 145.
    const uint32_t offset = next ? header_.data_length : resource.data_offset;
    if (!FitsDataArea(offset, resource.data.Size())) return kErrorDiskFull;
    resource.data_offset = offset;
    header_.data_length = offset + needed + kSpareByte;
    map_attributes_ |= kMapChanged;
    return kNoError;
}

VError VMacRsrcFork::WriteIfChanged(Resource& resource) {
    if (!resource.data || !(resource.attributes & kChanged)) return kNoError;
    if (!file_->IsOpenForWriting()) return kErrorNotOpenForWriting;
    const uint64_t end = uint64_t{resource.data_offset} + fork_format::kLengthSize + resource.data.Size();
    const bool has_outgrown = end > GetNextDataOffset(resource).value_or(header_.data_length);
    const VError error = has_outgrown ? Place(resource) : kNoError;
    return error != kNoError ? error : WriteResourceData(resource);
}

VError VMacRsrcFork::WriteResourceData(Resource& resource) {
    VByteWriter writer;
    writer.U32(resource.data.Size());
    writer.Bytes(VHandleLock(resource.data).Bytes());
    // Conversion works on this copy, so the handle keeps its native byte order. The length in
    // front is not passed to the converter.
    std::vector<uint8_t> stored = writer.Take();
    const VError conversion =
        ConvertData(kSwapToStored, resource.type, std::span(stored).subspan(fork_format::kLengthSize));
    if (const VError error =
            file_->WriteAt(stored.data(), stored.size(), header_.data_offset + resource.data_offset)) {
        return error;
    }
    resource.attributes &= ~kChanged;
    return conversion;
}

VError VMacRsrcFork::WriteMap() {
    if (!IsOpen()) return kErrorResFileNotOpen;
    if (!(map_attributes_ & kMapChanged)) return kNoError;

    // The data go first, since they may move. Data that no converter knows are written all the same.
    VError result = kNoError;
    // Any error but a missing converter stops here with kMapChanged still set, so a later call
    // tries again.
    for (Resource& resource : resources_) {
        const VError error = WriteIfChanged(resource);
        if (error != kNoError && error != kErrorResNotConverted) return error;
        if (error != kNoError) result = error;
    }

    // Taken after the loop, because Place may have set kMapHasGaps. Memory loses kMapChanged only
    // when all writes have succeeded.
    const auto attributes = static_cast<uint16_t>(map_attributes_ & ~kMapChanged);
    const auto map = fork_format::EncodeMap({attributes, {resources_.begin(), resources_.end()}}, header_);
    if (!map) return kErrorDiskFull;
    // The map begins with a copy of the header.
    if (const VError error = file_->WriteAt(map->data(), fork_format::kHeaderSize, 0)) return error;
    if (const VError error = file_->WriteAt(map->data(), header_.map_length, header_.map_offset))
        return error;
    if (const VError error = file_->SetSize(header_.map_offset + header_.map_length)) return error;
    map_attributes_ = attributes;
    return result;
}

}  // namespace oldpack
