#pragma once

// No operator converts between texts, numbers and booleans: a pair of kinds that it has no meaning for gives
// `tsFormulaError::kWrongKind`. The operands are values or ranges, and may be used up.

#include <optional>

#include "model/formula/evaluation/operand.h"

/// A blank cell, a missing date, or the empty text that a formula gives for a row that is not filled in. A
/// text of blanks looks the same: some people clear a cell with the space bar.
[[nodiscard]] bool IsBlank(const tsOperand& operand);
/// The result for such a row: the empty text. 7% of a blank would be 0, and count in an average.
[[nodiscard]] inline tsOperand NothingYet() {
    return tsOperand::Text({});
}

// additive_operators.cpp. A number counts as seconds beside a time, and as days beside a date or date-time.

tsOperand EvalAdd(tsOperand& left, tsOperand& right);
tsOperand EvalSubtract(tsOperand& left, tsOperand& right);
tsOperand EvalUnaryPlus(tsOperand& operand);
tsOperand EvalNegate(tsOperand& operand);

// multiplicative_operators.cpp. The result is a real, or a time beside one; an empty operand gives 0.

tsOperand EvalMultiply(tsOperand& left, tsOperand& right);
tsOperand EvalDivide(tsOperand& left, tsOperand& right);
tsOperand EvalQuotient(tsOperand& left, tsOperand& right);
/// Of two texts: the position of the right one in the left one.
tsOperand EvalRemainder(tsOperand& left, tsOperand& right);
tsOperand EvalPower(tsOperand& left, tsOperand& right);
tsOperand EvalPercent(tsOperand& operand);

// comparison_operators.cpp.

/// -1, 0 or 1; none when the two cannot be compared. An empty operand stands for the other's kind of nothing.
std::optional<int32_t> CompareOperands(tsOperand& left, tsOperand& right);
/// Beside the empty text: whether the other operand, of any other kind, is nothing as well.
std::optional<bool> IsOtherNothing(const tsOperand& left, const tsOperand& right);
/// The same, but beside the empty text a value of any kind will do, and no number equals a word.
std::optional<bool> AreEqual(tsOperand& left, tsOperand& right);
/// The operand as a boolean, or else its refusal. A box that nobody has ticked yet may be blank.
[[nodiscard]] tsOperand ConditionOf(const tsOperand& operand);
tsOperand EvalLogicalOr(tsOperand& left, tsOperand& right);
tsOperand EvalLogicalAnd(tsOperand& left, tsOperand& right);
tsOperand EvalLogicalNot(tsOperand& operand);
