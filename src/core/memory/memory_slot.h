#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/memory/memory_manager.h"
#include "core/memory/reserved_block.h"

namespace oldpack {

/// The memory manager over a private heap. A handle is an index into a table, so every use of one is checked,
/// and making or freeing one takes constant time. No handle holds 2 GiB or more.
class VMemoryMgr_Slot final : public VMemoryMgr {
public:
    VMemoryMgr_Slot();
    /// Frees every handle and plain block at once.
    ~VMemoryMgr_Slot() override;

    VHandle NewHandle(uint32_t size, uint16_t granularity = 0) override;
    VHandle NewHandleClear(uint32_t size, uint16_t granularity = 0) override;
    VHandle NewHandleFromData(const void* bytes, uint32_t size) override;
    VHandle DuplicateHandle(VHandle handle) override;
    void DisposeHandle(VHandle handle) override;
    uint32_t CountLiveHandles() const override;

    void* LockHandle(VHandle handle) override;
    void UnlockHandle(VHandle handle) override;
    bool IsHandleLocked(VHandle handle) override;

    uint32_t GetHandleSize(VHandle handle) override;
    bool SetHandleSize(VHandle handle, uint32_t size) override;
    bool SetHandleSizeClear(VHandle handle, uint32_t size) override;

    void* ExportHandle(VHandle handle, NativeHandleKind kind) override;
    VHandle ImportHandle(void* native, NativeHandleKind kind) override;

    void* NewPtr(int32_t size) override;
    void* NewPtrClear(int32_t size) override;
    void* NewPtrFromHandle(VHandle handle) override;
    void DisposePtr(void* block) override;

    uint32_t GetFreeMemory() const override;

private:
    struct Entry {
        uint8_t* block = nullptr;  ///< Null while the entry is free.
        uint32_t room = 0;
        uint32_t size = 0;
        uint32_t lock_count = 0;
        uint16_t granularity = 0;
        std::unique_ptr<VReservedBlock> large;  ///< Holds a block that has outgrown the heap.
    };

    /// Sets the last error. The entry moves when a handle is made.
    [[nodiscard]] Entry* Find(VHandle handle);
    [[nodiscard]] VHandle MakeHandle(uint32_t size, uint16_t granularity, uint32_t heap_flags,
                                     const void* bytes);
    [[nodiscard]] Entry* Resize(VHandle handle, uint32_t size);
    bool Reallocate(Entry& entry, uint32_t room);
    bool MoveOutOfHeap(Entry& entry, uint32_t room);

    void* heap_;
    std::vector<Entry> entries_;
    std::vector<uint32_t> free_slots_;
};

}  // namespace oldpack
