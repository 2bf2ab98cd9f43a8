#pragma once

#include "sheet/tessera.h"

/// The most columns, or rows, that a sheet may have.
inline constexpr int32_t kMostLines = 0x0FFFFFFF;

/// The most cells or lines that one operation makes or walks one by one. A grid can have billions of times as
/// many, which no memory holds and nobody would wait for.
inline constexpr uint64_t kMostAtOnce = 1 << 24;

/// Raises `kErrorCommandFailed` for more than `kMostAtOnce` cells or lines. Call it before anything is
/// changed.
inline void RequireManageable(tsTessera& sheet, uint64_t count) {
    if (count > kMostAtOnce) sheet.RaiseError(kErrorCommandFailed);
}

/// Raises `kErrorCommandFailed` if there are more than `kMostAtOnce` lines from `first` to `last`. There may
/// be none.
inline void RequireManageableLines(tsTessera& sheet, int32_t first, int32_t last) {
    if (last > first) RequireManageable(sheet, int64_t{last} - first + 1);
}
