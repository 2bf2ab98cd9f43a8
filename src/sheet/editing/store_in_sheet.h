#pragma once

#include <memory>

#include "sheet/content/written_cells.h"
#include "sheet/sheet_types.h"

/// How an edit gets into a cell: puts content there, or none, and records that. The position keeps its style,
/// and what is being typed there is stored first. False for what would replace something that an Undo has
/// just brought back: see `StRunningStep`.
///
/// It takes the place of what binds the cell to the host, whose data stay as they are. To pass a value on to
/// the host is up to `StoreInHost`.
bool StoreInSheet(StWrittenCells& written, tsCellPosition cell, std::unique_ptr<tsCellData> content,
                  tsMakeCurrent make_current = tsMakeCurrent::kNo, tsOwnUndo own = tsOwnUndo::kYes);

/// For a formula that follows other cells, and does not keep all its references: what it was.
void RecordFormula(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> former);
