#pragma once

#include <cstdint>

#include "core/may_run_host.h"
#include "sheet/settings.h"

class tsTessera;

/// Has the host sort what the linked range shows by one of its columns. False when the mode, the column or
/// the host does not allow it. Of arrays it tells where their elements have gone, and styles follow them.
MAY_RUN_HOST bool SortRecords(tsTessera& sheet, int32_t column, bool ascending, tsLinkedSortMode mode);
