/*
 * Holds two separate tests for formulas from other programs. One looks only at what a formula is
 * made of and accepts it if each token is on a list of common ones; the other looks only at what
 * it came to and compares that with the value in the file, with some tolerance for how programs
 * write results.
 */
#include "documents/sylk/sylk_formulas.h"

#include <algorithm>
#include <cmath>

#include "core/is_one_of.h"
#include "model/sheet_value.h"

namespace sylk {
namespace {

using enum TSFormulaToken;

constexpr TSFormulaToken kCommonTokens[] = {
    kFormulaStart, kSeparator,    kOpenParen, kCloseParen, kEqual,     kNotEqual, kGreater,
    kLess,         kGreaterEqual, kLessEqual, kPlus,       kMinus,     kPower,    kTimes,
    kDivide,       kPercent,      kUnaryPlus, kUnaryMinus, kTrue,      kFalse,    kPi,
    kString,       kNumber,       kCellName,  kCellRef,    kCellRange,
};

constexpr tsFunction kCommonFunctions[] = {
    tsFunction::kIf,  tsFunction::kAnd,  tsFunction::kOr,      tsFunction::kNot,  tsFunction::kMin,
    tsFunction::kMax, tsFunction::kSum,  tsFunction::kAverage, tsFunction::kAbs,  tsFunction::kRound,
    tsFunction::kLn,  tsFunction::kExp,  tsFunction::kSqrt,    tsFunction::kSin,  tsFunction::kCos,
    tsFunction::kTan, tsFunction::kAsin, tsFunction::kAcos,    tsFunction::kAtan,
};

}  // namespace

bool MeansTheSameElsewhere(const tsEncodedFormula& formula) {
    // An empty formula does not count as one with the same meaning.
    if (!formula) return false;
    for (const tsToken token : formula.Tokens()) {
        // A single token outside both lists rejects the whole formula. One with `SUM` over a range
        // passes, one with `LOOKUP` does not.
        if (!IsOneOf(token.Code(), kCommonTokens) && !IsOneOf(FunctionOf(token.Code()), kCommonFunctions))
            return false;
    }
    return true;
}

bool IsWrittenResult(const tsCellFormula::Outcome& outcome, tsHeldValue::View written) {
    // They write 15 digits, and have other traces of a calculation.
    constexpr double kMostApart = 1e-12;
    const bool is_blank = !outcome.value || IsBlank(&*outcome.value);
    // When the file gives no value, only a blank result without an error agrees with it.
    if (!written) return outcome.error == tsFormulaError::kNone && is_blank;
    const bool is_number = written->GetKind() == ValueKind::kReal;
    // Some write an error as 0, and a boolean as a number. But they also compute with texts and booleans.
    if (is_blank && is_number) return written->GetReal() == 0 && outcome.error != tsFormulaError::kWrongKind;
    // Error texts such as "#DIV/0!" agree with any blank outcome; which error it is does not
    // matter.
    if (is_blank && TextOf(*written).View().starts_with(L'#')) return true;
    if (!outcome.value) return false;
    const VValue& value = *outcome.value;
    if (is_number && (value.GetKind() == ValueKind::kReal || value.GetKind() == ValueKind::kBoolean)) {
        const double a = value.GetReal();
        const double b = written->GetReal();
        // The tolerance grows with the larger number but never falls below that for 1: a million
        // may differ by 0.000001, while 0.001 may differ by 1e-12.
        return std::abs(a - b) <= kMostApart * std::max({std::abs(a), std::abs(b), 1.0});
    }
    // Anything else has to be of the same kind, and texts must agree in case.
    return value.GetKind() == written->GetKind() && value.CompareTo(*written, CaseMode::kSensitive) == 0;
}

}  // namespace sylk
