/*
 * Reads the processor time and the memory use of the current process. A Stopwatch adds up what
 * passes between Start and Stop and counts the runs, from which the time of one run follows.
 */
#include "meters.h"

#include <algorithm>

#include "abi/win32.h"

// Needs the header above.
#include <psapi.h>

namespace bench {
namespace {

// A FILETIME counts units of 100 ns, split into two halves of 32 bits.
double SecondsOf(FILETIME time) {
    constexpr double kUnitsPerSecond = 1e7;
    return (uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime) / kUnitsPerSecond;
}

double ProcessorSeconds() {
    FILETIME start, end, kernel, user;
    ::GetProcessTimes(::GetCurrentProcess(), &start, &end, &kernel, &user);
    return SecondsOf(kernel) + SecondsOf(user);
}

}  // namespace

void Stopwatch::Start() {
    start_ = ProcessorSeconds();
}

void Stopwatch::Stop() {
    seconds_ += ProcessorSeconds() - start_;
    ++runs_;
}

void Stopwatch::Time(const std::function<void()>& work) {
    Start();
    work();
    Stop();
}

void Stopwatch::TimeRepeatedly(const std::function<void()>& work) {
    // Batches grow with the runs made so far: 1, 1, 1, 1, 2, 3, after which there are 9 runs.
    while (WantsMore()) {
        // Reading the clock can cost more than the work.
        const int64_t batch = std::max<int64_t>(runs_ / 2, 1);
        Time([&] {
            for (int64_t run = 0; run < batch; ++run) work();
        });
        // Stop has already counted the batch as one run.
        runs_ += batch - 1;
    }
}

int64_t CountPrivateBytes() {
    PROCESS_MEMORY_COUNTERS counters = {};
    ::GetProcessMemoryInfo(::GetCurrentProcess(), &counters, sizeof counters);
    return static_cast<int64_t>(counters.PagefileUsage);
}

}  // namespace bench
