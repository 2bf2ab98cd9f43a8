#pragma once

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/undo/undo.h"

class tsTessera;

/// Moves a block to the top left cell `target` with its names, borders and styles; the references of formulas
/// follow. In a shift, the block is all that lies behind the deleted or inserted cells.
/// The grid grows where cells would leave it. All but that, and the selection, is one step of Undo.
MAY_RUN_HOST void MoveCells(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind,
                            tsUndoAction action = tsUndoAction::kNone);
