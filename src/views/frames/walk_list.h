#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <list>
#include <memory>

namespace oldpack {

/// The untyped workings of `VWalkList`.
class VWalkListBase {
public:
    VWalkListBase() = default;
    VWalkListBase(const VWalkListBase&) = delete;
    VWalkListBase& operator=(const VWalkListBase&) = delete;
    ~VWalkListBase() { Clear(); }

    [[nodiscard]] size_t Count() const;
    [[nodiscard]] bool IsEmpty() const { return Count() == 0; }
    void Clear();

protected:
    struct State;
    struct Node {
        void* item;  ///< Null once removed, until the last walk ends.
        uint64_t serial;
    };

    /// A position that stays valid whatever happens to the list.
    class Walk {
    public:
        /// Starts next to `after`, or at the list's near end without one.
        Walk(const VWalkListBase& list, bool backward, const void* after);
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;
        ~Walk();

        /// Null at the end.
        [[nodiscard]] void* Item() const { return item_; }
        void Advance();

    private:
        std::shared_ptr<State> state_;
        std::list<Node>::iterator node_;
        uint64_t serial_limit_ = 0;
        void* item_ = nullptr;
        bool backward_;
    };

    bool InsertItem(void* item, const void* before);
    bool RemoveItem(const void* item);
    [[nodiscard]] bool ContainsItem(const void* item) const;
    [[nodiscard]] void* ItemAt(size_t index) const;

private:
    std::shared_ptr<State> state_;
};

/// An ordered set of pointers that it does not own, for lists whose walkers call handlers.
///
/// Adding, removing and finding take constant time. A walk survives every change, even the list's
/// destruction: it skips what was removed and does not visit what was added after it began.
template <typename T>
class VWalkList : public VWalkListBase {
public:
    class Iterator : private Walk {
    public:
        Iterator(const VWalkList& list, bool backward, const T* after) : Walk(list, backward, after) {}
        T* operator*() const { return static_cast<T*>(Item()); }
        void operator++() { Advance(); }
        bool operator==(std::default_sentinel_t) const { return Item() == nullptr; }
    };

    struct Range {
        const VWalkList& list;
        bool backward;
        const T* after;

        [[nodiscard]] Iterator begin() const { return {list, backward, after}; }
        [[nodiscard]] std::default_sentinel_t end() const { return {}; }
    };

    /// False, and no change, when the item is already there.
    bool Append(T* item) { return InsertItem(item, nullptr); }
    /// Appends when `before` is not in the list.
    bool InsertBefore(T* item, const T* before) { return InsertItem(item, before); }
    bool Remove(const T* item) { return RemoveItem(item); }
    [[nodiscard]] bool Contains(const T* item) const { return ContainsItem(item); }

    /// The item at that place; null when there is none.
    [[nodiscard]] T* First() const { return *begin(); }
    [[nodiscard]] T* Last() const { return *Backward().begin(); }
    [[nodiscard]] T* Next(const T* item) const { return *After(item).begin(); }
    [[nodiscard]] T* Previous(const T* item) const { return *Iterator(*this, true, item); }
    /// Counts from 0. The first call after a removal or an insertion in the middle re-indexes.
    [[nodiscard]] T* At(size_t index) const { return static_cast<T*>(ItemAt(index)); }

    [[nodiscard]] Iterator begin() const { return {*this, false, nullptr}; }
    [[nodiscard]] std::default_sentinel_t end() const { return {}; }
    [[nodiscard]] Range Backward() const { return {*this, true, nullptr}; }
    /// The items that follow `item`; all of them when it is not in the list.
    [[nodiscard]] Range After(const T* item) const { return {*this, false, item}; }
};

}  // namespace oldpack
