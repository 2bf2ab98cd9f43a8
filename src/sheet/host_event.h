#pragma once

#include <cstdint>

/// What a sheet reports to the host methods that are registered for it.
enum class tsHostEvent : int32_t {
    kFocusGained = 0,
    kFocusLost = 1,
    kCellChanged = 9,
};
