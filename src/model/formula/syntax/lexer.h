#pragma once

#include <cstdint>
#include <string_view>

#include "model/formula/code/encoded_formula.h"
#include "model/formula/code/token.h"
#include "model/formula/syntax/reference_scanner.h"

class tsTessera;

struct tsTokenizedFormula {
    tsTokenWriter tokens;
    uint32_t unresolved_count = 0;  ///< Of the names that stand for nothing.
    uint32_t volatile_count = 0;    ///< Of the tokens for which `IsVolatileToken` holds.
    tsFormulaError error = tsFormulaError::kNone;
};

/// Turns a formula's text into tokens. A name becomes the first of these that it is at this moment: a
/// reference, a cell name of the sheet, a function, a host method, a host command, a host variable, or a cell
/// name that is yet to be given.
[[nodiscard]] tsTokenizedFormula TokenizeFormula(tsTessera& sheet, std::wstring_view text,
                                                 const tsReferenceNotation& notation);
/// The formula's tokens, with its names looked up again.
[[nodiscard]] tsTokenizedFormula LookUpNames(tsTessera& sheet, const tsEncodedFormula& formula,
                                             tsCellPosition position);
