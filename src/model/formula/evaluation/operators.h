#pragma once

// No operator converts between texts, numbers and booleans: a pair of kinds that it has no meaning for gives
// `tsFormulaError::kWrongKind`. The operands are values or ranges, and may be used up.
//
// An empty cell counts as 0. The empty text is no amount: what multiplies it is empty again, and so is the
// answer whether a number is above or below it. No number is equal to it, and none but 0 can be added to it.
// So 7% of a price that is still missing are no 0 for an average.

#include "model/formula/evaluation/operand.h"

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

tsOperand EvalEqual(tsOperand& left, tsOperand& right);
tsOperand EvalNotEqual(tsOperand& left, tsOperand& right);
tsOperand EvalGreater(tsOperand& left, tsOperand& right);
tsOperand EvalLess(tsOperand& left, tsOperand& right);
tsOperand EvalGreaterEqual(tsOperand& left, tsOperand& right);
tsOperand EvalLessEqual(tsOperand& left, tsOperand& right);
/// The operand as a boolean, or else its refusal. A box that nobody has ticked yet may be blank.
[[nodiscard]] tsOperand ConditionOf(const tsOperand& operand);
tsOperand EvalLogicalOr(tsOperand& left, tsOperand& right);
tsOperand EvalLogicalAnd(tsOperand& left, tsOperand& right);
tsOperand EvalLogicalNot(tsOperand& operand);
