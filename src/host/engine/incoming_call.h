#pragma once

#include <cstdint>
#include <exception>

#include "core/listed_scope.h"

namespace oldpack {

/// One call of the host into the plug-in. Calls nest: a host method that the plug-in runs may call the
/// plug-in again. Each call begins with a whole `VMemoryReserve`.
class StHostCall : public StListed<StHostCall> {
public:
    StHostCall();
    ~StHostCall();

    /// The number of the innermost call of the host's present process; 0 outside all calls.
    [[nodiscard]] static uint64_t GetCurrent();
    /// Whether the call with that number has not ended yet.
    [[nodiscard]] static bool IsUnderWay(uint64_t number);

private:
    uint64_t outer_;
    uint64_t number_;
};

/// Takes the memory that this thread needs for exceptions. The runtime would take it at the first exception,
/// when there may be none left.
void PrepareForExceptions();

/// Runs the body of a function that the host calls, and answers the exception in which it has ended, or null.
/// An exception that left the function would end the host.
template <typename Action>
std::exception_ptr FailureOf(Action&& action) noexcept {
    PrepareForExceptions();
    try {
        action();
        return nullptr;
    } catch (...) {
        return std::current_exception();
    }
}

/// Runs `action`, and lets no exception out. False if there was one.
template <typename Action>
bool Attempt(Action&& action) noexcept {
    return !FailureOf(action);
}

}  // namespace oldpack
