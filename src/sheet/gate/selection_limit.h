#pragma once

#include <optional>

#include "model/cells/range.h"

class tsTessera;

// What the selection mode leaves a person, who may be kept to one cell or to whole lines. A program selects
// what it likes.

[[nodiscard]] bool MaySelect(const tsTessera& sheet, const VCellRangeList& cells);
/// What is selected for somebody who selects these cells, or whose command finds, brings back or fills them.
/// Nothing if they keep what they have.
[[nodiscard]] std::optional<VCellRangeList> LimitSelection(const tsTessera& sheet, VCellRangeList cells,
                                                           tsCellPosition current);
