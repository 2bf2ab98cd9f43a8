#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace oldpack {

/// Negative, 0 or positive as the element at the first position goes before, with or after that at the
/// second.
using VPositionOrder = std::function<int32_t(int32_t, int32_t)>;

/// The positions 0 to `count` - 1 in the order of their elements. Not stable.
///
/// Unlike `std::sort` it stays in bounds, and ends, when the order is not a strict one, as that of texts with
/// wildcards and of reals with NaNs is not.
[[nodiscard]] std::vector<uint32_t> SortPositions(int32_t count, const VPositionOrder& compare);

}  // namespace oldpack
