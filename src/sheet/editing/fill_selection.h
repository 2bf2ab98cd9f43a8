#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;

/// Copies the first row (`Axis::kRows`) or the first column of the range that holds the current cell over
/// the rest of that range, with its styles, as one undo step. A linked cell gives its value, and takes none.
MAY_RUN_HOST void FillCurrentRange(tsTessera& sheet, Axis along);
