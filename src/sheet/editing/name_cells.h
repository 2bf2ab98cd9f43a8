// The edits of single cell names. Each is one undo step, and recalculates the formulas that use names.
#pragma once

#include "model/cells/range.h"
#include "values/strings/text.h"

class tsTessera;

/// False when a person may not change the cell that has the name, as locked formulas may read it.
bool DeleteCellName(tsTessera& sheet, const VText& name);

/// Gives a valid name to the cell, taking it from the one that has it, if any. False like above.
bool MoveCellName(tsTessera& sheet, const VText& name, tsCellPosition cell);
