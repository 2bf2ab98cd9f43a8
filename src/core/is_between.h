#pragma once

#include <cstdint>

/// Takes 64 bits, so that sums of arguments cannot overflow.
[[nodiscard]] constexpr bool IsBetween(int64_t value, int64_t first, int64_t last) {
    return first <= value && value <= last;
}
