// Walks over what a sheet stores, at no cost for its empty cells and plain lines. They are there for commands
// and dialogs, though none needs them yet.
#pragma once

#include <vector>

#include "core/may_run_host.h"
#include "sheet/tessera.h"

/// Whether no cell of the range shows a value.
[[nodiscard]] MAY_RUN_HOST bool IsRangeEmpty(tsTessera& sheet, const tsRange& range);

/// The cells with formulas, in column, then row order.
[[nodiscard]] std::vector<tsCellPosition> ListFormulaCells(const tsTessera& sheet);

/// Shows every hidden column or row from `first` on, without undo.
MAY_RUN_HOST void ShowHiddenLines(tsTessera& sheet, Axis axis, int32_t first);
