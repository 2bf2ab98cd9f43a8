#pragma once

#include "model/cells/range.h"

class tsTessera;

/// Appends columns or rows, or deletes the last ones. Records no undo, and deleting empties the undo history.
void ChangeLineCount(tsTessera& sheet, Axis axis, int32_t count);

/// Throws `kErrorColumnOutside` or `kErrorRowOutside` unless a sheet may have that cell.
void RequirePossibleCell(tsCellPosition cell);

/// Appends the columns and rows that the grid lacks up to a possible cell.
void GrowGridToHold(tsTessera& sheet, tsCellPosition cell);
