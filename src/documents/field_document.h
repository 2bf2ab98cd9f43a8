// Documents that live in a BLOB field of the host's database.
#pragma once

#include "core/framework.h"
#include "host/engine/engine_types.h"
#include "model/language_error.h"

class tsTessera;

/// Both use the table's current record, and throw `tsLanguageError`. Loading answers whether the
/// document is of an older format. `kErrorBadDocumentKind` is an empty field's alone.
bool LoadDocumentFromField(tsTessera& sheet, HostField field);
void SaveDocumentToField(tsTessera& sheet, HostField field);
