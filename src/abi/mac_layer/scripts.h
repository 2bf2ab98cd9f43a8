#pragma once

// What the emulation layer knows about writing systems.

#include <cstdint>

#include "abi/four_cc.h"
#include "abi/mac_layer/api.h"

namespace mac {

/// The number of the script of the system's code page.
MACLAYER_API int16_t GetSystemScript();

/// The bit of `GetScriptFlags` that says that every character of the script takes one byte.
inline constexpr int32_t kScriptIsSingleByte = 0x0002;

MACLAYER_API int32_t GetScriptFlags(int16_t script);

// The character tables among the system resources, made of 16-bit words in native order.

/// A count, then ascending ranges: a first unit, a last unit and one replacement a unit. The id is a
/// language, or 0 for any. The alternate tables also drop accents.
inline constexpr OSType kLowerCaseResource = FourCC("lwrn");
inline constexpr OSType kAlternateLowerCaseResource = FourCC("lwra");
inline constexpr OSType kUpperCaseResource = FourCC("uprn");
inline constexpr OSType kAlternateUpperCaseResource = FourCC("upra");

/// A count, then ascending pairs of a first and a last unit. The ids 0 to 3 are the letters, the digits, the
/// combining marks and white space.
inline constexpr OSType kCharClassResource = FourCC("uset");

}  // namespace mac
