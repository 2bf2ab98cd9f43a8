#pragma once

#include "model/cells/range.h"

class tsTessera;

/// Copies the first row (`Axis::kRows`) or the first column of the range that holds the current cell over
/// the rest of that range, with its styles, as one undo step. What shows the host's data gives its value.
/// Linked cells take none, and with a bound one nothing is filled.
void FillCurrentRange(tsTessera& sheet, Axis along);
