#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;

struct tsSortKey {
    int32_t line = 0;  ///< A column when rows are sorted, a row when columns are.
    bool ascending = true;
};

/// For each place in a range that is to be sorted, the line that goes there; both count from 0. Equal lines
/// keep their order, so that people can sort by one column and then by another. Throws `tsLanguageError` when
/// the host does not give all keys.
[[nodiscard]] MAY_RUN_HOST std::vector<int32_t> SortedOrder(tsTessera& sheet, Axis axis, const tsRange& range,
                                                            std::span<const tsSortKey> keys);
