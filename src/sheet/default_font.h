#pragma once

#include <cstdint>

#include "core/framework.h"
#include "values/strings/text.h"

/// The font of a new sheet's cells and headers.
struct tsDefaultFont {
    VText name;
    uint8_t size = 0;
};

/// Reads the font from the plug-in's resources. Empty when the resource is missing or too short.
[[nodiscard]] tsDefaultFont ReadDefaultFontResource();
