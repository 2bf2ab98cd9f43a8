// Readable failure messages for the grid's value types.
#pragma once

#include <ostream>

#include "views/grid/cell_range.h"

namespace oldpack {

inline void PrintTo(VCellPosition cell, std::ostream* out) {
    *out << '(' << cell.column << ", " << cell.row << ')';
}

inline void PrintTo(const VCellRange& range, std::ostream* out) {
    *out << '(' << range.left << ", " << range.top << ", " << range.right << ", " << range.bottom << ')';
}

}  // namespace oldpack
