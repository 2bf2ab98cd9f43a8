#pragma once

#include <memory>

#include "model/cells/range.h"

namespace oldpack {
class VImageData;
}
class tsTessera;

/// A picture of the range, without zoom and with a small margin. Columns and rows that begin more than 2048
/// pixels into it are left out. Null when these hold something, or when the picture cannot be recorded.
[[nodiscard]] std::unique_ptr<VImageData> GetRangePicture(tsTessera& sheet, const tsRange& range);
