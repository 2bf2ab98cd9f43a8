#include "core/memory/memory_slot.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "abi/mac_layer/memory.h"
#include "abi/win32.h"
#include "core/memory/memory_reserve.h"

namespace oldpack {
namespace {

constexpr uint32_t kMaxHandleSize = INT32_MAX;
/// A heap copies a block each time it grows. From here on that costs more than a region of its own.
constexpr uint32_t kLargeRoom = 2 << 20;

#ifdef __SANITIZE_ADDRESS__
/// Address checks then see what lies beyond a handle's size, and pointers from before it changed.
constexpr bool kKeepsIdleRoom = false;
#else
constexpr bool kKeepsIdleRoom = true;
#endif

/// Handles count down from here, so that neither 0 nor a small number is ever taken for one.
constexpr uintptr_t kFirstHandle = 0x7FFFFFFE;

VHandle HandleOfSlot(size_t slot) {
    return reinterpret_cast<VHandle>(kFirstHandle - slot);
}

size_t SlotOfHandle(VHandle handle) {
    return kFirstHandle - reinterpret_cast<uintptr_t>(handle);
}

/// The next multiple of the granularity above `size`.
uint32_t RoomFor(uint32_t size, uint16_t granularity) {
    return granularity == 0 ? size : (size / granularity + 1) * granularity;
}

HGLOBAL NewGlobalFromData(const void* bytes, uint32_t size) {
    const HGLOBAL global = ::GlobalAlloc(GMEM_MOVEABLE, size);
    if (void* target = global ? ::GlobalLock(global) : nullptr) {
        std::memcpy(target, bytes, size);
        ::GlobalUnlock(global);
    }
    return global;
}

VHandle ImportGlobal(VMemoryMgr& manager, HGLOBAL global) {
    const size_t size = ::GlobalSize(global);
    if (size > kMaxHandleSize) return nullptr;
    const void* bytes = ::GlobalLock(global);
    const VHandle handle = manager.NewHandleFromData(bytes, bytes ? static_cast<uint32_t>(size) : 0);
    ::GlobalUnlock(global);
    if (handle) ::GlobalFree(global);
    return handle;
}

VHandle ImportFromMacLayer(VMemoryMgr& manager, mac::Handle native) {
    if (!mac::IsLiveHandle(native)) return nullptr;
    const VHandle handle = manager.NewHandleFromData(*native, mac::GetHandleSize(native));
    if (handle) mac::DisposeHandle(native);
    return handle;
}

}  // namespace

VMemoryMgr_Slot::VMemoryMgr_Slot() : heap_(::HeapCreate(0, 0, 0)) {}

VMemoryMgr_Slot::~VMemoryMgr_Slot() {
    ::HeapDestroy(heap_);
}

VMemoryMgr_Slot::Entry* VMemoryMgr_Slot::Find(VHandle handle) {
    const size_t slot = SlotOfHandle(handle);
    const bool live = slot < entries_.size() && entries_[slot].block;
    SetLastError(live ? kNoError : kErrorInvalidHandle);
    return live ? &entries_[slot] : nullptr;
}

VHandle VMemoryMgr_Slot::MakeHandle(uint32_t size, uint16_t granularity, uint32_t heap_flags,
                                    const void* bytes) {
    if (size > kMaxHandleSize) return nullptr;
    const uint32_t room = RoomFor(size, granularity);
    auto* block =
        static_cast<uint8_t*>(AllocateMakingRoom([&] { return ::HeapAlloc(heap_, heap_flags, room); }));
    if (!block) return nullptr;
    if (bytes) std::memcpy(block, bytes, size);

    size_t slot = entries_.size();
    if (free_slots_.empty()) {
        entries_.emplace_back();
    } else {
        slot = free_slots_.back();
        free_slots_.pop_back();
    }
    entries_[slot] = {.block = block, .room = room, .size = size, .granularity = granularity};
    return HandleOfSlot(slot);
}

VHandle VMemoryMgr_Slot::NewHandle(uint32_t size, uint16_t granularity) {
    return MakeHandle(size, granularity, 0, nullptr);
}

VHandle VMemoryMgr_Slot::NewHandleClear(uint32_t size, uint16_t granularity) {
    return MakeHandle(size, granularity, HEAP_ZERO_MEMORY, nullptr);
}

VHandle VMemoryMgr_Slot::NewHandleFromData(const void* bytes, uint32_t size) {
    return MakeHandle(size, 0, 0, bytes);
}

VHandle VMemoryMgr_Slot::DuplicateHandle(VHandle handle) {
    const Entry* entry = Find(handle);
    return entry ? MakeHandle(entry->size, entry->granularity, 0, entry->block) : nullptr;
}

void VMemoryMgr_Slot::DisposeHandle(VHandle handle) {
    Entry* entry = Find(handle);
    if (!entry) return;
    if (!entry->large) ::HeapFree(heap_, 0, entry->block);
    *entry = {};
    free_slots_.push_back(static_cast<uint32_t>(SlotOfHandle(handle)));
}

uint32_t VMemoryMgr_Slot::CountLiveHandles() const {
    return static_cast<uint32_t>(entries_.size() - free_slots_.size());
}

void* VMemoryMgr_Slot::LockHandle(VHandle handle) {
    Entry* entry = Find(handle);
    if (!entry || entry->size == 0) return nullptr;
    ++entry->lock_count;
    return entry->block;
}

void VMemoryMgr_Slot::UnlockHandle(VHandle handle) {
    Entry* entry = Find(handle);
    if (entry && entry->lock_count > 0) --entry->lock_count;
}

bool VMemoryMgr_Slot::IsHandleLocked(VHandle handle) {
    const Entry* entry = Find(handle);
    return entry && entry->lock_count > 0;
}

uint32_t VMemoryMgr_Slot::GetHandleSize(VHandle handle) {
    const Entry* entry = Find(handle);
    return entry ? entry->size : 0;
}

bool VMemoryMgr_Slot::Reallocate(Entry& entry, uint32_t room) {
    if (entry.large) {
        if (!AllocateMakingRoom([&] { return entry.large->SetSize(room); })) return false;
    } else if (room < std::max(entry.room, kLargeRoom) || !MoveOutOfHeap(entry, room)) {
        void* block = AllocateMakingRoom([&] { return ::HeapReAlloc(heap_, 0, entry.block, room); });
        if (!block) return false;
        entry.block = static_cast<uint8_t*>(block);
    }
    entry.room = room;
    return true;
}

bool VMemoryMgr_Slot::MoveOutOfHeap(Entry& entry, uint32_t room) {
    auto large = std::make_unique<VReservedBlock>(RoomFor(kMaxHandleSize, entry.granularity));
    if (!large->SetSize(room)) return false;
    std::memcpy(large->Data(), entry.block, entry.size);
    ::HeapFree(heap_, 0, std::exchange(entry.block, large->Data()));
    entry.large = std::move(large);
    return true;
}

// A block grows by half at least and shrinks only when half of it is idle, so no series of sizes makes it
// move at every step.
VMemoryMgr_Slot::Entry* VMemoryMgr_Slot::Resize(VHandle handle, uint32_t size) {
    Entry* entry = Find(handle);
    if (!entry) return nullptr;
    if (entry->lock_count > 0) {
        SetLastError(kErrorHandleLocked);
        return nullptr;
    }

    const uint32_t needed = RoomFor(std::min(size, kMaxHandleSize), entry->granularity);
    if (size > entry->room) {
        const uint32_t ample = std::min(entry->room + entry->room / 2, kMaxHandleSize);
        const uint32_t generous = kKeepsIdleRoom ? std::max(needed, ample) : needed;
        if (size > kMaxHandleSize || !(Reallocate(*entry, generous) || Reallocate(*entry, needed))) {
            SetLastError(kErrorNoMemory);
            return nullptr;
        }
    } else if (needed < entry->room / (kKeepsIdleRoom ? 2 : 1)) {
        Reallocate(*entry, needed);
    }
    entry->size = size;
    return entry;
}

bool VMemoryMgr_Slot::SetHandleSize(VHandle handle, uint32_t size) {
    return Resize(handle, size) != nullptr;
}

bool VMemoryMgr_Slot::SetHandleSizeClear(VHandle handle, uint32_t size) {
    const uint32_t former_size = GetHandleSize(handle);
    const Entry* entry = Resize(handle, size);
    if (entry && size > former_size) std::memset(entry->block + former_size, 0, size - former_size);
    return entry != nullptr;
}

void* VMemoryMgr_Slot::ExportHandle(VHandle handle, NativeHandleKind kind) {
    Entry* entry = Find(handle);
    if (!entry) return nullptr;
    entry->lock_count = 0;
    void* native = kind == NativeHandleKind::kMacLayer ? mac::NewHandleFromData(entry->block, entry->size)
                                                       : NewGlobalFromData(entry->block, entry->size);
    if (native) DisposeHandle(handle);
    return native;
}

VHandle VMemoryMgr_Slot::ImportHandle(void* native, NativeHandleKind kind) {
    if (!native) return nullptr;
    return kind == NativeHandleKind::kMacLayer ? ImportFromMacLayer(*this, static_cast<mac::Handle>(native))
                                               : ImportGlobal(*this, native);
}

void* VMemoryMgr_Slot::NewPtr(int32_t size) {
    return size < 0 ? nullptr : ::HeapAlloc(heap_, 0, size);
}

void* VMemoryMgr_Slot::NewPtrClear(int32_t size) {
    return size < 0 ? nullptr : ::HeapAlloc(heap_, HEAP_ZERO_MEMORY, size);
}

void* VMemoryMgr_Slot::NewPtrFromHandle(VHandle handle) {
    const Entry* entry = Find(handle);
    void* copy = entry ? NewPtr(static_cast<int32_t>(entry->size)) : nullptr;
    if (copy) std::memcpy(copy, entry->block, entry->size);
    return copy;
}

void VMemoryMgr_Slot::DisposePtr(void* block) {
    if (block) ::HeapFree(heap_, 0, block);
}

uint32_t VMemoryMgr_Slot::GetFreeMemory() const {
    MEMORYSTATUS status = {};
    ::GlobalMemoryStatus(&status);
    return static_cast<uint32_t>(status.dwAvailPhys);
}

}  // namespace oldpack
