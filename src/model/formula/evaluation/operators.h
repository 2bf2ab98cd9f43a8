#pragma once

// No operator converts between texts, numbers and booleans: a pair of kinds that it has no meaning for gives
// `tsFormulaError::kWrongKind`. The operands are values or ranges, and may be used up.

#include <optional>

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
/// The remainder; of two texts, the position of the right one in the left one.
tsOperand EvalRemainder(tsOperand& left, tsOperand& right);
tsOperand EvalPower(tsOperand& left, tsOperand& right);
tsOperand EvalPercent(tsOperand& operand);

// comparison_operators.cpp.

/// -1, 0 or 1; none when the two cannot be compared. An empty operand stands for the other's kind of nothing.
std::optional<int32_t> CompareOperands(tsOperand& left, tsOperand& right);
tsOperand EvalLogicalOr(tsOperand& left, tsOperand& right);
tsOperand EvalLogicalAnd(tsOperand& left, tsOperand& right);
tsOperand EvalLogicalNot(tsOperand& operand);
