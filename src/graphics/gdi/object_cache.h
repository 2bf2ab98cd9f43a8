#pragma once

#include <cstddef>
#include <map>
#include <memory>

namespace oldpack {

/// Keeps the objects that were used last, by the value that describes them. An object that drops out lives
/// on for as long as somebody holds it.
template <class Key, class Object>
class ObjectCache {
public:
    /// Holds between `capacity` and twice as many objects.
    explicit ObjectCache(size_t capacity) : capacity_(capacity) {}

    /// `make` is called for a key that isn't there. A null answer is not kept.
    template <class Make>
    std::shared_ptr<Object> Get(const Key& key, Make make) {
        if (const auto found = recent_.find(key); found != recent_.end()) return found->second;
        auto older = older_.extract(key);
        std::shared_ptr<Object> object = older ? std::move(older.mapped()) : make();
        if (!object) return nullptr;
        if (recent_.size() >= capacity_) {
            older_.swap(recent_);
            recent_.clear();
        }
        recent_.emplace(key, object);
        return object;
    }

    void Clear() {
        recent_.clear();
        older_.clear();
    }

private:
    size_t capacity_;
    std::map<Key, std::shared_ptr<Object>> recent_;
    std::map<Key, std::shared_ptr<Object>> older_;
};

}  // namespace oldpack
