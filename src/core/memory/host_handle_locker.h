#pragma once

#include <cstdint>

#include "abi/host_value.h"

namespace oldpack {

/// Has the host lock one of its handles for a scope, then gives the handle back its former state.
class StHandleLocker {
public:
    explicit StHandleLocker(HostHandle handle);
    StHandleLocker(const StHandleLocker&) = delete;
    StHandleLocker& operator=(const StHandleLocker&) = delete;
    ~StHandleLocker();

    [[nodiscard]] char* Data() const { return data_; }

private:
    HostHandle handle_;
    uint8_t former_state_;
    char* data_;
};

}  // namespace oldpack
