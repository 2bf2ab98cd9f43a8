#pragma once

#include "model/cells/range.h"

class tsTessera;

/// Appends columns or rows, or deletes the last ones. Records no undo, and deleting empties the undo history.
void ChangeLineCount(tsTessera& sheet, Axis axis, int32_t count);
