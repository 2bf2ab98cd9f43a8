/*
 * Keeps the entries in ascending index order across `blocks_`: an index first picks a block
 * through BlockFor, then a slot through CountBelow. BlockFor leaves its answer in `recent_block_`
 * as a hint for the next call, and checks it before use because Store and Erase can move the
 * blocks. The editing methods restore what the searches rely on: no block is empty, and each
 * starts with offset 0.
 */
#include "core/containers/sparse_array.h"

#include <algorithm>
#include <utility>

namespace oldpack {
namespace {

constexpr size_t kMaxBlockEntries = 256;

}  // namespace

// Offsets rise strictly from 0, so `slots[n].offset` is at least n, and equality means that no gap
// lies before it. With `first` 10 and offsets 0, 1 and 5, index 11 hits slot 1 directly, while
// index 13 is searched for and gives 2.
size_t VSparseArray::Block::CountBelow(int64_t index) const {
    const int64_t offset = index - first;
    if (offset <= 0) return 0;
    if (offset > slots.back().offset) return slots.size();
    // Without gaps, the usual case, an offset is its own slot.
    if (std::cmp_less(offset, slots.size()) && slots[offset].offset == offset) return offset;
    const auto is_below = [offset](const Slot& slot) { return slot.offset < offset; };
    return std::partition_point(slots.begin(), slots.end(), is_below) - slots.begin();
}

// When Store puts index 7 in front of a block that starts at 10, the front offset is -3: `first`
// becomes 7 and the old offset 0 becomes 3.
void VSparseArray::Block::Rebase() {
    const int32_t distance = slots.front().offset;
    if (distance == 0) return;
    first += distance;
    for (Slot& slot : slots) slot.offset -= distance;
}

size_t VSparseArray::BlockFor(int32_t index) const {
    const size_t next = recent_block_ + size_t{1};
    const bool is_recent = next <= blocks_.size() && blocks_[recent_block_].first <= index &&
                           (next == blocks_.size() || index < blocks_[next].first);
    if (!is_recent) {
        const auto starts_by = [index](const Block& block) { return block.first <= index; };
        // The search leaves out the first block, so an index that lies before it still gets block
        // 0.
        const auto later = std::partition_point(blocks_.begin() + 1, blocks_.end(), starts_by);
        recent_block_ = static_cast<uint32_t>(later - blocks_.begin() - 1);
    }
    return recent_block_;
}

VObject* VSparseArray::Find(int32_t index) const {
    const Entry entry = AtOrBefore(index);
    return entry.index == index ? entry.item : nullptr;
}

VSparseArray::Entry VSparseArray::AtOrAfter(int32_t index) const {
    if (blocks_.empty()) return {};
    const size_t number = BlockFor(index);
    const Block& block = blocks_[number];
    const size_t slot = block.CountBelow(index);
    if (slot < block.slots.size()) return block.EntryAt(slot);
    return number + 1 < blocks_.size() ? blocks_[number + 1].EntryAt(0) : Entry{};
}

VSparseArray::Entry VSparseArray::AtOrBefore(int32_t index) const {
    if (blocks_.empty()) return {};
    const Block& block = blocks_[BlockFor(index)];
    // The entries below `index` + 1 are those up to `index`; 64 bits keep the sum from overflowing
    // at INT32_MAX.
    const size_t count = block.CountBelow(int64_t{index} + 1);
    return count > 0 ? block.EntryAt(count - 1) : Entry{};
}

void VSparseArray::Store(int32_t index, VObject* item) {
    if (blocks_.empty()) {
        blocks_.push_back({index, {{0, item}}});
        count_ = 1;
        return;
    }

    const size_t number = BlockFor(index);
    Block& block = blocks_[number];
    const size_t slot = block.CountBelow(index);
    if (slot < block.slots.size() && block.EntryAt(slot).index == index) {
        block.slots[slot].item = item;
        return;
    }

    if (block.slots.size() < kMaxBlockEntries) {
        block.slots.insert(block.slots.begin() + slot, {index - block.first, item});
        block.Rebase();
        ++count_;
    } else if (slot == block.slots.size() && number + 1 == blocks_.size()) {
        // Filling in ascending order leaves full blocks behind.
        blocks_.push_back({index, {{0, item}}});
        ++count_;
    } else {
        // Both halves hold 128 entries, so the repeated call finds room and does not split again.
        Split(number);
        Store(index, item);
    }
}

void VSparseArray::Split(size_t number) {
    std::vector<Slot>& slots = blocks_[number].slots;
    const auto middle = slots.begin() + slots.size() / 2;
    Block upper{blocks_[number].first, {middle, slots.end()}};
    upper.Rebase();
    blocks_.insert(blocks_.begin() + number + 1, std::move(upper));
    // The insertion may have moved the blocks in memory, so the reference `slots` is no longer
    // usable here.
    blocks_[number].slots.resize(kMaxBlockEntries / 2);
}

void VSparseArray::Erase(int32_t first, int32_t last) {
    if (blocks_.empty() || first > last) return;
    const auto begin = blocks_.begin() + BlockFor(first);
    auto end = begin;
    for (; end != blocks_.end() && end->first <= last; ++end) {
        const size_t from = end->CountBelow(first);
        const size_t to = end->CountBelow(int64_t{last} + 1);
        end->slots.erase(end->slots.begin() + from, end->slots.begin() + to);
        count_ -= static_cast<int32_t>(to - from);
        // Rebase reads the front slot, so an emptied block is passed over here and dropped after
        // the loop.
        if (!end->slots.empty()) end->Rebase();
    }
    blocks_.erase(std::remove_if(begin, end, [](const Block& block) { return block.slots.empty(); }), end);
}

// With `first` 10 and offsets 0, 1 and 5, Shift(11, 2) gives offsets 0, 3 and 7, which are the
// indexes 10, 13 and 17.
void VSparseArray::Shift(int32_t from, int32_t delta) {
    if (blocks_.empty()) return;
    auto block = blocks_.begin() + BlockFor(from);
    if (block->first < from) {
        for (size_t slot = block->CountBelow(from); slot < block->slots.size(); ++slot) {
            block->slots[slot].offset += delta;
        }
        ++block;
    }
    for (; block != blocks_.end(); ++block) block->first += delta;
}

}  // namespace oldpack
