#pragma once

#include <algorithm>
#include <cstdint>

namespace oldpack {

/// The 32-bit number that is nearest to `number`.
[[nodiscard]] constexpr int32_t Saturated(int64_t number) {
    return static_cast<int32_t>(std::clamp<int64_t>(number, INT32_MIN, INT32_MAX));
}

}  // namespace oldpack
