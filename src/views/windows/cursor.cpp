#include "views/windows/cursor.h"

#include <cstring>
#include <utility>

#include "files/resources/resource_file.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

HostHandle NewCursorHandle(CursorID id) {
    if (!gResourceChainFile || id > INT16_MAX) return nullptr;
    const VLockedResource resource(*gResourceChainFile, FourCC("CURS"), static_cast<int16_t>(id));
    const std::span<const uint8_t> bytes = resource.Bytes();
    const HostHandle handle = resource ? gEngine->NewHostHandle(static_cast<int32_t>(bytes.size())) : nullptr;
    if (!handle) return nullptr;
    if (char* data = gEngine->LockHandle(handle)) std::memcpy(data, bytes.data(), bytes.size());
    gEngine->UnlockHandle(handle);
    return handle;
}

}  // namespace

std::unique_ptr<VCursor> gCursor;

VCursor::VCursor() {
    Apply();
}

VCursor::~VCursor() {
    DisposeOwnedHandle();
}

void VCursor::SetCursor(CursorID id, bool force) {
    if (id == id_ && !force) return;
    id_ = id;
    if (id != cursor::kUnchanged) Apply();
}

void VCursor::Apply() {
    DisposeOwnedHandle();
    if (id_ == cursor::kInitial) id_ = cursor::kWatch;
    if (id_ >= cursor::kFirstResource) {
        owned_handle_ = NewCursorHandle(id_);
        gEngine->SetHostCursor(owned_handle_);
    } else {
        gEngine->SetHostCursor(id_ == cursor::kDefault ? nullptr : gEngine->GetHostCursor(id_));
    }
}

void VCursor::DisposeOwnedHandle() {
    if (owned_handle_) gEngine->DisposeHandle(std::exchange(owned_handle_, nullptr));
}

CursorID VCursor::GetDirectionCursor(int32_t direction) {
    using namespace cursor;
    constexpr CursorID kByDirection[] = {
        kMove,        kSizeVertically, kSizeVertically, kSizeHorizontally, kSizeHorizontally,
        kSizeFalling, kSizeRising,     kSizeRising,     kSizeFalling};
    return direction >= 1 && direction <= std::ssize(kByDirection) ? kByDirection[direction - 1] : kDefault;
}

void VCursor::ToggleDirectionCursor() {
    if (id_ == cursor::kSizeFalling) {
        SetCursor(cursor::kSizeRising);
    } else if (id_ == cursor::kSizeRising) {
        SetCursor(cursor::kSizeFalling);
    }
}

void VCursor::SetCursorShown(bool shown) {
    gEngine->ShowHostCursor(shown);
}

void VCursor::RestoreCursor() {
    gEngine->RestoreHostCursor();
}

}  // namespace oldpack
