// The run-length coding of the pixel rows in PICT pictures.
#pragma once

#include <cstddef>
#include <cstdint>

#include "abi/mac_layer/api.h"

namespace mac {

/// The room that `PackBits` may need for `size` bytes.
constexpr size_t PackedSizeLimit(size_t size) {
    return size + (size + 126) / 127;
}

/// Packs the bytes, and answers how many it has written to `packed`.
MACLAYER_API size_t PackBits(const uint8_t* bytes, size_t size, uint8_t* packed);

/// Unpacks a row. False unless the packed bytes fill all `size` bytes, and no run reaches beyond them.
MACLAYER_API bool UnpackBits(const uint8_t* packed, size_t packed_size, uint8_t* bytes, size_t size);

}  // namespace mac
