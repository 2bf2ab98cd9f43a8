#pragma once

#include <cstdint>

namespace oldpack {

/// The nearest coordinate to a sum or product that may have left the 32-bit range.
constexpr int32_t ClampToPixel(int64_t value) {
    if (value > INT32_MAX) return INT32_MAX;
    return value < INT32_MIN ? INT32_MIN : static_cast<int32_t>(value);
}

constexpr int32_t AddPixels(int32_t a, int32_t b) {
    return ClampToPixel(int64_t{a} + b);
}

constexpr int32_t SubtractPixels(int32_t a, int32_t b) {
    return ClampToPixel(int64_t{a} - b);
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
