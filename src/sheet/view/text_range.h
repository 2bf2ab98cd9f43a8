#pragma once

#include <optional>

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;
struct tsTextOverflow;

/// The cell with the free cells into which its text runs, at any zoom.
[[nodiscard]] tsRange GetTextRange(const tsTessera& sheet, tsCellPosition cell,
                                   const tsTextOverflow& overflow);

/// The last column and row in which something of the range, or of the whole sheet, is drawn: the content
/// extent, with the cells into which texts run. This asks for every text that may do so. Nothing when there
/// is nothing to draw.
[[nodiscard]] MAY_RUN_HOST std::optional<tsCellPosition> GetDrawnExtent(tsTessera& sheet,
                                                                        const tsRange* range = nullptr);
