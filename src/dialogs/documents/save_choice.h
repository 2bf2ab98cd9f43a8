#pragma once

#include <cstdint>

/// What to do with a modified document that is about to be given up.
enum class tsSaveChoice : int16_t { kSave, kCancel, kDiscard };
