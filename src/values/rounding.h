#pragma once

// A real keeps 15 digits of what people type and read, and a calculation leaves traces behind them: 0.1 + 0.2
// is a little more than 0.3, and 0.57 * 100 a little less than 57. Whatever compares, cuts or rounds numbers
// for somebody asks these functions, which take no notice of that. Only an order of many numbers has to be
// exact.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace oldpack {

/// Whether a difference of two numbers, the smaller of which has that size, is less than 1 in their 15th
/// digit.
[[nodiscard]] bool IsBelowLastDigit(double difference, double size);

/// Whether `difference`, that of two numbers or of their sizes, is nothing but such traces.
[[nodiscard]] inline bool IsTrace(double difference, double a, double b) {
    constexpr double kMostOfSize = 0x1p-46;
    // The numbers of devices and accounts may have 16 digits, of which each counts.
    constexpr double kMost = 0x1p-5;
    constexpr double kLastOfAllWholeNumbers = 0x1p53;
    const double size = std::min(std::abs(a), std::abs(b));
    difference = std::abs(difference);
    return difference < size * kMostOfSize && (difference < kMost || size > kLastOfAllWholeNumbers) &&
           IsBelowLastDigit(difference, size);
}

[[nodiscard]] inline bool AreSame(double a, double b) {
    return a == b || IsTrace(a - b, a, b);
}

/// -1, 0 or 1, as `CompareOrdered` does.
[[nodiscard]] inline int32_t CompareNumbers(double a, double b) {
    if (AreSame(a, b)) return 0;
    return a > b ? 1 : -1;
}

/// The number cut toward zero.
[[nodiscard]] inline double WholePart(double number) {
    const double whole = std::trunc(number);
    if (whole == number) return whole;
    const double next = whole + std::copysign(1, number);
    return AreSame(number, next) ? next : whole;
}

/// The number cut toward zero, as an integer. A NaN, or a real that the integer cannot hold, gives its
/// smallest value.
template <typename Integer>
[[nodiscard]] Integer Truncate(double number) {
    constexpr Integer kSmallest = std::numeric_limits<Integer>::min();
    constexpr double kLimit = -static_cast<double>(kSmallest);
    const double whole = WholePart(number);
    return whole > -kLimit && whole < kLimit ? static_cast<Integer>(whole) : kSmallest;
}

/// To a number of decimals or, if that is negative, to tens, hundreds and so on. Halves go away from zero.
[[nodiscard]] double RoundToDecimals(double number, int32_t decimals);

}  // namespace oldpack
