#pragma once

#include "abi/win32.h"
#include "files/resources/resource_file.h"

namespace oldpack {

class VFile;

/// The resources linked into a Windows module. They have names and no ids: "#128" names the one of that
/// number. A type whose code begins with a digit is known to the module with a "_" in front. The data are
/// never converted, must not be written to, and stay valid as long as the module is loaded.
class VWinResFile : public VResourceFile {
public:
    /// The module stays the caller's.
    explicit VWinResFile(HMODULE module) : module_(module) {}
    /// A file that is given by its path loads the module for its resources alone: none of its code runs.
    explicit VWinResFile(std::wstring_view path);
    explicit VWinResFile(const VFile& file);
    ~VWinResFile() override;
    VWinResFile(const VWinResFile&) = delete;
    VWinResFile& operator=(const VWinResFile&) = delete;

    [[nodiscard]] bool IsOpen() const override { return module_ != nullptr; }
    [[nodiscard]] bool IsWindowsResourceFile() const override { return true; }

    /// Sets `*host_flag`.
    VResourceHandle GetNamedResource(OSType type, std::wstring_view name, bool* host_flag = nullptr) override;
    /// The text is always a name, of which 30 characters count.
    VResourceHandle GetResourceByNameOrID(OSType type, std::wstring_view text,
                                          bool* host_flag = nullptr) override;
    VResourceHandle GetIndResource(OSType type, int32_t index, bool* host_flag = nullptr) override;

    void* LockResource(VResourceHandle resource) override;
    /// A copy; the resource stays usable.
    VHandle DetachResource(VResourceHandle resource) override;
    int32_t GetResourceSize(VResourceHandle resource) override;

    int32_t CountResources(OSType type) override;
    /// A type that the module knows by a number has that number as its code.
    std::vector<OSType> GetResourceTypes() override;
    /// The names in index order, each cut after 31 characters.
    std::vector<std::wstring> GetResourceNames(OSType type) override;

    // The module keeps its resources loaded, and as they are.

    void UnlockResource(VResourceHandle) override {}
    void ReleaseResource(VResourceHandle) override {}
    bool SetResourceSize(VResourceHandle, int32_t) override { return false; }

    // Lookups by id, which find nothing, as the resources have none.

    VResourceHandle GetResource(OSType, int16_t, bool* = nullptr) override { return nullptr; }
    void ReleaseResourceByID(OSType, int16_t) override {}
    int16_t GetResourceIDOfHandle(VResourceHandle) override { return kNoResourceID; }
    std::wstring GetResourceNameOfHandle(VResourceHandle) override { return {}; }
    bool ResourceExists(OSType, int16_t) override { return false; }
    int32_t GetResourceSizeByID(OSType, int16_t) override { return 0; }
    std::wstring GetResourceName(OSType, int16_t) override { return {}; }
    int16_t GetIndResourceID(OSType, int32_t) override { return kNoResourceID; }
    int16_t GetResourceIDForName(OSType, std::wstring_view) override { return kNoResourceID; }
    std::vector<int16_t> GetResourceIDs(OSType) override { return {}; }
    int16_t UniqueResourceID(OSType) override { return kNoResourceID; }

private:
    /// Whole names, in the module's order.
    [[nodiscard]] std::vector<std::wstring> ListNames(OSType type) const;

    HMODULE module_;
    bool owns_module_ = false;
};

}  // namespace oldpack
