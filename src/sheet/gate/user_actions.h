#pragma once

#include <cstdint>

#include "core/framework.h"
#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "views/commands/command_id.h"

namespace oldpack {
class VClic;
}  // namespace oldpack
class tsTessera;

// What the sheet's keys and clicks have in common.

/// The bits of `click_kind` that describe a click.
[[nodiscard]] int32_t GetClickKind(const VClic& click);

/// Whether whoever acts means only cells that show: a person, and the host's program as it passes on a
/// command for what a person has selected.
[[nodiscard]] bool MeansShownCells(tsTessera& sheet);
/// If the current cell's line is hidden, makes the next shown cell current, or else the one before, as what
/// is typed next would land unseen. The selection stays, so that the lines can be shown again.
MAY_RUN_HOST void LeaveHiddenLine(tsTessera& sheet, Axis axis);
/// Before a person enters something: if a program has hidden the current cell, makes the nearest one that
/// shows current. False when no cell shows that they may go to.
MAY_RUN_HOST bool LeaveHiddenCell(tsTessera& sheet);
/// Before a person changes something, selects the current cell alone if nothing of the selection shows. Lines
/// that somebody has hidden stay selected, so that they can be shown again, but whatever else a person does
/// means the current cell, also by a menu of the host's. A program means what it has selected itself.
void LeaveHiddenSelection(tsTessera& sheet);
/// Before a command changes what is selected: false when a program has hidden all of it. Nobody means cells
/// that they do not see, nor those beside them. So a person only gets to the nearest cell that shows, which
/// the next key or command means, and hears a beep; a menu of the host's has an error.
[[nodiscard]] MAY_RUN_HOST bool SeesSelection(tsTessera& sheet);
/// Whether there is a cell at which to paste or import: the current one, or the first one if none is current.
/// False for a person who may not go there, or would not see it.
[[nodiscard]] bool HasPlaceForCells(const tsTessera& sheet);
/// The first cell of the ranges that shows, or `kChooseCell` if none does. Where a person's command selects
/// the ranges, what they type next must not replace a cell that nobody sees.
[[nodiscard]] tsCellPosition FindShownCell(const tsTessera& sheet, const VCellRangeList& ranges);
/// The last used cell or, for a person, the nearest one to it that shows. A1 in an empty sheet.
[[nodiscard]] tsCellPosition FindLastCell(const tsTessera& sheet);

/// The cell or, if that is hidden, the nearest one that shows. `kNoCell` for none.
[[nodiscard]] tsCellPosition FindShownNear(const tsTessera& sheet, tsCellPosition cell);

/// Makes a cell current if it is selected or a person may select it. A selection that has the cell stays.
void GoToCell(tsTessera& sheet, tsCellPosition cell);
/// Call this before the current cell is deleted with its lines. The host hears of it, and may choose another
/// cell. If it does not, a person goes on in the line `next`, as lines are numbered after the deletion.
void LoseCurrentCell(tsTessera& sheet, Axis axis, int32_t next);
/// After a program or the host's records have deleted the current cell: makes the nearest one that shows
/// current, so that what is typed next is not lost.
void ReplaceLostCurrentCell(tsTessera& sheet);
