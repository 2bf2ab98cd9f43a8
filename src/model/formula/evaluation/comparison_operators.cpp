#include "model/formula/evaluation/operators.h"

#include <algorithm>
#include <compare>
#include <optional>

#include "core/ascii.h"
#include "core/is_one_of.h"
#include "values/rounding.h"
#include "values/strings/text.h"

namespace {

using enum tsOperand::Kind;

/// What an empty operand is beside `other`. The empty time is less than every time of day.
tsOperand NothingLike(const tsOperand& other) {
    switch (other.GetKind()) {
        case kBoolean: return tsOperand::Boolean(false);
        case kReal: return tsOperand::Real(0);
        case kTime: return tsOperand::Time(-1);
        case kDate: return tsOperand::Date({});
        case kText: return tsOperand::Text({});
        default: return {};
    }
}

/// Whether it is nothing, but no empty cell, which counts as 0.
bool IsStillMissing(const tsOperand& value) {
    return !value.Is(kEmpty) && value.IsNothing();
}

bool IsZero(const tsOperand& value) {
    return value.Is(kReal) && value.AsReal() == 0;
}

/// Whether it is a word beside a number, a date or a time. A text with digits may be meant for the same.
bool IsWordBeside(const tsOperand& number, const tsOperand& text) {
    return IsOneOf(number.GetKind(), {kReal, kTime, kDate, kDateTime}) && text.Is(kText) &&
           !text.IsNothing() && std::ranges::none_of(VStringView(text.AsText()).View(), IsAsciiDigit);
}

/// None when the two cannot be compared. An empty operand stands for the other's kind of nothing.
std::optional<std::partial_ordering> CompareOperands(tsOperand& left, tsOperand& right) {
    if (left.Is(kCellRange) || right.Is(kCellRange)) return std::nullopt;
    // IF(A1="";"";A1*2) asks whether A1 is filled in, and has to compute once it is.
    if (left.GetKind() != right.GetKind() && (IsStillMissing(left) || IsStillMissing(right))) {
        return left.IsNothing() && right.IsNothing() ? std::partial_ordering::equivalent
                                                     : std::partial_ordering::unordered;
    }
    if (left.Is(kEmpty) && right.Is(kEmpty)) return std::partial_ordering::equivalent;
    // Many formulas ask for "'007", which is how they once got the text 007 of a cell.
    if (left.Is(kText) && right.Is(kText) && left.HasApostrophe() != right.HasApostrophe()) {
        left.DropApostrophe();
        right.DropApostrophe();
    }
    if (left.Is(kEmpty)) left = NothingLike(right);
    if (right.Is(kEmpty)) right = NothingLike(left);
    if (left.Is(kReal) && right.Is(kReal)) return CompareNumbers(left.AsReal(), right.AsReal()) <=> 0;
    // A total of blank cells is 0, whatever else they may hold.
    if (left.Is(kTime) && IsZero(right)) right = tsOperand::Time(0);
    if (right.Is(kTime) && IsZero(left)) left = tsOperand::Time(0);

    const std::unique_ptr<VValue> left_value = left.TakeValue();
    const std::unique_ptr<VValue> right_value = right.TakeValue();
    if (left_value->GetKind() != right_value->GetKind() && !right.Is(kEmpty)) return std::nullopt;
    const int32_t order = left_value->CompareTo(*right_value);
    if (order == kNotComparable) return std::nullopt;
    return order <=> 0;
}

/// Beside what is still missing, there is no answer yet: an order without an article is not below the limit
/// for free delivery, nor above it.
tsOperand Compare(tsOperand& left, tsOperand& right, bool (*holds)(std::partial_ordering)) {
    const std::optional<std::partial_ordering> order = CompareOperands(left, right);
    if (order == std::partial_ordering::unordered) return tsOperand::Text({});
    return order ? tsOperand::Boolean(holds(*order)) : tsFormulaError::kWrongKind;
}

/// The answer `decisive` of either condition settles it, also while the other one is still missing: so
/// (A1="")|(A1>50) holds for an amount that is missing.
tsOperand Combine(const tsOperand& left, const tsOperand& right, bool decisive) {
    tsOperand first = ConditionOf(left);
    tsOperand second = ConditionOf(right);
    if (first.Is(kFailure)) return first;
    if (second.Is(kFailure)) return second;
    if (first.Is(kBoolean) && first.AsBoolean() == decisive) return first;
    if (second.Is(kBoolean) && second.AsBoolean() == decisive) return second;
    return first.Is(kText) ? std::move(first) : std::move(second);
}

}  // namespace

tsOperand EvalEqual(tsOperand& left, tsOperand& right) {
    // IF(A1="tbd";0;A1*2) asks for a word among numbers.
    if (IsWordBeside(left, right) || IsWordBeside(right, left)) return tsOperand::Boolean(false);
    const std::optional<std::partial_ordering> order = CompareOperands(left, right);
    return order ? tsOperand::Boolean(*order == 0) : tsFormulaError::kWrongKind;
}

tsOperand EvalNotEqual(tsOperand& left, tsOperand& right) {
    tsOperand are_equal = EvalEqual(left, right);
    return EvalLogicalNot(are_equal);
}

tsOperand EvalGreater(tsOperand& left, tsOperand& right) {
    return Compare(left, right, std::is_gt);
}

tsOperand EvalLess(tsOperand& left, tsOperand& right) {
    return Compare(left, right, std::is_lt);
}

tsOperand EvalGreaterEqual(tsOperand& left, tsOperand& right) {
    return Compare(left, right, std::is_gteq);
}

tsOperand EvalLessEqual(tsOperand& left, tsOperand& right) {
    return Compare(left, right, std::is_lteq);
}

tsOperand ConditionOf(const tsOperand& operand) {
    if (operand.Is(kEmpty)) return tsOperand::Boolean(false);
    return operand.Is(kBoolean) ? tsOperand::Boolean(operand.AsBoolean()) : operand.Refusal();
}

tsOperand EvalLogicalOr(tsOperand& left, tsOperand& right) {
    return Combine(left, right, true);
}

tsOperand EvalLogicalAnd(tsOperand& left, tsOperand& right) {
    return Combine(left, right, false);
}

tsOperand EvalLogicalNot(tsOperand& operand) {
    tsOperand condition = ConditionOf(operand);
    return condition.Is(kBoolean) ? tsOperand::Boolean(!condition.AsBoolean()) : std::move(condition);
}
