#pragma once

// The layout of a resource file: a header, a data area and a map, all big-endian. The resource compiler and
// the emulation layer use it as well as the plug-in, so this header needs nothing to be linked.

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "abi/four_cc.h"
#include "core/byte_reader.h"
#include "core/byte_writer.h"

namespace oldpack::fork_format {

inline constexpr uint32_t kHeaderSize = 16;
inline constexpr uint32_t kDefaultDataOffset = 256;
/// Each resource's data follow a length of this many bytes.
inline constexpr uint32_t kLengthSize = 4;
/// Offsets into the data area have 24 bits.
inline constexpr uint32_t kDataAreaLimit = 1 << 24;

inline constexpr uint32_t kMapAttributesOffset = 22;
inline constexpr uint32_t kTypeListOffset = 28;
inline constexpr uint32_t kTypeCountSize = 2;
inline constexpr uint32_t kTypeEntrySize = 8;
inline constexpr uint32_t kReferenceSize = 12;
inline constexpr uint16_t kNoName = 0xFFFF;

struct Header {
    uint32_t data_offset = kDefaultDataOffset;
    uint32_t map_offset = kDefaultDataOffset;
    uint32_t data_length = 0;
    uint32_t map_length = 0;
};

/// What the map says about one resource.
struct Reference {
    OSType type = 0;
    int16_t id = 0;
    /// In Mac Roman; empty for none.
    std::string name;
    uint8_t attributes = 0;
    /// Where the length in front of the resource's data lies, from the start of the data area.
    uint32_t data_offset = 0;
};

struct Map {
    uint16_t attributes = 0;
    /// The file lists them by type, and the types in the order of their first appearance here.
    std::vector<Reference> references;
};

/// A resource with its data as the file stores them.
struct Resource : Reference {
    std::vector<uint8_t> data;
};

/// Nothing unless the map lies within a file of `file_size` bytes.
inline std::optional<Header> DecodeHeader(std::span<const uint8_t> bytes, uint64_t file_size) {
    VByteReader reader(bytes);
    const Header header{reader.U32(), reader.U32(), reader.U32(), reader.U32()};
    if (!reader.Ok() || uint64_t{header.map_offset} + header.map_length > file_size) return std::nullopt;
    return header;
}

inline void EncodeHeader(const Header& header, VByteWriter& writer) {
    for (uint32_t value : {header.data_offset, header.map_offset, header.data_length, header.map_length}) {
        writer.U32(value);
    }
}

/// A name that does not lie wholly inside the name list counts as none.
inline Reference DecodeReference(OSType type, VByteReader& reader, VByteReader names) {
    const int16_t id = reader.I16();
    const uint16_t name_offset = reader.U16();
    const uint32_t placement = reader.U32();
    reader.Skip(sizeof(uint32_t));
    const bool named = name_offset != kNoName && names.Seek(name_offset);
    return {type, id, std::string(named ? names.CountedString() : ""),
            static_cast<uint8_t>(placement / kDataAreaLimit), placement % kDataAreaLimit};
}

/// Nothing when the map is damaged.
inline std::optional<Map> DecodeMap(std::span<const uint8_t> bytes) {
    VByteReader reader(bytes);
    reader.Seek(kMapAttributesOffset);
    Map map{reader.U16(), {}};
    const uint16_t type_list = reader.U16();
    const uint16_t name_list = reader.U16();
    const VByteReader names = reader.SectionAt(name_list, bytes.size() - name_list);
    reader.Seek(type_list);
    const auto type_count = static_cast<uint16_t>(reader.U16() + 1);
    if (!names.Ok() || !reader.Require(type_count, kTypeEntrySize)) return std::nullopt;

    for (uint16_t i = 0; i < type_count; ++i) {
        const OSType type = reader.U32();
        const auto count = static_cast<uint16_t>(reader.U16() + 1);
        VByteReader list = reader.SectionAt(type_list + reader.U16(), count * kReferenceSize);
        // Lists that overlap could otherwise make a small map stand for millions of resources.
        if (!list.Ok() || map.references.size() + count > bytes.size() / kReferenceSize) return std::nullopt;
        while (!list.AtEnd()) map.references.push_back(DecodeReference(type, list, names));
    }
    return map;
}

/// The distinct types of a range of references, in the order of their first appearance.
template <class References>
std::vector<OSType> TypesOf(const References& references) {
    std::vector<OSType> types;
    for (const Reference& reference : references) {
        if (std::ranges::find(types, reference.type) == types.end()) types.push_back(reference.type);
    }
    return types;
}

/// The map of a file whose data area `header` describes; fills in the header's other two fields. Nothing
/// when an offset does not fit its field.
inline std::optional<std::vector<uint8_t>> EncodeMap(const Map& map, Header& header) {
    const std::vector<OSType> types = TypesOf(map.references);
    const size_t first_list = kTypeCountSize + types.size() * kTypeEntrySize;
    VByteWriter type_entries, lists, names;
    for (OSType type : types) {
        type_entries.U32(type);
        type_entries.U16(std::ranges::count(map.references, type, &Reference::type) - 1);
        type_entries.U16(first_list + lists.Size());
        for (const Reference& reference : map.references) {
            if (reference.type != type) continue;
            const bool named = !reference.name.empty();
            if (reference.data_offset >= kDataAreaLimit || (named && names.Size() >= kNoName)) return {};
            lists.I16(reference.id);
            lists.U16(named ? names.Size() : kNoName);
            lists.U32(reference.attributes * kDataAreaLimit + reference.data_offset);
            lists.U32(0);
            if (named) names.CountedString(reference.name);
        }
    }
    const size_t name_list = kTypeListOffset + first_list + lists.Size();
    if (name_list > UINT16_MAX) return {};
    header.map_offset = header.data_offset + header.data_length;
    header.map_length = name_list + names.Size();

    VByteWriter writer;
    EncodeHeader(header, writer);
    writer.Zeros(kMapAttributesOffset - kHeaderSize);
    writer.U16(map.attributes);
    writer.U16(kTypeListOffset);
    writer.U16(name_list);
    writer.U16(types.size() - 1);
    for (const VByteWriter* part : {&type_entries, &lists, &names}) writer.Bytes(part->View());
    return writer.Take();
}

/// Every resource of a whole file; nothing when it is damaged.
inline std::optional<std::vector<Resource>> DecodeFile(std::span<const uint8_t> file) {
    const std::optional<Header> header = DecodeHeader(file, file.size());
    if (!header) return std::nullopt;
    const std::optional<Map> map = DecodeMap(file.subspan(header->map_offset, header->map_length));
    if (!map) return std::nullopt;

    std::vector<Resource> resources;
    size_t total_size = 0;
    VByteReader reader(file);
    for (const Reference& reference : map->references) {
        reader.Seek(size_t{header->data_offset} + reference.data_offset);
        const std::span<const uint8_t> data = reader.Bytes(reader.U32());
        total_size += data.size();
        if (!reader.Ok() || total_size > file.size()) return std::nullopt;
        resources.push_back({reference, {data.begin(), data.end()}});
    }
    return resources;
}

/// A whole file, laid out afresh; nothing when the resources exceed the limits of the format.
inline std::optional<std::vector<uint8_t>> EncodeFile(std::span<const Resource> resources) {
    Map map;
    VByteWriter data;
    for (const Resource& resource : resources) {
        map.references.push_back(resource);
        map.references.back().data_offset = data.Size();
        data.U32(resource.data.size());
        data.Bytes(resource.data);
    }
    Header header{.data_length = static_cast<uint32_t>(data.Size())};
    const std::optional<std::vector<uint8_t>> map_bytes = EncodeMap(map, header);
    if (!map_bytes) return std::nullopt;

    VByteWriter file;
    EncodeHeader(header, file);
    file.Zeros(header.data_offset - kHeaderSize);
    file.Bytes(data.View());
    file.Bytes(*map_bytes);
    return file.Take();
}

}  // namespace oldpack::fork_format
