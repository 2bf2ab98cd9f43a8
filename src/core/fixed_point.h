#pragma once

#include <cstdint>

namespace oldpack {

/// The value of a signed number with 16 bits before the point and 16 after it.
[[nodiscard]] constexpr double FixedToDouble(int32_t fixed) {
    return fixed / 65536.0;
}

}  // namespace oldpack
