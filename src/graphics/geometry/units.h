#pragma once

#include <cstdint>

namespace oldpack {

inline constexpr int32_t kPointsPerInch = 72;
inline constexpr int32_t kTwipsPerInch = 1440;

}  // namespace oldpack
