#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <optional>

#include "abi/service_record.h"
#include "abi/win32.h"

namespace devhost {

class Host;
class Processes;
class ServiceTable;

/// The Windows messages behind the events that the host sends to areas.
///
/// A plug-in's text editor has a window of its own, which acts on no key or click but hands it to the host.
/// So after each message that it dispatches, the host's loop takes what was posted and treats it as input to
/// its own window. While it sends the area event it holds a `Current`, from which the editor gets its
/// messages back.
class NativeEvents {
public:
    /// A WM_KEYDOWN and the WM_CHAR or WM_SYSCHAR that it typed, or any other message twice.
    struct Event {
        MSG message;
        MSG following;
    };

    /// Makes an event the one that the current process is handling, for a scope. Scopes nest.
    class Current {
    public:
        Current(NativeEvents& events, const Event& event);
        Current(const Current&) = delete;
        Current& operator=(const Current&) = delete;
        ~Current();

    private:
        Event*& slot_;
        Event event_;
        Event* outer_;
    };

    explicit NativeEvents(Host& host);
    void AddServices(ServiceTable& services);

    /// `takes` sees what editors post first, and keeps the events for which it answers true.
    void Divert(std::function<bool(const Event&)> takes) { takes_ = std::move(takes); }
    /// The oldest event that an editor has posted. A mouse message is in the coordinates of the editor's
    /// window.
    [[nodiscard]] std::optional<Event> TakePosted();
    /// How many events the plug-in has asked for and not given back.
    [[nodiscard]] int32_t OpenLoans() const { return open_loans_; }

private:
    void Lend(WideServiceRecord& record);

    Processes& processes_;
    std::function<bool(const Event&)> takes_;
    std::deque<Event> posted_;
    /// The event that each process is handling, by the process's number.
    std::map<int32_t, Event*> current_;
    int32_t open_loans_ = 0;
};

}  // namespace devhost
