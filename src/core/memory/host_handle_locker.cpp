#include "core/memory/host_handle_locker.h"

#include "host/engine/engine.h"

namespace oldpack {

StHandleLocker::StHandleLocker(HostHandle handle)
    : handle_(handle), former_state_(gEngine->GetHandleState(handle)), data_(gEngine->LockHandle(handle)) {}

StHandleLocker::~StHandleLocker() {
    gEngine->SetHandleState(handle_, former_state_);
}

}  // namespace oldpack
