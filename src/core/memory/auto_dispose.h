#pragma once

#include <utility>

#include "core/memory/memory_manager.h"

namespace oldpack {

/// Owns a plain block of a memory manager, or nothing.
class VAutoDispose {
public:
    VAutoDispose() = default;
    explicit VAutoDispose(void* block, VMemoryMgr& manager = *gMemoryMgr)
        : block_(block), manager_(&manager) {}
    VAutoDispose(const VAutoDispose&) = delete;
    VAutoDispose& operator=(const VAutoDispose&) = delete;
    ~VAutoDispose() { Dispose(); }

    [[nodiscard]] void* Get() const { return block_; }
    [[nodiscard]] VMemoryMgr* GetManager() const { return manager_; }

    /// Hands the block to the caller.
    [[nodiscard]] void* Detach() { return std::exchange(block_, nullptr); }
    void Dispose() {
        if (block_) manager_->DisposePtr(Detach());
    }

private:
    void* block_ = nullptr;
    VMemoryMgr* manager_ = nullptr;
};

}  // namespace oldpack
