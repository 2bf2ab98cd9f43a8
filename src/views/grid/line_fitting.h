// For grids whose lines share the pane's size among them. Sizes are unzoomed.
#pragma once

#include "views/grid/grid_lines.h"

namespace oldpack {

/// Changes the total size of the lines after `line` by `change`, in proportion to their sizes and within
/// their limits. The last line takes what is left, whatever its limits. After line 0 come all of them.
void DistributeAfter(VGridLines& lines, int32_t line, int32_t change);

}  // namespace oldpack
