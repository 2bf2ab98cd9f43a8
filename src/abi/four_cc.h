#pragma once

#include <cstdint>

/// A four-character code: a resource type, a scrap flavour, a document tag or a cell kind.
using OSType = uint32_t;

/// The code spelled by four characters, the first in the highest byte.
constexpr OSType FourCC(const char (&text)[5]) {
    OSType code = 0;
    for (int i = 0; i < 4; ++i) code = code << 8 | static_cast<uint8_t>(text[i]);
    return code;
}
