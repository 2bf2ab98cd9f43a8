#pragma once

#include "sheet/content/resize_lines.h"
#include "sheet/content/work_limit.h"

[[nodiscard]] constexpr TSLanguageErrorKind SizeErrorOf(Axis axis) {
    return axis == Axis::kColumns ? kErrorBadWidth : kErrorBadHeight;
}

/// Gives the columns or rows `first` to `last` one size, without undo, and lays the sheet out once.
inline void ResizeLines(tsTessera& sheet, Axis axis, int32_t first, int32_t last, int32_t size) {
    RequireManageableLines(sheet, first, last);
    const StResizeLines batch(sheet, axis);
    for (int32_t line = first; line <= last; ++line)
        sheet.ResizeLine(axis, line, size, tsFrozenLayout::kLeave);
}
