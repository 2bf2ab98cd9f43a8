#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <utility>

#include "core/errors.h"
#include "core/memory/handle.h"

namespace oldpack {

/// Whose handle a block is outside the memory manager.
enum class NativeHandleKind {
    kGlobalMemory,  ///< An HGLOBAL.
    kMacLayer,      ///< A mac::Handle.
};

/// Makes and keeps memory handles: blocks that are locked to be read or written, and resized while unlocked.
///
/// An operation on a value that is not a live handle does nothing, answers 0, null or false, and leaves
/// kErrorInvalidHandle as the last error. An allocation that fails answers null.
class VMemoryMgr {
public:
    VMemoryMgr(const VMemoryMgr&) = delete;
    VMemoryMgr& operator=(const VMemoryMgr&) = delete;
    virtual ~VMemoryMgr() = default;

    [[nodiscard]] VError GetLastError() const { return last_error_; }

    // Making and freeing handles. `granularity` is the least room kept spare for growing.
    [[nodiscard]] virtual VHandle NewHandle(uint32_t size, uint16_t granularity = 0) = 0;
    [[nodiscard]] virtual VHandle NewHandleClear(uint32_t size, uint16_t granularity = 0) = 0;
    [[nodiscard]] virtual VHandle NewHandleFromData(const void* bytes, uint32_t size) = 0;
    [[nodiscard]] virtual VHandle NewEmptyHandle() { return NewHandle(0); }
    [[nodiscard]] virtual VHandle DuplicateHandle(VHandle handle) = 0;
    /// A copy of the data of a VSharedMemory segment. Every failure is kErrorNoMemory.
    [[nodiscard]] VHandle NewHandleFromSharedMemory(std::wstring_view name);
    /// Frees the handle, also while it is locked.
    virtual void DisposeHandle(VHandle handle) = 0;
    /// The number of handles that have not been freed, for finding leaks.
    [[nodiscard]] virtual uint32_t CountLiveHandles() const = 0;

    /// The bytes, which stay put until the matching UnlockHandle. Locks nest. A handle of size 0 answers null
    /// and is not locked. Prefer a VHandleLock.
    virtual void* LockHandle(VHandle handle) = 0;
    virtual void UnlockHandle(VHandle handle) = 0;
    [[nodiscard]] virtual bool IsHandleLocked(VHandle handle) = 0;

    [[nodiscard]] virtual uint32_t GetHandleSize(VHandle handle) = 0;
    /// Fails with kErrorHandleLocked or kErrorNoMemory, changing nothing. Growing in small steps takes
    /// amortised constant time, so callers need keep no spare room of their own.
    virtual bool SetHandleSize(VHandle handle, uint32_t size) = 0;
    /// Like `SetHandleSize`, but the added bytes are 0.
    virtual bool SetHandleSizeClear(VHandle handle, uint32_t size) = 0;

    /// Moves the bytes into a new native handle, which the caller owns, and frees `handle`. On failure the
    /// answer is null and `handle` stays live, unlocked.
    [[nodiscard]] virtual void* ExportHandle(VHandle handle, NativeHandleKind kind) = 0;
    /// Moves the bytes of a native handle into a new handle and frees `native`, unless it fails.
    [[nodiscard]] virtual VHandle ImportHandle(void* native, NativeHandleKind kind) = 0;

    // Plain blocks, freed with DisposePtr.
    [[nodiscard]] virtual void* NewPtr(int32_t size) = 0;
    [[nodiscard]] virtual void* NewPtrClear(int32_t size) = 0;
    [[nodiscard]] virtual void* NewPtrFromHandle(VHandle handle) = 0;
    virtual void DisposePtr(void* block) = 0;

    /// The low 32 bits of the available physical memory.
    [[nodiscard]] virtual uint32_t GetFreeMemory() const = 0;

    // Several owners of one block. Unless a manager overrides these, each owner gets a copy.
    [[nodiscard]] virtual VHandle ShareHandle(VHandle handle) { return DuplicateHandle(handle); }
    virtual void ReleaseHandle(VHandle handle) { DisposeHandle(handle); }
    [[nodiscard]] virtual int32_t GetHandleShareCount(VHandle handle) { return handle ? 1 : 0; }

    /// A count below 1 stores nothing.
    static void FillBytes(void* bytes, int32_t count, uint8_t value);

protected:
    VMemoryMgr() = default;
    void SetLastError(VError error) { last_error_ = error; }

private:
    VError last_error_ = kNoError;
};

/// The program's memory manager; null before StartMemoryManagers and after StopMemoryManagers.
extern VMemoryMgr* gMemoryMgr;

/// Creates gBlockPool and gMemoryMgr. Calls nest: the last StopMemoryManagers frees both, with all their
/// blocks.
void StartMemoryManagers();
void StopMemoryManagers();

/// Owns a handle of gMemoryMgr, or nothing.
class VOwnedHandle {
public:
    VOwnedHandle() = default;
    explicit VOwnedHandle(VHandle handle) : handle_(handle) {}
    VOwnedHandle(VOwnedHandle&& other) noexcept : handle_(other.Detach()) {}
    VOwnedHandle& operator=(VOwnedHandle&& other) noexcept {
        Reset(other.Detach());
        return *this;
    }
    ~VOwnedHandle() { Reset(); }

    /// A new handle with a copy of the bytes; nothing when memory is short.
    [[nodiscard]] static VOwnedHandle FromBytes(std::span<const uint8_t> bytes);

    [[nodiscard]] VHandle Get() const { return handle_; }
    explicit operator bool() const { return handle_ != nullptr; }
    [[nodiscard]] uint32_t Size() const { return handle_ ? gMemoryMgr->GetHandleSize(handle_) : 0; }

    /// The variable itself, for VHandleStream and SaveToHandle, which fill it when it is null.
    [[nodiscard]] VHandle& Variable() { return handle_; }
    /// Hands the handle to the caller.
    [[nodiscard]] VHandle Detach() { return std::exchange(handle_, nullptr); }
    void Reset(VHandle handle = nullptr);

private:
    VHandle handle_ = nullptr;
};

/// Keeps a handle locked for a scope. A null or empty handle gives no bytes.
class VHandleLock {
public:
    explicit VHandleLock(VHandle handle, VMemoryMgr& manager = *gMemoryMgr);
    explicit VHandleLock(const VOwnedHandle& handle) : VHandleLock(handle.Get()) {}
    VHandleLock(const VHandleLock&) = delete;
    VHandleLock& operator=(const VHandleLock&) = delete;
    ~VHandleLock();

    [[nodiscard]] uint8_t* Data() const { return bytes_.data(); }
    [[nodiscard]] uint32_t Size() const { return static_cast<uint32_t>(bytes_.size()); }
    [[nodiscard]] std::span<uint8_t> Bytes() const { return bytes_; }

    /// The bytes as whole elements of a plain type.
    template <class T>
    [[nodiscard]] std::span<T> As() const {
        return {reinterpret_cast<T*>(bytes_.data()), bytes_.size() / sizeof(T)};
    }

private:
    VMemoryMgr& manager_;
    VHandle handle_;
    std::span<uint8_t> bytes_;
};

}  // namespace oldpack
