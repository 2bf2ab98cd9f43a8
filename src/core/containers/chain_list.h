#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <list>
#include <memory>
#include <vector>

#include "core/containers/list.h"

namespace oldpack {

template <class T>
class VChainIteratorOf;

/// A doubly linked list: inserting and removing leave the other elements, and loops that stand on them,
/// alone. Its lookups compare elements directly, not through IsEqualItem.
template <class T>
class VChainListOf : public VListOf<T> {
public:
    explicit VChainListOf(int16_t kind = VValueMultiple::kDefaultListKind) : VListOf<T>(kind) {}

    [[nodiscard]] int32_t GetCount() const final { return static_cast<int32_t>(items_.size()); }

    /// The empty element may be held many times, even with unique items.
    int32_t InsertItem(const T& item, int32_t position) override {
        const bool must_be_unique = this->GetUniqueItems() && !this->AreIdentical(item, T{});
        if (const int32_t held = must_be_unique ? FindItem(item) : 0) return held;
        return Link(item, std::clamp(position, 1, GetCount() + 1));
    }
    /// When `reference` is not held, both append the element. Otherwise they ignore the unique-items flag.
    int32_t InsertAfter(const T& item, const T& reference) override {
        const int32_t position = FindItem(reference);
        return position ? Link(item, position + 1) : this->AppendItem(item);
    }
    int32_t InsertBefore(const T& item, const T& reference) override {
        const int32_t position = FindItem(reference);
        return position ? Link(item, position) : this->AppendItem(item);
    }

    [[nodiscard]] T GetItem(int32_t position) const override {
        return this->Holds(position) ? *NodeAt(items_, position) : T{};
    }
    void SetItem(const T& item, int32_t position) override {
        if (this->Holds(position)) *NodeAt(items_, position) = item;
    }

    [[nodiscard]] int32_t FindItem(const T& item) const override {
        int32_t position = 1;
        for (const T& held : items_) {
            if (this->AreIdentical(held, item)) return position;
            ++position;
        }
        return 0;
    }
    /// The empty element when `item` is not held.
    [[nodiscard]] T GetNextItem(const T& item) const override {
        const int32_t position = FindItem(item);
        return position ? GetItem(position + 1) : T{};
    }

    void DeleteItems(int32_t position, Disposal disposal) override {
        if (!this->Holds(position)) return;
        const auto node = NodeAt(items_, position);
        const T item = *node;
        items_.erase(node);
        if (disposal == Disposal::kDispose) this->DisposeItem(item);
    }
    /// Disposes of the first element first.
    void DeleteAll(Disposal disposal) override {
        while (!items_.empty()) DeleteItems(1, disposal);
    }

    /// `compare(a, b)` is positive when `a` goes after `b`. Equal elements keep their order.
    template <class Compare>
    void Sort(Compare compare) {
        items_.sort([&](const T& a, const T& b) { return compare(b, a) > 0; });
    }

    [[nodiscard]] std::unique_ptr<VIteratorOf<T>> NewIterator(
        int32_t position = kIteratorNotStarted) const override {
        auto iterator = std::make_unique<VChainIteratorOf<T>>(this);
        iterator->SetPosition(position);
        return iterator;
    }

    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }
    auto rbegin() const { return items_.rbegin(); }
    auto rend() const { return items_.rend(); }
    /// A copy to loop over when the loop may remove the element it stands on.
    [[nodiscard]] std::vector<T> Snapshot() const { return {items_.begin(), items_.end()}; }

private:
    friend class VChainIteratorOf<T>;

    /// Walks from the nearer end. One position beyond the last gives `end()`.
    template <class Nodes>
    static auto NodeAt(Nodes& nodes, int32_t position) {
        const auto count = static_cast<int32_t>(nodes.size());
        return position <= count / 2 ? std::next(nodes.begin(), position - 1)
                                     : std::prev(nodes.end(), count + 1 - position);
    }

    int32_t Link(const T& item, int32_t position) {
        items_.insert(NodeAt(items_, position), item);
        return position;
    }

    std::list<T> items_;
};

/// A chain list of pointers that deletes the objects it disposes of.
template <class T>
class VChainListPtrOf : public VChainListOf<T> {
public:
    using VChainListOf<T>::VChainListOf;

protected:
    void DisposeItem(const T& item) override { delete item; }
};

/// Walks a chain list by node, and stays at the end once it is there. After the element it stands on is
/// removed, it must be placed again (First, Last, Seek, SetPosition, SetList).
template <class T>
class VChainIteratorOf : public VIteratorOf<T> {
public:
    explicit VChainIteratorOf(const VChainListOf<T>* list = nullptr) { SetList(list); }

    void SetList(const VChainListOf<T>* list) {
        list_ = list;
        state_ = State::kNotStarted;
    }

    T Next() override {
        if (state_ == State::kNotStarted) return First();
        if (state_ == State::kOnElement) StandOn(std::next(node_), position_ + 1);
        return Element();
    }
    T Current() override { return state_ == State::kNotStarted ? First() : Element(); }
    T Previous() override {
        if (state_ == State::kNotStarted) return Last();
        if (state_ == State::kOnElement) {
            StandOn(node_ == list_->begin() ? list_->end() : std::prev(node_), position_ - 1);
        }
        return Element();
    }
    T First() override {
        SetPosition(1);
        return Element();
    }
    T Last() override {
        if (list_) SetPosition(list_->GetCount());
        return Element();
    }

    void Seek(const T& item) override {
        First();
        while (state_ == State::kOnElement && !list_->IsEqualItem(item, *node_)) Next();
    }
    void SetPosition(int32_t position) override {
        if (!list_) return;
        if (list_->Holds(position)) {
            StandOn(list_->NodeAt(list_->items_, position), position);
        } else {
            state_ = position == kIteratorNotStarted ? State::kNotStarted : State::kEnded;
        }
    }
    [[nodiscard]] int32_t GetPosition() const override {
        if (state_ == State::kNotStarted) return kIteratorNotStarted;
        return state_ == State::kOnElement ? position_ : 0;
    }

private:
    enum class State { kNotStarted, kOnElement, kEnded };
    using Node = typename std::list<T>::const_iterator;

    void StandOn(Node node, int32_t position) {
        node_ = node;
        position_ = position;
        state_ = node == list_->end() ? State::kEnded : State::kOnElement;
    }
    [[nodiscard]] T Element() const { return state_ == State::kOnElement ? *node_ : T{}; }

    const VChainListOf<T>* list_;
    State state_;
    Node node_;
    int32_t position_ = 0;
};

}  // namespace oldpack
