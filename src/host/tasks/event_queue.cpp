#include "host/tasks/event_queue.h"

#include <algorithm>

namespace oldpack {

void VOrbisEventQueue::Append(VRef<VOrbisEvent> event) {
    if (event) events_.push_back(std::move(event));
}

VRef<VOrbisEvent> VOrbisEventQueue::PopFront() {
    if (events_.empty()) return nullptr;
    VRef<VOrbisEvent> event = std::move(events_.front());
    events_.pop_front();
    return event;
}

VOrbisEventIterator::VOrbisEventIterator(VOrbisEventQueue* queue, EventMask mask)
    : queue_(queue), mask_(mask) {
    Next();
}

VOrbisEvent* VOrbisEventIterator::Current() const {
    return is_on_event_ ? (*position_)->Get() : nullptr;
}

VOrbisEventIterator& VOrbisEventIterator::Next() {
    if (!queue_) return *this;
    auto& events = queue_->events_;
    position_ = std::find_if(
        position_ ? std::next(*position_) : events.begin(), events.end(),
        [this](const auto& event) { return VOrbisEvent::MatchesMask(event->Record().what, mask_); });
    is_on_event_ = position_ != events.end();
    if (!is_on_event_) queue_ = nullptr;
    return *this;
}

VRef<VOrbisEvent> VOrbisEventIterator::RemoveCurrent() {
    if (!is_on_event_) return nullptr;
    auto& events = queue_->events_;
    const Position removed = *position_;
    position_ = removed == events.begin() ? std::nullopt : std::optional(std::prev(removed));
    is_on_event_ = false;
    VRef<VOrbisEvent> event = std::move(*removed);
    events.erase(removed);
    return event;
}

}  // namespace oldpack
