#pragma once

#include <bitset>

#include "core/framework.h"
#include "model/cells/range.h"
#include "sheet/area_command.h"
#include "sheet/host_event.h"

class tsTessera;

/// What the host's programs have attached to one sheet, and what the sheet keeps for them to ask. It
/// outlasts the sheet's documents.
struct tsHostHooks {
    tsCallbackTable events;    ///< By `tsHostEvent`.
    tsCallbackTable commands;  ///< By area command; they run in place of the command.
    /// Change it through `tsTessera::SetAreaCommandAllowed`.
    std::bitset<area_command::kLast + 1> forbidden_commands;

    tsCellPosition previous_current_cell;
    /// Where a person goes on when the current cell has gone with its line, or a program has selected nothing
    /// from under their typing. Until there is another or something is selected.
    tsCellPosition lost_current_cell;
    /// The last one whose click no host method took, and the time of that. It goes along with its content.
    tsCellPosition last_clicked_cell;
    uint32_t last_click_time = 0;
    /// No editor opens on the current cell, and the key that led there is handled once more.
    bool entry_refused = false;
    int32_t replacements = 0;  ///< Of the document, under way: see `StReplacingDocument`.
};

/// The host method that hears of an event in this sheet, or in all. Null without one.
[[nodiscard]] VEngineCallback* FindEventMethod(const tsTessera& sheet, tsHostEvent event);
