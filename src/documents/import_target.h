// What the readers of foreign and older formats have in common.
#pragma once

#include <vector>

#include "model/cells/range.h"

class tsTessera;

/// All that the open stream has left. Throws `kErrorFileAccess` when it fails.
[[nodiscard]] std::vector<uint8_t> ReadRest(VStream& stream);

/// Replaces the document by a new, empty one that has the cell. The sheet stays as it is when that throws.
void StartImportedDocument(tsTessera& sheet, tsCellPosition last_cell = {});
