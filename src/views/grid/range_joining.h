#pragma once

#include <span>

#include "views/grid/cell_range.h"

namespace oldpack {

/// Gives the list that `AddToRangeList` makes of each range in turn. Unless ranges overlap, it costs a
/// logarithm for each one and not a pass through the list.
void AddAllToRangeList(std::span<const VCellRange> added, VCellRangeList& list);

}  // namespace oldpack
