#pragma once

#include <cstdint>

/// What `SetSheetProperty` and `GetSheetProperty` number.
enum class tsSheetProperty : int32_t { kColumnCount, kRowCount, kPictureCount, kRestricted, kModified };
