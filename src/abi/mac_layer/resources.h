#pragma once

#include <cstdint>

#include "abi/four_cc.h"
#include "abi/mac_layer/memory.h"

/// The emulation layer's resource manager.
///
/// One of the open resource files is the current one. The calls with a "1" in their name look at it alone;
/// the others go on to the layer's built-in system resources, but never into another file: what a preferences
/// file lacks is not supplied by the plug-in's own. A resource's handle belongs to its file until it is
/// detached, and every lookup of one resource answers the same handle. Names are counted strings in Mac
/// Roman.
namespace mac {

using ResFileRef = int16_t;
inline constexpr ResFileRef kNoResFile = -1;
/// The built-in resources, where every search ends. They are always open and cannot be changed.
inline constexpr ResFileRef kSystemResFile = 0;

/// Answers of ResError.
inline constexpr int16_t kResNoError = 0;
inline constexpr int16_t kResIOError = -36;
inline constexpr int16_t kResFileMissing = -43;
inline constexpr int16_t kResFileExists = -48;
inline constexpr int16_t kResFileReadOnly = -61;
inline constexpr int16_t kResMemoryFull = -108;
inline constexpr int16_t kResNotFound = -192;
inline constexpr int16_t kResFileNotOpen = -193;
inline constexpr int16_t kResAddFailed = -194;
inline constexpr int16_t kResMapDamaged = -199;

/// The bit of GetResAttrs that marks data not yet written to the file.
inline constexpr uint16_t kResChanged = 0x02;

/// Converts one resource in place: to native byte order when `to_native` is 1, to the stored big-endian
/// order when it is 0. Answers whether it knows the type.
using ResSwapProc = bool (*)(uint8_t to_native, OSType type, int32_t size, void* data);

enum class ResAccess : uint8_t { kWritableIfPossible, kReadOnly };

// Files.

/// Creates a resource file without resources. Fails when the path is taken.
MACLAYER_API void CreateResFile(const wchar_t* path);
/// Opens a file and makes it current; kNoResFile on failure.
MACLAYER_API ResFileRef OpenResFile(const wchar_t* path, ResAccess access = ResAccess::kWritableIfPossible);
/// Writes the file's changes and frees its resources. If it was current, the next older file becomes so.
MACLAYER_API void CloseResFile(ResFileRef file);
MACLAYER_API void UpdateResFile(ResFileRef file);
/// Resources loaded before this call stay as they were loaded. Null removes the procedure.
MACLAYER_API void SetResSwapProc(ResFileRef file, ResSwapProc procedure);
MACLAYER_API ResFileRef CurResFile();
MACLAYER_API void UseResFile(ResFileRef file);
/// The outcome of the last call; CurResFile, UseResFile of an open file and SetResLoad leave it alone.
MACLAYER_API int16_t ResError();

// Lookups. They answer null when nothing is found; indexes count from 1.

/// While loading is off, a lookup of a resource that is not in memory answers an empty handle (one whose
/// master pointer is null), which LoadResourceData fills.
MACLAYER_API void SetResLoad(bool load);
MACLAYER_API Handle GetResource(OSType type, int16_t id);
MACLAYER_API Handle Get1Resource(OSType type, int16_t id);
/// Names match without regard to the case of ASCII letters.
MACLAYER_API Handle GetNamedResource(OSType type, const uint8_t* name);
MACLAYER_API Handle Get1NamedResource(OSType type, const uint8_t* name);
MACLAYER_API Handle GetIndResource(OSType type, int32_t index);
MACLAYER_API Handle Get1IndResource(OSType type, int32_t index);
/// The 'PICT' resource of that id, as GetResource finds it.
MACLAYER_API Handle GetPicture(int16_t id);
MACLAYER_API int32_t CountResources(OSType type);
MACLAYER_API int32_t Count1Resources(OSType type);
MACLAYER_API int32_t CountTypes();
MACLAYER_API int32_t Count1Types();
MACLAYER_API OSType GetIndType(int32_t index);
MACLAYER_API OSType Get1IndType(int32_t index);
/// An id from 128 on that no resource of the type has; -1 when none is left.
MACLAYER_API int16_t UniqueID(OSType type);
MACLAYER_API int16_t Unique1ID(OSType type);

// One resource.

struct ResInfo {
    OSType type = 0;
    int16_t id = -1;
    uint8_t name[256] = {};
};

/// Id -1, and kResNotFound, for a handle that is no resource.
MACLAYER_API ResInfo GetResInfo(Handle resource);
/// A null name keeps the present one.
MACLAYER_API void SetResInfo(Handle resource, int16_t id, const uint8_t* name);
MACLAYER_API uint16_t GetResAttrs(Handle resource);
/// The size that the data have, or will have, in the file, whether or not they are loaded.
MACLAYER_API int32_t GetResourceSizeOnDisk(Handle resource);
MACLAYER_API void LoadResourceData(Handle resource);
/// Disposes of the handle, unless the resource is marked as changed.
MACLAYER_API void ReleaseResource(Handle resource);
/// Gives the handle to the caller; the next lookup loads the resource anew. A 'cicn' gets the wide header
/// of abi/color_icon.h.
MACLAYER_API void DetachResource(Handle resource);
/// Adds the data to the current file, which then owns the handle. On failure it stays the caller's.
MACLAYER_API void AddResource(Handle data, OSType type, int16_t id, const uint8_t* name);
/// Takes the resource out of its file and disposes of its handle.
MACLAYER_API void RemoveResource(Handle resource);
/// Marks the data as changed: they are written by WriteResource or with the file.
MACLAYER_API void ChangedResource(Handle resource);
MACLAYER_API void WriteResource(Handle resource);

}  // namespace mac
