#include "core/memory/memory_manager.h"

#include <cstring>

#include "core/memory/block_pool.h"
#include "core/memory/memory_slot.h"
#include "core/memory/shared_memory.h"

namespace oldpack {
namespace {

int32_t gStartCount = 0;

}  // namespace

VMemoryMgr* gMemoryMgr = nullptr;

void StartMemoryManagers() {
    if (gStartCount++ > 0) return;
    gBlockPool = new VBlockPool;
    gMemoryMgr = new VMemoryMgr_Slot;
}

void StopMemoryManagers() {
    if (gStartCount == 0 || --gStartCount > 0) return;
    delete std::exchange(gMemoryMgr, nullptr);
    delete std::exchange(gBlockPool, nullptr);
}

VHandle VMemoryMgr::NewHandleFromSharedMemory(std::wstring_view name) {
    VSharedMemory segment(name);
    const int32_t size = segment.GetSize();
    VHandle handle = segment.IsAttached() ? NewHandle(size) : nullptr;
    if (handle && segment.Read(VHandleLock(handle, *this).Bytes(), 0) != size) {
        DisposeHandle(std::exchange(handle, nullptr));
    }
    SetLastError(handle ? kNoError : kErrorNoMemory);
    return handle;
}

void VMemoryMgr::FillBytes(void* bytes, int32_t count, uint8_t value) {
    if (count > 0) std::memset(bytes, value, count);
}

VOwnedHandle VOwnedHandle::FromBytes(std::span<const uint8_t> bytes) {
    if (!std::in_range<uint32_t>(bytes.size())) return {};
    return VOwnedHandle(gMemoryMgr->NewHandleFromData(bytes.data(), static_cast<uint32_t>(bytes.size())));
}

void VOwnedHandle::Reset(VHandle handle) {
    const VHandle former = std::exchange(handle_, handle);
    // A manager that is gone has taken its handles with it.
    if (former && gMemoryMgr) gMemoryMgr->DisposeHandle(former);
}

VHandleLock::VHandleLock(VHandle handle, VMemoryMgr& manager) : manager_(manager), handle_(handle) {
    if (void* data = handle ? manager.LockHandle(handle) : nullptr) {
        bytes_ = {static_cast<uint8_t*>(data), manager.GetHandleSize(handle)};
    }
}

VHandleLock::~VHandleLock() {
    if (!bytes_.empty()) manager_.UnlockHandle(handle_);
}

}  // namespace oldpack
