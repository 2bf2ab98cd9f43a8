#pragma once

#include <cstdint>

#include "host/engine/answer.h"
#include "model/cells/range.h"
#include "sheet/links/sources/host_state.h"

class tsTessera;

/// What somebody knows of the record, the element of an array or the variable behind a cell.
struct tsKnownRecord {
    int32_t column = 0;  ///< In which its value has shown.
    int32_t number = 0;  ///< In the linked list then. 0 for what is behind a bound cell.
    int32_t list_size = 0;
    uint32_t revision = 0;  ///< See `tsSheetLinks::GetRecordsRevision`.
    /// It may be another one, or others are the same: only its place tells, while the list stays as it is.
    bool is_in_doubt = false;
    tsHostState state;
};

/// What the host has behind a linked or bound cell. `known` are the fields of the state that this is to be
/// compared with.
[[nodiscard]] tsHostState ReadStateBehind(tsTessera& sheet, tsCellPosition cell,
                                          const tsSharedFields& known = nullptr);
[[nodiscard]] tsKnownRecord ReadRecordBehind(tsTessera& sheet, tsCellPosition cell);
/// The same for what a person sees there, and will go by. Refused when the host does not tell.
[[nodiscard]] VAnswer<tsKnownRecord> GetSeenRecord(tsTessera& sheet, tsCellPosition cell);
/// Whether that is still behind the cell, whatever its value. Refused when the host does not tell, or has not
/// told what was seen.
[[nodiscard]] VAnswer<bool> IsStillBehind(tsTessera& sheet, tsCellPosition cell,
                                          const VAnswer<tsKnownRecord>& seen);
