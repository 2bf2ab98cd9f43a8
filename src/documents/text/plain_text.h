// A sheet as lines of tab-separated fields, without any quoting.
#pragma once

#include "core/framework.h"
#include "documents/exported_ranges.h"
#include "values/intl/char_set.h"

namespace oldpack {
class VStream;
}

/// Writes what the cells show, in the ANSI code page, with a tab after each. False when that has no place for
/// some letters. The stream keeps any error.
bool ExportText(tsTessera& sheet, VStream& stream, tsExportScope scope);

/// Replaces the document by a new one with a constant for each field, whose grid is as large as they need.
/// Only a carriage return ends a line. A file that begins with the mark of UTF-8 is read as such. Throws
/// `tsLanguageError`.
void ImportText(tsTessera& sheet, VStream& stream, CharSet char_set);
