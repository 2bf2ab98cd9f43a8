#pragma once

#include <cstdint>

#include "model/cells/range.h"

/// Where a person is at work in a sheet, beside the current cell and the selection.
struct tsPersonsPlace {
    /// Where they go on when the current cell has gone with its line, or a program has selected nothing from
    /// under their typing. `kNoCell` as soon as another cell is current or something is selected.
    tsCellPosition lost_current_cell;
    /// The last cell or title whose click no host method took, and the time of that. The cell goes along with
    /// its content.
    tsCellPosition last_clicked_cell;
    uint32_t last_click_time = 0;
    /// Whether the host's program has made the selection, and so also means what is hidden of it.
    bool is_programs_selection = false;
    int32_t pressed_title = 0;  ///< The column whose title is being held down, or 0.
    /// Whether the host's program refuses entries in the current cell: no editor opens there, and the key
    /// that has led there leads on.
    bool entry_refused = false;
};
