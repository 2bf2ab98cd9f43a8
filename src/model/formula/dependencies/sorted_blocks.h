#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

/// A multiset of small records, kept in sorted blocks: it searches like a tree at a third of a tree's memory.
template <typename T>
class tsSortedBlocks {
public:
    void Insert(const T& item) {
        if (blocks_.empty()) return blocks_.push_back({item});
        const auto block = blocks_.begin() + std::min(BlockOf(item), blocks_.size() - 1);
        block->insert(std::upper_bound(block->begin(), block->end(), item), item);
        if (block->size() < kBlockCapacity) return;

        Block upper_half(block->begin() + kBlockCapacity / 2, block->end());
        block->resize(kBlockCapacity / 2);
        block->shrink_to_fit();
        blocks_.insert(block + 1, std::move(upper_half));
    }

    /// Removes one record equal to `item`, if there is one.
    void Erase(const T& item) {
        const auto block = blocks_.begin() + BlockOf(item);
        if (block == blocks_.end()) return;
        const auto found = std::lower_bound(block->begin(), block->end(), item);
        if (*found != item) return;
        block->erase(found);
        if (block->empty()) blocks_.erase(block);
    }

    /// Calls `visit` in order, from the first record that is not below `first`, until it answers false.
    template <typename Visitor>
    void VisitFrom(const T& first, Visitor visit) const {
        for (auto block = blocks_.begin() + BlockOf(first); block != blocks_.end(); ++block) {
            for (auto item = std::lower_bound(block->begin(), block->end(), first); item != block->end();
                 ++item) {
                if (!visit(*item)) return;
            }
        }
    }

private:
    using Block = std::vector<T>;
    static constexpr size_t kBlockCapacity = 256;

    /// The first block that holds a record not below `item`.
    [[nodiscard]] size_t BlockOf(const T& item) const {
        return std::partition_point(blocks_.begin(), blocks_.end(),
                                    [&](const Block& block) { return block.back() < item; }) -
               blocks_.begin();
    }

    std::vector<Block> blocks_;  // None is empty.
};
