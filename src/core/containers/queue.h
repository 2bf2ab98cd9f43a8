#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <utility>

#include "core/object.h"

namespace oldpack {

/// First in, first out. It owns the objects that wait in it.
class VQueue : public VObject {
public:
    ~VQueue() override { DeleteAll(); }

    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(objects_.size()); }

    void Put(std::unique_ptr<VObject> object) { objects_.push_back(std::move(object)); }

    /// The oldest object; null when the queue is empty.
    std::unique_ptr<VObject> Get() {
        if (objects_.empty()) return nullptr;
        std::unique_ptr<VObject> object = std::move(objects_.front());
        objects_.pop_front();
        return object;
    }

    /// Deletes the oldest first.
    void DeleteAll() {
        while (!objects_.empty()) Get();
    }

private:
    std::deque<std::unique_ptr<VObject>> objects_;
};

}  // namespace oldpack
