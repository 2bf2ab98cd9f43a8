// What the readers of foreign and older formats have in common.
#pragma once

#include <vector>

#include "model/cells/range.h"

class tsTessera;

/// All that the open stream has left. Throws `kErrorFileAccess` when it fails.
[[nodiscard]] std::vector<uint8_t> ReadRest(VStream& stream);

/// Throws `kErrorColumnOutside` or `kErrorRowOutside` unless a sheet may have that cell.
void RequirePossibleCell(tsCellPosition cell);

/// Appends the columns and rows that the grid lacks up to a possible cell.
void GrowGridToHold(tsTessera& sheet, tsCellPosition cell);

/// Replaces the document by a new, empty one that has the cell. The sheet stays as it is when that throws.
void StartImportedDocument(tsTessera& sheet, tsCellPosition last_cell = {});
