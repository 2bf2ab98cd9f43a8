#pragma once

#include <cstdint>
#include <vector>

#include "abi/four_cc.h"

namespace mac {

struct CharacterTable {
    OSType type;
    int16_t id;
    std::vector<uint16_t> words;
};

/// The system's case and character-class resources (see "abi/mac_layer/scripts.h"), derived from what
/// Windows knows of Unicode. They serve every language.
[[nodiscard]] std::vector<CharacterTable> MakeCharacterTables();

}  // namespace mac
