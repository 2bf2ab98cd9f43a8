#include "host/package/preference_seeding.h"

#include <optional>

#include "core/byte_reader.h"
#include "files/resources/resource_file.h"

namespace oldpack {
namespace {

std::optional<uint32_t> StampOf(VResourceFile_base& file, std::wstring_view name) {
    const VLockedResource list(file, file.GetNamedResource(kResourceListType, name));
    if (!list) return std::nullopt;
    return VByteReader(list.Bytes(), ByteOrder::kNative).U32();
}

}  // namespace

std::vector<ResourceRange> ReadResourceRanges(std::span<const uint8_t> list) {
    VByteReader reader(list, ByteOrder::kNative);
    reader.Skip(sizeof(uint32_t));
    std::vector<ResourceRange> ranges;
    for (int count = reader.I16(); count > 0; --count) {
        const ResourceRange range = {reader.U32(), reader.I16(), reader.I16()};
        if (!reader.Ok()) break;
        ranges.push_back(range);
    }
    return ranges;
}

void CopyResourceRange(VResourceFile_base& source, VResourceFile_rw& target, const ResourceRange& range) {
    const bool whole_type = range.first_id == ResourceRange::kWholeType;
    if (whole_type) target.RemoveAllResources(range.type);
    for (const int16_t id : source.GetResourceIDs(range.type)) {
        if (!whole_type && (id < range.first_id || id > range.last_id)) continue;
        const std::wstring name = source.GetResourceName(range.type, id);
        if (const VLockedResource resource(source, range.type, id); resource) {
            target.RemoveResourceByID(range.type, id);
            target.AddResource(range.type, id, name, resource.Bytes());
        }
    }
}

void SeedPreferences(VResourceFile_base& source, VResourceFile_rw& preferences, std::wstring_view name) {
    const std::optional<uint32_t> stamp = StampOf(source, name);
    if (!stamp || stamp == StampOf(preferences, name)) return;

    std::vector<ResourceRange> ranges;
    {
        const VLockedResource list(source, source.GetNamedResource(kResourceListType, name));
        preferences.RemoveNamedResource(kResourceListType, name);
        preferences.AddResource(kResourceListType, kNoResourceID, name, list.Bytes());
        ranges = ReadResourceRanges(list.Bytes());
    }
    for (const ResourceRange& range : ranges) CopyResourceRange(source, preferences, range);
    preferences.UpdateFile();
}

}  // namespace oldpack
