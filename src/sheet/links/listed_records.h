// What the host has now in the list that the sheet shows, beyond its rows too.
#pragma once

#include <cstdint>
#include <vector>

#include "sheet/links/sources/host_state.h"
#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// 0 when the host cannot tell.
[[nodiscard]] int32_t CountListedRecords(tsTessera& sheet);
/// Afresh; see `tsLinkedColumn::GetHostStates`. None when the host does not tell of all.
[[nodiscard]] std::vector<tsHostState> ReadListedRecords(tsTessera& sheet, int32_t column,
                                                         tsRecordSpan records, const tsSharedFields& known);
/// Nothing where there is no such record.
[[nodiscard]] tsHostState ReadListedRecord(tsTessera& sheet, int32_t column, int32_t number,
                                           const tsSharedFields& known);
