#pragma once

#include <optional>

#include "model/cells/range.h"

class tsTessera;
struct tsTextOverflow;

/// The cell with the free cells into which its text runs. The zoom has no part in that.
[[nodiscard]] tsRange GetTextRange(const tsTessera& sheet, tsCellPosition cell,
                                   const tsTextOverflow& overflow);

/// The content extent, of the range or of the whole sheet, with the cells into which texts run. It asks for
/// every text that may do so.
[[nodiscard]] std::optional<tsCellPosition> GetDrawnExtent(tsTessera& sheet, const tsRange* range = nullptr);
