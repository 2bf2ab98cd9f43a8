#include "values/rounding.h"

#include <cstdlib>

namespace oldpack {

namespace {

double RoundHalfAway(double number) {
    // Adding a half to a large whole number might round it.
    if (std::trunc(number) == number) return number;
    return WholePart(number + std::copysign(0.5, number));
}

}  // namespace

bool IsBelowLastDigit(double difference, double size) {
    constexpr int kDigits = 15;
    const double first_digit = std::floor(std::log10(size));
    // Less than 1, as two numbers that differ by 1 in the last digit may be a little closer as reals.
    return difference < 0.75 * std::pow(10, first_digit + 1 - kDigits);
}

double RoundToDecimals(double number, int32_t decimals) {
    constexpr double kRadix = 10;
    constexpr double kWholeFromHere = int64_t{1} << 52;
    double scale = 1;
    for (int32_t step = std::abs(decimals); step > 0 && std::isfinite(scale); --step) scale *= kRadix;

    if (decimals <= 0) {
        const double rounded = RoundHalfAway(number / scale);
        return rounded == 0 ? 0 : rounded * scale;
    }
    const double scaled = number * scale;
    // Scaled back, a number without further digits might come out as its neighbour.
    if (!(std::abs(scaled) < kWholeFromHere)) return number;
    const double rounded = RoundHalfAway(scaled);
    return rounded == 0 ? 0 : rounded / scale;
}

}  // namespace oldpack
