#pragma once

#include <bitset>

#include "model/cells/range.h"
#include "sheet/area_command.h"
#include "sheet/host_event.h"

class tsTessera;

/// What the host's programs have set for one sheet, and may ask of it. This outlasts the sheet's documents.
struct tsHostHooks {
    tsCallbackTable events;    ///< By `tsHostEvent`.
    tsCallbackTable commands;  ///< By area command; they run in place of the command.
    /// Change it through `tsTessera::SetAreaCommandAllowed`.
    std::bitset<area_command::kLast + 1> forbidden_commands;
    tsCellPosition previous_current_cell;  ///< The one before the current cell.
};

/// The host method that hears of an event in this sheet, or in all. Null without one.
[[nodiscard]] VEngineCallback* FindEventMethod(const tsTessera& sheet, tsHostEvent event);
