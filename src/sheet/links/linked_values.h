#pragma once

#include <vector>

#include "model/cells/held_value.h"
#include "model/cells/range.h"

class tsTessera;

/// What `cells`, linked rows of one column, hold, from one fetch: a value for each row, or none at all when
/// the host fails. This may run a method of the host.
[[nodiscard]] std::vector<tsHeldValue> FetchLinkedValues(tsTessera& sheet, const tsRange& cells);
