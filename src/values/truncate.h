#pragma once

#include <cstdint>
#include <limits>

namespace oldpack {

/// `real` cut toward zero. A NaN, or a real that the integer cannot hold, gives its smallest value.
template <typename Integer>
[[nodiscard]] constexpr Integer Truncate(double real) {
    constexpr Integer kSmallest = std::numeric_limits<Integer>::min();
    constexpr double kLimit = -static_cast<double>(kSmallest);
    return real > -kLimit && real < kLimit ? static_cast<Integer>(real) : kSmallest;
}

}  // namespace oldpack
