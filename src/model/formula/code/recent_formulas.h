#pragma once

#include <array>
#include <span>

#include "model/formula/code/encoded_formula.h"

/// Remembers some of the formulas that were compiled last. Relative references are stored as distances, so
/// the formulas down a column mostly have the same tokens: those are parsed once, and share their code.
class tsRecentFormulas {
public:
    /// The formula with just these tokens. Holds none unless one is remembered.
    [[nodiscard]] tsEncodedFormula Find(std::span<const tsFormulaWord> tokens) const;
    void Remember(const tsEncodedFormula& formula);

private:
    static constexpr size_t kSlotCount = 251;

    [[nodiscard]] static size_t SlotOf(std::span<const tsFormulaWord> tokens);

    std::array<tsEncodedFormula, kSlotCount> slots_;
};
