#include "devhost/services/native_events.h"

#include <utility>

#include "devhost/service_table.h"

namespace devhost {

NativeEvents::Current::Current(NativeEvents& events, const Event& event)
    : events_(events), event_(event), outer_(std::exchange(events.current_, &event_)) {}

NativeEvents::Current::~Current() {
    events_.current_ = outer_;
}

void NativeEvents::AddServices(ServiceTable& services) {
    services.AddWide(Service::kGetNativeEvent, [this](WideServiceRecord& record) { Lend(record); });
    services.AddWide(Service::kGetNativeEventFor, [this](WideServiceRecord& record) { Lend(record); });
    services.AddWide(Service::kReleaseNativeEvent, [this](WideServiceRecord& record) {
        if (record.pointer) --open_loans_;
    });
    services.AddWide(Service::kPassNativeMessage, [this](WideServiceRecord& record) {
        const auto* message = static_cast<const MSG*>(record.pointer);
        const auto* following = static_cast<const MSG*>(record.second_pointer);
        if (message && following) {
            posted_.push_back({*message, *following});
        } else {
            record.main.error = kServiceFailed;
        }
    });
}

std::optional<NativeEvents::Event> NativeEvents::TakePosted() {
    if (posted_.empty()) return std::nullopt;
    const Event event = posted_.front();
    posted_.pop_front();
    return event;
}

void NativeEvents::Lend(WideServiceRecord& record) {
    record.pointer = current_ ? &current_->message : nullptr;
    if (!current_) return;

    record.second_pointer = &current_->following;
    record.third_pointer = current_;
    const UINT message = current_->message.message;
    record.main.param1 = message >= WM_KEYFIRST && message <= WM_KEYLAST;
    ++open_loans_;
}

}  // namespace devhost
