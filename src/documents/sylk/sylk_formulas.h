// Which formulas of other spreadsheets are formulas here, too.
#pragma once

#include "model/formula/formula_cell.h"

namespace sylk {

/// Whether all that it is made of means the same in other spreadsheets. They have functions like `LOOKUP`,
/// `COUNT` and `STDEV` as well, but for something else.
[[nodiscard]] bool MeansTheSameElsewhere(const tsEncodedFormula& formula);

/// Whether a formula has come to what its file says.
[[nodiscard]] bool IsWrittenResult(const tsCellFormula::Outcome& outcome, tsHeldValue::View written);

}  // namespace sylk
