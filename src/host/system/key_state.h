#pragma once

#include "abi/win32.h"

namespace oldpack {

/// Whether the key was down when the message that is being handled was sent.
[[nodiscard]] inline bool WasKeyDown(int virtual_key) {
    return ::GetKeyState(virtual_key) < 0;
}

}  // namespace oldpack
