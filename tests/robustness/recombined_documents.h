// Documents of which each part is sound, and comes from another sheet than its neighbours.
#pragma once

#include <span>

#include "robustness/mutation.h"

class tsTessera;

/// Cells, lines and blocks may be there twice, in any order and at the ends of the largest grid.
[[nodiscard]] Bytes RecombineDocuments(std::span<tsTessera* const> sheets, Case& current);
