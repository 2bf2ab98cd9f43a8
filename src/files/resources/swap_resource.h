#pragma once

#include <cstdint>

#include "abi/four_cc.h"

/// Reverses the bytes of every number inside one resource, following the layout of its type.
///
/// `to_native` is 1 for data in the other byte order that are to become native, and 0 for the way back.
/// Data shorter than their layout are converted as far as whole fields reach. A type without a layout
/// here is passed to the package. Answers whether anybody knew the type. The plug-in exports this function.
extern "C" bool SwapRsrcProc(uint8_t to_native, OSType type, int32_t size, void* data);

namespace oldpack {

inline constexpr uint8_t kSwapToStored = 0;
inline constexpr uint8_t kSwapToNative = 1;

}  // namespace oldpack
