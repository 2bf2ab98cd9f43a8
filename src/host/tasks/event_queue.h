#pragma once

#include <list>
#include <optional>

#include "host/tasks/orbis_event.h"

namespace oldpack {

/// First in, first out; holds a reference to each of its events.
class VOrbisEventQueue : public VObject {
public:
    /// Ignores null.
    void Append(VRef<VOrbisEvent> event);
    /// Null when the queue is empty.
    VRef<VOrbisEvent> PopFront();
    [[nodiscard]] int32_t Count() const { return static_cast<int32_t>(events_.size()); }

private:
    friend class VOrbisEventIterator;

    std::list<VRef<VOrbisEvent>> events_;
};

/// Walks the events of a queue that match a mask, starting on the first. During a walk events may be
/// appended, but leave the queue only through RemoveCurrent.
class VOrbisEventIterator : public VObject {
public:
    VOrbisEventIterator(VOrbisEventQueue* queue, EventMask mask);

    /// Null after RemoveCurrent, and for good once the walk is over.
    [[nodiscard]] VOrbisEvent* Current() const;
    VOrbisEventIterator& Next();
    /// Next then continues with the event that followed the removed one.
    VRef<VOrbisEvent> RemoveCurrent();

private:
    using Position = std::list<VRef<VOrbisEvent>>::iterator;

    VOrbisEventQueue* queue_;
    EventMask mask_;
    /// The event after which the walk goes on; nothing for the front of the queue.
    std::optional<Position> position_;
    bool is_on_event_ = false;
};

}  // namespace oldpack
