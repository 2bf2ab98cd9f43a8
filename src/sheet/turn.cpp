#include "sheet/turn.h"

tsOrigin tsTurn::GetOrigin() const {
    if (!IsProgramAtWork()) return {tsActor::kPerson, StHostCall::GetCurrent()};
    if (!method_) return {tsActor::kProgram, StHostCall::GetCurrent()};
    const bool is_asked =
        method_->reason == tsReason::kAsked || (method_->reason == tsReason::kNews && IsHostsMenus());
    return {is_asked ? tsActor::kAskedMethod : tsActor::kProgram, method_->call};
}

StHostMethod::StHostMethod(tsTurn& turn, tsReason reason) : turn_(turn), outer_(turn.method_) {
    // What a method's own commands lead to is a part of what it does.
    if (outer_ && !turn.IsPersons()) return;
    turn.method_ = {reason, StHostCall::GetCurrent()};
}
