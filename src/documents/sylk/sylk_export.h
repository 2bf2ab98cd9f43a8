#pragma once

#include "core/framework.h"
#include "documents/exported_ranges.h"

namespace oldpack {
class VStream;
}

/// Writes the values and formulas, and of the styles only the formats of dates and times. The stream keeps
/// any error.
void ExportSylk(tsTessera& sheet, VStream& stream, tsExportScope scope);
