#pragma once

#include <cstdint>

#include "abi/event_record.h"

/// The host's own description of an area, which Service::kGetAreaRect fills whole and drags carry along.
struct AreaDescription {
    HostRect bounds;
    uint8_t host_data[34];
};
static_assert(sizeof(AreaDescription) == 42);
