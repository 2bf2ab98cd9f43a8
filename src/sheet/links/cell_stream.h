#pragma once

#include <memory>

#include "model/cells/cell_data.h"

/// Reads what `tsCellData::WriteToStream` wrote after the kind's code, for a cell that is to stand at
/// `position`. Null when the code names no kind of cell. Throws `tsLanguageError`.
[[nodiscard]] std::unique_ptr<tsCellData> ReadCellOfKind(OSType code, tsCellPosition position,
                                                         VStream& stream);
