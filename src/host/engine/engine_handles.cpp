#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

ServiceRecord Operate(HandleOperation operation, HostHandle handle, int64_t argument = 0) {
    ServiceRecord record = {.handle = handle, .param1 = static_cast<int64_t>(operation), .param2 = argument};
    CallHost(Service::kHandleOperation, record);
    return record;
}

}  // namespace

HostHandle VEngine::NewHandle(int32_t size) {
    return static_cast<HostHandle>(Operate(HandleOperation::kNew, nullptr, size).handle);
}

HostHandle VEngine::NewHostHandle(int32_t size) {
    return static_cast<HostHandle>(Operate(HandleOperation::kNewHostHandle, nullptr, size).handle);
}

void VEngine::DisposeHandle(HostHandle handle) {
    Operate(HandleOperation::kDispose, handle);
}

int16_t VEngine::SetHandleSize(HostHandle handle, int32_t size) {
    return Operate(HandleOperation::kSetSize, handle, size).error;
}

int32_t VEngine::GetHandleSize(HostHandle handle) {
    return static_cast<int32_t>(Operate(HandleOperation::kGetSize, handle).param2);
}

char* VEngine::LockHandle(HostHandle handle) {
    return ParamAddress<char>(Operate(HandleOperation::kLock, handle).param3);
}

void VEngine::UnlockHandle(HostHandle handle) {
    Operate(HandleOperation::kUnlock, handle);
}

uint8_t VEngine::GetHandleState(HostHandle handle) {
    return static_cast<uint8_t>(Operate(HandleOperation::kGetState, handle).param2);
}

void VEngine::SetHandleState(HostHandle handle, uint8_t state) {
    Operate(HandleOperation::kSetState, handle, state);
}

}  // namespace oldpack
