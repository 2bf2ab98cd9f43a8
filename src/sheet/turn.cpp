#include "sheet/turn.h"

tsOrigin tsTurn::GetOrigin() const {
    if (!IsProgramAtWork()) return {tsActor::kPerson, StHostCall::GetCurrent()};
    if (!method_) return {tsActor::kProgram, StHostCall::GetCurrent()};
    // Whoever presses a key of the host's means the area command that it stands for.
    return {IsHostsMenus() ? tsActor::kAskedMethod : method_->actor, method_->call};
}

StHostMethod::StHostMethod(tsTurn& turn, bool is_asked) : turn_(turn), outer_(turn.method_) {
    // What a method's own commands lead to is a part of what it does.
    if (outer_ && !turn.IsPersons()) return;
    turn.method_ = tsOrigin{is_asked ? tsActor::kAskedMethod : tsActor::kProgram, StHostCall::GetCurrent()};
}
