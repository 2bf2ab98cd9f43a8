#pragma once

#include <cstdint>
#include <vector>

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;

/// Whether cells that come under another range style take their whole look along. When a sort is taken back,
/// its record gives them their own styles.
enum class tsCarryLooks : bool { kNo, kYes };

/// Gives the lines of a range another order, and records that. Cells keep their look. `order` has for each
/// place the line that goes there; both count from 0. `chosen` has the same lines, and also the cells beside
/// the range that are blank as yet: what is written there until an Undo goes back with its line.
MAY_RUN_HOST void ReorderLines(tsTessera& sheet, Axis axis, const tsRange& range, const tsRange& chosen,
                               std::vector<int32_t> order, tsCarryLooks looks = tsCarryLooks::kYes);
