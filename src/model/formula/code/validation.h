#pragma once

// What it takes to accept an encoded formula from a document.

#include <span>

#include "model/formula/code/token.h"

/// Whether the words are known, complete tokens from a start token to the end token, and the program runs
/// only those and always reaches its end. Reads no value wider than a word.
[[nodiscard]] bool IsWellFormed(std::span<const tsFormulaWord> tokens,
                                std::span<const tsFormulaWord> program);

/// What a change of byte order takes beside swapping every word. The tokens must be well-formed, and their
/// code and length words in the machine's order.
void ReorderWideValues(std::span<tsFormulaWord> tokens);
