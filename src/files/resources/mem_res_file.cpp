/*
 * Keeps a set of resources in one memory block. Reading indexes the records by type and id but
 * leaves their data in place, at remembered offsets. A lookup copies the data into a handle of
 * their own, in native order, and hands that out; loaded_ leads from the handle back to the
 * record. Edits touch just the index and these handles until UpdateFile, called directly or by the
 * destructor, builds the whole block anew.
 */
#include "files/resources/mem_res_file.h"

#include "abi/color_icon.h"
#include "core/byte_reader.h"
#include "core/byte_writer.h"
#include "files/resources/resource_names.h"
#include "files/resources/swap_resource.h"
#include "values/intl/intl_manager.h"

namespace oldpack {
namespace {

constexpr size_t kRecordAlignment = 4;

VResourceDescriptor ReadDescriptor(VByteReader& reader) {
    VResourceDescriptor descriptor;
    descriptor.type = reader.U32();
    std::ranges::copy(reader.Bytes(sizeof descriptor.name), descriptor.name);
    descriptor.length = reader.U32();
    descriptor.id = reader.I16();
    std::ranges::copy(reader.Bytes(sizeof descriptor.reserved), descriptor.reserved);
    return descriptor;
}

// Writes the memory image, which matches the stored form because the writer is native and the
// structs have no padding: 4 + 32 + 4 + 2 + 2 make the 44 bytes of a descriptor.
template <class Record>
void WriteRaw(VByteWriter& writer, const Record& record) {
    writer.Bytes({reinterpret_cast<const uint8_t*>(&record), sizeof record});
}

}  // namespace

VMemResFile::VMemResFile(VHandle block, Content content) : block_(block) {
    if (!block) return;
    if (content == Content::kRead) {
        // The lock ends when Read returns, which is enough: Read keeps offsets and no pointers.
        Read(VHandleLock(block).Bytes());
    } else {
        // Starting empty counts as a change, so UpdateFile replaces whatever the block held, if
        // only by a header.
        open_ = modified_ = true;
    }
}

VMemResFile::VMemResFile(std::span<const uint8_t> block) : read_only_block_(block) {
    Read(block);
}

VMemResFile::~VMemResFile() {
    VMemResFile::UpdateFile();
}

void VMemResFile::Read(std::span<const uint8_t> block) {
    VByteReader reader(block, ByteOrder::kNative);
    const uint32_t magic = reader.U32();
    other_byte_order_ = magic == ByteSwapped(kResourceBlockMagic);
    if (other_byte_order_) reader.SetOrder(ByteOrder::kBigEndian);
    version_ = reader.U32();
    uint32_t count = reader.U32();
    open_ = reader.Ok() && (magic == kResourceBlockMagic || other_byte_order_);

    // A record that runs past the end stops the reading; those before it are kept.
    for (; open_ && count > 0 && !reader.AtEnd(); --count) {
        if (reader.U32() != kResourceRecordMarker) continue;
        const VResourceDescriptor descriptor = ReadDescriptor(reader);
        const auto offset = static_cast<uint32_t>(reader.Position());
        if (!reader.Skip(descriptor.length)) break;
        // Of two records with the same type and id, the first is kept.
        types_[descriptor.type].try_emplace(descriptor.id, Record{descriptor, offset, {}});
        modified_ = true;
        reader.Align(kRecordAlignment);
    }
}

// Builds the new block in a separate buffer, because CopyData still reads unloaded data from the
// old one at the old offsets. Offsets and flags change only once the handle has its new size, so a
// later call can try again after a failure.
VError VMemResFile::UpdateFile() {
    if (!open_) return kErrorResFileNotOpen;
    if (!IsWritable() || !modified_) return kNoError;

    VByteWriter writer(ByteOrder::kNative);
    WriteRaw(writer, VResourceBlockHeader{.version = version_});
    std::vector<std::pair<Record*, uint32_t>> new_offsets;
    for (auto type = types_.rbegin(); type != types_.rend(); ++type) {
        for (auto entry = type->second.rbegin(); entry != type->second.rend(); ++entry) {
            Record& record = entry->second;
            writer.U32(kResourceRecordMarker);
            WriteRaw(writer, record.descriptor);
            // The header takes 12 bytes, the marker 4 and the descriptor 44, so the first record's
            // data start at 60; if they are 5 bytes long, the next marker stands at 68.
            new_offsets.emplace_back(&record, writer.Size());
            writer.Bytes(CopyData(record));
            writer.Align(kRecordAlignment);
        }
    }
    writer.Patch<uint32_t>(offsetof(VResourceBlockHeader, record_count), new_offsets.size());

    if (!gMemoryMgr->SetHandleSize(block_, writer.Size())) return kErrorNoMemory;
    std::ranges::copy(writer.View(), VHandleLock(block_).Data());
    for (const auto& [record, offset] : new_offsets) record->offset = offset;
    // The block is native from here on; with the flag still set, CopyData would swap the data
    // again.
    modified_ = other_byte_order_ = false;
    return kNoError;
}

std::vector<uint8_t> VMemResFile::CopyData(const Record& record) const {
    const VHandleLock lock(record.data ? record.data.Get() : block_);
    VByteReader source(record.data || block_ ? lock.Bytes() : read_only_block_);
    if (!record.data) source.Seek(record.offset);
    std::vector<uint8_t> data(record.descriptor.length);
    std::ranges::copy(source.Bytes(data.size()), data.begin());
    if (record.data || !other_byte_order_) return data;

    // The procedure set for this file goes first, and the first to answer true ends the search. If
    // neither does, the data are passed on as stored.
    for (VSwapProc swap : {GetSwapProc(), SwapRsrcProc}) {
        if (swap &&
            swap(kSwapToNative, record.descriptor.type, static_cast<int32_t>(data.size()), data.data()))
            break;
    }
    return data;
}

// Answers a shared empty map for an unknown type, so that a query does not add the type to types_.
const VMemResFile::RecordsByID& VMemResFile::RecordsOf(OSType type) const {
    static const RecordsByID kNone;
    const auto records = types_.find(type);
    return records == types_.end() ? kNone : records->second;
}

VMemResFile::Record* VMemResFile::Find(OSType type, int16_t id) {
    return RecordsOf(type).contains(id) ? &types_.at(type).at(id) : nullptr;
}

VMemResFile::Record* VMemResFile::Find(VResourceHandle resource) {
    const auto loaded = loaded_.find(reinterpret_cast<VHandle>(resource));
    return loaded == loaded_.end() ? nullptr : loaded->second;
}

// Keeps loaded_ in step with record.data, so the data must not be replaced in any other way. Null
// is not entered, and thus finds no record. The pointers stay valid as other records come and go,
// because std::map does not move its elements.
VOwnedHandle VMemResFile::SetData(Record& record, VOwnedHandle data) {
    loaded_.erase(record.data.Get());
    if (data) loaded_[data.Get()] = &record;
    return std::exchange(record.data, std::move(data));
}

// The first lookup loads the data; later ones answer the same handle and add a user, so after two
// lookups one release leaves the data loaded. If no handle can be made, no user is counted.
VResourceHandle VMemResFile::GetResource(OSType type, int16_t id, bool* host_flag) {
    if (host_flag) *host_flag = false;
    Record* record = Find(type, id);
    if (!record) return nullptr;
    if (!record->data) SetData(*record, VOwnedHandle::FromBytes(CopyData(*record)));
    if (record->data) ++record->users;
    return reinterpret_cast<VResourceHandle>(record->data.Get());
}

VResourceHandle VMemResFile::GetIndResource(OSType type, int32_t index, bool* host_flag) {
    return GetResource(type, GetIndResourceID(type, index), host_flag);
}

void* VMemResFile::LockResource(VResourceHandle resource) {
    const Record* record = Find(resource);
    return record ? gMemoryMgr->LockHandle(record->data.Get()) : nullptr;
}

void VMemResFile::UnlockResource(VResourceHandle resource) {
    if (const Record* record = Find(resource)) gMemoryMgr->UnlockHandle(record->data.Get());
}

// Unchanged data can be read from the block again, so they go with the last user; changed data
// stay for UpdateFile. The count stops at 0 because a release by id also reaches records that are
// not handed out.
void VMemResFile::Release(Record* record) {
    if (!record) return;
    record->users = std::max(record->users - 1, 0);
    if (record->users == 0 && !record->changed) SetData(*record, {});
}

void VMemResFile::ReleaseResource(VResourceHandle resource) {
    Release(Find(resource));
}

void VMemResFile::ReleaseResourceByID(OSType type, int16_t id) {
    Release(Find(type, id));
}

// Ends one use, as a release does. If the data are changed or another user remains, the caller
// gets a duplicate; otherwise it gets the handle itself, and the next lookup loads the resource
// afresh.
VHandle VMemResFile::DetachResource(VResourceHandle resource) {
    Record* record = Find(resource);
    if (!record) return nullptr;
    record->users = std::max(record->users - 1, 0);
    const bool still_needed = record->changed || record->users > 0;
    VOwnedHandle data =
        still_needed ? VOwnedHandle(gMemoryMgr->DuplicateHandle(record->data.Get())) : SetData(*record, {});
    if (record->descriptor.type != kColorIconType) return data.Detach();
    return VOwnedHandle::FromBytes(WidenColorIcon(VHandleLock(data).Bytes())).Detach();
}

int32_t VMemResFile::GetResourceSize(VResourceHandle resource) {
    const Record* record = Find(resource);
    return record ? static_cast<int32_t>(record->data.Size()) : 0;
}

bool VMemResFile::SetResourceSize(VResourceHandle resource, int32_t size) {
    Record* record = IsWritable() ? Find(resource) : nullptr;
    if (!record || size < 0) return false;
    const bool resized = gMemoryMgr->SetHandleSizeClear(record->data.Get(), size);
    // Also done after a failed resize: the length comes from the handle, so it fits the data
    // either way.
    WriteResource(resource);
    return resized;
}

int16_t VMemResFile::GetResourceIDOfHandle(VResourceHandle resource) {
    const Record* record = Find(resource);
    return record ? record->descriptor.id : open_ ? kNoResourceID : 0;
}

std::wstring VMemResFile::GetResourceNameOfHandle(VResourceHandle resource) {
    const Record* record = Find(resource);
    return record ? ReadCountedName(record->descriptor.name) : std::wstring();
}

bool VMemResFile::ResourceExists(OSType type, int16_t id) {
    return Find(type, id) != nullptr;
}

int32_t VMemResFile::CountResources(OSType type) {
    return static_cast<int32_t>(RecordsOf(type).size());
}

int32_t VMemResFile::GetResourceSizeByID(OSType type, int16_t id) {
    const Record* record = Find(type, id);
    return record ? static_cast<int32_t>(record->descriptor.length) : 0;
}

std::wstring VMemResFile::GetResourceName(OSType type, int16_t id) {
    const Record* record = Find(type, id);
    return record ? ReadCountedName(record->descriptor.name) : std::wstring();
}

// With the ids 5, 128 and 200, index 2 goes one step from the start to 128, while 0 and 4 give
// kNoResourceID.
int16_t VMemResFile::GetIndResourceID(OSType type, int32_t index) {
    if (index < 1 || index > CountResources(type)) return kNoResourceID;
    return std::next(RecordsOf(type).begin(), index - 1)->first;
}

// When several resources share the name, the lowest id wins.
int16_t VMemResFile::GetResourceIDForName(OSType type, std::wstring_view name) {
    for (const auto& [id, record] : RecordsOf(type)) {
        if (GetDefaultIntlMgr().CompareUniText(ReadCountedName(record.descriptor.name), name,
                                               CaseMode::kIgnore) == 0)
            return id;
    }
    return kNoResourceID;
}

std::vector<OSType> VMemResFile::GetResourceTypes() {
    std::vector<OSType> types;
    for (const auto& [type, records] : types_) types.push_back(type);
    return types;
}

std::vector<int16_t> VMemResFile::GetResourceIDs(OSType type) {
    std::vector<int16_t> ids;
    for (const auto& [id, record] : RecordsOf(type)) ids.push_back(id);
    return ids;
}

std::vector<std::wstring> VMemResFile::GetResourceNames(OSType type) {
    std::vector<std::wstring> names;
    for (const auto& [id, record] : RecordsOf(type)) names.push_back(ReadCountedName(record.descriptor.name));
    return names;
}

int16_t VMemResFile::UniqueResourceID(OSType type) {
    if (!open_) return 0;
    return types_.empty() ? 1 : DrawFreeResourceID(1, [&](int16_t id) { return ResourceExists(type, id); });
}

// Settles the id and copies the data before touching types_, so a failure leaves no empty entry
// there. The new record has no users; `changed` is what keeps its data loaded.
int16_t VMemResFile::AddResource(OSType type, int16_t id, std::wstring_view name,
                                 std::span<const uint8_t> data) {
    if (!IsWritable()) return kNoResourceID;
    if (id == kNoResourceID || ResourceExists(type, id)) id = UniqueResourceID(type);
    VOwnedHandle copy = VOwnedHandle::FromBytes(data);
    if (id == kNoResourceID || !copy) return kNoResourceID;

    Record& record = types_[type][id];
    record.descriptor = {.type = type, .length = copy.Size(), .id = id};
    WriteCountedName(record.descriptor.name, name);
    SetData(record, std::move(copy));
    record.changed = modified_ = true;
    return id;
}

// SetData must come first, to take the handle out of loaded_ while the record exists. The
// descriptor is copied because erasing destroys the record. A type left without records goes too,
// or GetResourceTypes would still list it.
bool VMemResFile::Remove(Record* record) {
    if (!record || !IsWritable()) return false;
    SetData(*record, {});
    const VResourceDescriptor removed = record->descriptor;
    types_.at(removed.type).erase(removed.id);
    if (types_.at(removed.type).empty()) types_.erase(removed.type);
    modified_ = true;
    return true;
}

bool VMemResFile::RemoveResource(VResourceHandle resource) {
    return Remove(Find(resource));
}

bool VMemResFile::RemoveResourceByID(OSType type, int16_t id) {
    return Remove(Find(type, id));
}

bool VMemResFile::RemoveAllResources(OSType type) {
    // The ids are a copy, so erasing records does not disturb the loop.
    for (int16_t id : GetResourceIDs(type)) RemoveResourceByID(type, id);
    return IsWritable();
}

void VMemResFile::SetResourceName(OSType type, int16_t id, std::wstring_view name) {
    Record* record = IsWritable() ? Find(type, id) : nullptr;
    if (!record) return;
    WriteCountedName(record->descriptor.name, name);
    // `changed` stays as it is, since unloaded data are still to be read from the block.
    modified_ = true;
}

void VMemResFile::WriteResource(VResourceHandle resource) {
    Record* record = IsWritable() ? Find(resource) : nullptr;
    if (!record) return;
    // CopyData goes by this length, so it has to follow the handle's size before the next
    // UpdateFile.
    record->descriptor.length = record->data.Size();
    record->changed = modified_ = true;
}

}  // namespace oldpack
