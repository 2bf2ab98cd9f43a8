#pragma once

#include <memory>

#include "core/memory/memory_manager.h"
#include "core/ref_countable.h"
#include "files/resources/fork_format.h"
#include "files/resources/resource_file.h"

namespace oldpack {

class VFile;

/// The answer of a fork: `value` means something only when `error` is kNoError.
template <class T>
struct VForkResult {
    VError error = kNoError;
    T value = {};
};

struct VResourceInfo {
    OSType type = 0;
    int16_t id = kNoResourceID;
    std::wstring name;
};

std::vector<int16_t> IDsOf(std::span<const VResourceInfo> infos);
std::vector<std::wstring> NamesOf(std::span<const VResourceInfo> infos);

/// One open resource file in the layout of fork_format.h.
///
/// The map is read once; data are loaded on first use, converted to native byte order and kept in
/// handles of gMemoryMgr that stay the fork's. A fork whose map could not be read answers
/// kErrorResFileNotOpen to everything. Indexes count from 1, in the order of the file.
class VMacRsrcFork : public VObject, public IRefCountable {
public:
    /// Bits of a resource's attributes.
    static constexpr uint8_t kReload = 0x01;
    static constexpr uint8_t kChanged = 0x02;
    /// Bits of the map's attributes.
    static constexpr uint16_t kMapChanged = 0x20;
    static constexpr uint16_t kMapHasGaps = 0x40;

    /// The file must be open.
    VMacRsrcFork(std::unique_ptr<VFile> file, int16_t ref_num);
    /// Writes the map if it has changed.
    ~VMacRsrcFork() override;

    [[nodiscard]] bool IsOpen() const { return file_ != nullptr; }
    [[nodiscard]] int16_t GetRefNum() const { return ref_num_; }
    [[nodiscard]] uint16_t GetMapAttributes() const { return map_attributes_; }
    void SetMapAttributes(uint16_t attributes) { map_attributes_ = attributes; }
    /// The second converter is asked when the first does not know a type. Both answer the one replaced.
    VSwapProc SetConverter(VSwapProc converter) { return std::exchange(converters_[0], converter); }
    VSwapProc SetSecondConverter(VSwapProc converter) { return std::exchange(converters_[1], converter); }

    // Queries of the map; they load nothing.

    [[nodiscard]] std::vector<OSType> GetTypes() const;
    [[nodiscard]] VForkResult<int32_t> CountTypes() const;
    [[nodiscard]] VForkResult<OSType> GetIndType(int32_t index) const;
    [[nodiscard]] VForkResult<int32_t> CountResources(OSType type) const;
    [[nodiscard]] std::vector<VResourceInfo> ListResources(OSType type) const;
    [[nodiscard]] std::vector<int16_t> GetResourceIDs(OSType type) const;
    /// One name for each resource. Resources without a name have an empty text, and come last.
    [[nodiscard]] std::vector<std::wstring> GetResourceNames(OSType type) const;
    [[nodiscard]] bool HasResource(OSType type, int16_t id) const;
    [[nodiscard]] bool OwnsHandle(VHandle handle) const;
    /// kNoResourceID when the fork is not open or no id is left.
    [[nodiscard]] int16_t NewUniqueID(OSType type) const;
    [[nodiscard]] VForkResult<int16_t> GetIndResourceID(OSType type, int32_t index) const;
    [[nodiscard]] VForkResult<int16_t> GetResourceIDByName(OSType type, std::wstring_view name) const;
    /// With the name as a counted string in Mac Roman.
    [[nodiscard]] VForkResult<int16_t> GetResourceIDByPName(OSType type, const uint8_t* name) const;
    [[nodiscard]] VForkResult<std::wstring> GetResourceName(OSType type, int16_t id) const;
    [[nodiscard]] VForkResult<VResourceInfo> GetResourceInfo(VHandle handle) const;
    [[nodiscard]] VForkResult<uint16_t> GetResourceAttributes(VHandle handle) const;
    VForkResult<uint32_t> GetResourceSize(VHandle handle);
    VForkResult<uint32_t> GetResourceSizeByID(OSType type, int16_t id);

    // Loading. A type that no converter knows is not handed out: kErrorResNotConverted.

    VForkResult<VHandle> GetResource(OSType type, int16_t id) { return HandOut(Find(type, id)); }
    VForkResult<VHandle> GetIndResource(OSType type, int32_t index) { return HandOut(FindNth(type, index)); }
    VForkResult<VHandle> GetNamedResource(OSType type, std::wstring_view name) {
        return HandOut(FindNamed(type, name));
    }
    VError LoadResource(VHandle handle) { return HandOut(Find(handle)).error; }
    /// Releasing or detaching a resource writes its data first if they have changed.
    VError ReleaseResource(VHandle handle) { return ReleaseData(Find(handle)); }
    VError ReleaseResourceByID(OSType type, int16_t id) { return ReleaseData(Find(type, id)); }
    VError DetachResource(VHandle handle);

    // Changes that mark the map as changed, so that they are written with it.

    /// On success the fork owns the handle; null stands for no bytes.
    VError AddResource(VHandle handle, OSType type, int16_t id, std::wstring_view name = {});
    VError AddResourceData(std::span<const uint8_t> data, OSType type, int16_t id,
                           std::wstring_view name = {});
    /// Writes the data now, at the end of the data area if they have outgrown their place.
    VError WriteResource(VHandle handle);
    VError RemoveResource(VHandle handle) { return Remove(Find(handle)); }
    VError RemoveResourceByID(OSType type, int16_t id) { return Remove(Find(type, id)); }
    VError RemoveIndResource(OSType type, int32_t index) { return Remove(FindNth(type, index)); }
    VError RemoveNamedResource(OSType type, std::wstring_view name) { return Remove(FindNamed(type, name)); }

    // Changes that do not mark the map as changed: they reach the file only along with one that does.

    /// The id must be free in the resource's type and in every type before it.
    VError SetResourceInfo(VHandle handle, int16_t id, std::wstring_view name);
    VError SetResourceName(OSType type, int16_t id, std::wstring_view name);
    /// Adds the bits of the high byte.
    VError SetResourceAttributes(VHandle handle, uint16_t attributes);
    VError MarkResourceChanged(VHandle handle);

    /// Writes the changed data and the map, if that is marked as changed.
    VError WriteMap();

private:
    struct Resource : fork_format::Reference {
        VOwnedHandle data;
    };
    /// An index into `resources_`, or the reason why there is none.
    using Found = VForkResult<size_t>;

    bool ReadMap();
    [[nodiscard]] Found Find(OSType type, int16_t id) const;
    [[nodiscard]] Found Find(VHandle handle) const;
    [[nodiscard]] Found FindNth(OSType type, int32_t index) const;
    [[nodiscard]] Found FindNamed(OSType type, std::wstring_view name) const;
    template <class Predicate>
    Found FindInType(OSType type, VError if_missing, Predicate matches) const;

    VForkResult<VHandle> HandOut(Found found);
    VForkResult<uint32_t> GetSize(Found found);
    VForkResult<uint32_t> ReadLength(const Resource& resource);
    VError LoadResourceData(Resource& resource);
    VError ConvertData(uint8_t direction, OSType type, std::span<uint8_t> data) const;

    VError ReleaseData(Found found);
    VError Remove(Found found);
    /// The offset of the data that follow; nothing for the last in the data area.
    [[nodiscard]] std::optional<uint32_t> GetNextDataOffset(const Resource& resource) const;
    /// Finds room for the data, where they overlap no others.
    VError Place(Resource& resource);
    VError WriteIfChanged(Resource& resource);
    VError WriteResourceData(Resource& resource);

    std::unique_ptr<VFile> file_;
    int16_t ref_num_;
    VSwapProc converters_[2] = {};
    fork_format::Header header_;
    uint16_t map_attributes_ = 0;
    /// Grouped by type.
    std::vector<Resource> resources_;
};

}  // namespace oldpack
