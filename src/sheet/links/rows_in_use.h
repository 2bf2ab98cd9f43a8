#pragma once

#include "model/cells/range.h"

class tsTessera;

/// How many rows of a list have to stay, from the first on: `least`, and all down to the last one that is in
/// use, since it is filled, has a picture, or is read by a formula that would lose sight of it.
[[nodiscard]] int32_t CountRowsInUse(tsTessera& sheet, const tsLineSpan& list, int32_t least);
