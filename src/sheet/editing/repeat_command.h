#pragma once

#include "core/may_run_host.h"
#include "model/styles/cell_style.h"
#include "views/commands/command_id.h"

class tsTessera;

/// Runs the sheet's `tsRepeatCommand` on the selection, if that command is enabled.
MAY_RUN_HOST void RepeatLastCommand(tsTessera& sheet);

/// Gives the selected cells a style as `command` does, which can then be repeated. A style sheet takes the
/// place of all that the cells were given, which the gate has to allow.
MAY_RUN_HOST void StyleSelection(tsTessera& sheet, CommandID command, const tsCellStyle& style);
