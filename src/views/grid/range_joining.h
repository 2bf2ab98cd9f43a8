#pragma once

#include <span>

#include "views/grid/cell_range.h"

namespace oldpack {

[[nodiscard]] bool AreDisjoint(VCellRangeList ranges);

/// Gives the list that `AddToRangeList` makes of each range in turn. Unless ranges overlap, it costs a
/// logarithm for each one and not a pass through the list.
void AddAllToRangeList(std::span<const VCellRange> added, VCellRangeList& list);
[[nodiscard]] inline VCellRangeList JoinRanges(std::span<const VCellRange> ranges) {
    VCellRangeList joined;
    AddAllToRangeList(ranges, joined);
    return joined;
}

/// For a list whose ranges are disjoint, and end at or before `grid_end` or with the sheet. Removes ranges in
/// turn, as `RemoveFromRangeList` and joining the list anew would, each at the cost of a logarithm. It stops
/// at one for which that would not hold, and answers how many it has removed.
[[nodiscard]] size_t RemoveSomeFromRangeList(std::span<const VCellRange> removed, VCellRangeList& list,
                                             VCellPosition grid_end);

}  // namespace oldpack
