#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

#include "abi/win32.h"

/// What the process has taken so far.
struct Consumption {
    [[nodiscard]] static Consumption Now();

    /// The limit of processor time, which a busy machine does not stretch.
    double seconds = 0;
    int64_t bytes = 0;
};

/// Lets the memory run out in its scope, once or for good: `others` allocations go well before. An edit can
/// still use the reserve that it gives back.
class StShortMemory {
public:
    enum class Shortage : uint8_t { kOnce, kLasting };

    /// `room` is for small blocks, after the others.
    explicit StShortMemory(int32_t others, Shortage shortage = Shortage::kOnce, size_t room = 0);
    StShortMemory(const StShortMemory&) = delete;
    StShortMemory& operator=(const StShortMemory&) = delete;
    ~StShortMemory();

    [[nodiscard]] static bool HasRunOut();
};

/// Ends the program, with a backtrace of the thread that made it, when work takes time or memory beyond
/// reason.
class Watchdog {
public:
    Watchdog();
    Watchdog(const Watchdog&) = delete;
    Watchdog& operator=(const Watchdog&) = delete;
    ~Watchdog();

    /// `last_words` runs if the program ends during the work, also by a crash.
    void Run(
        const std::function<void()>& work, const std::function<void()>& last_words = [] {});

private:
    void Watch();
    void Interrupt(const char* reason) const;

    HANDLE watched_;
    std::mutex mutex_;
    std::condition_variable stop_requested_;
    bool stopping_ = false;
    /// Taken when the watcher first sees the present work.
    std::optional<Consumption> start_;
    std::thread watcher_;
};
