/*
 * Maps a single service onto the handle calls of the memory layer, with the operation's code in
 * `param1`. Results go back into the same record, so `param2` can be a size on the way in and a
 * size or state on the way out.
 */
#include "abi/mac_layer/memory.h"
#include "devhost/service_table.h"
#include "devhost/services/stateless.h"

namespace devhost {
namespace {

/// False when the operation failed or is unknown.
bool RunHandleOperation(ServiceRecord& record) {
    const auto handle = static_cast<mac::Handle>(record.handle);
    // Only the low 32 bits of the parameter count as a size.
    const auto size = static_cast<uint32_t>(record.param2);
    switch (static_cast<HandleOperation>(record.param1)) {
        case HandleOperation::kNewHostHandle:
        case HandleOperation::kNew: record.handle = mac::NewHandleClear(size); break;
        case HandleOperation::kDispose: mac::DisposeHandle(handle); break;
        case HandleOperation::kSetSize: mac::SetHandleSize(handle, size); break;
        case HandleOperation::kGetSize: record.param2 = mac::GetHandleSize(handle); break;
        case HandleOperation::kLock: record.param3 = AddressParam(mac::LockHandle(handle)); break;
        case HandleOperation::kUnlock: mac::UnlockHandle(handle); break;
        case HandleOperation::kGetState: record.param2 = mac::GetHandleState(handle); break;
        case HandleOperation::kSetState:
            mac::SetHandleState(handle, static_cast<uint8_t>(record.param2));
            break;
        default: return false;
    }
    // Success is read from the layer's error state, directly after the call that set it. An
    // unknown operation returns earlier, as the state would then tell of some previous call.
    return mac::GetMemoryError() == mac::MemoryError::kNone;
}

}  // namespace

void AddHandleServices(ServiceTable& services) {
    services.Add(Service::kHandleOperation, [](ServiceRecord& record) {
        if (!RunHandleOperation(record)) record.error = kServiceFailed;
    });
}

}  // namespace devhost
