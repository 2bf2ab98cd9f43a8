#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "views/controls/control.h"

class tsTessera;

/// Makes the list in a cell's control: a drop-down or, if it is editable, a combo box. Tab, Return and Escape
/// lead back to the sheet, Escape without what has been typed. Undo and Redo are the sheet's in it, too.
[[nodiscard]] VControl& MakeCellList(VView& control, tsTessera& sheet, bool editable);

// What is typed into a combo box is in its field, and nowhere else, until its person ends that, as in a cell.
// Whatever a program does meanwhile, the next key goes on there.

/// Brings the keyboard back from a list to the sheet, which stores what is being typed into a combo box. Not
/// from the list in the cell `next`.
void LeaveCellList(tsTessera& sheet, tsCellPosition next = kNoCell);

/// For what a person does beside typing: stores what is being typed into a combo box, and runs the methods
/// that hear of it. The box's cell becomes the current one. Does nothing for a program.
MAY_RUN_HOST void StoreCellList(tsTessera& sheet);

/// For the panes that are about to go: has the list in which the keyboard is change places with that in the
/// first pane, which always stays.
void MoveCellListToFirstPane(tsTessera& sheet);

/// Does what `StoreCellList` does, after a person has scrolled, for a combo box that no longer shows whole.
void StoreCellListOutOfSight(tsTessera& sheet);
