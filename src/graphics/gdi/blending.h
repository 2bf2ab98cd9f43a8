// Copies of pixels that let the destination show through.
#pragma once

#include <cstdint>

#include "abi/win32.h"
#include "graphics/color.h"
#include "graphics/geometry/rect.h"

namespace oldpack {

/// Bind and unbind the system's blending library; for `InitGraphics` and `TermGraphics`.
void InitBlending();
void TermBlending();

/// Copies all but the white pixels. Without the blending library it goes through a mask, and then off
/// screen first when `avoid_flicker` is set.
void TransparentCopy(HDC target, const VRect& destination, HDC source, VPoint source_corner,
                     bool avoid_flicker);

/// Lay `alpha` parts in 255 of the source, or of the colour, over the destination. Without the blending
/// library they do nothing.
void BlendBits(HDC target, const VRect& destination, HDC source, const VRect& source_rect, uint8_t alpha);
void BlendColor(HDC target, const VRect& destination, ColorRef color, uint8_t alpha);

/// `BitBlt` between rectangles of one size, else `StretchBlt` without mixing colours.
void BlitRect(HDC target, const VRect& destination, HDC source, const VRect& source_rect, DWORD operation);

}  // namespace oldpack
