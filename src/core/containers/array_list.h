#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "core/containers/list.h"

namespace oldpack {

/// Walks a list by position, so the list may change meanwhile. After the end, Next starts over.
template <class T>
class VArrayIteratorOf : public VIteratorOf<T> {
public:
    explicit VArrayIteratorOf(const VListOf<T>* list = nullptr) : list_(list) {}

    void SetList(const VListOf<T>* list) {
        list_ = list;
        position_ = kIteratorNotStarted;
    }

    T Next() override { return MoveTo(Started() ? position_ + 1 : 1); }
    T Current() override { return Started() && list_ ? list_->GetItem(position_) : First(); }
    T Previous() override {
        if (!Started() || !list_) return Last();
        position_ = std::max(position_ - 1, 0);
        return Current();
    }
    T First() override { return MoveTo(1); }
    T Last() override { return MoveTo(Count()); }

    void Seek(const T& item) override { position_ = list_ ? list_->FindItem(item) : 0; }
    void SetPosition(int32_t position) override {
        position_ = position >= kIteratorNotStarted && position <= Count() ? position : 0;
    }
    [[nodiscard]] int32_t GetPosition() const override { return position_; }

private:
    [[nodiscard]] bool Started() const { return position_ != kIteratorNotStarted; }
    [[nodiscard]] int32_t Count() const { return list_ ? list_->GetCount() : 0; }

    T MoveTo(int32_t position) {
        if (!list_) return T{};
        SetPosition(position);
        return list_->GetItem(position_);
    }

    const VListOf<T>* list_;
    int32_t position_ = kIteratorNotStarted;
};

/// A list whose elements lie side by side. Disposing of an element does nothing unless a subclass says so.
/// Addresses of elements, and a running `for` loop, last until the next insertion or removal.
template <class T>
class VArrayListOf : public VListOf<T> {
public:
    VArrayListOf() = default;

    [[nodiscard]] int32_t GetCount() const final { return static_cast<int32_t>(items_.size()); }

    int32_t InsertItem(const T& item, int32_t position) override {
        if (const int32_t held = this->GetUniqueItems() ? FindItem(item) : 0) return held;
        position = std::clamp(position, 1, GetCount() + 1);
        items_.insert(items_.begin() + (position - 1), item);
        return position;
    }
    /// When `reference` is not held, both put the element first.
    int32_t InsertAfter(const T& item, const T& reference) override {
        return InsertItem(item, FindItem(reference) + 1);
    }
    int32_t InsertBefore(const T& item, const T& reference) override {
        return InsertItem(item, FindItem(reference));
    }

    [[nodiscard]] T GetItem(int32_t position) const final {
        const T* item = GetItemPtr(position);
        return item ? *item : T{};
    }
    /// Null outside the list.
    [[nodiscard]] T* GetItemPtr(int32_t position) {
        return const_cast<T*>(std::as_const(*this).GetItemPtr(position));
    }
    [[nodiscard]] const T* GetItemPtr(int32_t position) const {
        return position >= 1 && position <= GetCount() ? &items_[position - 1] : nullptr;
    }
    void SetItem(const T& item, int32_t position) override {
        if (T* held = GetItemPtr(position)) *held = item;
    }

    [[nodiscard]] int32_t FindItem(const T& item) const override {
        for (int32_t i = 0; i < GetCount(); ++i) {
            if (this->IsEqualItem(items_[i], item)) return i + 1;
        }
        return 0;
    }

    void DeleteItems(int32_t position, Disposal disposal) override { DeleteRange(position, 1, disposal); }
    /// Does nothing unless the whole range is held. Like DeleteAll, it disposes of the last element first.
    void DeleteRange(int32_t first, int32_t count, Disposal disposal) {
        if (first < 1 || count < 1 || count > GetCount() - (first - 1)) return;
        const auto begin = items_.begin() + (first - 1);
        std::vector<T> removed;
        if (disposal == Disposal::kDispose) removed.assign(begin, begin + count);
        items_.erase(begin, begin + count);
        for (; !removed.empty(); removed.pop_back()) this->DisposeItem(removed.back());
    }
    void DeleteAll(Disposal disposal) override {
        SetCount(0, disposal);
        items_ = std::vector<T>();
    }

    /// Adds empty elements, or removes elements from the end.
    void SetCount(int32_t count, Disposal disposal) {
        count = std::max(count, 0);
        while (disposal == Disposal::kDispose && GetCount() > count) {
            const T item = items_.back();
            items_.pop_back();
            this->DisposeItem(item);
        }
        items_.resize(count);
    }
    void EnsureCapacity(int32_t count) {
        if (std::cmp_greater(count, items_.capacity()))
            items_.reserve(std::max<size_t>(count, 2 * items_.size()));
    }

    /// `compare(a, b)` is negative when `a` goes before `b`. Equal elements keep their order.
    template <class Compare>
    void Sort(Compare compare) {
        std::stable_sort(items_.begin(), items_.end(),
                         [&](const T& a, const T& b) { return compare(a, b) < 0; });
    }

    [[nodiscard]] std::unique_ptr<VIteratorOf<T>> NewIterator(
        int32_t position = kIteratorNotStarted) const override {
        auto iterator = std::make_unique<VArrayIteratorOf<T>>(this);
        iterator->SetPosition(position);
        return iterator;
    }

    [[nodiscard]] std::span<T> Items() { return items_; }
    [[nodiscard]] std::span<const T> Items() const { return items_; }
    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

private:
    std::vector<T> items_;
};

/// An array list of pointers that deletes the objects it disposes of.
template <class T>
class VArrayListPtrOf : public VArrayListOf<T> {
protected:
    void DisposeItem(const T& item) override { delete item; }
};

}  // namespace oldpack
