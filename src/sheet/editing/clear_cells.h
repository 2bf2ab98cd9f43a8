#pragma once

#include "sheet/editing/content_flags.h"

class tsTessera;

/// What Delete, Cut and the clear commands do: `ClearCells`, but for a person all or nothing. When the
/// selection has data of the host that cannot be emptied, such as a field's number, the user is told which,
/// and the answer is false.
bool ClearSelection(tsTessera& sheet, const tsContentFlags& what);

/// Clears the selected cells as one undo step. Cell controls count as other contents. Outside a language
/// command, values are not cleared from a locked selection: the user is told, and the answer is false. Data
/// of the host that cannot be emptied stay.
bool ClearCells(tsTessera& sheet, const tsContentFlags& what);
