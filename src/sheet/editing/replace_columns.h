#pragma once

#include "core/may_run_host.h"
#include "sheet/links/sources/linked_column.h"

/// Whether `ReplaceLinkedColumns` would go ahead. If not, the person is told why.
[[nodiscard]] MAY_RUN_HOST bool MayReplaceLinkedColumns(tsTessera& sheet, int32_t first_row,
                                                        const tsLinkedColumns& columns);

/// Gives the sheet a new linked range of these columns, which may be none. `table` is 0 for arrays.
///
/// A new range in the place of the former one takes over its rows. Of the rows that no record fills any more,
/// the last go, up to one in which something is stored: what stands beside the linked columns stays.
MAY_RUN_HOST void ReplaceLinkedColumns(tsTessera& sheet, int32_t first_row, int16_t table,
                                       tsLinkedColumns columns);
