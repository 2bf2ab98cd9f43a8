#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "host/engine/incoming_call.h"

namespace oldpack {

/// What the dialogs that run in a scope are about, such as a document, as a number that changes when another
/// takes its place. A method or another process of the host may see to that while a dialog is open. What a
/// person has chosen was not meant for the new document, so the dialog then ends as if cancelled.
class StDialogSubject : public StListed<StDialogSubject> {
public:
    explicit StDialogSubject(std::function<uint32_t()> number) : number_(std::move(number)) {}

    /// The subject's number; 0 where there is none. Another process may have a dialog of its own.
    [[nodiscard]] static uint32_t GetNumber() {
        for (const StDialogSubject* subject : GetListed()) {
            if (subject->call_ == StHostCall::GetCurrent()) return subject->number_();
        }
        return 0;
    }

private:
    uint64_t call_ = StHostCall::GetCurrent();
    std::function<uint32_t()> number_;
};

}  // namespace oldpack
