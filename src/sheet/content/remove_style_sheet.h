#pragma once

#include "model/cells/range.h"

class tsTessera;

/// No style sheet has this id. A style that names it takes the style sheet off the selection.
inline constexpr uint16_t kNoStyleSheet = 0;

/// Takes the style sheet off the cells, which keep all other attributes of their own.
void RemoveStyleSheet(tsTessera& sheet, const tsRange& range);
