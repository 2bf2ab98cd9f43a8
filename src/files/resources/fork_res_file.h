#pragma once

#include "files/resources/resource_manager.h"

namespace oldpack {

/// The reading operations of a resource file, carried out by VMacResMgr.
///
/// The object's own fork only decides whether it is open. Lookups by id and by name run from the manager's
/// current fork to the oldest; counts and indexes cover every open fork. Handles are gMemoryMgr's.
template <class Interface>
class VMacResourceImpl : public Interface {
public:
    ~VMacResourceImpl() override { LetGo(); }

    /// Lets go of the fork as the destructor does and wraps another that is open already.
    void SetRefNum(int16_t ref_num);

    [[nodiscard]] bool IsOpen() const override { return fork_ && fork_->IsOpen(); }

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
    /// -1 for a missing resource.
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
    VSwapProc SetSwapProc(VSwapProc procedure) override;

protected:
    explicit VMacResourceImpl(int16_t ref_num) { Take(ref_num); }
    VMacResourceImpl(std::wstring_view path, VFile::Access access, bool create);

private:
    void Take(int16_t ref_num);
    void LetGo();
    std::vector<VResourceInfo> List(OSType type) const;

    VRef<VMacRsrcFork> fork_;
    bool owns_fork_ = false;
    std::vector<int16_t> saved_forks_;
};

extern template class VMacResourceImpl<VResourceFile>;
extern template class VMacResourceImpl<VResourceFile_rw>;

/// A read-only resource file over the manager's forks; it installs SwapRsrcProc on its own.
class VMacResFile_resmgr : public VMacResourceImpl<VResourceFile> {
public:
    /// Wraps a fork that is open already, and leaves it open.
    explicit VMacResFile_resmgr(int16_t ref_num) : VMacResourceImpl(ref_num) {}
    /// Opens a fork, which becomes the current one, and closes it in the end. Test IsOpen.
    explicit VMacResFile_resmgr(std::wstring_view path)
        : VMacResourceImpl(path, VFile::Access::kRead, false) {}
    explicit VMacResFile_resmgr(const VPath& path) : VMacResFile_resmgr(path.GetPathString()) {}
};

/// A resource fork for callers that need the writable interface. It cannot tell which fork of the chain a
/// change is meant for, and so refuses all.
class VMacResFile_resmgr_rw : public VMacResourceImpl<VResourceFile_rw> {
public:
    explicit VMacResFile_resmgr_rw(int16_t ref_num) : VMacResourceImpl(ref_num) {}
    VMacResFile_resmgr_rw(std::wstring_view path, bool create)
        : VMacResourceImpl(path, VFile::Access::kBest, create) {}
    VMacResFile_resmgr_rw(const VPath& path, bool create)
        : VMacResFile_resmgr_rw(path.GetPathString(), create) {}

    int16_t AddResource(OSType, int16_t, std::wstring_view, std::span<const uint8_t>) override {
        return kNoResourceID;
    }
    bool RemoveResource(VResourceHandle) override { return false; }
    bool RemoveResourceByID(OSType, int16_t) override { return false; }
    bool RemoveAllResources(OSType) override { return false; }
    void SetResourceName(OSType, int16_t, std::wstring_view) override {}
    void WriteResource(VResourceHandle) override {}
    VError UpdateFile() override { return kErrorNoResFile; }
};

}  // namespace oldpack
