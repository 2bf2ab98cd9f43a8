#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"

// How the keys scroll a sheet's panes.

class tsTessera;

enum class tsSheetEnd : bool { kFirst, kLast };

/// Scrolls the current pane row to the first or the last rows.
MAY_RUN_HOST void ScrollRowsTo(tsTessera& sheet, tsSheetEnd end);
/// Scrolls the current pane to the first columns and rows that are not frozen.
MAY_RUN_HOST void ScrollToOrigin(tsTessera& sheet);
/// Scrolls the current pane row by its height, to the top of a row.
MAY_RUN_HOST void ScrollPageTowards(tsTessera& sheet, tsSheetEnd end);
/// In a frozen sheet: makes the pane current that shows the current cell. The panes share no line, so only
/// one of them can let the user edit the cell.
void FollowIntoPaneOfCell(tsTessera& sheet);
/// Whether the line is among those that frozen panes keep in place.
[[nodiscard]] bool IsFrozenLine(const tsTessera& sheet, Axis axis, int32_t line);
/// Makes the last used column and row the current cell.
MAY_RUN_HOST void GoToLastUsedCell(tsTessera& sheet);
