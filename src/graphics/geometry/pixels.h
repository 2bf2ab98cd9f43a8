#pragma once

#include <cstdint>

#include "core/saturated.h"

namespace oldpack {

constexpr int32_t AddPixels(int32_t a, int32_t b) {
    return Saturated(int64_t{a} + b);
}

constexpr int32_t SubtractPixels(int32_t a, int32_t b) {
    return Saturated(int64_t{a} - b);
}

/// Cuts toward zero. Values beyond the 32-bit range give its ends, and a NaN gives 0.
constexpr int32_t TruncateToPixel(double value) {
    if (value >= INT32_MAX) return INT32_MAX;
    if (value > INT32_MIN) return static_cast<int32_t>(value);
    return value < 0 ? INT32_MIN : 0;
}

/// Half of a length, rounded down also when it is negative.
constexpr int32_t HalfOf(int32_t length) {
    return length >> 1;
}

}  // namespace oldpack
