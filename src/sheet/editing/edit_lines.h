#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "views/grid/grid_types.h"

class tsTessera;

/// `InsertLinesAsEdit` and `DeleteLinesAsEdit` are whole edits, with the gate, the entry and Undo: see
/// `StEdit`. Undo brings back a selection that does not follow the insertion.
MAY_RUN_HOST void InsertLinesAsEdit(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust);
MAY_RUN_HOST void DeleteLinesAsEdit(tsTessera& sheet, tsLineSpan lines);
