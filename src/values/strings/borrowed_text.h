#pragma once

#include <algorithm>
#include <memory>
#include <optional>

#include "core/memory/memory_manager.h"
#include "values/strings/byte_string.h"
#include "values/strings/text.h"

namespace oldpack {

/// A text that lives in someone else's handle: its units, then a terminator. Every change goes to the handle,
/// which grows and shrinks with the text and is never disposed of. The text keeps the handle locked, and
/// cannot grow while someone else has it locked too. `Owning` is the text that a clone becomes.
template <typename Base, typename Owning>
class VStringInHandle final : public Base {
public:
    /// The handle outlives the text, or its attachment.
    explicit VStringInHandle(VHandle handle) : Base(VString::Storage::kBorrowed, &no_units_, 0) {
        AttachBorrowedHandle(handle);
    }

    /// Leaves the former handle as it is, and shows the text of this one.
    void AttachBorrowedHandle(VHandle handle) {
        handle_ = handle;
        this->ShowBorrowed(Lock());
    }

    std::unique_ptr<VValue> Clone() const override {
        auto clone = std::make_unique<Owning>();
        clone->AppendBytes({static_cast<const char*>(this->GetUnits()), this->GetLength() * sizeof(Unit)});
        return clone;
    }

private:
    using Unit = typename Base::CountedUnit;
    using Block = typename Base::Block;

    Block Lock() {
        const std::span<Unit> units = lock_.emplace(handle_).template As<Unit>();
        if (units.empty()) return {&no_units_, 0};
        return {units.data(), static_cast<int32_t>(units.size() - 1)};
    }

    Block ResizeBorrowed(int32_t length) override {
        lock_.reset();
        const uint64_t size = (static_cast<uint64_t>(length) + 1) * sizeof(Unit);
        gMemoryMgr->SetHandleSize(handle_, static_cast<uint32_t>(std::min<uint64_t>(size, UINT32_MAX)));
        return Lock();
    }

    VHandle handle_ = nullptr;
    std::optional<VHandleLock> lock_;
    /// The terminator, while the handle has no room for one.
    Unit no_units_ = 0;
};

using VTextInHandle = VStringInHandle<VUniString, VText>;
using VMacTextInHandle = VStringInHandle<VMacString, VMacText>;
using VAnsiTextInHandle = VStringInHandle<VAnsiString, VAnsiText>;

}  // namespace oldpack
