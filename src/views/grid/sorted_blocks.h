#pragma once

#include <algorithm>
#include <cstddef>
#include <optional>
#include <utility>
#include <vector>

#include "views/grid/cell_range.h"

namespace oldpack {

/// A multiset of small items, kept in sorted blocks: it searches like a tree at a third of a tree's memory.
template <typename T>
class VSortedBlocks {
public:
    [[nodiscard]] bool IsEmpty() const { return blocks_.empty(); }

    [[nodiscard]] bool Contains(const T& item) const {
        const auto block = blocks_.begin() + BlockOf(item);
        return block != blocks_.end() && std::binary_search(block->begin(), block->end(), item);
    }

    void Insert(const T& item) {
        if (blocks_.empty()) return blocks_.push_back({item});
        size_t index = BlockOf(item);
        // Items that come in order fall between two blocks, and leave each block full.
        const bool at_end = index == blocks_.size();
        if (index > 0 && (at_end || item < blocks_[index].front())) {
            if (!IsFull(index - 1)) return blocks_[index - 1].push_back(item);
            if (at_end || IsFull(index)) return StartBlock(index, item);
        }
        if (IsFull(index)) {
            Split(index);
            if (blocks_[index].back() < item) ++index;
        }
        Block& block = blocks_[index];
        block.insert(std::upper_bound(block.begin(), block.end(), item), item);
    }

    /// Removes one item equal to `item`, if there is one.
    void Erase(const T& item) {
        const auto block = blocks_.begin() + BlockOf(item);
        if (block == blocks_.end()) return;
        const auto found = std::lower_bound(block->begin(), block->end(), item);
        if (*found != item) return;
        block->erase(found);
        if (block->empty()) blocks_.erase(block);
    }

    /// Calls `visit` in order, from the first item that is not below `first`, until it answers false.
    template <typename Key, typename Visitor>
    void VisitFrom(const Key& first, Visitor visit) const {
        for (auto block = blocks_.begin() + BlockOf(first); block != blocks_.end(); ++block) {
            auto item = block->begin();
            if (*item < first) item = std::lower_bound(item, block->end(), first);
            for (; item != block->end(); ++item) {
                if (!visit(*item)) return;
            }
        }
    }

private:
    using Block = std::vector<T>;
    static constexpr size_t kBlockCapacity = 256;

    [[nodiscard]] bool IsFull(size_t index) const { return blocks_[index].size() == kBlockCapacity; }

    void StartBlock(size_t index, const T& item) {
        Block block;
        block.reserve(kBlockCapacity);
        block.push_back(item);
        blocks_.insert(blocks_.begin() + index, std::move(block));
    }

    void Split(size_t index) {
        constexpr size_t kKept = kBlockCapacity / 2;
        blocks_.insert(blocks_.begin() + index + 1,
                       Block(blocks_[index].begin() + kKept, blocks_[index].end()));
        blocks_[index].resize(kKept);
    }

    /// The first block that holds an item not below `item`.
    template <typename Key>
    [[nodiscard]] size_t BlockOf(const Key& item) const {
        const auto is_below = [&](const Block& block) { return block.back() < item; };
        if (blocks_.empty() || is_below(blocks_.back())) return blocks_.size();
        const bool as_before = recent_block_ < blocks_.size() && !is_below(blocks_[recent_block_]) &&
                               (recent_block_ == 0 || is_below(blocks_[recent_block_ - 1]));
        if (!as_before) {
            recent_block_ = std::partition_point(blocks_.begin(), blocks_.end(), is_below) - blocks_.begin();
        }
        return recent_block_;
    }

    std::vector<Block> blocks_;        // None is empty.
    mutable size_t recent_block_ = 0;  // Neighbouring cells are mostly dealt with one after the other.
};

/// For items that are sorted by their position `place` first, and compare with a position: visits those
/// that lie in `block`, seeking past the others.
template <typename T, typename Visitor>
void ForEachInBlock(const VSortedBlocks<T>& items, const VCellRange& block, VCellPosition T::*place,
                    Visitor visit) {
    if (items.IsEmpty()) return;
    // Each round reads from `next` to the block's bottom in that column, and learns where to seek next.
    for (std::optional<VCellPosition> next = block.TopLeft(); next;) {
        items.VisitFrom(*std::exchange(next, std::nullopt), [&](const T& item) {
            const auto [column, row] = item.*place;
            if (column > block.right) return false;
            if (row >= block.top && row <= block.bottom) {
                visit(item);
                return true;
            }
            if (row < block.top) next = {column, block.top};
            if (row > block.bottom && column < block.right) next = {column + 1, block.top};
            return false;
        });
    }
}

}  // namespace oldpack
