#pragma once

#include <cstdint>

namespace oldpack {

inline constexpr int32_t kPointsPerInch = 72;
inline constexpr int32_t kTwipsPerInch = 1440;
inline constexpr double kCentimetresPerInch = 2.54;
inline constexpr double kMillimetresPerInch = 25.4;
/// Paper sizes and margins count hundredths of a millimetre.
inline constexpr int32_t kUnitsPerMillimetre = 100;
inline constexpr int32_t kUnitsPerCentimetre = 1000;

}  // namespace oldpack
