#pragma once

#include "model/cells/cell_data.h"
#include "model/formula/reference_adjustment.h"

/// For a content that is kept elsewhere, and belongs to the cell that is at `cell` after the change. Only
/// lines count.
void FollowInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell, const tsSheetChange& change);
