#pragma once

#include "model/cells/range.h"
#include "views/grid/grid_types.h"

class tsTessera;

/// Both are whole edits, with the gate, the entry and Undo: see `StEdit`. Without adjusting the selection,
/// Undo brings it back.
void InsertLinesAsEdit(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust);
void DeleteLinesAsEdit(tsTessera& sheet, tsLineSpan lines);
