#pragma once

#include <cstdint>

#include "sheet/settings.h"

class tsTessera;

/// Has the host sort what the linked range shows by one of its columns. False when the mode, the column or
/// the host does not allow it. Styles follow the elements of arrays.
bool SortRecords(tsTessera& sheet, int32_t column, bool ascending, tsLinkedSortMode mode);
