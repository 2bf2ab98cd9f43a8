/*
 * Computes functions of a number, and beside them pi, random numbers and rounding. Most routines
 * only name a standard function and perhaps a test of its domain, and leave the rest to Apply.
 * They reach it through OfNumber, which accepts numbers alone, or through Trigonometric, which
 * accepts an empty argument too.
 */
#include <cmath>
#include <numbers>

#include "host/system/system.h"
#include "model/formula/functions/functions.h"
#include "values/rounding.h"

namespace {

using enum tsOperand::Kind;

using RealFunction = double (*)(double);
using DomainTest = bool (*)(double);

bool Anywhere(double) {
    return true;
}

// A NaN passes these, and comes out as it went in.
bool NotNegative(double x) {
    return !(x < 0);
}
// Zero is refused as well, since its logarithm is not finite.
bool Positive(double x) {
    return !(x <= 0);
}
// The bounds themselves pass: 1 and -1 have an arcsine and an arccosine.
bool WithinOne(double x) {
    return !(std::fabs(x) > 1);
}

// The kind is tested before the domain, and the domain before the function runs. So the square
// root of -1 ends as kOutOfDomain and not as a NaN.
tsOperand Apply(const tsOperand& argument, bool accepted, RealFunction function, DomainTest in_domain) {
    if (!accepted) return argument.AsError();
    if (!in_domain(argument.AsReal())) return tsFormulaError::kOutOfDomain;
    return argument.InOwnKind(function(argument.AsReal()));
}

tsOperand OfNumber(tsCall& call, RealFunction function, DomainTest in_domain = Anywhere) {
    return Apply(call[0], call[0].Is(kReal), function, in_domain);
}

tsOperand Trigonometric(tsCall& call, RealFunction function, DomainTest in_domain = Anywhere) {
    return Apply(call[0], call[0].Is(kReal) || call[0].Is(kEmpty), function, in_domain);
}

}  // namespace

tsOperand EvalRandom(tsCall&) {
    constexpr int32_t kSteps = 65536;
    // The divisor is a double because a division of integers would drop the fraction: 16384 gives
    // 0.25.
    return tsOperand::Real(VSystem::GetRandomInRange(0, kSteps) / double{kSteps});
}

tsOperand EvalPi(tsCall&) {
    return tsOperand::Real(std::numbers::pi);
}

tsOperand EvalRound(tsCall& call) {
    // Whatever is not a number ends as kWrongKind here, and not as the argument's own error.
    if (!call[0].Is(kReal) || !call[1].Is(kReal)) return tsFormulaError::kWrongKind;
    return tsOperand::Real(RoundToDecimals(call[0].AsReal(), static_cast<int16_t>(call[1].AsLong())));
}

tsOperand EvalAbs(tsCall& call) {
    // Answered ahead of OfNumber, which would refuse an empty argument.
    return call[0].Is(kEmpty) ? tsOperand() : OfNumber(call, std::fabs);
}

tsOperand EvalSqrt(tsCall& call) {
    return OfNumber(call, std::sqrt, NotNegative);
}

tsOperand EvalLn(tsCall& call) {
    return OfNumber(call, std::log, Positive);
}

tsOperand EvalExp(tsCall& call) {
    return OfNumber(call, std::exp);
}

tsOperand EvalSin(tsCall& call) {
    return Trigonometric(call, std::sin);
}

tsOperand EvalCos(tsCall& call) {
    return Trigonometric(call, std::cos);
}

tsOperand EvalTan(tsCall& call) {
    return Trigonometric(call, std::tan);
}

tsOperand EvalAsin(tsCall& call) {
    return Trigonometric(call, std::asin, WithinOne);
}

tsOperand EvalAcos(tsCall& call) {
    return Trigonometric(call, std::acos, WithinOne);
}

tsOperand EvalAtan(tsCall& call) {
    return Trigonometric(call, std::atan);
}
