#pragma once

#include <cstdint>

namespace oldpack {

/// To a number of decimals or, if that is negative, to tens, hundreds and so on. Halves go away from zero,
/// also one such as 1.005, which no real holds exactly.
[[nodiscard]] double RoundToDecimals(double number, int32_t decimals);

}  // namespace oldpack
