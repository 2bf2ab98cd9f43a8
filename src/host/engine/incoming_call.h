#pragma once

#include <cstdint>
#include <exception>

#include "core/listed_scope.h"

namespace oldpack {

/// One call of the host into the plug-in. Calls nest: a method that hears of something calls within the call
/// that has told of it. Each begins with a whole reserve of memory.
class StHostCall : public StListed<StHostCall> {
public:
    StHostCall();
    ~StHostCall();

    /// That of the host's present process; 0 outside all calls.
    [[nodiscard]] static uint64_t GetCurrent();
    /// Whether the call has not ended yet.
    [[nodiscard]] static bool IsUnderWay(uint64_t number);

private:
    uint64_t outer_;
    uint64_t number_;
};

/// What a thread needs for exceptions, it takes at the first one. By then there may be no memory.
void PrepareForExceptions();

/// For a function that the host calls: runs what it does, and answers the exception in which that has ended.
/// Null for none. One that left the function would end the host.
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
