#pragma once

#include <deque>
#include <map>
#include <optional>

#include "abi/event_record.h"
#include "abi/mac_layer/ports.h"
#include "devhost/services/native_events.h"

namespace devhost {

class Processes;
class Windows;

/// The events of the windows that a plug-in gives to its processes: clicks, in the frame too, keys and
/// updates. The message of an update is the window's port.
class EventQueues {
public:
    explicit EventQueues(Host& host);
    EventQueues(const EventQueues&) = delete;
    EventQueues& operator=(const EventQueues&) = delete;
    ~EventQueues();

    void AddServices(ServiceTable& services);

private:
    struct Entry {
        EventRecord record;
        HWND window = nullptr;
        NativeEvents::Event native = {};
    };

    struct Queue {
        std::deque<Entry> waiting;
        /// What lies behind the event that the process took last.
        std::optional<NativeEvents::Current> current;
        bool is_awaited = false;
    };

    struct Watched {
        WNDPROC procedure;
        /// What the window's waiting update is to draw. Windows would ask again and again if it kept that.
        RECT damage = {};
    };

    void Register(HWND window, int32_t process);
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    void PostUpdate(HWND window);
    /// False for what is no input, or not for a process's window.
    bool PostInput(const NativeEvents::Event& input);
    void Post(const Entry& entry);
    [[nodiscard]] EventRecord Wait(uint16_t mask, int64_t ticks);

    Processes& processes_;
    Windows& windows_;
    NativeEvents& native_events_;
    std::map<int32_t, Queue> queues_;
    std::map<HWND, Watched> watched_;
};

}  // namespace devhost
