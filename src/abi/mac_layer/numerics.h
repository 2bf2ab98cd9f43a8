#pragma once

#include "abi/mac_layer/api.h"

namespace mac {

/// What one unit grows to in `periods` at `rate` for each.
MACLAYER_API double CompoundFactor(double rate, double periods);

/// What one unit paid at the end of each of `periods` is worth now. Without interest that is `periods`.
MACLAYER_API double AnnuityFactor(double rate, double periods);

}  // namespace mac
