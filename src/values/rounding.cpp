#include "values/rounding.h"

#include <cmath>
#include <cstdlib>
#include <limits>

namespace oldpack {

namespace {

/// A half of decimals is rarely a real, and scaling leaves it at most one step below itself. Reals keep 15
/// digits, so beyond these a step is no longer too small to matter.
double AsHalfIfJustBelow(double scaled) {
    constexpr double kMostWithSureHalf = 1e14;
    if (std::abs(scaled) >= kMostWithSureHalf) return scaled;
    return std::nextafter(scaled, std::copysign(std::numeric_limits<double>::infinity(), scaled));
}

/// Some runtimes' own function takes the real below 0.5 for a half.
double RoundHalfAway(double number) {
    const double whole = std::trunc(number);
    return std::abs(number - whole) < 0.5 ? whole : whole + std::copysign(1, number);
}

}  // namespace

double RoundToDecimals(double number, int32_t decimals) {
    constexpr double kRadix = 10;
    constexpr double kWholeFromHere = int64_t{1} << 52;
    double scale = 1;
    for (int32_t step = std::abs(decimals); step > 0 && std::isfinite(scale); --step) scale *= kRadix;

    if (decimals <= 0) {
        // Here halves are exact.
        const double rounded = RoundHalfAway(number / scale);
        return rounded == 0 ? 0 : rounded * scale;
    }
    const double scaled = number * scale;
    // Scaled back, a number without further digits might come out as its neighbour.
    if (!(std::abs(scaled) < kWholeFromHere)) return number;
    const double rounded = RoundHalfAway(AsHalfIfJustBelow(scaled));
    return rounded == 0 ? 0 : rounded / scale;
}

}  // namespace oldpack
