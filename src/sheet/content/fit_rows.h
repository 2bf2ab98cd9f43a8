#pragma once

#include <vector>

#include "model/cells/range.h"

class tsTessera;

/// While the sheet fits its rows to their contents: makes those with content in the range as tall as that
/// needs, but never lower. Without undo, as heights only follow the contents.
void GrowRowsToFit(tsTessera& sheet, const tsRange& cells);
/// The same for an edit that has written these one by one. To measure a formula is to compute it, which takes
/// all of them.
void GrowRowsToFit(tsTessera& sheet, std::vector<tsCellPosition> cells);
