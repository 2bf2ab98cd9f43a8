#pragma once

#include "core/framework.h"
#include "documents/exported_ranges.h"

namespace oldpack {
class VStream;
}

/// Writes the values and formulas, and of the styles only the formats of dates and times. False when the ANSI
/// code page has no place for some letters. The stream keeps any error.
bool ExportSylk(tsTessera& sheet, VStream& stream, tsExportScope scope);
