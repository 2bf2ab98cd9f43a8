#pragma once

#include "model/cells/range.h"
#include "views/grid/grid_types.h"

class tsTessera;

/// Each of these two is one undo step. Without adjusting the selection, Undo brings it back.
void InsertLinesWithUndo(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust);
void DeleteLinesWithUndo(tsTessera& sheet, tsLineSpan lines);
