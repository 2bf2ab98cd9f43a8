// Walks over what a sheet stores, at no cost for its empty cells and plain lines.
#pragma once

#include <vector>

#include "sheet/tessera.h"

/// In column, then row order.
[[nodiscard]] std::vector<tsCellPosition> ListFormulaCells(const tsTessera& sheet);

/// Shows every hidden column or row from `first` on. It records no undo.
void ShowHiddenRecords(tsTessera& sheet, Axis axis, int32_t first);
