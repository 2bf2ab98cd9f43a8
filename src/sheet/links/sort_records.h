#pragma once

#include <cstdint>

#include "core/may_run_host.h"
#include "sheet/settings.h"

class tsTessera;

/// Has the host sort what the linked range shows by one of its columns. False when the mode, the column or
/// the host does not allow it. Styles follow the elements of arrays, of which the host tells where they have
/// gone.
MAY_RUN_HOST bool SortRecords(tsTessera& sheet, int32_t column, bool ascending, tsLinkedSortMode mode);
