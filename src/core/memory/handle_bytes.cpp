#include "core/memory/handle_bytes.h"

#include <utility>

#include "core/memory/memory_manager.h"

namespace oldpack {

std::vector<uint8_t> CopyOfBytes(VHandle handle) {
    const VHandleLock lock(handle);
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

std::vector<uint8_t> CopyOfBytes(mac::Handle handle) {
    const mac::HandleLock lock(handle);
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

mac::OwnedHandle NewLayerHandle(std::span<const uint8_t> bytes) {
    if (!std::in_range<uint32_t>(bytes.size())) return nullptr;
    return mac::OwnedHandle(mac::NewHandleFromData(bytes.data(), static_cast<uint32_t>(bytes.size())));
}

}  // namespace oldpack
