#include "abi/mac_layer/numerics.h"

#include <cmath>

namespace mac {

double CompoundFactor(double rate, double periods) {
    return std::pow(1 + rate, periods);
}

double AnnuityFactor(double rate, double periods) {
    return rate == 0 ? periods : (1 - CompoundFactor(rate, -periods)) / rate;
}

}  // namespace mac
