/*
 * Solves compound growth and level payments for one quantity when three others are given. Each
 * routine hands its formula to OfThreeReals, which checks the arguments, passes them on in the
 * order of the call and turns a missing answer into kNoSolution. The formulas are in closed form
 * but for the rate of an annuity, which AnnuityRate approaches in steps.
 */
#include <cmath>
#include <optional>

#include "abi/mac_layer/numerics.h"
#include "model/formula/functions/functions.h"

namespace {

using mac::AnnuityFactor;
using mac::CompoundFactor;

/// None when the arguments admit no answer.
using Answer = std::optional<double>;

// A formula that yields a plain double always has an answer; only one that returns an Answer can
// refuse. The call must have three arguments.
template <typename Function>
tsOperand OfThreeReals(tsCall& call, Function function) {
    for (int32_t index = 0; index < call.Count(); ++index) {
        if (!call[index].Is(tsOperand::Kind::kReal)) return call[index].AsError();
    }
    const Answer answer = function(call[0].AsReal(), call[1].AsReal(), call[2].AsReal());
    return answer ? tsOperand::Real(*answer) : tsFormulaError::kNoSolution;
}

/// A fixed number of steps toward the rate, whether or not they have converged by then.
Answer AnnuityRate(double periods, double payment, double amount) {
    constexpr int32_t kSteps = 20;
    if (payment * amount <= periods) return std::nullopt;
    // A first guess. For one payment of 110 against an amount of 100 it is the square root of 1.1,
    // less 1: about 0.0488.
    double rate = std::pow(payment * periods / amount, 1 / (periods + 1)) - 1;
    for (int32_t step = 0; step < kSteps; ++step) {
        if (rate <= 0) return std::nullopt;
        // The rate sought is the one that this step gives back unchanged. From 0.0488 the example
        // goes to 0.0512, and on toward 0.1.
        rate = payment * (1 - std::pow(1 + rate, -periods)) / amount;
    }
    return rate;
}

}  // namespace

tsOperand EvalAnnuityPresentValue(tsCall& call) {
    return OfThreeReals(call, [](double rate, double periods, double payment) {
        return payment * AnnuityFactor(rate, periods);
    });
}

tsOperand EvalPresentValue(tsCall& call) {
    return OfThreeReals(call, [](double rate, double periods, double future) {
        return future / CompoundFactor(rate, periods);
    });
}

tsOperand EvalAnnuityFutureValue(tsCall& call) {
    return OfThreeReals(call, [](double rate, double periods, double payment) {
        // The worth of the payments at the start, carried to the end: two of 100 at 0.1 are worth
        // about 173.55, and times 1.21 that is 210.
        return payment * CompoundFactor(rate, periods) * AnnuityFactor(rate, periods);
    });
}

tsOperand EvalFutureValue(tsCall& call) {
    return OfThreeReals(call, [](double rate, double periods, double present) {
        return present * CompoundFactor(rate, periods);
    });
}

tsOperand EvalAnnuityPeriods(tsCall& call) {
    return OfThreeReals(call, [](double rate, double payment, double amount) -> Answer {
        // A payment that does not exceed the interest of the first period never pays off the
        // amount. At 0.1 on 100, a payment of 10 has no answer, and one of 110 takes 1 period.
        if (payment <= amount * rate) return std::nullopt;
        return std::log(payment / (payment - amount * rate)) / std::log(rate + 1);
    });
}

tsOperand EvalGrowthPeriods(tsCall& call) {
    return OfThreeReals(call, [](double rate, double future, double present) -> Answer {
        if (future <= present * rate) return std::nullopt;
        return std::log(future / present) / std::log(rate + 1);
    });
}

tsOperand EvalAnnuityRate(tsCall& call) {
    return OfThreeReals(call, AnnuityRate);
}

tsOperand EvalGrowthRate(tsCall& call) {
    return OfThreeReals(call, [](double periods, double future, double present) {
        return std::pow(future / present, 1 / periods) - 1;
    });
}

tsOperand EvalPayment(tsCall& call) {
    return OfThreeReals(call, [](double rate, double periods, double amount) {
        return amount * rate / (1 - std::pow(rate + 1, -periods));
    });
}
