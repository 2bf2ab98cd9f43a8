#pragma once

#include <cstdint>
#include <string_view>

#include "model/formula/code/encoded_formula.h"
#include "model/formula/syntax/reference_scanner.h"

class tsTessera;

struct tsCompiledFormula {
    tsEncodedFormula code = {};  ///< None after an error.
    tsFormulaError error = tsFormulaError::kNone;
    uint32_t unresolved_count = 0;  ///< Of the names that stand for nothing.
    uint32_t volatile_count = 0;    ///< Of the tokens for which `IsVolatileToken` holds.
};

/// Formulas that have the same tokens share their code, if they are compiled one soon after the other.
[[nodiscard]] tsCompiledFormula CompileFormula(tsTessera& sheet, std::wstring_view text,
                                               const tsReferenceNotation& notation);
/// Looks up the formula's names, as there may be something for them by now. All else stays as it is, whether
/// it can be written as a text or not. Without news, the answer has the same code.
[[nodiscard]] tsCompiledFormula CompileAgain(tsTessera& sheet, const tsEncodedFormula& formula,
                                             tsCellPosition position);
