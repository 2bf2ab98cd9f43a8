#pragma once

#include <map>

#include "core/memory/memory_manager.h"
#include "files/resources/resource_block.h"
#include "files/resources/resource_file.h"

namespace oldpack {

/// A resource file in one block of memory (see resource_block.h), which is how an area keeps its
/// properties. A block of either byte order is read; it is written in the native one. Resources are
/// indexed in ascending order of id, and handles are counted: each lookup needs its own release.
class VMemResFile : public VResourceFile_rw {
public:
    enum class Content { kRead, kStartEmpty };

    /// Works on a handle of gMemoryMgr, which stays the caller's and must outlive the file.
    VMemResFile(VHandle block, Content content);
    /// Read-only, over bytes that must outlive the file.
    explicit VMemResFile(std::span<const uint8_t> block);
    /// Writes the changes into the block.
    ~VMemResFile() override;

    [[nodiscard]] bool IsOpen() const override { return open_; }

    VResourceHandle GetResource(OSType type, int16_t id, bool* host_flag = nullptr) override;
    VResourceHandle GetIndResource(OSType type, int32_t index, bool* host_flag = nullptr) override;

    void* LockResource(VResourceHandle resource) override;
    void UnlockResource(VResourceHandle resource) override;
    void ReleaseResource(VResourceHandle resource) override;
    void ReleaseResourceByID(OSType type, int16_t id) override;
    VHandle DetachResource(VResourceHandle resource) override;
    int32_t GetResourceSize(VResourceHandle resource) override;
    bool SetResourceSize(VResourceHandle resource, int32_t size) override;
    int16_t GetResourceIDOfHandle(VResourceHandle resource) override;
    std::wstring GetResourceNameOfHandle(VResourceHandle resource) override;

    bool ResourceExists(OSType type, int16_t id) override;
    int32_t CountResources(OSType type) override;
    int32_t GetResourceSizeByID(OSType type, int16_t id) override;
    std::wstring GetResourceName(OSType type, int16_t id) override;
    int16_t GetIndResourceID(OSType type, int32_t index) override;
    int16_t GetResourceIDForName(OSType type, std::wstring_view name) override;
    std::vector<OSType> GetResourceTypes() override;
    std::vector<int16_t> GetResourceIDs(OSType type) override;
    std::vector<std::wstring> GetResourceNames(OSType type) override;
    /// kNoResourceID when every id is taken.
    int16_t UniqueResourceID(OSType type) override;

    /// An id that is taken is replaced by a free one. Names keep 31 bytes.
    int16_t AddResource(OSType type, int16_t id, std::wstring_view name,
                        std::span<const uint8_t> data) override;
    bool RemoveResource(VResourceHandle resource) override;
    bool RemoveResourceByID(OSType type, int16_t id) override;
    bool RemoveAllResources(OSType type) override;
    void SetResourceName(OSType type, int16_t id, std::wstring_view name) override;
    void WriteResource(VResourceHandle resource) override;
    /// After a failure the block and the resources are as before.
    VError UpdateFile() override;

private:
    struct Record {
        VResourceDescriptor descriptor;
        /// Where the block holds the data; meaningless while `changed`.
        uint32_t offset = 0;
        /// The data in native order while they are in use or changed.
        VOwnedHandle data;
        int32_t users = 0;
        bool changed = false;
    };
    using RecordsByID = std::map<int16_t, Record>;

    [[nodiscard]] bool IsWritable() const { return open_ && block_ != nullptr; }
    void Read(std::span<const uint8_t> block);
    const RecordsByID& RecordsOf(OSType type) const;
    Record* Find(OSType type, int16_t id);
    Record* Find(VResourceHandle resource);
    /// In native order.
    std::vector<uint8_t> CopyData(const Record& record) const;
    /// Answers the data that the record had.
    VOwnedHandle SetData(Record& record, VOwnedHandle data);
    void Release(Record* record);
    bool Remove(Record* record);

    VHandle block_ = nullptr;
    std::span<const uint8_t> read_only_block_;
    uint32_t version_ = kResourceBlockVersion;
    bool open_ = false;
    bool modified_ = false;
    bool other_byte_order_ = false;
    std::map<OSType, RecordsByID> types_;
    std::map<VHandle, Record*> loaded_;
};

}  // namespace oldpack
