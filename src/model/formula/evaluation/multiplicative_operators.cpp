/*
 * Computes products, quotients, remainders, powers and percentages from operands whose values have
 * been read. Multiplication and division also take times and give the result in the time's kind;
 * the others accept real numbers, apart from the remainder, which has a second meaning for two
 * texts. OnNumbers settles empty and unsuitable operands before an operation runs, so the
 * operations can rely on two reals.
 */
#include <cmath>

#include "model/formula/evaluation/operators.h"
#include "values/rounding.h"
#include "values/strings/find_literally.h"
#include "values/strings/string.h"

namespace {

using enum tsOperand::Kind;

bool IsNumberOrTime(const tsOperand& operand) {
    return operand.Is(kReal) || operand.Is(kTime);
}

/// The common ground of the operators on two numbers: an empty operand beside a number gives 0, and
/// anything else but a number is refused.
template <typename Operation>
tsOperand OnNumbers(const tsOperand& left, const tsOperand& right, Operation operation) {
    // The operation is skipped when one side is empty: 5 divided by empty gives 0 and not a
    // division by zero. Two empty operands are refused.
    if (left.Is(kReal) && right.Is(kReal)) return operation();
    if ((left.Is(kReal) && right.Is(kEmpty)) || (left.Is(kEmpty) && right.Is(kReal)))
        return tsOperand::Real(0);
    return tsFormulaError::kWrongKind;
}

// A time stays a time and is cut to whole seconds: 100 seconds divided by 7 give 14.
tsOperand Divided(const tsOperand& left, const tsOperand& right) {
    if (right.AsReal() == 0) return tsFormulaError::kDivisionByZero;
    return left.InOwnKind(left.AsReal() / right.AsReal());
}

}  // namespace

tsOperand EvalMultiply(tsOperand& left, tsOperand& right) {
    // Takes its kind from the right operand: empty times a time is a time of 0, and empty times
    // empty stays empty.
    if (left.Is(kEmpty) && (right.Is(kEmpty) || IsNumberOrTime(right))) return right.InOwnKind(0);
    if (IsNumberOrTime(left) && right.Is(kEmpty)) return left.InOwnKind(0);
    if (IsNumberOrTime(left) && right.Is(kReal)) return left.InOwnKind(left.AsReal() * right.AsReal());
    if (left.Is(kReal) && right.Is(kTime)) return right.InOwnKind(left.AsReal() * right.AsReal());
    return tsFormulaError::kWrongKind;
}

tsOperand EvalDivide(tsOperand& left, tsOperand& right) {
    // OnNumbers would refuse a time, so both cases with a time on the left are settled before it.
    if (left.Is(kTime) && right.Is(kEmpty)) return left.InOwnKind(0);
    if (left.Is(kTime) && right.Is(kReal)) return Divided(left, right);
    return OnNumbers(left, right, [&] { return Divided(left, right); });
}

// Cuts after dividing: 7.5 by 2 is 3.75 and gives 3. A failed division is passed on as it is.
tsOperand EvalQuotient(tsOperand& left, tsOperand& right) {
    return OnNumbers(left, right, [&] {
        tsOperand quotient = Divided(left, right);
        return quotient.Is(kReal) ? tsOperand::Real(WholePart(quotient.AsReal())) : std::move(quotient);
    });
}

tsOperand EvalRemainder(tsOperand& left, tsOperand& right) {
    if (left.Is(kText) && right.Is(kText)) {
        return tsOperand::Real(FindLiterally(VStringView(left.AsText()), VStringView(right.AsText())));
    }
    return OnNumbers(left, right, [&]() -> tsOperand {
        // Both sides are cut before the division, so 7.5 and 2.5 count as 7 and 2 and leave 1. A
        // divisor of 0.5 becomes 0 and fails.
        const double divisor = WholePart(right.AsReal());
        if (divisor == 0) return tsFormulaError::kDivisionByZero;
        // Exact for whole numbers of any size. Adding 0 drops the sign of a negative zero.
        return tsOperand::Real(std::fmod(WholePart(left.AsReal()), divisor) + 0.0);
    });
}

// An empty exponent beside a number gives 0, not 1.
tsOperand EvalPower(tsOperand& left, tsOperand& right) {
    return OnNumbers(left, right, [&] { return tsOperand::Real(std::pow(left.AsReal(), right.AsReal())); });
}

tsOperand EvalPercent(tsOperand& operand) {
    constexpr double kHundred = 100;
    return operand.Is(kReal) ? tsOperand::Real(operand.AsReal() / kHundred) : operand.AsError();
}
