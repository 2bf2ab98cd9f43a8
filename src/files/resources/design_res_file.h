#pragma once

#include <set>

#include "abi/mac_layer/resources.h"
#include "abi/service_record.h"
#include "abi/services.h"
#include "files/resources/resource_file.h"

namespace oldpack {

/// The resources that the host keeps in the design of the open database. Every operation is a request
/// to the host, and the handles are the emulation layer's.
class VDesignResFile : public VResourceFile_rw {
public:
    static constexpr int16_t kNoDesign = -1;

    /// Wraps the references that the host reported, and leaves the file open.
    VDesignResFile(int16_t design, mac::ResFileRef layer_file) : design_(design), layer_file_(layer_file) {}
    /// A file made from a `host_file` is opened by the host, and closed in the end.
    explicit VDesignResFile(uint64_t host_file);
    VDesignResFile(uint64_t host_file, uint32_t first, uint32_t second);
    ~VDesignResFile() override;

    [[nodiscard]] mac::ResFileRef GetLayerRefNum() const { return layer_file_; }
    [[nodiscard]] bool IsOpen() const override { return HasDesign() && layer_file_ != mac::kNoResFile; }

    VResourceHandle GetResource(OSType type, int16_t id, bool* host_flag = nullptr) override;
    VResourceHandle GetIndResource(OSType type, int32_t index, bool* host_flag = nullptr) override;
    VResourceHandle GetNamedResource(OSType type, std::wstring_view name, bool* host_flag = nullptr) override;
    /// The host gets the text as a name, whatever it looks like.
    VResourceHandle GetResourceByNameOrID(OSType type, std::wstring_view text,
                                          bool* host_flag = nullptr) override;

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
    /// 0 when the index names no resource.
    int16_t GetIndResourceID(OSType type, int32_t index) override;
    int16_t GetResourceIDForName(OSType type, std::wstring_view name) override;
    std::vector<OSType> GetResourceTypes() override;
    std::vector<int16_t> GetResourceIDs(OSType type) override;
    std::vector<std::wstring> GetResourceNames(OSType type) override;
    int16_t UniqueResourceID(OSType type) override;

    void PushCurrentFile() override;
    void PopCurrentFile() override;

    int16_t AddResource(OSType type, int16_t id, std::wstring_view name,
                        std::span<const uint8_t> data) override;
    bool RemoveResource(VResourceHandle resource) override;
    bool RemoveResourceByID(OSType type, int16_t id) override;
    bool RemoveNamedResource(OSType type, std::wstring_view name) override;
    bool RemoveAllResources(OSType type) override;
    void SetResourceName(OSType type, int16_t id, std::wstring_view name) override;
    void WriteResource(VResourceHandle resource) override;
    VError UpdateFile() override;

    /// Tells the host of a resource's type, id and name, without naming a file.
    static void SendService415(OSType type, int16_t id, std::wstring_view name);

private:
    class Request;

    [[nodiscard]] bool HasDesign() const { return design_ != kNoDesign; }
    void Open(Service service, ServiceRecord& record);
    VResourceHandle HandOut(Request& request, Service service, bool* host_flag);
    VResourceHandle FindWithoutLoading(OSType type, int16_t id);
    /// Gives a tracked handle the extra release that the host expects for it.
    void Untrack(VResourceHandle resource);

    int16_t design_ = kNoDesign;
    mac::ResFileRef layer_file_ = mac::kNoResFile;
    bool owns_file_ = false;
    std::vector<int16_t> saved_designs_;
    /// The handles for which the host was asked for its flag and answered false.
    std::set<VResourceHandle> tracked_;
};

}  // namespace oldpack
