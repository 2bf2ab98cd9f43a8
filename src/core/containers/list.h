#pragma once

#include <concepts>
#include <cstdint>
#include <cstring>
#include <memory>
#include <type_traits>

#include "core/containers/disposal.h"
#include "core/containers/item_ref.h"
#include "core/containers/value_multiple.h"

namespace oldpack {

template <class T>
class VListOf;

/// The position of an iterator that has not moved yet. Position 0 is "no element".
inline constexpr int32_t kIteratorNotStarted = -1;

/// Walks a list in both directions; a move that finds no element answers `T{}`. For a plain walk from the
/// first element to the last, use a range-based `for` over the list itself.
template <class T>
class VIteratorOf : public VObject {
public:
    /// On an iterator that has not started, Next and Current act as First, and Previous as Last.
    virtual T Next() = 0;
    virtual T Current() = 0;
    virtual T Previous() = 0;
    virtual T First() = 0;
    virtual T Last() = 0;

    /// Goes to the element that equals `item`.
    virtual void Seek(const T& item) = 0;
    virtual void SetPosition(int32_t position) = 0;
    [[nodiscard]] virtual int32_t GetPosition() const = 0;
};

/// An item reference into a list.
template <class T>
class VItemRefOf : public VItemRef {
public:
    explicit VItemRefOf(VListOf<T>& list) : VItemRef(list) {}
    [[nodiscard]] VListOf<T>& GetList() const { return static_cast<VListOf<T>&>(VItemRef::GetList()); }
};

/// A list of values or pointers.
///
/// Positions start at 1, and 0 means none. A lookup that finds nothing answers the empty element `T{}`; a
/// removal that finds nothing does nothing. Destroying a list never disposes of its elements: an owner calls
/// `DeleteAll(Disposal::kDispose)` first.
template <class T>
class VListOf : public VValueMultiple {
public:
    [[nodiscard]] bool IsEmpty() const { return GetCount() == 0; }

    /// Insertions answer the element's position. One outside the list is taken as the nearer end.
    virtual int32_t InsertItem(const T& item, int32_t position) = 0;
    int32_t AddItem(const T& item) { return AppendItem(item); }
    int32_t PrependItem(const T& item) { return InsertItem(item, 1); }
    int32_t AppendItem(const T& item) { return InsertItem(item, GetCount() + 1); }
    virtual int32_t InsertAfter(const T& item, const T& reference) = 0;
    virtual int32_t InsertBefore(const T& item, const T& reference) = 0;

    /// While set, inserting an element that is already held inserts nothing and answers where it is.
    void SetUniqueItems(bool unique) { unique_items_ = unique; }
    [[nodiscard]] bool GetUniqueItems() const { return unique_items_; }

    [[nodiscard]] virtual T GetItem(int32_t position) const = 0;
    [[nodiscard]] T GetFirstItem() const { return GetItem(1); }
    [[nodiscard]] T GetLastItem() const { return GetItem(GetCount()); }
    /// The element that was there is not disposed of.
    virtual void SetItem(const T& item, int32_t position) = 0;

    /// The position of the first element that equals `item`.
    [[nodiscard]] virtual int32_t FindItem(const T& item) const = 0;
    [[nodiscard]] T GetMatchingItem(const T& item) const { return GetItem(FindItem(item)); }
    [[nodiscard]] virtual T GetNextItem(const T& item) const { return GetItem(FindItem(item) + 1); }
    [[nodiscard]] T GetPreviousItem(const T& item) const { return GetItem(FindItem(item) - 1); }

    /// An element has left the list by the time it is disposed of, so its destructor may use the list.
    virtual void DeleteItems(int32_t position, Disposal disposal) = 0;
    void DeleteItem(const T& item, Disposal disposal) { DeleteItems(FindItem(item), disposal); }
    virtual void DeleteAll(Disposal disposal) = 0;

    [[nodiscard]] virtual std::unique_ptr<VIteratorOf<T>> NewIterator(
        int32_t position = kIteratorNotStarted) const = 0;
    [[nodiscard]] std::unique_ptr<VItemRef> NewItemRef() override {
        return std::make_unique<VItemRefOf<T>>(*this);
    }

    [[nodiscard]] virtual bool IsEqualItem(const T& a, const T& b) const { return AreIdentical(a, b); }

protected:
    using VValueMultiple::VValueMultiple;

    /// What Disposal::kDispose does to an element; by default, nothing.
    virtual void DisposeItem(const T& /*item*/) {}

    [[nodiscard]] bool Holds(int32_t position) const { return position >= 1 && position <= GetCount(); }

    [[nodiscard]] static bool AreIdentical(const T& a, const T& b) {
        if constexpr (std::equality_comparable<T>) {
            return a == b;
        } else {
            static_assert(std::has_unique_object_representations_v<T>, "give the element an operator==");
            return std::memcmp(&a, &b, sizeof(T)) == 0;
        }
    }

private:
    bool unique_items_ = false;
};

}  // namespace oldpack
