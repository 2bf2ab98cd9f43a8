// The moves of cells that the user asks for. Each is one undo step.
#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;

/// Moves the selected range, or of two the one without the current cell, so that it starts at the current
/// cell, and makes that the command to repeat. False with any other number of ranges.
MAY_RUN_HOST bool MoveBlockToCurrentCell(tsTessera& sheet);

/// Closes the gap with the cells to the right of the range (`Axis::kColumns`) or below it.
MAY_RUN_HOST void DeleteAndShift(tsTessera& sheet, const tsRange& range, Axis along);

/// Pushes the range and what lies behind it to the right (`Axis::kColumns`) or down, by its own size. Only
/// beeps when the range reaches beyond the grid in that direction.
MAY_RUN_HOST void InsertAndShift(tsTessera& sheet, const tsRange& range, Axis along);
