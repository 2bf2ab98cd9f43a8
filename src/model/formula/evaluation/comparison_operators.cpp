/*
 * Compares two operands for the comparison operators and computes the logical ones.
 * `CompareOperands` first brings both sides to a common kind, an empty one taking its kind from
 * the other, and only then compares numbers directly and the rest as values. No result means that
 * the two cannot be compared. The operands are changed on the way, so a caller must not count on
 * them afterwards.
 */
#include "model/formula/evaluation/operators.h"
#include "values/rounding.h"

namespace {

using enum tsOperand::Kind;

/// What an empty operand is beside `other`. The empty time is less than every time of day.
tsOperand NothingLike(const tsOperand& other) {
    switch (other.GetKind()) {
        case kBoolean: return tsOperand::Boolean(false);
        case kReal: return tsOperand::Real(0);
        // An empty operand is thus less than time 0, while the number 0 is turned into time 0
        // below and equals it.
        case kTime: return tsOperand::Time(-1);
        case kDate: return tsOperand::Date({});
        case kText: return tsOperand::Text({});
        default: return {};
    }
}

bool IsZero(const tsOperand& value) {
    return value.Is(kReal) && value.AsReal() == 0;
}

}  // namespace

std::optional<int32_t> CompareOperands(tsOperand& left, tsOperand& right) {
    if (left.Is(kCellRange) || right.Is(kCellRange)) return std::nullopt;
    if (left.Is(kEmpty) && right.Is(kEmpty)) return 0;
    // When both or neither have one, the texts are compared as they stand.
    if (left.Is(kText) && right.Is(kText) && left.HasApostrophe() != right.HasApostrophe()) {
        left.DropApostrophe();
        right.DropApostrophe();
    }
    if (left.Is(kEmpty)) left = NothingLike(right);
    if (right.Is(kEmpty)) right = NothingLike(left);
    // An empty operand beside a number has become 0 by now and is compared here too.
    if (left.Is(kReal) && right.Is(kReal)) return CompareNumbers(left.AsReal(), right.AsReal());
    // A total of blank cells is 0, whatever else they may hold.
    if (left.Is(kTime) && IsZero(right)) right = tsOperand::Time(0);
    if (right.Is(kTime) && IsZero(left)) left = tsOperand::Time(0);

    const std::unique_ptr<VValue> left_value = left.TakeValue();
    const std::unique_ptr<VValue> right_value = right.TakeValue();
    if (left_value->GetKind() != right_value->GetKind() && !right.Is(kEmpty)) return std::nullopt;
    const int32_t order = left_value->CompareTo(*right_value);
    // The marker for values without an order must not reach callers as if it were one.
    return order == kNotComparable ? std::nullopt : std::optional(order);
}

tsOperand EvalLogicalOr(tsOperand& left, tsOperand& right) {
    // Both sides are checked before either counts: true beside a number is `kWrongKind`, not true.
    if (!left.Is(kBoolean) || !right.Is(kBoolean)) return tsFormulaError::kWrongKind;
    return tsOperand::Boolean(left.AsBoolean() || right.AsBoolean());
}

tsOperand EvalLogicalAnd(tsOperand& left, tsOperand& right) {
    if (!left.Is(kBoolean) || !right.Is(kBoolean)) return tsFormulaError::kWrongKind;
    return tsOperand::Boolean(left.AsBoolean() && right.AsBoolean());
}

tsOperand EvalLogicalNot(tsOperand& operand) {
    // Unlike the two above, this leaves the choice of the error to the operand, so a failure can
    // be passed on.
    return operand.Is(kBoolean) ? tsOperand::Boolean(!operand.AsBoolean()) : operand.AsError();
}
