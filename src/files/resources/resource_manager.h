#pragma once

#include "files/fs/file.h"
#include "files/resources/resource_fork.h"

namespace oldpack {

/// The program's keeper of open resource forks: it numbers them, chains them from the newest to the oldest
/// and remembers a current one. Operations report through GetError, as a VMacRsrcFork would, or with
/// kErrorNoResFile when there is no fork to ask.
class VMacResMgr : public VObject {
public:
    static constexpr int16_t kNoFork = -1;

    /// Creates the manager on first use.
    static VMacResMgr& Get();
    /// Closes the forks that nobody else holds and deletes the manager.
    static void Dispose();

    [[nodiscard]] VError GetError() const { return error_; }
    void SetError(VError error) { error_ = error; }
    /// The last error as the emulation layer's resource manager would put it.
    [[nodiscard]] int32_t GetMacError() const;

    // Forks. Numbers run from 2 to 128.

    /// The new fork becomes the current one. A file that is no resource file gets a number all the same.
    int16_t OpenFork(std::wstring_view path, VFile::Access access);
    /// Never replaces a file. Without `open` the answer is kNoFork even on success.
    int16_t CreateFork(std::wstring_view path, bool open);
    /// With the path as a counted string in Mac Roman. The second leaves the new file closed.
    int16_t OpenForkP(const uint8_t* path, VFile::Access access);
    void CreateForkP(const uint8_t* path);
    /// Closes nothing while somebody holds the fork through GetFork.
    void CloseFork(int16_t ref_num);
    void WriteFork(int16_t ref_num);
    uint16_t GetForkAttributes(int16_t ref_num);
    void SetForkAttributes(int16_t ref_num, uint16_t attributes);
    void SetCurrentFork(int16_t ref_num);
    int16_t GetRefNumOfHandle(VHandle handle);

    // Queries that leave the last error alone.

    [[nodiscard]] int16_t GetCurrentRefNum() const { return current_ ? current_->GetRefNum() : kNoFork; }
    [[nodiscard]] VRef<VMacRsrcFork> GetFork(int16_t ref_num) const;
    [[nodiscard]] VMacRsrcFork* FindForkOfHandle(VHandle handle) const;
    VSwapProc SetForkConverter(int16_t ref_num, VSwapProc converter);
    /// An id that is free in every fork; kNoResourceID when none is left.
    [[nodiscard]] int16_t NewUniqueID(OSType type) const;

    // Lookups in every fork, newest first.

    /// Distinct, and ascending as signed numbers.
    std::vector<OSType> GetTypes();
    int32_t CountTypes() { return static_cast<int32_t>(GetTypes().size()); }
    OSType GetIndType(int32_t index);
    std::vector<VResourceInfo> ListResources(OSType type);
    int32_t CountResources(OSType type) { return static_cast<int32_t>(ListResources(type).size()); }
    VHandle GetIndResource(OSType type, int32_t index);

    // Lookups from the current fork to the oldest. Only the first two load data.

    VHandle GetResource(OSType type, int16_t id);
    VHandle GetNamedResource(OSType type, std::wstring_view name);
    std::optional<int16_t> GetResourceIDByName(OSType type, std::wstring_view name);
    std::optional<std::wstring> GetResourceName(OSType type, int16_t id);
    std::optional<uint32_t> GetResourceSizeByID(OSType type, int16_t id);

    // Operations on the current fork alone.

    int32_t CountCurrentTypes();
    OSType GetCurrentIndType(int32_t index);
    int32_t CountCurrentResources(OSType type);
    VHandle GetCurrentResource(OSType type, int16_t id);
    VHandle GetCurrentIndResource(OSType type, int32_t index);
    VHandle GetCurrentNamedResource(OSType type, std::wstring_view name);
    int16_t NewCurrentUniqueID(OSType type);
    void AddResource(VHandle handle, OSType type, int16_t id, std::wstring_view name = {});

    // Operations on whichever fork holds the handle.

    void LoadResource(VHandle handle);
    void ReleaseResource(VHandle handle);
    void DetachResource(VHandle handle);
    void RemoveResource(VHandle handle);
    void WriteResource(VHandle handle);
    void MarkResourceChanged(VHandle handle);
    uint32_t GetResourceSize(VHandle handle);
    uint16_t GetResourceAttributes(VHandle handle);
    void SetResourceAttributes(VHandle handle, uint16_t attributes);
    VResourceInfo GetResourceInfo(VHandle handle);
    void SetResourceInfo(VHandle handle, int16_t id, std::wstring_view name);

private:
    VMacResMgr() = default;

    int16_t Adopt(std::unique_ptr<VFile> file, int16_t ref_num);
    [[nodiscard]] int16_t GetFreeRefNum() const;
    /// The fork with that number, or null. Sets the last error accordingly.
    VMacRsrcFork* Require(int16_t ref_num);

    // `AskFork`, `AskHolder` and `AskFromCurrent` run an operation of VMacRsrcFork and keep its error.
    template <class Operation, class... Arguments>
    auto AskFork(VMacRsrcFork* fork, Operation operation, Arguments... arguments);
    template <class Operation, class... Arguments>
    auto AskHolder(Operation operation, VHandle handle, Arguments... arguments);
    template <class Operation, class... Arguments>
    auto AskFromCurrent(Operation operation, Arguments... arguments);

    /// The open forks, newest first.
    std::vector<VRef<VMacRsrcFork>> chain_;
    VMacRsrcFork* current_ = nullptr;
    VError error_ = kNoError;
};

/// Makes a fork the current one for a scope; kNoFork changes nothing.
class StResForkSetter {
public:
    explicit StResForkSetter(int16_t ref_num);
    ~StResForkSetter();
    StResForkSetter(const StResForkSetter&) = delete;
    StResForkSetter& operator=(const StResForkSetter&) = delete;

private:
    int16_t previous_;
};

}  // namespace oldpack
