// What the readers of foreign and older formats have in common.
#pragma once

#include <vector>

#include "model/cells/range.h"

class tsTessera;

/// All that the open stream has left. Throws `kErrorFileAccess` when it fails.
[[nodiscard]] std::vector<uint8_t> ReadRest(VStream& stream);

/// Replaces the document by a new, empty one that has the cell. The sheet stays as it is when that throws.
void StartImportedDocument(tsTessera& sheet, tsCellPosition last_cell = {});

/// Styles and borders of ranges that cross cut each other to pieces, of which a few bytes could ask for
/// millions. False once there are so many that an import leaves out what follows.
[[nodiscard]] bool HasRoomForStyles(const tsTessera& sheet);

/// Selects the ranges that a document keeps as selected, as far as they lie in the grid.
void SelectStoredRanges(tsTessera& sheet, std::vector<tsRange> ranges, tsCellPosition current);
