// The cell block: a self-contained stream of cells with their styles and borders, for the clipboard and for
// BLOBs.
#pragma once

#include "core/errors.h"
#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/content_flags.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/edit_scope.h"

inline constexpr VError kErrorNotACellBlock = 208;
inline constexpr VError kErrorNewerCellBlock = 220;
/// The block neither fits the selection nor tiles it.
inline constexpr VError kErrorCellBlockShape = -3;

/// Opens the stream, writes the cells of the ranges and closes it. Hidden cells are left out unless the
/// sheet's settings ask for them.
MAY_RUN_HOST VError WriteCellBlock(tsTessera& sheet, VStream& stream, const VCellRangeList& ranges);

/// Opens the stream and pastes its block at the selection, as one undo step, repeating it when the selection
/// is a multiple of its size. The block is then selected. A damaged block is `kErrorNotACellBlock`, and one
/// with a record of a newer version throws `tsLanguageError`; neither changes anything.
/// With `kEmpty`, bound cells stay bound, and pass on what they get. With `kUnbind`, the block takes their
/// place, and what it binds stays bound whatever that shows now.
MAY_RUN_HOST VError ReadCellBlock(StEdit& edit, VStream& stream, const tsContentFlags& what,
                                  tsWhenBound bound);
