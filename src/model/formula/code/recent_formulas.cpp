#include "model/formula/code/recent_formulas.h"

#include <algorithm>

tsEncodedFormula tsRecentFormulas::Find(std::span<const tsFormulaWord> tokens) const {
    const tsEncodedFormula& formula = slots_[SlotOf(tokens)];
    return std::ranges::equal(formula.TokenWords(), tokens) ? formula : tsEncodedFormula();
}

void tsRecentFormulas::Remember(const tsEncodedFormula& formula) {
    slots_[SlotOf(formula.TokenWords())] = formula;
}

size_t tsRecentFormulas::SlotOf(std::span<const tsFormulaWord> tokens) {
    constexpr uint32_t kMultiplier = 33;
    uint32_t hash = 0;
    for (const tsFormulaWord word : tokens) hash = hash * kMultiplier + word;
    return hash % kSlotCount;
}
