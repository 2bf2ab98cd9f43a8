#pragma once

#include "model/cells/range.h"
#include "views/grid/grid_types.h"

class tsTessera;

/// `InsertLinesAsEdit` and `DeleteLinesAsEdit` are whole edits, with the gate, the entry and Undo: see
/// `StEdit`. Undo brings back a selection that does not follow the insertion.
void InsertLinesAsEdit(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust);
void DeleteLinesAsEdit(tsTessera& sheet, tsLineSpan lines);
