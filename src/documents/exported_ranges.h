// What the exports as text, SYLK and HTML have in common.
#pragma once

#include <vector>

#include "model/cells/range.h"

class tsTessera;

/// `kExportRanges` are those that the sheet keeps as its saved selection; without any, the whole sheet.
enum class tsExportScope : bool { kWholeSheet, kExportRanges };

/// The ranges to write, all within the grid. Whole columns, rows and sheets end with the last used row or
/// column, if there is one.
[[nodiscard]] std::vector<tsRange> GetExportedRanges(tsTessera& sheet, tsExportScope scope);

/// Raises `kErrorCommandFailed` when too many positions are empty for a format that spells out every one.
void RequireFewEmptyPositions(tsTessera& sheet, const std::vector<tsRange>& ranges);
