#pragma once

#include "sheet/editing/content_flags.h"

class tsTessera;

/// Clears the selected cells as one undo step. Cell controls count as other contents. Outside a language
/// command, values are not cleared from a locked selection: the user is told, and the answer is false.
bool ClearCells(tsTessera& sheet, const tsContentFlags& what);
