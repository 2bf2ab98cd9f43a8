// Copying bytes out of handles, and into the emulation layer's.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "abi/mac_layer/memory.h"
#include "core/memory/handle.h"

namespace oldpack {

/// Empty for a null handle.
[[nodiscard]] std::vector<uint8_t> CopyOfBytes(VHandle handle);
[[nodiscard]] std::vector<uint8_t> CopyOfBytes(mac::Handle handle);

/// Null when memory is short.
[[nodiscard]] mac::OwnedHandle NewLayerHandle(std::span<const uint8_t> bytes);

}  // namespace oldpack
