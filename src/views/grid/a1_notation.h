#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "views/grid/cell_position.h"

namespace oldpack {

/// The letters of a column: 1 is A, 26 is Z, 27 is AA. Empty below 1.
[[nodiscard]] std::wstring MakeColumnName(int32_t column);

/// The column's letters, then the row's number, as in B12.
[[nodiscard]] std::wstring MakeCellName(VCellPosition cell);

/// The column that letters of either case name; 0 when there is another character or the number
/// does not fit 32 bits.
[[nodiscard]] int32_t GetColumnNumber(std::wstring_view name);

/// Reads letters, then digits, as in B12. A coordinate that is left out is 0. None when there is
/// anything else, digits without letters, or a number that does not fit 32 bits.
[[nodiscard]] std::optional<VCellPosition> ParseCellName(std::wstring_view name);

}  // namespace oldpack
