#pragma once

#include <cstdint>

#include "core/memory/memory_manager.h"
#include "core/object.h"

namespace oldpack {

/// A resizable run of bytes in one handle of any manager. Copies share the handle, if the manager can, until
/// one of them changes. When memory is short, a constructor leaves the block without a handle.
class VMemBlock : public VObject {
public:
    /// The bytes are undefined.
    explicit VMemBlock(uint32_t size, VMemoryMgr& manager = *gMemoryMgr);
    VMemBlock(uint32_t size, uint8_t fill, VMemoryMgr& manager = *gMemoryMgr);
    VMemBlock(const void* bytes, uint32_t size, VMemoryMgr& manager = *gMemoryMgr);
    /// A copy of a handle of `source`.
    VMemBlock(VHandle handle, VMemoryMgr& source, VMemoryMgr& manager);
    VMemBlock(const VMemBlock& other);
    VMemBlock& operator=(const VMemBlock&) = delete;
    ~VMemBlock() override;

    [[nodiscard]] uint32_t GetSize() const { return manager_->GetHandleSize(handle_); }
    bool SetSize(uint32_t size);
    bool SetSizeAndFill(uint32_t size, uint8_t fill);

    /// Grows the block as needed.
    bool WriteBytes(const void* bytes, uint32_t size, uint32_t offset);
    /// False, and nothing is read, unless the whole range lies in the block.
    bool ReadBytes(void* bytes, uint32_t size, uint32_t offset) const;

    /// Locks nest.
    void* Lock();
    void Unlock();
    /// Null while the block is unlocked.
    [[nodiscard]] void* GetPtr() const { return locked_bytes_; }

    // `SetHandle`, `DetachHandle`, `MoveToManager` and `MakeUnique` end the block's locks when they change
    // its handle.

    /// Takes over `handle` in place of the block's own.
    void SetHandle(VHandle handle, VMemoryMgr& manager = *gMemoryMgr);
    /// Hands the handle to the caller and goes on with a new empty one.
    [[nodiscard]] VHandle DetachHandle();
    /// `MoveToManager` and `MakeUnique` answer false, and change nothing, when memory is short.
    bool MoveToManager(VMemoryMgr& manager);
    bool MakeUnique();

private:
    void EndLocks();

    VMemoryMgr* manager_;
    VHandle handle_;
    int32_t lock_depth_ = 0;
    void* locked_bytes_ = nullptr;
};

}  // namespace oldpack
