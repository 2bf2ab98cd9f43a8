#pragma once

#include "model/cells/range.h"

class tsTessera;

/// Makes the rows that have content in these cells as tall as that needs, but never lower, while the sheet
/// fits its rows to their contents. Without undo, as heights only follow the contents.
void GrowRowsToFit(tsTessera& sheet, VCellRangeList cells);
