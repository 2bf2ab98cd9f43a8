// Pens and brushes, made once for each description. In their patterns the set bits take the device's text
// colour and the clear bits its background colour. Null answers mean that GDI has run out.
#pragma once

#include <compare>

#include "graphics/color.h"
#include "graphics/gdi/gdi_objects.h"
#include "graphics/pattern.h"

namespace oldpack {

struct PenDescription {
    PatternBits pattern;
    ColorRef color;
    int32_t width;  ///< in device pixels
    bool flat_ends;

    auto operator<=>(const PenDescription&) const = default;
};

/// A pen with the empty pattern draws nothing.
SharedGdiObject GetPen(const PenDescription& description);

/// Prefers the system's hatches, and on a scaled device its greys, to a bitmap of the pattern: they keep
/// their look at any resolution. The empty pattern is white.
SharedGdiObject GetFillBrush(const PatternBits& pattern, ColorRef color, bool scaled_device);

/// The pattern bit for bit.
SharedGdiObject GetExactBrush(const PatternBits& pattern, ColorRef color);

void ClearPenAndBrushCaches();

}  // namespace oldpack
