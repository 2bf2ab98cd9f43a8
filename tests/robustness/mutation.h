#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "core/byte_order.h"
#include "core/framework.h"
#include "robustness/cases.h"

namespace oldpack {
class VStream;
}

using Bytes = std::vector<uint8_t>;

/// A damaged copy of sound bytes, whose numbers are in `order`. Every fourth case cuts it short, each at
/// another length until all have had their turn; the others flip bytes, plant extreme numbers and move runs.
[[nodiscard]] Bytes Mutate(const Bytes& sound, Case& current, ByteOrder order = ByteOrder::kNative);

/// What `write` puts into an open stream.
[[nodiscard]] Bytes Written(const std::function<void(VStream&)>& write);
