#pragma once

#include "abi/win32.h"

namespace oldpack {

/// The depth of the bitmaps that `ShrinkBits` takes.
inline constexpr int kShrinkableDepth = 32;

/// Fills the DIB section that `target` draws into with all of that of `source`, each pixel with the mean of
/// those that it covers. Strokes thinner than a pixel fade, where `StretchBlt` may drop them even in its
/// halftone mode. False when either has no DIB section of `kShrinkableDepth`.
bool ShrinkBits(HDC target, HDC source);

}  // namespace oldpack
