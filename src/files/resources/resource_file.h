#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "abi/four_cc.h"
#include "core/errors.h"
#include "core/memory/handle.h"
#include "core/object.h"

namespace oldpack {

class VArrayString;
class VString;

/// Names a resource that a file has handed out. Only that file knows what it stands for, and the file
/// keeps owning it: lock it to read it, unlock it, then release it.
using VResourceHandle = struct VOpaqueResource*;

/// Converts one resource between the stored and the native byte order; see SwapRsrcProc.
using VSwapProc = bool (*)(uint8_t to_native, OSType type, int32_t size, void* data);

/// "No such resource" as a result; "choose a free id" when adding.
inline constexpr int16_t kNoResourceID = -1;

// Errors of resource files, forks and the resource manager.
inline constexpr VError kErrorResFileNotOpen = 400;
/// No file or fork has that number, none is current, or it could not be opened.
inline constexpr VError kErrorNoResFile = 401;
inline constexpr VError kErrorResTypeMissing = 402;
inline constexpr VError kErrorResIDMissing = 403;
inline constexpr VError kErrorResNameMissing = 404;
inline constexpr VError kErrorResIndexOutside = 405;
inline constexpr VError kErrorResHandleUnknown = 406;
inline constexpr VError kErrorResIDTaken = 407;
/// No converter knew the type, so the data were read or written as they were.
inline constexpr VError kErrorResNotConverted = 408;

inline constexpr OSType kStringListResource = FourCC("STR#");
inline constexpr OSType kStringResource = FourCC("STR ");

/// A collection of resources, each named by a type, an id and optionally a name. Data arrive in native
/// byte order. A lookup that finds nothing answers null, kNoResourceID, 0, false or an empty text.
/// Indexes count from 1. VLockedResource is the easy way to read one.
///
/// The optional `host_flag` of the lookups receives what the host says about the handle; only the design
/// resource file has anything to say.
class VResourceFile_base : public VObject {
public:
    [[nodiscard]] virtual bool IsOpen() const = 0;
    /// Texts of Windows resources are ANSI; those of all other files are Mac Roman.
    [[nodiscard]] virtual bool IsWindowsResourceFile() const { return false; }

    // Handing resources out.

    virtual VResourceHandle GetResource(OSType type, int16_t id, bool* host_flag = nullptr) = 0;
    virtual VResourceHandle GetIndResource(OSType type, int32_t index, bool* host_flag = nullptr) = 0;
    virtual VResourceHandle GetNamedResource(OSType type, std::wstring_view name, bool* host_flag = nullptr);
    /// With the name as a counted string in Mac Roman.
    VResourceHandle GetNamedResourceP(OSType type, const uint8_t* name, bool* host_flag = nullptr);
    /// A text that is exactly the decimal form of a 16-bit number is an id; any other is a name.
    virtual VResourceHandle GetResourceByNameOrID(OSType type, std::wstring_view text,
                                                  bool* host_flag = nullptr);

    // Resources that are handed out.

    virtual void* LockResource(VResourceHandle resource) = 0;
    virtual void UnlockResource(VResourceHandle resource) = 0;
    /// The file may free the data unless they were changed.
    virtual void ReleaseResource(VResourceHandle resource) = 0;
    virtual void ReleaseResourceByID(OSType type, int16_t id) = 0;
    /// Gives the data to the caller as a handle of gMemoryMgr; null on failure.
    [[nodiscard]] virtual VHandle DetachResource(VResourceHandle resource) = 0;
    virtual int32_t GetResourceSize(VResourceHandle resource) = 0;
    /// Resizes an unlocked resource and marks it as changed.
    virtual bool SetResourceSize(VResourceHandle resource, int32_t size) = 0;
    virtual int16_t GetResourceIDOfHandle(VResourceHandle resource) = 0;
    virtual std::wstring GetResourceNameOfHandle(VResourceHandle resource) = 0;

    // Queries. None of them disturbs a handle that is handed out.

    virtual bool ResourceExists(OSType type, int16_t id) = 0;
    virtual int32_t CountResources(OSType type) = 0;
    virtual int32_t GetResourceSizeByID(OSType type, int16_t id) = 0;
    virtual std::wstring GetResourceName(OSType type, int16_t id) = 0;
    virtual int16_t GetIndResourceID(OSType type, int32_t index) = 0;
    virtual int16_t GetResourceIDForName(OSType type, std::wstring_view name) = 0;
    /// With the name as a counted string in Mac Roman.
    int16_t GetResourceIDP(OSType type, const uint8_t* name);
    /// With the name as a C string in the ANSI code page.
    int16_t GetResourceID(OSType type, const char* name);
    virtual std::vector<OSType> GetResourceTypes() = 0;
    /// The ids in index order. `GetResourceNames` has the same order.
    virtual std::vector<int16_t> GetResourceIDs(OSType type) = 0;
    virtual std::vector<std::wstring> GetResourceNames(OSType type) = 0;
    virtual int16_t UniqueResourceID(OSType type) = 0;

    // Files of a resource manager.

    /// Makes this file the manager's current one until the matching PopCurrentFile.
    virtual void PushCurrentFile() {}
    virtual void PopCurrentFile() {}
    /// Answers the procedure that it replaces.
    virtual VSwapProc SetSwapProc(VSwapProc procedure);

    // Strings.

    /// Item `index` of the 'STR#' list `id`; for an index below 1, the 'STR ' resource `id`.
    std::wstring GetString(int16_t id, int16_t index);
    void GetString(VString& out, int16_t id, int16_t index);
    std::wstring GetNamedString(std::wstring_view list_name, int16_t index);

    /// Every item of a 'STR#' list.
    std::vector<std::wstring> GetStringList(int16_t id);
    void GetStringList(int16_t id, VArrayString& array);
    void AppendStringList(int16_t id, VArrayString& array);
    void GetNamedStringList(std::wstring_view list_name, VArrayString& array);
    /// Null for a list that is missing or empty.
    std::unique_ptr<VArrayString> NewStringList(int16_t id);
    std::unique_ptr<VArrayString> NewNamedStringList(std::wstring_view list_name);

    /// The text that a counted string inside a resource stands for: ":12,3" is item 3 of list 12, ":12" the
    /// 'STR ' resource 12, ":xliff:key" the host's text for the key, and any other text stands for itself.
    /// `field` is the whole field, length byte first; a length that runs past it is cut.
    std::wstring ResolveStringRef(std::span<const uint8_t> field);
    void ResolveStringRef(VString& out, std::span<const uint8_t> field);

protected:
    [[nodiscard]] VSwapProc GetSwapProc() const { return swap_proc_; }
    /// Has the next GetString look for its list again: for a file that comes to stand for other resources.
    void ForgetStringList() { missing_list_.reset(); }

private:
    VSwapProc swap_proc_ = nullptr;
    /// The list that GetString asked for last, if it was not there.
    std::optional<int16_t> missing_list_;
};

/// A resource file that is only read.
class VResourceFile : public VResourceFile_base {};

/// A resource file that can be changed.
class VResourceFile_rw : public VResourceFile {
public:
    /// Adds a copy of the data. Answers the id used, or kNoResourceID on failure.
    virtual int16_t AddResource(OSType type, int16_t id, std::wstring_view name,
                                std::span<const uint8_t> data) = 0;
    /// AddResource, which disposes of `data` and clears it whether or not it succeeds.
    int16_t AddResourceFromHandle(VHandle& data, OSType type, int16_t id, std::wstring_view name = {});
    /// Stores the strings in the layout of 'STR#', in place of the resource `id` if there is one.
    int16_t PutStringList(const VArrayString& strings, int16_t id, std::wstring_view name = {},
                          OSType type = kStringListResource);

    /// The handle must not be used afterwards.
    virtual bool RemoveResource(VResourceHandle resource) = 0;
    virtual bool RemoveResourceByID(OSType type, int16_t id) = 0;
    virtual bool RemoveNamedResource(OSType type, std::wstring_view name);
    /// True when no removal failed.
    virtual bool RemoveAllResources(OSType type) = 0;

    virtual void SetResourceName(OSType type, int16_t id, std::wstring_view name) = 0;
    /// Marks the data as changed; they are stored at once or by the next UpdateFile.
    virtual void WriteResource(VResourceHandle resource) = 0;
    virtual VError UpdateFile() = 0;
};

/// Holds a resource locked for a scope, then unlocks and releases it.
///
///     if (const VLockedResource menu(file, FourCC("XMNU"), id); menu) Parse(menu.Bytes());
class VLockedResource {
public:
    VLockedResource(VResourceFile_base& file, OSType type, int16_t id);
    /// Takes over the result of one of the file's lookups, which may be null.
    VLockedResource(VResourceFile_base& file, VResourceHandle resource);
    ~VLockedResource();
    VLockedResource(const VLockedResource&) = delete;
    VLockedResource& operator=(const VLockedResource&) = delete;

    /// False when the resource is missing.
    explicit operator bool() const { return resource_ != nullptr; }
    /// Empty when the resource is missing.
    [[nodiscard]] std::span<uint8_t> Bytes() const { return bytes_; }
    [[nodiscard]] VResourceHandle GetHandle() const { return resource_; }
    /// Leaves the resource loaded at the end of the scope: for those that are read often, or that others
    /// may hold at the same time.
    void KeepLoaded() { release_ = false; }

private:
    VResourceFile_base& file_;
    VResourceHandle resource_;
    std::span<uint8_t> bytes_;
    bool release_ = true;
};

/// The file through which the framework reads resources by type and id: it searches all of the plug-in's
/// resource files, newest first. The host engine owns it; null while the plug-in is not running.
inline VResourceFile* gResourceChainFile = nullptr;

}  // namespace oldpack
