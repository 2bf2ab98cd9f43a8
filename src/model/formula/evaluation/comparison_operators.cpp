#include "model/formula/evaluation/operators.h"

#include <algorithm>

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

bool IsZero(const tsOperand& value) {
    return value.Is(kReal) && value.AsReal() == 0;
}

/// Whether it is the empty text beside a value of another kind.
bool IsEmptyTextBeside(const tsOperand& other, const tsOperand& text) {
    return text.Is(kText) && IsBlank(text) && !other.Is(kText) && !other.Is(kCellRange);
}

/// Whether it is a word beside a number, a date or a time. A text with digits may be meant for the same.
bool IsWordBeside(const tsOperand& number, const tsOperand& text) {
    return IsOneOf(number.GetKind(), {kReal, kTime, kDate, kDateTime}) && text.Is(kText) &&
           std::ranges::none_of(VStringView(text.AsText()).View(), IsAsciiDigit);
}

}  // namespace

std::optional<int32_t> CompareOperands(tsOperand& left, tsOperand& right) {
    if (left.Is(kCellRange) || right.Is(kCellRange)) return std::nullopt;
    if (left.Is(kEmpty) && right.Is(kEmpty)) return 0;
    // Many formulas ask for "'007", which is how they once got the text 007 of a cell.
    if (left.Is(kText) && right.Is(kText) && left.HasApostrophe() != right.HasApostrophe()) {
        left.DropApostrophe();
        right.DropApostrophe();
    }
    if (left.Is(kEmpty)) left = NothingLike(right);
    if (right.Is(kEmpty)) right = NothingLike(left);
    if (left.Is(kReal) && right.Is(kReal)) return CompareNumbers(left.AsReal(), right.AsReal());
    // A total of blank cells is 0, whatever else they may hold.
    if (left.Is(kTime) && IsZero(right)) right = tsOperand::Time(0);
    if (right.Is(kTime) && IsZero(left)) left = tsOperand::Time(0);

    const std::unique_ptr<VValue> left_value = left.TakeValue();
    const std::unique_ptr<VValue> right_value = right.TakeValue();
    if (left_value->GetKind() != right_value->GetKind() && !right.Is(kEmpty)) return std::nullopt;
    const int32_t order = left_value->CompareTo(*right_value);
    return order == kNotComparable ? std::nullopt : std::optional(order);
}

std::optional<bool> IsOtherNothing(const tsOperand& left, const tsOperand& right) {
    if (IsEmptyTextBeside(left, right)) return left.IsNothing();
    if (IsEmptyTextBeside(right, left)) return right.IsNothing();
    return std::nullopt;
}

std::optional<bool> AreEqual(tsOperand& left, tsOperand& right) {
    // IF(A1="";"";A1*2) asks whether A1 is filled in, and has to compute once it is.
    if (const std::optional<bool> is_nothing = IsOtherNothing(left, right)) return is_nothing;
    // IF(A1="tbd";0;A1*2) asks for a word among numbers.
    if (IsWordBeside(left, right) || IsWordBeside(right, left)) return false;
    const std::optional<int32_t> order = CompareOperands(left, right);
    return order ? std::optional(*order == 0) : std::nullopt;
}

tsOperand ConditionOf(const tsOperand& operand) {
    if (IsBlank(operand)) return tsOperand::Boolean(false);
    return operand.Is(kBoolean) ? tsOperand::Boolean(operand.AsBoolean()) : operand.Refusal();
}

tsOperand EvalLogicalOr(tsOperand& left, tsOperand& right) {
    const tsOperand first = ConditionOf(left);
    const tsOperand second = ConditionOf(right);
    if (!first.Is(kBoolean) || !second.Is(kBoolean)) return tsFormulaError::kWrongKind;
    return tsOperand::Boolean(first.AsBoolean() || second.AsBoolean());
}

tsOperand EvalLogicalAnd(tsOperand& left, tsOperand& right) {
    const tsOperand first = ConditionOf(left);
    const tsOperand second = ConditionOf(right);
    if (!first.Is(kBoolean) || !second.Is(kBoolean)) return tsFormulaError::kWrongKind;
    return tsOperand::Boolean(first.AsBoolean() && second.AsBoolean());
}

tsOperand EvalLogicalNot(tsOperand& operand) {
    tsOperand condition = ConditionOf(operand);
    return condition.Is(kBoolean) ? tsOperand::Boolean(!condition.AsBoolean()) : std::move(condition);
}
