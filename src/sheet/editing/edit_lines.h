// Inserting and deleting whole columns or rows, as undo steps.
#pragma once

#include "sheet/tessera.h"

/// Without adjusting the selection, Undo brings it back.
void InsertLinesWithUndo(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust);
void DeleteLinesWithUndo(tsTessera& sheet, tsLineSpan lines);
