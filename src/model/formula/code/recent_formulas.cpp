/*
 * A hash of the token words picks a formula's slot; Remember overwrites what the slot holds, and
 * Find compares the words in full, since different formulas can share a slot.
 */
#include "model/formula/code/recent_formulas.h"

#include <algorithm>
#include <functional>
#include <string_view>

tsEncodedFormula tsRecentFormulas::Find(std::span<const tsFormulaWord> tokens) const {
    const tsEncodedFormula& formula = slots_[SlotOf(tokens)];
    return std::ranges::equal(formula.TokenWords(), tokens) ? formula : tsEncodedFormula();
}

void tsRecentFormulas::Remember(const tsEncodedFormula& formula) {
    slots_[SlotOf(formula.TokenWords())] = formula;
}

size_t tsRecentFormulas::SlotOf(std::span<const tsFormulaWord> tokens) {
    return std::hash<std::wstring_view>()({tokens.data(), tokens.size()}) % kSlotCount;
}
