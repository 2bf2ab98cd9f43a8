// The emulation layer's memory handles. Every handle that the plug-in and the host exchange is one of these.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "abi/mac_layer/api.h"

namespace mac {

/// Points at a master pointer, which points at the bytes. They may move when the handle is resized. The
/// master pointer is null only while the handle is unloaded; it is not null for a size of 0.
using Handle = char**;

enum class MemoryError : int16_t {
    kNone = 0,
    kFull = -108,
    kInvalidHandle = -109,  ///< Null, disposed of, or never made by the layer. Such a call does nothing.
    kLocked = -117,
};

/// The bit of a handle's state that says it is locked.
inline constexpr uint8_t kHandleLocked = 0x80;

/// How the last call of this header ended.
MACLAYER_API MemoryError GetMemoryError();

// A new handle is null when memory is short or the size is 2 GiB or more.
MACLAYER_API Handle NewHandle(uint32_t size);
MACLAYER_API Handle NewHandleClear(uint32_t size);
MACLAYER_API Handle NewHandleFromData(const void* bytes, uint32_t size);
MACLAYER_API Handle CopyHandle(Handle handle);
MACLAYER_API void DisposeHandle(Handle handle);

MACLAYER_API uint32_t GetHandleSize(Handle handle);
/// Resizes the handle's bytes, and loads an unloaded handle. Added bytes are 0. False when memory is short,
/// or a locked handle has no room to grow.
MACLAYER_API bool SetHandleSize(Handle handle, uint32_t size);
/// Frees the bytes and makes the master pointer null; the handle lives on with size 0.
MACLAYER_API void UnloadHandle(Handle handle);

/// Pins the bytes and answers their address. Locks do not nest: save and restore the state, as HandleLock
/// does.
MACLAYER_API void* LockHandle(Handle handle);
MACLAYER_API void UnlockHandle(Handle handle);
MACLAYER_API uint8_t GetHandleState(Handle handle);
MACLAYER_API void SetHandleState(Handle handle, uint8_t state);

MACLAYER_API bool IsLiveHandle(Handle handle);
/// The number of handles that nobody has disposed of yet, for finding leaks.
MACLAYER_API uint32_t CountLiveHandles();

struct HandleDisposer {
    void operator()(Handle handle) const { DisposeHandle(handle); }
};

/// Owns a handle, or nothing.
using OwnedHandle = std::unique_ptr<char*, HandleDisposer>;

/// Keeps a handle locked for a scope, then gives it back its state. A null handle gives no bytes.
class HandleLock {
public:
    explicit HandleLock(Handle handle)
        : handle_(handle),
          state_(GetHandleState(handle)),
          bytes_(static_cast<uint8_t*>(LockHandle(handle)), GetHandleSize(handle)) {}
    HandleLock(const HandleLock&) = delete;
    HandleLock& operator=(const HandleLock&) = delete;
    ~HandleLock() { SetHandleState(handle_, state_); }

    [[nodiscard]] uint8_t* Data() const { return bytes_.data(); }
    [[nodiscard]] uint32_t Size() const { return static_cast<uint32_t>(bytes_.size()); }
    [[nodiscard]] std::span<uint8_t> Bytes() const { return bytes_; }

private:
    Handle handle_;
    uint8_t state_;
    std::span<uint8_t> bytes_;
};

}  // namespace mac
