#pragma once

#include <span>

#include "abi/database.h"

class tsTessera;

/// Copies fields of the table's selection into neighbouring columns, from the current cell on, a row for
/// each record, as one undo step. A field that cannot be read is passed over with an alert.
void ImportRecordFields(tsTessera& sheet, int16_t table, std::span<const HostField> fields);
