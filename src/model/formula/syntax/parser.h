#pragma once

#include <span>
#include <vector>

#include "model/formula/code/program.h"
#include "model/formula/code/token.h"

struct tsParsedFormula {
    std::vector<tsProgramEntry> program;  ///< Empty after an error.
    tsFormulaError error = tsFormulaError::kNone;
};

/// Orders the lexer's tokens into a program. Operators group from the left and bind, from loose to tight:
///
///     = <> < > <= >=        + - |        * / \ & and the division sign        ^ % ~ and a sign after one
///                                                                             of the arithmetic operators
[[nodiscard]] tsParsedFormula BuildProgram(std::span<const tsFormulaWord> tokens);
