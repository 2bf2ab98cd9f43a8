// The edits of whole columns or rows. Each is one undo step.
#pragma once

#include "sheet/tessera.h"

/// Without adjusting the selection, Undo brings it back.
void InsertLinesWithUndo(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust);
void DeleteLinesWithUndo(tsTessera& sheet, tsLineSpan lines);

/// Forces a page to start with the line, or no longer, without a redraw. 0 or less stands for the current
/// cell's line.
void TogglePageBreak(tsTessera& sheet, Axis axis, int32_t line);
