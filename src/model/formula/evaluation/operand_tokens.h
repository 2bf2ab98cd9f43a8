#pragma once

#include "model/formula/evaluation/call.h"

/// The operand for which a literal, a name or a reference stands.
[[nodiscard]] tsOperand EvalValueToken(tsCall& call);

/// The cell or block of `sheet` that references designate for a formula at `origin`, or the failure.
[[nodiscard]] tsOperand CellOperand(tsTessera& sheet, tsCellPosition origin, const tsTokenCellRef& reference);
[[nodiscard]] tsOperand RangeOperand(tsTessera& sheet, tsCellPosition origin, const tsTokenCellRef& first,
                                     const tsTokenCellRef& second);
