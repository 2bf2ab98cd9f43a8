#include "values/sum.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <iterator>

namespace oldpack {

namespace {

constexpr int kMantissaBits = 52;  ///< Of a real, after the first one.
constexpr int kExponentBias = 1023;

/// The last power of ten whose inverse is at least eight times the last bit of the size.
double ScaleFor(double size) {
    static constexpr double kPowers[] = {1,    1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                         1e8,  1e9,  1e10, 1e11, 1e12, 1e13, 1e14, 1e15,
                                         1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};
    constexpr double kDigitsPerBit = 0.30103;
    constexpr int kSureBits = kMantissaBits - 3;
    const auto exponent = static_cast<int>(std::bit_cast<uint64_t>(size) >> kMantissaBits) - kExponentBias;
    const auto decimals = static_cast<int>((kSureBits - exponent) * kDigitsPerBit);
    return kPowers[std::clamp(decimals, 0, static_cast<int>(std::size(kPowers)) - 1)];
}

}  // namespace

double VSum::Total() const {
    const double sum = Unrounded();
    // How much rounding may have taken: up to half of the last bit of each amount, and as much of a rounder
    // total.
    const double traces = sizes_ * 0x1p-52;
    // Only whole numbers that somebody counts one by one have lost nothing.
    constexpr double kBeyondCounts = 0x1p63;
    if (sizes_ > kBeyondCounts && std::isfinite(traces)) return std::abs(sum) < traces ? 0 : sum;
    constexpr double kWholeFromHere = 0x1p52;
    if (!(std::abs(sum) < kWholeFromHere)) return sum;

    // No other number with so few decimals is as near.
    const double scale = ScaleFor(sizes_);
    const double scaled = sum * scale;
    const double round =
        static_cast<double>(static_cast<int64_t>(scaled + std::copysign(0.5, scaled))) / scale;
    return std::abs((sum_ - round) + rest_) <= traces ? round : sum;
}

}  // namespace oldpack
