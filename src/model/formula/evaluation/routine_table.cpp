/*
 * Maps the token of an operator, a function or a host call to the routine that computes it,
 * together with the least and greatest number of arguments and the way they are handed over.
 * `RoutineOf` chooses among three sources: the operator table, the function table and the two host
 * routines. Operators work on one or two operands, not on a call, so small templates take the
 * operands from the call and pass them on. A token without a routine gives an empty `tsRoutine`,
 * which a caller has to test for before running it.
 */
#include "model/formula/evaluation/routine_table.h"

#include <functional>

#include "model/formula/evaluation/host_routines.h"
#include "model/formula/evaluation/operators.h"
#include "model/formula/functions/functions.h"

namespace {

using Kind = tsOperand::Kind;
using UnaryOperator = tsOperand (*)(tsOperand&);
using BinaryOperator = tsOperand (*)(tsOperand&, tsOperand&);

// The operator is a template argument, so each instance is a plain function whose address fits
// into the table.
template <UnaryOperator kOperator>
tsOperand Unary(tsCall& call) {
    return kOperator(call[0]);
}

/// The right operand was pushed last, so it is the call's first.
template <BinaryOperator kOperator>
tsOperand Binary(tsCall& call) {
    // For 7 - 2 the 7 was pushed first, so it is `call[1]`, and the 2 is `call[0]`. Swapping them
    // would give -5.
    tsOperand& left = call[1];
    tsOperand& right = call[0];
    // Operators expect values or ranges, so failures end here. If both operands have failed, the
    // left one's error is the result.
    if (left.Is(Kind::kFailure)) return left.AsError();
    if (right.Is(Kind::kFailure)) return right.AsError();
    return kOperator(left, right);
}

// The same token serves as a sign and as an operator, and the number of operands decides: one for
// -5, two for 3 - 5.
template <UnaryOperator kSign, BinaryOperator kOperator>
tsOperand SignOrBinary(tsCall& call) {
    return call.Count() == 1 ? Unary<kSign>(call) : Binary<kOperator>(call);
}

// Turns the three-way order into a truth value by comparing it with 0. For 3 < 5 the order is -1,
// and -1 < 0 holds; for 3 >= 5, -1 >= 0 does not.
template <typename Relation>
tsOperand Compare(tsOperand& left, tsOperand& right) {
    const std::optional<int32_t> order = CompareOperands(left, right);
    // Without an order even equality and inequality fail; they do not answer false or true.
    return order ? tsOperand::Boolean(Relation()(*order, 0)) : tsFormulaError::kWrongKind;
}

// The two numbers are the least and the greatest count of operands.
tsRoutine OperatorRoutine(TSFormulaToken code) {
    switch (code) {
        using enum TSFormulaToken;
        case kEqual: return {Binary<Compare<std::equal_to<>>>, 2, 2};
        case kNotEqual: return {Binary<Compare<std::not_equal_to<>>>, 2, 2};
        case kGreater: return {Binary<Compare<std::greater<>>>, 2, 2};
        case kLess: return {Binary<Compare<std::less<>>>, 2, 2};
        case kGreaterEqual: return {Binary<Compare<std::greater_equal<>>>, 2, 2};
        case kLessEqual: return {Binary<Compare<std::less_equal<>>>, 2, 2};
        // Plus and minus alone accept either one operand or two, as `SignOrBinary` needs.
        case kPlus: return {SignOrBinary<EvalUnaryPlus, EvalAdd>, 1, 2};
        case kMinus: return {SignOrBinary<EvalNegate, EvalSubtract>, 1, 2};
        case kBar: return {Binary<EvalLogicalOr>, 2, 2};
        case kPower: return {Binary<EvalPower>, 2, 2};
        case kTimes: return {Binary<EvalMultiply>, 2, 2};
        case kDivide: return {Binary<EvalDivide>, 2, 2};
        case kDivideSign: return {Binary<EvalQuotient>, 2, 2};
        case kBackslash: return {Binary<EvalRemainder>, 2, 2};
        case kAmpersand: return {Binary<EvalLogicalAnd>, 2, 2};
        case kPercent: return {Unary<EvalPercent>, 1, 1};
        case kTilde: return {Unary<EvalLogicalNot>, 1, 1};
        // These tokens are signs already, so a single operand is required and no count has to be
        // examined.
        case kUnaryPlus: return {Unary<EvalUnaryPlus>, 1, 1};
        case kUnaryMinus: return {Unary<EvalNegate>, 1, 1};
        default: return {};
    }
}

// Entries that leave out counts or the handling of arguments take the defaults of `tsRoutine`. The
// switch has no default label, so a compiler can warn when a new function lacks its entry.
tsRoutine FunctionRoutine(tsFunction function) {
    using enum tsArguments;
    switch (function) {
        using enum tsFunction;
        // Reached from `RoutineOf` for a later function that has no number here; it ends in the
        // empty routine.
        case kNone: break;
        // One argument is all that this routine gets; whatever else an IF contains is not passed
        // to it.
        case kIf: return {EvalIf, 1, 1};
        case kAnd: return {EvalAnd, 2, kMaxArguments, kAsWritten};
        case kOr: return {EvalOr, 2, kMaxArguments, kAsWritten};
        case kTrue: return {EvalTrue};
        case kFalse: return {EvalFalse};
        // Shares its routine with the tilde operator, so the two cannot drift apart.
        case kNot: return {Unary<EvalLogicalNot>, 1, 1};
        case kIsEmpty: return {EvalIsEmpty, 1, 1};
        case kText: return {EvalToText, 1, 2, kValuesOrEmpty};
        case kSubstring: return {EvalSubstring, 2, 3, kValuesOrEmpty};
        case kLength: return {EvalLength, 1, 1};
        case kNow: return {EvalNow};
        case kAddToDate: return {EvalAddToDate, 2, 4};
        case kCurrentTime: return {EvalCurrentTime};
        case kMin: return {EvalMin, 1, kMaxArguments};
        case kMax: return {EvalMax, 1, kMaxArguments};
        case kAverage: return {EvalAverage, 1, kMaxArguments};
        case kSum: return {EvalSum, 1, kMaxArguments};
        case kCount: return {EvalCount, 1, kMaxArguments, kAsWritten};
        case kVariance: return {EvalVariance, 1, kMaxArguments};
        case kStandardDeviation: return {EvalStandardDeviation, 1, kMaxArguments};
        case kRandom: return {EvalRandom};
        case kAbs: return {EvalAbs, 1, 1};
        case kRound: return {EvalRound, 2, 2, kValuesOrEmpty};
        case kSqrt: return {EvalSqrt, 1, 1};
        case kLn: return {EvalLn, 1, 1};
        case kExp: return {EvalExp, 1, 1};
        case kPi: return {EvalPi};
        case kSin: return {EvalSin, 1, 1};
        case kCos: return {EvalCos, 1, 1};
        case kTan: return {EvalTan, 1, 1};
        case kAsin: return {EvalAsin, 1, 1};
        case kAcos: return {EvalAcos, 1, 1};
        case kAtan: return {EvalAtan, 1, 1};
        case kArea: return {EvalAreaReference};
        case kType: return {EvalValueType, 1, 1};
        case kLookup: return {EvalLookup, 3, 3, kAsWritten};
        case kFind: return {EvalFindText, 2, 2, kAsWritten};
        case kColumn: return {EvalColumnName, 0, 1, kAsWritten};
        case kRow: return {EvalRowText, 0, 1, kAsWritten};
        case kCell: return {EvalCellFromText, 1, 1};
        case kRange: return {EvalRangeFromText, 2, 2, kValuesOrEmpty};
        case kEvaluate: return {EvalHostText, 1, 1};
        case kAnnuityPresent: return {EvalAnnuityPresentValue, 3, 3};
        case kPresentValue: return {EvalPresentValue, 3, 3};
        case kAnnuityFuture: return {EvalAnnuityFutureValue, 3, 3};
        case kFutureValue: return {EvalFutureValue, 3, 3};
        case kAnnuityPeriods: return {EvalAnnuityPeriods, 3, 3};
        case kGrowthPeriods: return {EvalGrowthPeriods, 3, 3};
        case kAnnuityRate: return {EvalAnnuityRate, 3, 3};
        case kGrowthRate: return {EvalGrowthRate, 3, 3};
        case kPayment: return {EvalPayment, 3, 3};
    }
    return {};
}

}  // namespace

// The order of the tests matters. Operators are sorted out first, since the later questions are
// about calls.
tsRoutine RoutineOf(TSFormulaToken code) {
    if (!IsCallToken(code)) return OperatorRoutine(code);
    // A later function must not fall through to the host: without the second test, one for which
    // `FunctionOf` gives `kNone` would be run as a host method.
    if (FunctionOf(code) != tsFunction::kNone || IsLaterFunction(code))
        return FunctionRoutine(FunctionOf(code));
    // A command number other than 0 selects the command routine, and 0 the method routine. Either
    // takes from none to `kMaxArguments` arguments.
    return {HostCommandOf(code) != 0 ? EvalHostCommand : EvalHostMethod, 0, kMaxArguments,
            tsArguments::kValuesOrEmpty};
}
