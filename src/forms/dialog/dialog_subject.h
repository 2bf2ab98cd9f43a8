#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "host/engine/incoming_call.h"

namespace oldpack {

/// For a scope: what the dialogs that run in it are about, as a number that changes when that is replaced. A
/// method or another process of the host may do so while a dialog is open. What a person has chosen there was
/// not meant for the new one, so the dialog then ends as if cancelled.
class StDialogSubject : public StListed<StDialogSubject> {
public:
    explicit StDialogSubject(std::function<uint32_t()> number) : number_(std::move(number)) {}

    /// 0 where there is none. Another process may have a dialog of its own.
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
