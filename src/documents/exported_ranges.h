// What the exports as text, SYLK and HTML have in common.
#pragma once

#include <vector>

#include "model/cells/range.h"

class tsTessera;

/// `kExportRanges` are those that the sheet keeps as its saved selection; without any, the whole sheet.
enum class tsExportScope : bool { kWholeSheet, kExportRanges };

/// All within the grid. Whole columns, rows and sheets end with the last used row or column, if there is one.
[[nodiscard]] std::vector<tsRange> GetExportedRanges(tsTessera& sheet, tsExportScope scope);

/// For a format that spells out every position: raises `kErrorCommandFailed` when too many of them are empty.
void RequireFewEmptyPositions(tsTessera& sheet, const std::vector<tsRange>& ranges);
