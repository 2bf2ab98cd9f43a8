/*
 * Adds, subtracts and negates operands of different kinds, with the kind of the result chosen by a
 * `switch` over both kinds. Empty operands are mostly dealt with before it, and pairs that it does
 * not name end as `kWrongKind`. Times and dates are calculated as whole seconds. The functions may
 * move an operand into the result or change it in place, so callers must not use the operands
 * afterwards.
 */
#include "model/formula/evaluation/operators.h"
#include "model/formula/long_texts.h"
#include "values/hour.h"
#include "values/strings/find_literally.h"
#include "values/strings/string.h"
#include "values/sum.h"

namespace {

using enum tsOperand::Kind;

/// For a `switch` over the kinds of both operands.
constexpr int32_t Pair(tsOperand::Kind left, tsOperand::Kind right) {
    // The kinds must fit into 8 bits, or pairs would collide. Kinds 1 and 2 give 258, and in
    // reverse order 513, so each order needs its own case.
    constexpr int32_t kKindBits = 8;
    return static_cast<int32_t>(left) << kKindBits | static_cast<int32_t>(right);
}

/// What a number adds to a date: its whole days.
int64_t SecondsOfDays(const tsOperand& number) {
    // The fraction is cut off before multiplying: 2.5 gives 2 days, or 172800 seconds.
    return Truncate<int64_t>(WholePart(number.AsReal()) * kSecondsPerDay);
}

// Signed overflow is undefined in C++, so the difference is taken unsigned. One less than the
// smallest value becomes the largest.
int64_t WrappingSubtract(int64_t a, int64_t b) {
    return static_cast<int64_t>(static_cast<uint64_t>(a) - static_cast<uint64_t>(b));
}

// The kinds that an empty operand leaves as they are. Others go on to the `switch` and fail there.
bool IsAdditive(const tsOperand& operand) {
    return operand.Is(kReal) || operand.Is(kEmpty) || operand.Is(kTime) || operand.Is(kDate) ||
           operand.Is(kText) || operand.Is(kDateTime);
}

tsOperand RemoveFirst(tsOperand& text, const VString& part) {
    // Position 0 means that the part does not occur, and the text stays whole. Taking "b" from
    // "abc" leaves "ac".
    if (const int32_t position = FindLiterally(VStringView(text.AsText()), VStringView(part)))
        text.AsText().DeleteRange(position, part.GetLength());
    return std::move(text);
}

/// The result grows as needed, whatever the capacity of the strings that were read.
tsOperand Concatenate(const VString& left, const VString& right) {
    // Starting from a `size_t` makes the sum wide enough for two very long texts. It is checked
    // before anything is copied.
    if (!tsLongTexts::Allow(size_t{0} + left.GetLength() + right.GetLength()))
        return tsFormulaError::kOutOfDomain;
    tsOperand joined = tsOperand::Text(VStringView(left));
    joined.AsText().AppendString(right);
    return joined;
}

}  // namespace

tsOperand EvalAdd(tsOperand& left, tsOperand& right) {
    if (right.Is(kEmpty) && IsAdditive(left)) return std::move(left);
    // A date with time is excepted: after an empty operand it ends as `kWrongKind`, while in front
    // of one it is returned unchanged.
    if (left.Is(kEmpty) && IsAdditive(right) && !right.Is(kDateTime)) return std::move(right);

    switch (Pair(left.GetKind(), right.GetKind())) {
        case Pair(kReal, kReal): return tsOperand::Real(SumOf(left.AsReal(), right.AsReal()));
        case Pair(kText, kText): return Concatenate(left.AsText(), right.AsText());
        case Pair(kReal, kTime):
        case Pair(kTime, kReal):
        // Next to a time, a number counts as `AsLong8` gives it, and not in days as next to a
        // date.
        case Pair(kTime, kTime): return tsOperand::Time(WrappingAdd(left.AsLong8(), right.AsLong8()));
        // Swapped, so that the rule for whole days stands in one place. The second call ends in
        // the next case.
        case Pair(kReal, kDate): return EvalAdd(right, left);
        case Pair(kDate, kReal):
            return tsOperand::DateOfSeconds(WrappingAdd(left.AsLong8(), SecondsOfDays(right)));
        case Pair(kDate, kDate): return tsOperand::DateOfSeconds(left.AsLong8() + right.AsLong8());
        case Pair(kReal, kDateTime):
            return tsOperand::DateTime(WrappingAdd(SecondsOfDays(left), right.AsLong8()));
        case Pair(kDateTime, kReal):
            // Here the fraction counts: 1.5 adds 129600 seconds. With the number in front, it adds
            // one whole day, 86400.
            return tsOperand::DateTime(
                WrappingAdd(left.AsLong8(), Truncate<int64_t>(right.AsReal() * kSecondsPerDay)));
        case Pair(kTime, kDate):
        case Pair(kTime, kDateTime):
        case Pair(kDate, kTime):
        case Pair(kDate, kDateTime):
        case Pair(kDateTime, kTime):
        case Pair(kDateTime, kDate):
        case Pair(kDateTime, kDateTime):
            return tsOperand::DateTime(WrappingAdd(left.AsLong8(), right.AsLong8()));
        default: return tsFormulaError::kWrongKind;
    }
}

tsOperand EvalSubtract(tsOperand& left, tsOperand& right) {
    // An empty left operand cannot be skipped likewise, since the right one has to change its
    // sign. The `switch` does this for numbers and times.
    if (right.Is(kEmpty) && IsAdditive(left)) return std::move(left);

    switch (Pair(left.GetKind(), right.GetKind())) {
        case Pair(kEmpty, kReal): return EvalNegate(right);
        case Pair(kReal, kReal): return tsOperand::Real(SumOf(left.AsReal(), -right.AsReal()));
        case Pair(kText, kText): return RemoveFirst(left, right.AsText());
        case Pair(kEmpty, kTime):
        case Pair(kReal, kTime):
        case Pair(kTime, kReal):
        case Pair(kTime, kTime): return tsOperand::Time(WrappingSubtract(left.AsLong8(), right.AsLong8()));
        case Pair(kDate, kReal):
            return tsOperand::DateOfSeconds(WrappingSubtract(left.AsLong8(), SecondsOfDays(right)));
        case Pair(kDate, kDate):
            // The integer division yields whole days: a difference of 172800 seconds becomes the
            // number 2.
            return tsOperand::Real(static_cast<double>((left.AsLong8() - right.AsLong8()) / kSecondsPerDay));
        case Pair(kDateTime, kReal):
            return tsOperand::DateTime(WrappingSubtract(left.AsLong8(), SecondsOfDays(right)));
        case Pair(kDate, kTime):
        case Pair(kDate, kDateTime):
        case Pair(kDateTime, kTime):
        case Pair(kDateTime, kDate):
        case Pair(kDateTime, kDateTime):
            return tsOperand::DateTime(WrappingSubtract(left.AsLong8(), right.AsLong8()));
        // Dates, with or without time, come here when they are subtracted from a number, a time or
        // an empty operand.
        default: return tsFormulaError::kWrongKind;
    }
}

tsOperand EvalUnaryPlus(tsOperand& operand) {
    return operand.Is(kReal) || operand.Is(kEmpty) ? std::move(operand) : operand.AsError();
}

tsOperand EvalNegate(tsOperand& operand) {
    // An empty operand stays empty, and other kinds get the same error as with a plus sign.
    return operand.Is(kReal) ? tsOperand::Real(-operand.AsReal()) : EvalUnaryPlus(operand);
}
