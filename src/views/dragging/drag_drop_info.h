#pragma once

#include <cstdint>

#include "views/input/key_codes.h"

namespace oldpack {

/// What travels with a drag or a drop.
struct DragDropInfo {
    DragDropInfo() = default;
    DragDropInfo(int16_t drag_action, bool read_keys)
        : action(drag_action), keys(read_keys ? KeyModifiers::Current() : KeyModifiers{}) {}

    int16_t action = 0;
    KeyModifiers keys;
};

}  // namespace oldpack
