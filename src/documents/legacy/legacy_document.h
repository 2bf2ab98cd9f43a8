#pragma once

#include "core/framework.h"

namespace oldpack {
class VStream;
}
class tsTessera;

/// Replaces the sheet's document by one of the older, chunked format, which fills the rest of the open
/// stream. Throws `tsLanguageError`, with the sheet untouched.
void ReadLegacyDocument(tsTessera& sheet, VStream& stream);
