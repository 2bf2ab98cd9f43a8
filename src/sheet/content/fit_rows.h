#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;

/// Makes the rows that have content in these cells as tall as that needs, but never lower, while the sheet
/// fits its rows to their contents. Without undo, as heights only follow the contents.
MAY_RUN_HOST void GrowRowsToFit(tsTessera& sheet, VCellRangeList cells);
