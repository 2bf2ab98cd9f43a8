#pragma once

#include "abi/area_event.h"
#include "abi/mac_layer/ports.h"

#pragma pack(push, 2)

/// What the message points to when the form editor opens or draws an area.
struct AreaDesignRecord {
    /// The first version of the record that has `window`.
    static constexpr int16_t kVersionWithWindow = 1632;

    AreaCreationRecord area;
    HWND window = nullptr;
    mac::Port port = nullptr;
    uint8_t reserved[8] = {};
    HDC dc = nullptr;
    uint8_t is_interprocess = 0;
};
static_assert(offsetof(AreaDesignRecord, window) == 46 && offsetof(AreaDesignRecord, port) == 54);
static_assert(offsetof(AreaDesignRecord, dc) == 70 && offsetof(AreaDesignRecord, is_interprocess) == 78);

#pragma pack(pop)
