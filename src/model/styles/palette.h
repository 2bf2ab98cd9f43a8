// The plug-in's palette, by whose indexes programs and older documents name colours.
#pragma once

#include "core/framework.h"
#include "graphics/color.h"

// Both throw `tsLanguageError` when the palette's resource is missing.

/// The colour with that index; black if the palette lacks it.
[[nodiscard]] ColorRef GetPaletteColor(uint8_t index);
/// The first of the entries that are nearest to the colour.
[[nodiscard]] int32_t FindPaletteIndex(ColorRef color);
