#pragma once

#include <cstdint>

#include "views/grid/grid_types.h"

namespace oldpack {

class VCellView;

/// Where `VCellView::MoveToNextCell` would lead, or with a step of -1 `MoveToPreviousCell`. `kNoCell` when no
/// cell is current.
[[nodiscard]] VCellPosition FindNextCell(const VCellView& grid, const VCellMove& move, int32_t step);

}  // namespace oldpack
