/*
 * Keeps the pair of Windows messages behind the event that each process is handling, and lends it
 * to plug-ins on request. A `Current` sets the pair for a scope. Messages that an editor passes
 * back go to the diverting callback first, and into a queue if there is none or it declines.
 */
#include "devhost/services/native_events.h"

#include <utility>

#include "devhost/host.h"
#include "devhost/services/processes.h"

namespace devhost {

// The slot belongs to the process that runs now, and the reference stays valid as the map grows.
// It gets the address of this object's own copy of the event, and the former pointer is kept for
// the destructor to put back.
NativeEvents::Current::Current(NativeEvents& events, const Event& event)
    : slot_(events.current_[events.processes_.Current()]),
      event_(event),
      outer_(std::exchange(slot_, &event_)) {}

NativeEvents::Current::~Current() {
    slot_ = outer_;
}

NativeEvents::NativeEvents(Host& host) : processes_(host.Get<Processes>()) {}

void NativeEvents::AddServices(ServiceTable& services) {
    services.AddWide(Service::kGetNativeEvent, [this](WideServiceRecord& record) { Lend(record); });
    services.AddWide(Service::kGetNativeEventFor, [this](WideServiceRecord& record) { Lend(record); });
    services.AddWide(Service::kReleaseNativeEvent, [this](WideServiceRecord& record) {
        // A request that found no event got a null pointer and opened no loan, so giving null back
        // closes none.
        if (record.pointer) --open_loans_;
    });
    services.AddWide(Service::kPassNativeMessage, [this](WideServiceRecord& record) {
        const auto* message = static_cast<const MSG*>(record.pointer);
        const auto* following = static_cast<const MSG*>(record.second_pointer);
        if (!FailUnless(message && following, record.main)) return;
        const Event event = {*message, *following};
        if (!takes_ || !takes_(event)) posted_.push_back(event);
    });
}

std::optional<NativeEvents::Event> NativeEvents::TakePosted() {
    if (posted_.empty()) return std::nullopt;
    const Event event = posted_.front();
    posted_.pop_front();
    return event;
}

void NativeEvents::Lend(WideServiceRecord& record) {
    Event* current = current_[processes_.Current()];
    record.pointer = current ? &current->message : nullptr;
    if (!current) return;

    record.second_pointer = &current->following;
    record.third_pointer = current;
    const UINT message = current->message.message;
    record.main.param1 = message >= WM_KEYFIRST && message <= WM_KEYLAST;
    ++open_loans_;
}

}  // namespace devhost
