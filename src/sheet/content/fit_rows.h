#pragma once

#include "model/cells/range.h"

class tsTessera;

/// While the sheet fits its rows to their contents: makes those with content in these cells as tall as that
/// needs, but never lower. Without undo, as heights only follow the contents.
void GrowRowsToFit(tsTessera& sheet, VCellRangeList cells);
