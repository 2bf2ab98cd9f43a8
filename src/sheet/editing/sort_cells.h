#pragma once

#include <span>

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/editing/sort_order.h"

class tsTessera;

/// Sorts the rows (`Axis::kRows`) or the columns of the used part of a range, as one undo step. Cells keep
/// their look, and equal lines their order. In ascending order, empty cells come first and texts last.
/// Nothing happens when a key lies outside. False when the edit gate keeps the user from it, who is told.
MAY_RUN_HOST bool SortLines(tsTessera& sheet, Axis axis, const tsRange& range,
                            std::span<const tsSortKey> keys);

/// Sorts the records of the linked range when the column lies in it, or else the column's own cells, and
/// remembers that as the sheet's last sort. False when there was nothing to sort, or it was not allowed.
MAY_RUN_HOST bool SortByColumn(tsTessera& sheet, int32_t column, bool ascending);

/// The button is up again that has pressed a column's title. Sorts by the column, if the pointer is still
/// there.
MAY_RUN_HOST void SortByReleasedTitle(tsTessera& sheet);
