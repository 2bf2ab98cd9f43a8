#pragma once

#include <memory>

#include "sheet/content/written_cells.h"
#include "sheet/sheet_types.h"

/// Puts content into a cell, or none, and records that: how every edit gets into the sheet. The position
/// keeps its style. False, with the cell left as it is, where a method would replace what an Undo has just
/// brought back: see `StRunningStep`.
///
/// The content takes the place of what binds the cell to the host, whose data stay as they are. To pass a
/// value on to the host is up to `StoreInHost`.
bool StoreInSheet(StWrittenCells& written, tsCellPosition cell, std::unique_ptr<tsCellData> content,
                  tsMakeCurrent make_current = tsMakeCurrent::kNo, tsOwnUndo own = tsOwnUndo::kYes);

/// Records `former`, a formula that loses references as it follows other cells.
void RecordFormula(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> former);
