#include "values/rounding.h"

#include <cmath>
#include <cstdlib>
#include <limits>

namespace oldpack {

double RoundToDecimals(double number, int32_t decimals) {
    constexpr double kRadix = 10;
    constexpr double kWholeFromHere = int64_t{1} << 52;
    double scale = 1;
    for (int32_t step = std::abs(decimals); step > 0 && std::isfinite(scale); --step) scale *= kRadix;

    const double scaled = decimals < 0 ? number / scale : number * scale;
    // Scaled back, a number without further digits might come out as its neighbour.
    if (!(std::abs(scaled) < kWholeFromHere)) return number;
    // Scaling leaves a half at most one step too low.
    const double away = std::copysign(std::numeric_limits<double>::infinity(), scaled);
    const double rounded = std::round(std::nextafter(scaled, away));
    if (rounded == 0) return 0;
    return decimals < 0 ? rounded * scale : rounded / scale;
}

}  // namespace oldpack
