#pragma once

#include "core/framework.h"

namespace oldpack {
class VStream;
}
class tsTessera;

/// Replaces the sheet's document by one of the older, chunked format, which fills the rest of the open
/// stream. Throws `tsLanguageError`: for a wrong beginning with the sheet untouched, for later damage with
/// the sheet holding what was read before it.
void ReadLegacyDocument(tsTessera& sheet, VStream& stream);
