/*
 * Tells who makes the present change and for which host call: a person, unless a command runs that
 * is not storing an entry, else the method noted by StMethodStep or the program itself.
 */
#include "sheet/undo/change_origin.h"

#include "host/engine/incoming_call.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

bool tsChangeOrigin::Answers(const tsChangeOrigin& edit) const {
    // A method noted in call 7 still has call 7 while it acts in call 8.
    return IsInCallOf(edit) && call != StHostCall::GetCurrent();
}

tsChangeOrigin tsPresentOrigin::Get() const {
    const uint64_t call = StHostCall::GetCurrent();
    if (!IsPrograms()) return {tsMaker::kPerson, call};
    if (method_) return *method_;
    return {tsMaker::kProgram, call};
}

bool tsPresentOrigin::IsPrograms() const {
    return sheet_.IsCommandRunning() && !sheet_.IsStoringEntry();
}

StMethodStep::StMethodStep(tsTessera* sheet, bool is_asked)
    : present_(sheet ? &sheet->UndoMgr().PresentOrigin() : nullptr) {
    if (!present_) return;
    // Taken before the early return, so that the destructor then puts back what is already there.
    outer_ = present_->method_;
    // What a method's own commands lead to is a part of what it does.
    if (outer_ && sheet->IsCommandRunning()) return;
    present_->method_ =
        tsChangeOrigin{is_asked ? tsMaker::kAskedMethod : tsMaker::kProgram, StHostCall::GetCurrent()};
}

StMethodStep::~StMethodStep() {
    if (present_) present_->method_ = outer_;
}
