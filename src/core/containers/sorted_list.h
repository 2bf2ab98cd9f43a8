#pragma once

#include <cstdint>

#include "core/containers/array_list.h"

namespace oldpack {

/// An array list kept in the order that its subclass defines, and searched by halving.
///
/// Every way of inserting puts the element at its place in that order, before the equal element that the
/// search meets, if any. Whoever changes an element in place must leave its order alone. `Key` is what
/// FindKey takes.
template <class T, class Key = int32_t>
class VSortedListOf : public VArrayListOf<T> {
public:
    /// Exactly -1 when `held` goes before `other`, 0 when they are equal in the order; all else is "after".
    [[nodiscard]] virtual int32_t CompareItems(const T& held, const T& other) const = 0;
    /// Compares an element with a key, and answers as `CompareItems` does. A class that does not override
    /// this finds nothing by `FindKey`.
    [[nodiscard]] virtual int32_t CompareKey(const T& /*held*/, const Key& /*key*/) const {
        return kNotComparable;
    }

    int32_t InsertItem(const T& item, int32_t /*position*/) override {
        const Place place = PlaceOf(item);
        if (place.found && this->GetUniqueItems()) return place.position;
        return VArrayListOf<T>::InsertItem(item, place.position);
    }
    int32_t InsertAfter(const T& item, const T& /*reference*/) override { return this->AddItem(item); }
    int32_t InsertBefore(const T& item, const T& /*reference*/) override { return this->AddItem(item); }
    /// Adds the element; the one at the position stays.
    void SetItem(const T& item, int32_t /*position*/) override { this->AddItem(item); }

    /// The position of some element that is equal in the order, or 0.
    [[nodiscard]] int32_t FindItem(const T& item) const override { return PlaceOf(item).PositionIfFound(); }
    [[nodiscard]] int32_t FindKey(const Key& key) const {
        return Search([&](const T& held) { return CompareKey(held, key); }).PositionIfFound();
    }

private:
    struct Place {
        int32_t position;
        bool found;

        [[nodiscard]] int32_t PositionIfFound() const { return found ? position : 0; }
    };

    [[nodiscard]] Place PlaceOf(const T& item) const {
        return Search([&](const T& held) { return CompareItems(held, item); });
    }

    // Not std::lower_bound: which of several equal elements is met shows in stored documents, and the order
    // of texts is not a strict one.
    template <class Compare>
    [[nodiscard]] Place Search(Compare compare) const {
        int32_t low = 1;
        int32_t high = this->GetCount();
        while (low <= high) {
            const int32_t middle = low + (high - low) / 2;
            const int32_t order = compare(*this->GetItemPtr(middle));
            if (order == 0) return {middle, true};
            if (order == -1) {
                low = middle + 1;
            } else {
                high = middle - 1;
            }
        }
        return {low, false};
    }
};

/// A sorted list of pointers that deletes the objects it disposes of.
template <class T, class Key = int32_t>
class VSortedListPtrOf : public VSortedListOf<T, Key> {
protected:
    void DisposeItem(const T& item) override { delete item; }
};

}  // namespace oldpack
