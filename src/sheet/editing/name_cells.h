// The edits of single cell names. Each is one undo step, and recalculates the formulas that use names.
#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "values/strings/text.h"

class tsTessera;

/// Deletes a name. False when a person may not change the cell that has it, as locked formulas may read that.
MAY_RUN_HOST bool DeleteCellName(tsTessera& sheet, const VText& name);

/// Gives a valid name to the cell, taking it from the one that has it, if any. False when a person may not
/// change that one.
MAY_RUN_HOST bool MoveCellName(tsTessera& sheet, const VText& name, tsCellPosition cell);
