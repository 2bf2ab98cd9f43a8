// Making linked columns from what the host's program or the user asks for.
// The checks throw `tsLanguageError` directly, not through the sheet, and change nothing.
#pragma once

#include <optional>
#include <span>

#include "core/may_run_host.h"
#include "sheet/links/sources/linked_column.h"

/// Makes a column for each array that is named, from `first_column` on; the last comes first. All arrays must
/// be of one size, and of `size` when that is given.
[[nodiscard]] MAY_RUN_HOST tsLinkedColumns MakeArrayColumns(tsTessera& sheet, int32_t first_column,
                                                            std::span<const VText> names,
                                                            std::optional<int32_t> size);

/// A field or, with table 0, a method that computes values of the type given in place of the field.
struct tsRecordSource {
    HostField field;
    std::optional<VText> method;
};

/// Makes a column for each source, from `first_column` on, over the records of `table`.
[[nodiscard]] tsLinkedColumns MakeRecordColumns(int16_t table, int32_t first_column,
                                                std::span<const tsRecordSource> sources);
