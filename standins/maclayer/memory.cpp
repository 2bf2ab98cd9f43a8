#include "abi/mac_layer/memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <unordered_set>

namespace mac {
namespace {

constexpr uint32_t kMaxHandleSize = INT32_MAX;

#ifdef __SANITIZE_ADDRESS__
/// Address checks then see what lies beyond a handle's size, and pointers from before it changed.
constexpr bool kKeepsIdleRoom = false;
#else
constexpr bool kKeepsIdleRoom = true;
#endif

/// A handle is the address of its record's first field.
struct HandleRecord {
    char* master = nullptr;
    uint32_t size = 0;
    uint32_t room = 0;
    uint8_t state = 0;
};

MemoryError gMemoryError = MemoryError::kNone;

/// Never destroyed: other modules may dispose of handles while the process ends.
std::unordered_set<Handle>& LiveHandles() {
    static auto* handles = new std::unordered_set<Handle>;
    return *handles;
}

bool Fail(MemoryError error) {
    gMemoryError = error;
    return false;
}

HandleRecord* Find(Handle handle) {
    const bool live = IsLiveHandle(handle);
    gMemoryError = live ? MemoryError::kNone : MemoryError::kInvalidHandle;
    return live ? reinterpret_cast<HandleRecord*>(handle) : nullptr;
}

/// Grows by half at least, so that many small steps take linear time.
bool MakeRoom(HandleRecord& record, uint32_t size) {
    const bool is_locked = record.master && (record.state & kHandleLocked);
    if (record.master && size <= record.room && (kKeepsIdleRoom || is_locked)) return true;
    if (is_locked) return Fail(MemoryError::kLocked);
    if (size > kMaxHandleSize) return Fail(MemoryError::kFull);

    const uint32_t ample = kKeepsIdleRoom ? std::min(record.room + record.room / 2, kMaxHandleSize) : 1;
    const uint32_t room = std::max({size, ample, 1u});
    void* bytes = std::realloc(record.master, room);
    if (!bytes) return Fail(MemoryError::kFull);
    record.master = static_cast<char*>(bytes);
    record.room = room;
    return true;
}

}  // namespace

MemoryError GetMemoryError() {
    return gMemoryError;
}

Handle NewHandle(uint32_t size) {
    auto record = std::make_unique<HandleRecord>();
    if (!MakeRoom(*record, size)) return nullptr;
    record->size = size;
    gMemoryError = MemoryError::kNone;
    LiveHandles().insert(&record->master);
    return &record.release()->master;
}

Handle NewHandleClear(uint32_t size) {
    const Handle handle = NewHandle(size);
    if (handle) std::memset(*handle, 0, size);
    return handle;
}

Handle NewHandleFromData(const void* bytes, uint32_t size) {
    const Handle handle = NewHandle(size);
    if (handle && size > 0) std::memcpy(*handle, bytes, size);
    return handle;
}

Handle CopyHandle(Handle handle) {
    const HandleRecord* record = Find(handle);
    return record ? NewHandleFromData(record->master, record->size) : nullptr;
}

void DisposeHandle(Handle handle) {
    const std::unique_ptr<HandleRecord> record(Find(handle));
    if (!record) return;
    LiveHandles().erase(handle);
    std::free(record->master);
}

uint32_t GetHandleSize(Handle handle) {
    const HandleRecord* record = Find(handle);
    return record ? record->size : 0;
}

bool SetHandleSize(Handle handle, uint32_t size) {
    HandleRecord* record = Find(handle);
    if (!record || !MakeRoom(*record, size)) return false;
    if (size > record->size) std::memset(record->master + record->size, 0, size - record->size);
    record->size = size;
    return true;
}

void UnloadHandle(Handle handle) {
    HandleRecord* record = Find(handle);
    if (!record) return;
    std::free(record->master);
    *record = {.state = record->state};
}

void* LockHandle(Handle handle) {
    HandleRecord* record = Find(handle);
    if (!record) return nullptr;
    record->state |= kHandleLocked;
    return record->master;
}

void UnlockHandle(Handle handle) {
    if (HandleRecord* record = Find(handle)) record->state &= ~kHandleLocked;
}

uint8_t GetHandleState(Handle handle) {
    const HandleRecord* record = Find(handle);
    return record ? record->state : 0;
}

void SetHandleState(Handle handle, uint8_t state) {
    if (HandleRecord* record = Find(handle)) record->state = state;
}

bool IsLiveHandle(Handle handle) {
    return LiveHandles().contains(handle);
}

uint32_t CountLiveHandles() {
    return static_cast<uint32_t>(LiveHandles().size());
}

}  // namespace mac
