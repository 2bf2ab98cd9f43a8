#include <cmath>
#include <numbers>

#include "host/system/system.h"
#include "model/formula/evaluation/operators.h"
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

/// A blank counts as 0. What is 0 for that stays blank, or an average would count rows that are not filled
/// in.
tsOperand OfNumber(tsCall& call, RealFunction function, DomainTest in_domain = Anywhere) {
    tsOperand& argument = call[0];
    if (!argument.Is(kReal) && !IsBlank(argument)) return argument.Refusal();
    const double number = argument.Is(kReal) ? argument.AsReal() : 0;
    if (!in_domain(number)) return tsFormulaError::kOutOfDomain;
    const double result = function(number);
    return !argument.Is(kReal) && result == 0 ? std::move(argument) : tsOperand::Real(result);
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
    if (IsBlank(call[0]) && !call[1].Is(kFailure)) return NothingYet();
    for (const int32_t index : {0, 1}) {
        if (!call[index].Is(kReal) && !call[index].Is(kEmpty)) return call[index].Refusal();
    }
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
