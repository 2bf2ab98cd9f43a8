#pragma once

#include "abi/mac_layer/resources.h"
#include "files/resources/resource_file.h"

namespace oldpack {

class VPath;

/// Makes a file of the emulation layer the current one for a scope; kNoResFile changes nothing.
class StResFileSetter {
public:
    explicit StResFileSetter(mac::ResFileRef file);
    ~StResFileSetter();
    StResFileSetter(const StResFileSetter&) = delete;
    StResFileSetter& operator=(const StResFileSetter&) = delete;

private:
    mac::ResFileRef previous_;
};

/// A resource file kept by the emulation layer's resource manager. Its handles are the layer's. No
/// operation but PushCurrentFile and PopCurrentFile changes the layer's current file. Lookups may go on
/// to other files; adding, renaming and removing by id never do.
class VMacResFile_mac : public VResourceFile_rw {
public:
    enum class IfMissing { kFail, kCreate };

    /// Wraps a file that is open already, and leaves it open.
    explicit VMacResFile_mac(mac::ResFileRef file = mac::kNoResFile) : file_(file) {}
    /// Opens the file that GetResourceFilePath names, and closes it in the end. Test IsOpen.
    VMacResFile_mac(std::wstring_view path, IfMissing if_missing);
    VMacResFile_mac(const VPath& path, IfMissing if_missing);
    /// Writes the changes.
    ~VMacResFile_mac() override;

    /// The path with ".RSR" in place of an extension of up to three characters.
    static std::wstring GetResourceFilePath(std::wstring_view path);

    /// Keeps lookups from going on beyond this file.
    void SetOneFileOnly(bool one_file_only) { one_file_only_ = one_file_only; }
    /// Lets go of the file as the destructor does and wraps another that is open already.
    void SetRefNum(mac::ResFileRef file);
    [[nodiscard]] mac::ResFileRef GetRefNum() const { return file_; }

    [[nodiscard]] bool IsOpen() const override { return file_ != mac::kNoResFile; }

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
    int16_t UniqueResourceID(OSType type) override;

    void PushCurrentFile() override;
    void PopCurrentFile() override;

    /// Replaces a resource that has the id already.
    int16_t AddResource(OSType type, int16_t id, std::wstring_view name,
                        std::span<const uint8_t> data) override;
    bool RemoveResource(VResourceHandle resource) override;
    bool RemoveResourceByID(OSType type, int16_t id) override;
    bool RemoveAllResources(OSType type) override;
    void SetResourceName(OSType type, int16_t id, std::wstring_view name) override;
    void WriteResource(VResourceHandle resource) override;
    VError UpdateFile() override;

private:
    void Open(std::wstring_view path, IfMissing if_missing);
    void Close();

    // The layer's lookups in the form that the one-file setting asks for. The file must be current.
    mac::Handle Find(OSType type, int16_t id) const;
    mac::Handle FindByIndex(OSType type, int32_t index) const;
    /// What the layer tells of every resource of the type, in index order.
    std::vector<mac::ResInfo> GetInfos(OSType type);

    mac::ResFileRef file_ = mac::kNoResFile;
    bool owns_file_ = false;
    bool one_file_only_ = false;
    std::vector<mac::ResFileRef> saved_files_;
};

/// The platform's kind of writable resource file: the class that the rest of the plug-in creates.
class VMacResFile : public VMacResFile_mac {
public:
    using VMacResFile_mac::VMacResFile_mac;
};

}  // namespace oldpack
