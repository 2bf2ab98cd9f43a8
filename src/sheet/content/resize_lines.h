#pragma once

#include "sheet/tessera.h"

/// Lays the sheet out once, at the end of a scope in which many columns or rows change their size.
class StResizeLines {
public:
    StResizeLines(tsTessera& sheet, Axis axis) : sheet_(sheet), axis_(axis) { sheet.SuspendRefresh(); }
    StResizeLines(const StResizeLines&) = delete;
    StResizeLines& operator=(const StResizeLines&) = delete;
    ~StResizeLines() {
        sheet_.ResumeRefresh();
        if (sheet_.IsRefreshSuspended()) return;
        sheet_.LineSizesChanged(axis_);
        sheet_.UpdateFrozenArea(axis_);
    }

private:
    tsTessera& sheet_;
    Axis axis_;
};
