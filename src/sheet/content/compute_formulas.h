#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;

/// Computes the formulas in these ranges, and answers where the ranges are then, with all that has come among
/// their cells: a formula's method may have lines come or go. So whoever reads many cells by their positions
/// asks here first, within the `StCalcRequest` in which they are read.
MAY_RUN_HOST VCellRangeList ComputeFormulas(tsTessera& sheet, VCellRangeList ranges);

/// Computes what the formulas of a document read of other areas, also where nobody has looked. Call it before
/// the document is stored: on paper and off the screen those areas are not there, and a formula keeps the
/// result that it comes with.
MAY_RUN_HOST void ComputeReadersOfOtherAreas(tsTessera& sheet);
