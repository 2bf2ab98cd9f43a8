#pragma once

#include "abi/win32.h"

inline double SecondsOf(FILETIME duration) {
    constexpr double kUnitsPerSecond = 1e7;
    return static_cast<double>(uint64_t{duration.dwHighDateTime} << 32 | duration.dwLowDateTime) /
           kUnitsPerSecond;
}

/// What this thread has taken so far, which a busy machine does not stretch. Address checks, which do, count
/// for little.
inline double ProcessorSeconds() {
#ifdef __SANITIZE_ADDRESS__
    constexpr double kStretch = 10;
#else
    constexpr double kStretch = 1;
#endif
    FILETIME created, ended, kernel, user;
    ::GetThreadTimes(::GetCurrentThread(), &created, &ended, &kernel, &user);
    return (SecondsOf(kernel) + SecondsOf(user)) / kStretch;
}
