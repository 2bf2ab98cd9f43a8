#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <type_traits>

/// Entries by ids below 2^40, in a tree whose nodes its copies share. Copying costs nothing, and a change
/// copies only the nodes on its path: an undo step can keep the whole as it was.
template <typename Entry, int kLevel = 7>
class tsSharedEntries {
public:
    [[nodiscard]] bool IsEmpty() const { return !node_; }
    /// Whether neither has changed since one was a copy of the other.
    [[nodiscard]] bool SharesAll(const tsSharedEntries& other) const { return node_ == other.node_; }

    /// The entry with that id, or null. Valid for as long as the entry stays.
    [[nodiscard]] const Entry* Find(uint64_t id) const {
        if (!node_) return nullptr;
        if constexpr (kIsLeaf) {
            return (*node_)[SlotOf(id)].get();
        } else {
            return (*node_)[SlotOf(id)].Find(id);
        }
    }

    /// Gives the id that entry, or with null none.
    void Set(uint64_t id, std::shared_ptr<const Entry> entry) {
        if (!node_ || node_.use_count() > 1)
            node_ = node_ ? std::make_shared<Node>(*node_) : std::make_shared<Node>();
        Child& child = (*node_)[SlotOf(id)];
        if constexpr (kIsLeaf) {
            child = std::move(entry);
        } else {
            child.Set(id, std::move(entry));
        }
        if (IsVacant(child) && std::ranges::all_of(*node_, IsVacant)) node_.reset();
    }

    /// Calls `visit(id, entry)` in the order of the ids. `visit` must not change this object.
    template <typename Visitor>
    void ForEach(Visitor&& visit, uint64_t high_bits = 0) const {
        if (!node_) return;
        for (uint64_t slot = 0; slot < kSlots; ++slot) {
            const Child& child = (*node_)[slot];
            if constexpr (kIsLeaf) {
                if (child) visit(high_bits * kSlots + slot, *child);
            } else {
                child.ForEach(visit, high_bits * kSlots + slot);
            }
        }
    }

private:
    static constexpr int kBits = 5;
    static constexpr uint64_t kSlots = 1 << kBits;
    static constexpr bool kIsLeaf = kLevel == 0;

    using Child =
        std::conditional_t<kIsLeaf, std::shared_ptr<const Entry>, tsSharedEntries<Entry, kLevel - 1>>;
    using Node = std::array<Child, kSlots>;

    static uint64_t SlotOf(uint64_t id) { return (id >> (kLevel * kBits)) % kSlots; }
    static bool IsVacant(const Child& child) {
        if constexpr (kIsLeaf) {
            return !child;
        } else {
            return child.IsEmpty();
        }
    }

    std::shared_ptr<Node> node_;
};
