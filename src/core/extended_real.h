#pragma once

#include <array>
#include <cstdint>

namespace oldpack {

/// An 80-bit real as stored: sign and exponent, then the 64-bit significand, most significant byte first.
using VExtended80 = std::array<uint8_t, 10>;

[[nodiscard]] VExtended80 DoubleToExtended80(double value);
/// The nearest double.
[[nodiscard]] double Extended80ToDouble(const VExtended80& value);

void DoubleArrayToExtended80(const double* source, VExtended80* destination, int32_t count);
void Extended80ArrayToDouble(const VExtended80* source, double* destination, int32_t count);

}  // namespace oldpack
