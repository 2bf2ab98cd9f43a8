/*
 * Turns the Windows messages of registered windows into event records and hands them to the
 * process that waits for them. Registering a window replaces its window procedure. What reaches
 * the new one, and what editors post through the native events, is translated and put in the queue
 * of the window's process. Waiting takes the first entry that the mask admits, or answers a null
 * event. Updates go a way of their own: their damage is gathered for each window until the process
 * takes the event.
 */
#include "devhost/services/event_queues.h"

#include <algorithm>

#include "abi/area_event.h"
#include "devhost/host.h"
#include "devhost/services/processes.h"
#include "devhost/services/windows.h"
#include "devhost/window/input_events.h"

namespace devhost {
namespace {

constexpr uint16_t kEveryEvent = 0xFFFF;

// Bit n of the mask admits the event with code n, so 0x0042 admits codes 1 and 6. Codes from 16 up
// have no bit, and only the full mask lets them through.
bool IsInMask(EventCode code, uint16_t mask) {
    const auto bit = static_cast<unsigned>(code);
    return mask == kEveryEvent || (bit < 16 && (mask >> bit & 1) != 0);
}

/// A press on the frame is a press like any other: the process drags, sizes and closes the window itself.
MSG AsClientMessage(MSG message) {
    if (message.message != WM_NCLBUTTONDOWN) return message;
    POINT point = PointOf(message);
    ::ScreenToClient(message.hwnd, &point);
    // The frame's message carries a hit-test code and a point on the screen, where a client
    // message has key flags and a point in the client area. A press on a title bar above the
    // client area thus gets a negative y.
    return {message.hwnd, WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(point.x, point.y), message.time, message.pt};
}

}  // namespace

EventQueues::EventQueues(Host& host)
    : processes_(host.Get<Processes>()),
      windows_(host.Get<Windows>()),
      native_events_(host.Get<NativeEvents>()) {
    native_events_.Divert([this](const NativeEvents::Event& input) { return PostInput(input); });
}

EventQueues::~EventQueues() {
    // The diversion and the replaced procedures both lead back to this object, so they are undone
    // before its maps go.
    native_events_.Divert(nullptr);
    for (const auto& [window, watched] : watched_) {
        ::SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(watched.procedure));
    }
}

void EventQueues::AddServices(ServiceTable& services) {
    services.Add(Service::kRegisterWindow, [this](ServiceRecord& record) {
        Register(GivenWindow(record), static_cast<int32_t>(record.param1));
    });
    services.Add(Service::kWaitNextEvent, [this](ServiceRecord& record) {
        *static_cast<EventRecord*>(record.handle) = Wait(static_cast<uint16_t>(record.param1), record.param2);
    });
    // The host has no use for the events of other processes, and aborts none.
    services.Add(Service::kOfferEvent, [](ServiceRecord& record) { record.param2 = 0; });
    services.Add(Service::kIsProcessAborted, [](ServiceRecord& record) { record.flag = 0; });
}

void EventQueues::Register(HWND window, int32_t process) {
    windows_.At(window).process = process;
    // A window registered again only changes its process. Replacing the procedure twice would
    // store `Procedure` as its own predecessor, and the call to it would never end.
    if (watched_.contains(window) || !::IsWindow(window)) return;
    const LONG_PTR previous =
        ::SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(Procedure));
    watched_[window] = {reinterpret_cast<WNDPROC>(previous)};
}

LRESULT CALLBACK EventQueues::Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    auto& self = Host::Current().Get<EventQueues>();
    const auto watched = self.watched_.find(window);
    if (watched == self.watched_.end()) return ::DefWindowProcW(window, message, wparam, lparam);
    // Copied out because WM_NCDESTROY erases the entry, while the call at the end still needs the
    // procedure.
    const WNDPROC procedure = watched->second.procedure;
    if (message == WM_PAINT) {
        self.PostUpdate(window);
        return 0;
    }
    if (message == WM_NCDESTROY) {
        self.watched_.erase(watched);
        // `Wait` looks up the window of an update in `watched_`, so no entry may outlive its
        // window.
        for (auto& [process, queue] : self.queues_) {
            std::erase_if(queue.waiting, [&](const Entry& entry) { return entry.window == window; });
        }
    }
    if (self.PostInput(InputOf(AsClientMessage(WholeMessage(window, message, wparam, lparam))))) return 0;
    return ::CallWindowProcW(procedure, window, message, wparam, lparam);
}

void EventQueues::PostUpdate(HWND window) {
    RECT& damage = watched_.at(window).damage;
    const bool is_waiting = !::IsRectEmpty(&damage);
    PAINTSTRUCT paint;
    ::BeginPaint(window, &paint);
    ::UnionRect(&damage, &damage, &paint.rcPaint);
    ::EndPaint(window, &paint);
    // One waiting update serves for several paints: with (0,0,10,10) waiting, a paint of
    // (20,0,30,10) only widens the damage to (0,0,30,10).
    if (is_waiting || ::IsRectEmpty(&damage)) return;
    Post({{.what = EventCode::kUpdate, .message = AddressParam(mac::GetWindowPort(window))}, window});
}

bool EventQueues::PostInput(const NativeEvents::Event& input) {
    const HWND window = ::GetAncestor(input.message.hwnd, GA_ROOT);
    const std::optional<EventRecord> event = TranslateInput(input);
    // A process follows the pointer in its null events.
    if (!event || AreaEventOf(*event) == AreaEvent::kMouseMoved || !watched_.contains(window)) return false;
    Post({*event, window, input});
    return true;
}

void EventQueues::Post(const Entry& entry) {
    const int32_t process = windows_.At(entry.window).process;
    Queue& queue = queues_[process];
    queue.waiting.push_back(entry);
    if (queue.is_awaited) processes_.Wake(process);
}

EventRecord EventQueues::Wait(uint16_t mask, int64_t ticks) {
    Queue& queue = queues_[processes_.Current()];
    const auto find = [&] {
        return std::ranges::find_if(queue.waiting,
                                    [&](const Entry& entry) { return IsInMask(entry.record.what, mask); });
    };
    queue.current.reset();
    // Set before the delay, as `Post` wakes only a process that is marked as waiting.
    queue.is_awaited = true;
    processes_.Delay(processes_.Current(), find() == queue.waiting.end() ? ticks : 0);
    queue.is_awaited = false;

    // Searched anew, since the queue may have changed during the delay. `Post` wakes the process
    // for events outside the mask too, so there may still be nothing to take.
    const auto found = find();
    if (found == queue.waiting.end()) return NullEvent();
    const Entry entry = *found;
    queue.waiting.erase(found);
    if (entry.record.what == EventCode::kUpdate) {
        // Painting in `PostUpdate` validated this area, so it is made invalid again for the
        // process to draw. Emptying the damage lets the next paint post a new update.
        const RECT damage = std::exchange(watched_.at(entry.window).damage, {});
        ::InvalidateRect(entry.window, &damage, FALSE);
    } else {
        queue.current.emplace(native_events_, entry.native);
    }
    return entry.record;
}

}  // namespace devhost
