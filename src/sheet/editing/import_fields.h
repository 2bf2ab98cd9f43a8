#pragma once

#include <span>

#include "abi/database.h"
#include "core/may_run_host.h"

class tsTessera;

/// Copies fields of the table's selection into neighbouring columns, from the current cell on, a row for
/// each record, as one undo step. A field that cannot be read is passed over with an alert.
MAY_RUN_HOST void ImportRecordFields(tsTessera& sheet, int16_t table, std::span<const HostField> fields);
