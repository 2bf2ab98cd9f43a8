#pragma once

#include <cstdint>
#include <vector>

#include "abi/four_cc.h"

namespace mac {

struct SystemResource {
    OSType type;
    int16_t id;
    /// In native byte order: nothing converts them.
    std::vector<uint8_t> data;
};

/// The contents of the built-in file at the end of the chain of resource files.
std::vector<SystemResource> MakeSystemResources();

}  // namespace mac
