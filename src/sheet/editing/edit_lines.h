// Inserting and deleting whole columns or rows, as undo steps.
#pragma once

#include "sheet/tessera.h"

/// The linked range has one row for each of the host's records. These raise an error when rows are to come
/// between those, or when some of those are to go.
void CheckLinesToInsert(tsTessera& sheet, const tsLineSpan& lines);
void CheckLinesToDelete(tsTessera& sheet, const tsLineSpan& lines);

void InsertLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust);
void DeleteLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines);
