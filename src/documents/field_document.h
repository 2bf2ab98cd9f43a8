// Documents that live in a BLOB field of the host's database.
#pragma once

#include "core/framework.h"
#include "host/engine/engine_types.h"
#include "model/language_error.h"

class tsTessera;

/// Replaces the sheet's document by the one in the field of the current record, and answers whether that is
/// of an older format. Throws `tsLanguageError`: `kErrorBadDocumentKind` for an empty field alone.
bool LoadDocumentFromField(tsTessera& sheet, HostField field);
/// Puts the sheet's document into the field of the current record. Throws `tsLanguageError`.
void SaveDocumentToField(tsTessera& sheet, HostField field);
