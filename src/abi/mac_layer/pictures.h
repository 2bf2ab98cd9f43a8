// The emulation layer's recording of PICT pictures.
#pragma once

#include <cstdint>

#include "abi/mac_layer/memory.h"
#include "abi/mac_layer/ports.h"

namespace mac {

/// A white port whose drawing becomes a picture of that size. Null for a size that the layer cannot record.
MACLAYER_API Port OpenPicture(int32_t width, int32_t height);
/// Disposes of a port from `OpenPicture`, and answers the picture, which is the caller's. Null on failure.
MACLAYER_API Handle ClosePicture(Port port);

}  // namespace mac
