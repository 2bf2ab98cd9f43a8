#pragma once

#include <cstdint>
#include <iterator>
#include <memory>

#include "core/containers/disposal.h"
#include "core/containers/sparse_array.h"
#include "core/containers/value_multiple.h"

namespace oldpack {

class VIndexedIterator;
template <class T>
class VIndexedWalk;

/// An item and its index. With a null item it stands for "none", and its index is 0.
template <class T>
struct VIndexedEntry {
    int32_t index = 0;
    T* item = nullptr;

    explicit operator bool() const { return item != nullptr; }
};

/// Items under sparse indexes from 1, such as the cells of a column. VIndexedListOf<T> is its typed form.
///
/// Lookups, steps to a neighbour and shifts stay cheap with millions of items. The list deletes an item
/// only when told Disposal::kDispose, after taking it out, and never in its destructor. A copy shares the
/// items.
class VIndexedList : public VValueMultiple {
public:
    static constexpr int32_t kLastIndex = 0x7FFFFFFF;

    /// The list can hold at least the indexes up to `highest_index`; see GetMaxIndex.
    explicit VIndexedList(uint32_t highest_index = kLastIndex);

    [[nodiscard]] int32_t GetCount() const final { return items_.Count(); }
    [[nodiscard]] bool IsEmpty() const { return GetCount() == 0; }

    /// 256, 65536, 16777216 or kLastIndex.
    [[nodiscard]] int32_t GetMaxIndex() const { return max_index_; }
    /// Refuses when an item would no longer fit.
    bool SetMaxIndex(uint32_t highest_index);

    // By index.

    [[nodiscard]] VObject* GetItem(int32_t index) const { return items_.Find(index); }
    /// Null empties the slot. The item that was there is not deleted. Refuses an index
    /// outside 1..GetMaxIndex().
    bool SetItem(VObject* item, int32_t index);
    void RemoveItem(int32_t index, Disposal disposal);
    /// Items are deleted in ascending order.
    void Clear(Disposal disposal);
    using VValueMultiple::Clear;

    /// Moves the items from `from` on up by `count`. Refuses when one would pass GetMaxIndex().
    bool InsertSlots(int32_t from, int32_t count);
    /// Removes the items of `count` slots and moves those above them down.
    void RemoveSlots(int32_t from, int32_t count, Disposal disposal);

    // In order.

    /// The nearest item above or below an index.
    [[nodiscard]] VIndexedEntry<VObject> EntryAfter(int32_t index) const;
    [[nodiscard]] VIndexedEntry<VObject> EntryBefore(int32_t index) const;
    /// 0 when the list is empty.
    [[nodiscard]] int32_t GetFirstIndex() const { return items_.AtOrAfter(1).index; }
    [[nodiscard]] int32_t GetLastIndex() const { return items_.AtOrBefore(kLastIndex).index; }
    [[nodiscard]] VObject* GetFirst() const { return items_.AtOrAfter(1).item; }
    [[nodiscard]] VObject* GetLast() const { return items_.AtOrBefore(kLastIndex).item; }
    /// Like EntryAfter and EntryBefore; `index` becomes that of the item found.
    VObject* GetNextFrom(int32_t& index) const;
    VObject* GetPreviousFrom(int32_t& index) const;

    /// For `for (auto [index, item] : list.Ascending())`. Both bounds are included.
    [[nodiscard]] VIndexedWalk<VObject> Ascending(int32_t first = 1, int32_t last = kLastIndex) const;
    [[nodiscard]] VIndexedWalk<VObject> Descending(int32_t first = 1, int32_t last = kLastIndex) const;
    [[nodiscard]] std::unique_ptr<VIndexedIterator> NewIterator() const;

    // By item. These scan the list, and take the lowest index of an item that is held twice.

    /// 0 when the item is not held.
    [[nodiscard]] int32_t IndexOf(const VObject* item) const;
    [[nodiscard]] bool Contains(const VObject* item) const { return IndexOf(item) != 0; }
    /// The first item when `item` is not held.
    [[nodiscard]] VObject* GetNext(const VObject* item) const { return EntryAfter(IndexOf(item)).item; }
    [[nodiscard]] VObject* GetPrevious(const VObject* item) const { return EntryBefore(IndexOf(item)).item; }
    /// SetItem at the index next to that of `existing`; false when it is not held or there is no such index.
    bool SetAfter(VObject* item, const VObject* existing);
    bool SetBefore(VObject* item, const VObject* existing);
    void RemoveRecord(const VObject* item, Disposal disposal) { RemoveItem(IndexOf(item), disposal); }

private:
    template <class T>
    friend class VIndexedWalk;

    VSparseArray items_;
    int32_t max_index_;
};

/// The items of a span of indexes, for a range-based `for`. Each step searches afresh from the current
/// index, so the loop may add and remove items, also the one it stands on.
template <class T>
class VIndexedWalk {
public:
    enum class Direction { kAscending, kDescending };

    VIndexedWalk(const VIndexedList& list, int32_t first, int32_t last, Direction direction)
        : items_(&list.items_), first_(first), last_(last), direction_(direction) {}

    [[nodiscard]] VIndexedWalk begin() const {
        VIndexedWalk walk = *this;
        walk.SearchFrom(IsAscending() ? first_ : last_);
        return walk;
    }
    [[nodiscard]] std::default_sentinel_t end() const { return {}; }

    VIndexedEntry<T> operator*() const { return {current_.index, static_cast<T*>(current_.item)}; }
    VIndexedWalk& operator++() {
        if (current_.index == (IsAscending() ? last_ : first_)) {
            current_ = {};
        } else {
            SearchFrom(current_.index + (IsAscending() ? 1 : -1));
        }
        return *this;
    }
    bool operator==(std::default_sentinel_t) const {
        return !current_.item || current_.index < first_ || current_.index > last_;
    }

private:
    [[nodiscard]] bool IsAscending() const { return direction_ == Direction::kAscending; }
    void SearchFrom(int32_t index) {
        current_ = IsAscending() ? items_->AtOrAfter(index) : items_->AtOrBefore(index);
    }

    const VSparseArray* items_;
    int32_t first_;
    int32_t last_;
    Direction direction_;
    VSparseArray::Entry current_;
};

/// An indexed list whose items are all of class T, which derives from VObject.
template <class T>
class VIndexedListOf : public VIndexedList {
public:
    using VIndexedList::VIndexedList;

    [[nodiscard]] T* GetItem(int32_t index) const { return static_cast<T*>(VIndexedList::GetItem(index)); }
    bool SetItem(T* item, int32_t index) { return VIndexedList::SetItem(item, index); }
    [[nodiscard]] T* GetFirst() const { return static_cast<T*>(VIndexedList::GetFirst()); }
    [[nodiscard]] T* GetLast() const { return static_cast<T*>(VIndexedList::GetLast()); }

    [[nodiscard]] VIndexedEntry<T> EntryAfter(int32_t index) const {
        return Typed(VIndexedList::EntryAfter(index));
    }
    [[nodiscard]] VIndexedEntry<T> EntryBefore(int32_t index) const {
        return Typed(VIndexedList::EntryBefore(index));
    }

    [[nodiscard]] VIndexedWalk<T> Ascending(int32_t first = 1, int32_t last = kLastIndex) const {
        return {*this, first, last, VIndexedWalk<T>::Direction::kAscending};
    }
    [[nodiscard]] VIndexedWalk<T> Descending(int32_t first = 1, int32_t last = kLastIndex) const {
        return {*this, first, last, VIndexedWalk<T>::Direction::kDescending};
    }
    [[nodiscard]] VIndexedWalk<T> begin() const { return Ascending().begin(); }
    [[nodiscard]] std::default_sentinel_t end() const { return {}; }

private:
    static VIndexedEntry<T> Typed(VIndexedEntry<VObject> entry) {
        return {entry.index, static_cast<T*>(entry.item)};
    }
};

/// A position in an indexed list that moves both ways. The list may change between its steps.
class VIndexedIterator : public VObject {
public:
    explicit VIndexedIterator(const VIndexedList* list = nullptr) { SetList(list); }

    void SetList(const VIndexedList* list);
    /// Makes Next and Previous go on from `index`, which need hold no item. Below 1 is "not started".
    void SetIndex(int32_t index);

    VObject* First();
    VObject* Last();
    /// As First and Last on an iterator that has not started. Null past either end, where the iterator stays.
    VObject* Next();
    VObject* Previous();

    [[nodiscard]] VObject* Current() const { return list_ ? list_->GetItem(position_) : nullptr; }
    /// 0 when the iterator stands on no item.
    [[nodiscard]] int32_t GetIndex() const { return position_ == kNotStarted ? kEnded : position_; }

private:
    static constexpr int32_t kNotStarted = -1;
    static constexpr int32_t kEnded = 0;

    [[nodiscard]] bool CanMove() const { return list_ && !list_->IsEmpty(); }
    VObject* MoveTo(VIndexedEntry<VObject> entry);

    const VIndexedList* list_;
    int32_t position_;
};

}  // namespace oldpack
