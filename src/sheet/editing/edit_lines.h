// Inserting and deleting whole columns or rows, as undo steps.
#pragma once

#include "sheet/tessera.h"

/// The linked range keeps a row for each of the host's records, also when rows of it are deleted. Raises an
/// error when filled cells would then come to lie beneath the linked ones.
void CheckLinesToDelete(tsTessera& sheet, const tsLineSpan& lines);

void InsertLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust);
void DeleteLinesWithUndo(tsTessera& sheet, const tsLineSpan& lines);
