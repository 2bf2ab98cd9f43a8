#pragma once

#include "core/framework.h"
#include "documents/exported_ranges.h"

namespace oldpack {
class VStream;
}

/// Writes a page with a table for each range. The stream keeps any error.
void WriteHtml(tsTessera& sheet, VStream& stream, tsExportScope scope);
