#pragma once

#include <cstdint>
#include <functional>

namespace bench {

/// Adds up the processor time of some work, which depends less on what else the machine does than the time
/// of day. The system counts it in ticks of 10 to 16 ms, so short work has to be repeated.
class Stopwatch {
public:
    explicit Stopwatch(double wanted_seconds) : wanted_seconds_(wanted_seconds) {}

    /// Around one run.
    void Start();
    void Stop();
    void Time(const std::function<void()>& work);
    /// For work that needs no preparation.
    void TimeRepeatedly(const std::function<void()>& work);

    [[nodiscard]] bool WantsMore() const { return runs_ == 0 || seconds_ < wanted_seconds_; }
    [[nodiscard]] double SecondsPerRun() const { return seconds_ / runs_; }

private:
    double wanted_seconds_;
    double start_ = 0;
    double seconds_ = 0;
    int64_t runs_ = 0;
};

/// The memory that the process has from the system for itself, whichever heap or pool holds it. It does not
/// grow while memory that was freed can be used again.
[[nodiscard]] int64_t CountPrivateBytes();

}  // namespace bench
