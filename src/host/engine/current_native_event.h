#pragma once

#include "host/engine/engine.h"
#include "host/tasks/native_event.h"

namespace oldpack {

/// Borrows, for a scope, the Windows message that the host is handling.
class StCurrentNativeEvent {
public:
    StCurrentNativeEvent() : loan_(gEngine->GetCurrentNativeEvent()) {}
    StCurrentNativeEvent(const StCurrentNativeEvent&) = delete;
    StCurrentNativeEvent& operator=(const StCurrentNativeEvent&) = delete;
    ~StCurrentNativeEvent() { gEngine->ReleaseCurrentNativeEvent(loan_); }

    /// Null when the host has none.
    [[nodiscard]] VNativeEvent* Get() const { return loan_.event; }

private:
    NativeEventLoan loan_;
};

}  // namespace oldpack
