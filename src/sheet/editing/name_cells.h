// The edits of single cell names. Each is one undo step, and recalculates the formulas that use names.
#pragma once

#include "model/cells/range.h"
#include "values/strings/text.h"

class tsTessera;

/// Nothing happens when no cell has the name.
void DeleteCellName(tsTessera& sheet, const VText& name);

/// Gives a valid name to the cell, taking it from the one that has it, if any.
void MoveCellName(tsTessera& sheet, const VText& name, tsCellPosition cell);
