// The emulation layer's keyboard.
#pragma once

#include <cstdint>

#include "abi/mac_layer/api.h"

namespace mac {

/// The letter that a key types, given its key code in bits 0-6 and an event's modifier bits; 0 for any
/// other key.
MACLAYER_API uint8_t KeyTranslate(uint16_t key_and_modifiers);

}  // namespace mac
