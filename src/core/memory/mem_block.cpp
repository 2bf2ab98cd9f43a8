#include "core/memory/mem_block.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace oldpack {
namespace {

VHandle CopyBetween(VHandle handle, VMemoryMgr& source, VMemoryMgr& target) {
    if (&source == &target) return target.DuplicateHandle(handle);
    const VHandleLock lock(handle, source);
    return target.NewHandleFromData(lock.Data(), lock.Size());
}

}  // namespace

VMemBlock::VMemBlock(uint32_t size, VMemoryMgr& manager)
    : manager_(&manager), handle_(manager.NewHandle(size)) {}

VMemBlock::VMemBlock(uint32_t size, uint8_t fill, VMemoryMgr& manager) : VMemBlock(size, manager) {
    const VHandleLock lock(handle_, manager);
    std::fill_n(lock.Data(), lock.Size(), fill);
}

VMemBlock::VMemBlock(const void* bytes, uint32_t size, VMemoryMgr& manager)
    : manager_(&manager), handle_(manager.NewHandleFromData(bytes, size)) {}

VMemBlock::VMemBlock(VHandle handle, VMemoryMgr& source, VMemoryMgr& manager)
    : manager_(&manager), handle_(CopyBetween(handle, source, manager)) {}

VMemBlock::VMemBlock(const VMemBlock& other)
    : VObject(), manager_(other.manager_), handle_(manager_->ShareHandle(other.handle_)) {}

VMemBlock::~VMemBlock() {
    EndLocks();
    manager_->ReleaseHandle(handle_);
}

bool VMemBlock::SetSize(uint32_t size) {
    return MakeUnique() && manager_->SetHandleSize(handle_, size);
}

bool VMemBlock::SetSizeAndFill(uint32_t size, uint8_t fill) {
    const uint32_t former_size = GetSize();
    if (!SetSize(size)) return false;
    const VHandleLock lock(handle_, *manager_);
    if (size > former_size) std::memset(lock.Data() + former_size, fill, size - former_size);
    return true;
}

bool VMemBlock::WriteBytes(const void* bytes, uint32_t size, uint32_t offset) {
    if (size > UINT32_MAX - offset || !MakeUnique()) return false;
    if (GetSize() < offset + size && !manager_->SetHandleSizeClear(handle_, offset + size)) return false;
    const VHandleLock lock(handle_, *manager_);
    std::copy_n(static_cast<const uint8_t*>(bytes), size, lock.Data() + offset);
    return lock.Data() != nullptr;
}

bool VMemBlock::ReadBytes(void* bytes, uint32_t size, uint32_t offset) const {
    const VHandleLock lock(handle_, *manager_);
    if (offset > lock.Size() || size > lock.Size() - offset) return false;
    std::copy_n(lock.Data() + offset, size, static_cast<uint8_t*>(bytes));
    return true;
}

void* VMemBlock::Lock() {
    if (++lock_depth_ == 1) locked_bytes_ = manager_->LockHandle(handle_);
    return locked_bytes_;
}

void VMemBlock::Unlock() {
    if (--lock_depth_ <= 0) EndLocks();
}

void VMemBlock::EndLocks() {
    if (std::exchange(locked_bytes_, nullptr)) manager_->UnlockHandle(handle_);
    lock_depth_ = 0;
}

void VMemBlock::SetHandle(VHandle handle, VMemoryMgr& manager) {
    EndLocks();
    manager_->ReleaseHandle(handle_);
    manager_ = &manager;
    handle_ = handle;
}

VHandle VMemBlock::DetachHandle() {
    EndLocks();
    return std::exchange(handle_, manager_->NewEmptyHandle());
}

bool VMemBlock::MoveToManager(VMemoryMgr& manager) {
    if (&manager == manager_) return true;
    const VHandle copy = CopyBetween(handle_, *manager_, manager);
    if (copy) SetHandle(copy, manager);
    return copy != nullptr;
}

bool VMemBlock::MakeUnique() {
    if (manager_->GetHandleShareCount(handle_) <= 1) return true;
    const VHandle copy = manager_->DuplicateHandle(handle_);
    if (copy) SetHandle(copy, *manager_);
    return copy != nullptr;
}

}  // namespace oldpack
