#pragma once

#include <cstdint>

/// What a sheet reports to the host methods that are registered for it.
enum class tsHostEvent : int32_t {
    kFocusGained = 0,
    kFocusLost = 1,
    kClick = 2,
    kContextClick = 3,
    kDoubleClick = 4,
    kScrolled = 5,  ///< In place of a cell, the pane's column and row.
    kKeyDown = 6,
    kSelectionChanged = 7,
    kCurrentCellChanged = 8,
    kCellChanged = 9,
    kDragStarted = 10,
    kDropped = 11,
    kColumnsResized = 12,
    kRowsResized = 13,
    kSorted = 14,
    kContextClickEnded = 15,
};
