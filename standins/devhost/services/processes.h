#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "abi/win32.h"

namespace devhost {

class ServiceTable;

/// The host's cooperative processes: fibers of the calling thread, which take turns when one yields.
///
/// The main process serves the thread's messages. When the plug-in yields or waits in it, the windows that
/// the plug-in made get theirs and all windows are painted; input for the host's own windows stays queued.
class Processes {
public:
    static constexpr int32_t kMainProcess = 1;

    Processes();
    Processes(const Processes&) = delete;
    Processes& operator=(const Processes&) = delete;
    ~Processes();

    void AddServices(ServiceTable& services);

    [[nodiscard]] int32_t Current() const { return current_; }
    /// Empty for a process that has ended.
    [[nodiscard]] std::wstring NameOf(int32_t process) const;
    /// Gives every other process that is ready one turn.
    void Yield();
    /// A process that delays itself returns when the time is over, or when it is woken.
    void Delay(int32_t process, int64_t ticks);
    void Wake(int32_t process);

    /// Dispatches the next message for the window, or for any. False when there is none to dispatch now.
    bool DispatchNext(HWND window = nullptr);

private:
    struct Process {
        std::wstring name;
        void (*entry)() = nullptr;
        void* fiber = nullptr;
        ULONGLONG asleep_until = 0;  ///< Milliseconds.
        bool is_suspended = false;
        bool has_ended = false;
    };

    int32_t Start(void (*entry)(), std::wstring name);
    static void CALLBACK RunProcess(void* processes);
    void Finish();
    void Suspend(int32_t process);
    void YieldForPlugIn();
    void DispatchForPlugIn();
    [[nodiscard]] Process* Find(int32_t process);
    [[nodiscard]] int32_t NextReady() const;

    std::map<int32_t, Process> processes_;
    int32_t current_ = kMainProcess;
    int32_t last_number_ = kMainProcess;
    bool converted_thread_ = false;
};

}  // namespace devhost
