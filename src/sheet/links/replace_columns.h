#pragma once

#include "sheet/links/sources/linked_column.h"

/// Gives the sheet a new linked range of these columns, which may be none, and empties the undo history.
/// `table` is 0 for arrays. While the table and the first row stay the same, so do the linked rows, with the
/// cells that stand beside the linked columns.
void ReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table, tsLinkedColumns columns);
