#pragma once

#include "abi/win32.h"

/// What this thread has taken so far, which a busy machine does not stretch.
inline double ProcessorSeconds() {
    constexpr double kTicksPerSecond = 1e7;
    FILETIME created, ended, kernel, user;
    ::GetThreadTimes(::GetCurrentThread(), &created, &ended, &kernel, &user);
    const auto ticks = [](FILETIME time) { return uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime; };
    return static_cast<double>(ticks(kernel) + ticks(user)) / kTicksPerSecond;
}
