/*
 * Tests and joins conditions, and tells the kinds of values. AND and OR share ReadCondition, which
 * reads a referenced cell when its turn comes and hands back either a boolean or what ends the
 * evaluation, a failure or an interruption. The other tests look at their argument as it stands in
 * the call.
 */
#include "model/formula/functions/functions.h"

namespace {

using enum tsOperand::Kind;

const wchar_t* KindLetter(const tsOperand& value) {
    switch (value.GetKind()) {
        case kFailure: return L"E";
        case kEmpty: return L"V";
        case kBoolean: return L"B";
        case kReal: return L"N";
        case kTime: return L"H";
        case kDate: return L"D";
        case kText: return L"S";
        case kDateTime: return L"T";
        case kOther: return value.AsValue().GetKind() == ValueKind::kPicture ? L"P" : L"U";
        default: return L"U";
    }
}

/// The argument as a boolean, or else what the function has to answer. A cell is read only now.
tsOperand ReadCondition(tsCall& call, int32_t index) {
    tsOperand& argument = call[index];
    if (argument.Is(kCellRef)) {
        tsOperand value = call.Read(argument.AsCellRef());
        // The argument is still the reference then, so the cell is read again when the evaluation
        // is taken up.
        if (value.Is(kInterruption)) return value;
        // Kept in the call itself, so that another pass from the first argument on meets the value
        // and not the reference.
        argument = std::move(value);
    }
    return argument.Is(kBoolean) ? tsOperand::Boolean(argument.AsBoolean()) : argument.AsError();
}

}  // namespace

tsOperand EvalIf(tsCall& call) {
    return call[0].Is(kBoolean) ? std::move(call[0]) : call[0].AsError();
}

tsOperand EvalAnd(tsCall& call) {
    for (int32_t index = 0; index < call.Count(); ++index) {
        tsOperand condition = ReadCondition(call, index);
        // False, a failure and an interruption all end the loop, and the cells behind them stay
        // unread.
        if (!condition.Is(kBoolean) || !condition.AsBoolean()) return condition;
    }
    return tsOperand::Boolean(true);
}

tsOperand EvalOr(tsCall& call) {
    bool any = false;
    for (int32_t index = 0; index < call.Count(); ++index) {
        tsOperand condition = ReadCondition(call, index);
        if (!condition.Is(kBoolean)) return condition;
        // A true does not end the loop, so a failure in a later argument is still the answer.
        any |= condition.AsBoolean();
    }
    return tsOperand::Boolean(any);
}

tsOperand EvalTrue(tsCall&) {
    return tsOperand::Boolean(true);
}

tsOperand EvalFalse(tsCall&) {
    return tsOperand::Boolean(false);
}

tsOperand EvalIsEmpty(tsCall& call) {
    // A failure is handed on, and not answered as false.
    return call[0].Is(kFailure) ? call[0].AsError() : tsOperand::Boolean(call[0].Is(kEmpty));
}

tsOperand EvalValueType(tsCall& call) {
    return tsOperand::Text(KindLetter(call[0]));
}
