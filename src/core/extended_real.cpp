/*
 * Converts between double and the ten stored bytes by way of the processor's long double, whose
 * bytes are reversed, for single values and arrays.
 */
#include "core/extended_real.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace oldpack {

// The processor's `long double` is this very format, least significant byte first.
static_assert(std::numeric_limits<long double>::digits == 64);

VExtended80 DoubleToExtended80(double value) {
    const long double extended = value;
    VExtended80 bytes;
    // Copies ten bytes, as the rest of a long double is padding. 1.0 ends up as 3F FF 80 and seven
    // zero bytes.
    std::memcpy(bytes.data(), &extended, bytes.size());
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

double Extended80ToDouble(const VExtended80& value) {
    long double extended = 0;
    std::reverse_copy(value.begin(), value.end(), reinterpret_cast<uint8_t*>(&extended));
    return static_cast<double>(extended);
}

void DoubleArrayToExtended80(const double* source, VExtended80* destination, int32_t count) {
    // A negative count converts nothing.
    std::transform(source, source + std::max(count, 0), destination, DoubleToExtended80);
}

void Extended80ArrayToDouble(const VExtended80* source, double* destination, int32_t count) {
    std::transform(source, source + std::max(count, 0), destination, Extended80ToDouble);
}

}  // namespace oldpack
