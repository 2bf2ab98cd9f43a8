#pragma once

#include <set>

#include "model/cells/range.h"
#include "sheet/editing/content_flags.h"

class tsTessera;

/// False for a person whose selection has data of the host that cannot be emptied, such as a field's number;
/// the user is told which. A program clears what it can. `refilled` are cells that get another value at once.
[[nodiscard]] bool MayClearSelection(tsTessera& sheet, const tsContentFlags& what,
                                     const std::set<tsCellPosition>& refilled = {});

/// What Delete, Cut and the clear commands do: `ClearCells`, but all or nothing, if `MayClearSelection`.
bool ClearSelection(tsTessera& sheet, const tsContentFlags& what);

/// Clears the selected cells as one undo step. Cell controls count as other contents. Outside a language
/// command, values are not cleared from a locked selection: the user is told, and the answer is false. Data
/// of the host that cannot be emptied stay, and so do the contents of the cells in `spared`.
bool ClearCells(tsTessera& sheet, const tsContentFlags& what, const std::set<tsCellPosition>& spared = {});
