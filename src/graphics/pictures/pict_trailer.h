#pragma once

#include <algorithm>
#include <cstdint>

#include "abi/mac_layer/memory.h"

namespace oldpack {

/// The zeros that the host expects after the data of a PICT picture.
inline constexpr uint32_t kPictTrailerSize = 6;

/// The handle with those zeros after its first `size` bytes. Null for no picture, and when memory is short.
[[nodiscard]] inline mac::OwnedHandle WithTrailer(mac::OwnedHandle picture, uint32_t size) {
    if (!picture || !mac::SetHandleSize(picture.get(), size + kPictTrailerSize)) return nullptr;
    std::fill_n(*picture + size, kPictTrailerSize, 0);
    return picture;
}

}  // namespace oldpack
