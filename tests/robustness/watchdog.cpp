/*
 * Replaces the global `new` and `delete` so that a test can make memory run out at a chosen
 * allocation, and ends the process when work takes too much time or memory. `StShortMemory` sets
 * the counters that `operator new` consults before `malloc`. `Watchdog::Run` stores the last words
 * and clears the baseline; a second thread takes a new baseline and compares later readings with
 * it. On excess, that thread makes the watched one crash, so that the exception filter says the
 * last words and passes the crash on.
 */
#include "robustness/watchdog.h"

#include <psapi.h>

#include <cstdio>
#include <cstdlib>
#include <new>
#include <utility>

#include "core/memory/memory_reserve.h"
#include "support/processor_time.h"

namespace {

#ifdef __SANITIZE_ADDRESS__
// Address checks take time, and keep what has been released.
constexpr double kMostSeconds = 60;
// The shift is done in 64 bits, as 4 << 30 does not fit into an `int`.
constexpr int64_t kMostBytes = int64_t{4} << 30;
#else
constexpr double kMostSeconds = 5;
constexpr int64_t kMostBytes = 256 << 20;
#endif
constexpr std::chrono::milliseconds kInterval{100};
constexpr std::chrono::seconds kLongestWait{60};
constexpr std::chrono::seconds kTimeToCrash{3};

constexpr int32_t kNoShortage = -1;
int32_t gLeftAllocations = kNoShortage;
bool gIsShortageLasting = false;
bool gHasRunOut = false;
/// What has been given back meanwhile, and not been taken again.
size_t gRoom = 0;

/// Whether the next allocation is to fail.
bool RunsOut(size_t size) {
    // With two others and a shortage of one time, the counter goes 2, 1, 0, the third allocation
    // fails and the counter returns to -1. A lasting shortage stays at 0, where blocks go through
    // only as long as they fit into `gRoom`.
    if (gLeftAllocations == kNoShortage) return false;
    if (gLeftAllocations > 0) return --gLeftAllocations, false;
    if (size <= gRoom) return gRoom -= size, false;
    if (!gIsShortageLasting) gLeftAllocations = kNoShortage;
    return gHasRunOut = true;
}

/// Throws when nobody gives any back.
void MakeRoom() {
    const std::new_handler make_room = std::get_new_handler();
    if (!make_room) throw std::bad_alloc();
    const size_t reserve = oldpack::VMemoryReserve::GetSize();
    make_room();
    // Credits what the handler released: a reserve that falls from 64 to 16 bytes adds 48 to the
    // room.
    gRoom += reserve - oldpack::VMemoryReserve::GetSize();
}

// Set during `Watchdog::Run`, which also tells `operator new` that work is being watched.
const std::function<void()>* gLastWords = nullptr;
LPTOP_LEVEL_EXCEPTION_FILTER gOuterFilter = nullptr;

/// False when they have been said already.
bool SayLastWords() {
    // Cleared before the call, so that a crash within the last words does not start them again.
    const auto* last_words = std::exchange(gLastWords, nullptr);
    if (last_words) (*last_words)();
    return last_words != nullptr;
}

LONG WINAPI OnCrash(EXCEPTION_POINTERS* exception) {
    SayLastWords();
    return gOuterFilter ? gOuterFilter(exception) : EXCEPTION_CONTINUE_SEARCH;
}

void Crash() {
    __builtin_trap();
}

}  // namespace

// A block that is never touched escapes the watcher, and a refusal would pass for a language error.
void* operator new(size_t size) {
    if (gLastWords && size > kMostBytes) {
        std::printf("Memory beyond reason: a block of %zu bytes.\n", size);
        __builtin_trap();
    }
    // Tries again after the handler has made room, and asks `RunsOut` anew each time. The loop
    // ends with a block or with an exception from `MakeRoom`.
    for (;;) {
        if (void* block = RunsOut(size) ? nullptr : std::malloc(size)) return block;
        MakeRoom();
    }
}

void operator delete(void* block) noexcept {
    std::free(block);
}

void operator delete(void* block, size_t) noexcept {
    std::free(block);
}

StShortMemory::StShortMemory(int32_t others, Shortage shortage, size_t room) {
    gLeftAllocations = others;
    gIsShortageLasting = shortage == Shortage::kLasting;
    gHasRunOut = false;
    gRoom = room;
}

// Leaves `gHasRunOut` alone, so the result can still be read after the scope.
StShortMemory::~StShortMemory() {
    gLeftAllocations = kNoShortage;
}

bool StShortMemory::HasRunOut() {
    return gHasRunOut;
}

Consumption Consumption::Now() {
    FILETIME created, ended, kernel, user;
    ::GetProcessTimes(::GetCurrentProcess(), &created, &ended, &kernel, &user);
    PROCESS_MEMORY_COUNTERS memory = {};
    ::GetProcessMemoryInfo(::GetCurrentProcess(), &memory, sizeof(memory));
    return {SecondsOf(kernel) + SecondsOf(user), static_cast<int64_t>(memory.PagefileUsage)};
}

// Has to run on the thread that will do the work. A real handle is opened because the pseudo
// handle of the current thread would mean the watcher when used there.
Watchdog::Watchdog()
    : watched_(::OpenThread(THREAD_ALL_ACCESS, FALSE, ::GetCurrentThreadId())),
      watcher_([this] { Watch(); }) {
    gOuterFilter = ::SetUnhandledExceptionFilter(OnCrash);
}

Watchdog::~Watchdog() {
    ::SetUnhandledExceptionFilter(gOuterFilter);
    {
        // Set under the mutex, so the watcher cannot miss the notification between its check and
        // its wait.
        const std::lock_guard lock(mutex_);
        stopping_ = true;
    }
    stop_requested_.notify_one();
    watcher_.join();
    ::CloseHandle(watched_);
}

void Watchdog::Run(const std::function<void()>& work, const std::function<void()>& last_words) {
    {
        const std::lock_guard lock(mutex_);
        start_.reset();
    }
    gLastWords = &last_words;
    work();
    gLastWords = nullptr;
}

void Watchdog::Watch() {
    std::unique_lock lock(mutex_);
    for (int looks = 0; !stop_requested_.wait_for(lock, kInterval, [this] { return stopping_; }); ++looks) {
        const Consumption now = Consumption::Now();
        // The first look at new work sets the baseline, so what earlier work has taken does not
        // count.
        if (!start_) start_ = now, looks = 0;
        if (now.seconds - start_->seconds > kMostSeconds) Interrupt("Time");
        if (now.bytes - start_->bytes > kMostBytes) Interrupt("Memory");
        // Catches work that hangs without using the processor: at 100 ms a look, the 601st after
        // the baseline is too late.
        if (looks * kInterval > kLongestWait) Interrupt("A wait");
    }
}

// Has the thread call `Crash` from wherever it is.
void Watchdog::Interrupt(const char* reason) const {
    std::printf("%s beyond reason.\n", reason);
    ::SuspendThread(watched_);
    CONTEXT context = {.ContextFlags = CONTEXT_CONTROL};
    ::GetThreadContext(watched_, &context);
    // Pushes the old instruction pointer as a call would, so a backtrace leads from `Crash` to the
    // place where the thread was.
    context.Rsp -= sizeof(context.Rip);
    *reinterpret_cast<DWORD64*>(context.Rsp) = std::exchange(context.Rip, reinterpret_cast<DWORD64>(Crash));
    ::SetThreadContext(watched_, &context);
    ::ResumeThread(watched_);

    // A thread that is inside the system may never come back to crash.
    std::this_thread::sleep_for(kTimeToCrash);
    // If the words were already taken, the crash is being handled on the other thread, which gets
    // another minute to finish before the process is ended.
    if (!SayLastWords()) std::this_thread::sleep_for(kLongestWait);
    ::TerminateProcess(::GetCurrentProcess(), EXIT_FAILURE);
}
