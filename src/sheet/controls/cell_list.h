#pragma once

#include "model/cells/range.h"
#include "views/controls/control.h"

class tsTessera;

/// Makes the list in a cell's control: a drop-down or, if it is editable, a combo box. Tab, Return and Escape
/// lead back to the sheet, Escape without what has been typed. Undo and Redo are the sheet's in it, too.
[[nodiscard]] VControl& MakeCellList(VView& control, tsTessera& sheet, bool editable);

/// Brings the keyboard back from a list to the sheet, as when another cell becomes the current one. That
/// stores what is being typed into a combo box.
void LeaveCellList(tsTessera& sheet);

/// Stores what is being typed into a combo box if that is in one of these cells, and runs the methods that
/// hear of it. The box's cell becomes the current one.
void StoreCellListIn(tsTessera& sheet, const tsRange& cells);

/// After a scroll, stores what is being typed into a combo box that no longer shows whole, as its field would
/// lie over the headers and the bars.
void LeaveCellListOutOfSight(tsTessera& sheet);
