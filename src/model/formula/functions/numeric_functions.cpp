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
bool Positive(double x) {
    return !(x <= 0);
}
bool WithinOne(double x) {
    return !(std::fabs(x) > 1);
}

/// An empty cell counts as 0. What is 0 for that stays empty, or an average would count rows that are not
/// filled in.
tsOperand OfNumber(tsCall& call, RealFunction function, DomainTest in_domain = Anywhere) {
    const tsOperand& argument = call[0];
    if (!argument.Is(kReal) && !argument.Is(kEmpty)) return argument.Refusal();
    if (!in_domain(argument.AsReal())) return tsFormulaError::kOutOfDomain;
    const double result = function(argument.AsReal());
    return argument.Is(kEmpty) && result == 0 ? tsOperand() : tsOperand::Real(result);
}

}  // namespace

tsOperand EvalRandom(tsCall&) {
    constexpr int32_t kSteps = 65536;
    return tsOperand::Real(VSystem::GetRandomInRange(0, kSteps) / double{kSteps});
}

tsOperand EvalPi(tsCall&) {
    return tsOperand::Real(std::numbers::pi);
}

tsOperand EvalRound(tsCall& call) {
    if (call[0].Is(kEmpty)) return {};  // Postage can be added to the rounded price of no pieces.
    if (!call[0].Is(kReal)) return call[0].Refusal();
    if (!call[1].Is(kReal) && !call[1].Is(kEmpty)) return call[1].Refusal();
    return tsOperand::Real(RoundToDecimals(call[0].AsReal(), static_cast<int16_t>(call[1].AsLong())));
}

tsOperand EvalAbs(tsCall& call) {
    return OfNumber(call, std::fabs);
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
    return OfNumber(call, std::sin);
}

tsOperand EvalCos(tsCall& call) {
    return OfNumber(call, std::cos);
}

tsOperand EvalTan(tsCall& call) {
    return OfNumber(call, std::tan);
}

tsOperand EvalAsin(tsCall& call) {
    return OfNumber(call, std::asin, WithinOne);
}

tsOperand EvalAcos(tsCall& call) {
    return OfNumber(call, std::acos, WithinOne);
}

tsOperand EvalAtan(tsCall& call) {
    return OfNumber(call, std::atan);
}
