// The host's cursor, and its redrawing of areas.

#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

// Puts the operation into param1 over whatever the arguments hold there, so callers use the other
// fields. Null means that the host failed or gave no handle.
void* RunCursorOperation(CursorOperation operation, const ServiceRecord& arguments = {}) {
    WideServiceRecord record;
    record.main = arguments;
    record.main.param1 = static_cast<int64_t>(operation);
    return CallHost(Service::kCursorOperation, record) ? record.main.handle : nullptr;
}

}  // namespace

HostHandle VEngine::GetHostCursor(int32_t number) {
    return static_cast<HostHandle>(RunCursorOperation(CursorOperation::kGetStandard, {.param2 = number}));
}

void VEngine::SetHostCursor(HostHandle cursor) {
    RunCursorOperation(CursorOperation::kSet, {.handle = cursor});
}

void VEngine::ShowHostCursor(bool shown) {
    // This operation takes its argument in param3, whereas kGetStandard takes its own in param2.
    RunCursorOperation(CursorOperation::kSetShown, {.param3 = shown});
}

void VEngine::RestoreHostCursor() {
    RunCursorOperation(CursorOperation::kRestore);
}

void VEngine::RedrawArea(uint32_t area, bool at_once, std::optional<HostRect> rect) {
    // The area's number travels in the handle field as if it were an address. The rectangle is
    // passed by address and lives in this call's parameter; 0 stands for no rectangle.
    ServiceRecord record = {
        .handle = ParamAddress<void>(area), .param1 = at_once, .param2 = rect ? AddressParam(&*rect) : 0};
    CallHost(Service::kRedrawArea, record);
}

void VEngine::UpdateArea(uint32_t area) {
    ServiceRecord record = {.handle = ParamAddress<void>(area)};
    CallHost(Service::kUpdateArea, record);
}

}  // namespace oldpack
