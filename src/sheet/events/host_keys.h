#pragma once

#include <cstdint>

#include "core/framework.h"
#include "views/input/key_codes.h"

/// How the host's programs know a key: a control character, minus the number of a function key, or 0.
[[nodiscard]] int32_t TranslateKeyForHost(KeyCode key);
