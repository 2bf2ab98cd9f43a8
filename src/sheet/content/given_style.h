#pragma once

#include "model/cells/range.h"
#include "model/styles/cell_style.h"

class tsTessera;

/// What a cell has been given: its own style over its range style, without those of its style sheet and the
/// defaults. To copy the look of a cell takes all of it, because a style that names a style sheet resets
/// every other attribute where it is applied.
[[nodiscard]] tsCellStyle GetGivenStyle(const tsTessera& sheet, tsCellPosition cell);
