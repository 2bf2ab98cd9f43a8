/*
 * Keeps items in line order in blocks of up to 128, each with its first line and, where lines are
 * missing, the offsets of its items. Lookups try the block that was used last, then guess one,
 * then bisect; the place they find is where an item is or would go. Inserting lines rewrites the
 * offsets of one block at most and moves the later blocks by their first line alone. The
 * remembered block is a mere hint, tested before use, but the remembered item has to be corrected
 * when the map changes. Locating a line needs at least one block, so an empty map is handled
 * first.
 */
#include "views/grid/line_map.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace oldpack {
namespace {

constexpr size_t kBlockCapacity = 128;

/// The next insertion then cannot run out of memory.
template <typename Item>
void MakeRoomForOne(std::vector<Item>& items) {
    // Doubling keeps repeated growth cheap, and the added 1 gets an empty vector started: 0 grows
    // to 1, 1 to 3, 3 to 7.
    if (items.size() == items.capacity()) items.reserve(2 * items.size() + 1);
}

}  // namespace

void VLineMapBase::Block::Insert(size_t entry, int64_t line, std::unique_ptr<VObject> item) {
    // A block without offsets stays so only if the new line directly precedes its first or follows
    // its last.
    const bool leaves_gap = line != (entry == 0 ? first - 1 : first + std::ssize(items));
    if (offsets.empty() && !items.empty() && leaves_gap) MakeOffsets();
    // Whatever may run out of memory for the offsets comes before the items change; otherwise the
    // two vectors could end up with different lengths.
    if (!offsets.empty()) MakeRoomForOne(offsets);
    items.insert(items.begin() + entry, std::move(item));
    if (line < first) StartAt(line);
    if (!offsets.empty()) offsets.insert(offsets.begin() + entry, static_cast<uint32_t>(line - first));
}

void VLineMapBase::Block::PrepareErase(size_t begin, size_t end) {
    // Only a hole in the middle needs offsets. Cutting off either end leaves the remaining lines
    // consecutive.
    if (offsets.empty() && begin > 0 && end < items.size()) MakeOffsets();
}

void VLineMapBase::Block::Erase(size_t begin, size_t end) {
    // Read before the offsets are erased. A block that loses all its items keeps its old first
    // line until the map removes it.
    const int64_t new_first = begin == 0 && end < items.size() ? LineOf(end) : first;
    items.erase(items.begin() + begin, items.begin() + end);
    if (!offsets.empty()) offsets.erase(offsets.begin() + begin, offsets.begin() + end);
    StartAt(new_first);
}

VLineMapBase::Block VLineMapBase::Block::SplitOff(size_t entry) {
    Block upper{.first = first};
    if (!offsets.empty()) upper.offsets.assign(offsets.begin() + entry, offsets.end());
    upper.items.assign(std::make_move_iterator(items.begin() + entry), std::make_move_iterator(items.end()));
    // The copied offsets still count from the old first line, which `upper` was given for that
    // reason; this rebases them. Without offsets it only sets the first line.
    upper.StartAt(LineOf(entry));
    // Drops the null pointers that the move left behind.
    items.resize(entry);
    items.shrink_to_fit();
    if (!offsets.empty()) offsets.resize(entry);
    return upper;
}

void VLineMapBase::Block::Shift(size_t entry, int64_t distance) {
    // With nothing to move, a block without gaps is spared its offsets.
    if (entry == items.size()) return;
    if (offsets.empty()) MakeOffsets();
    for (; entry < offsets.size(); ++entry) offsets[entry] = static_cast<uint32_t>(offsets[entry] + distance);
}

void VLineMapBase::Block::MakeOffsets() {
    offsets.resize(items.size());
    std::iota(offsets.begin(), offsets.end(), 0);
}

void VLineMapBase::Block::StartAt(int64_t line) {
    for (uint32_t& offset : offsets) offset = static_cast<uint32_t>(first + offset - line);
    first = line;
}

void VLineMapBase::InsertLines(int32_t before, int32_t count) {
    Shift(before, count);
}

void VLineMapBase::DeleteLines(int32_t first, int32_t count) {
    if (IsEmpty()) return;
    const int64_t end = int64_t{first} + count;
    const Place from = Locate(first);
    const Place to = Locate(end);

    // The entries to delete in a block: from the first line on in the first block, up to the end
    // line in the last, and everything in those between.
    const auto part_of = [&](size_t index) {
        return std::pair(index == from.block ? from.entry : 0,
                         index == to.block ? to.entry : blocks_[index].items.size());
    };
    size_t count_of_deleted = 0;
    for (size_t index = from.block; index <= to.block; ++index) {
        const auto [begin, stop] = part_of(index);
        // Allocates for all blocks before any item is taken. It also covers the shift below: a
        // block with items on both sides of the deleted lines has its offsets by then.
        blocks_[index].PrepareErase(begin, stop);
        count_of_deleted += stop - begin;
    }

    // The items die only once the map is whole again: their destructors may look into it.
    Items deleted;
    deleted.reserve(count_of_deleted);
    for (size_t index = from.block; index <= to.block; ++index) {
        Block& block = blocks_[index];
        const auto [begin, stop] = part_of(index);
        std::move(block.items.begin() + begin, block.items.begin() + stop, std::back_inserter(deleted));
        block.Erase(begin, stop);
    }
    // Empty blocks go only after the loop, because `from` and `to` refer to blocks by index.
    std::erase_if(blocks_, [](const Block& block) { return block.items.empty(); });
    count_ -= count_of_deleted;
    // Closes the gap, and also refreshes the remembered item while the deleted ones are still
    // alive. If the map is now empty that is skipped, but then `GetItem` answers null without
    // looking at it.
    Shift(end, -int64_t{count});
}

VObject* VLineMapBase::LookUp(int32_t line) const {
    if (const auto entry = FindInRecentBlock(line)) return blocks_[recent_block_].items[*entry].get();
    const Place place = Search(line);
    return Holds(place, line) ? At(place).item : nullptr;
}

VLineMapBase::Found VLineMapBase::FindAtOrAfter(int64_t line) const {
    if (IsEmpty()) return {};
    const Place place = Locate(line);
    if (place.entry < blocks_[place.block].items.size()) return At(place);
    // The place may be one past the block's last item; the next one is then the first of the
    // following block, since blocks are never empty.
    return place.block + 1 < blocks_.size() ? At({place.block + 1, 0}) : Found{};
}

VLineMapBase::Found VLineMapBase::FindBefore(int64_t line) const {
    if (IsEmpty()) return {};
    const Place place = Locate(line);
    // The place is that of the first item at or after the line, so the entry before it lies
    // strictly below.
    if (place.entry > 0) return At({place.block, place.entry - 1});
    return place.block > 0 ? At({place.block - 1, blocks_[place.block - 1].items.size() - 1}) : Found{};
}

std::unique_ptr<VObject> VLineMapBase::Exchange(int32_t line, std::unique_ptr<VObject> item) {
    if (IsEmpty()) {
        if (item) AddBlock(line, std::move(item));
        return nullptr;
    }
    const Place place = Locate(line);
    if (!Holds(place, line)) {
        if (item) Add(place, line, std::move(item));
        return nullptr;
    }

    Block& block = blocks_[place.block];
    const bool removing = item == nullptr;
    // May allocate, so it comes before the swap, while the map is still unchanged.
    if (removing) block.PrepareErase(place.entry, place.entry + 1);
    // For a removal this remembers null, so the next lookup of the line doesn't meet the old item.
    recent_ = {line, item.get()};
    block.items[place.entry].swap(item);
    if (removing) {
        --count_;
        block.Erase(place.entry, place.entry + 1);
        if (block.items.empty()) blocks_.erase(blocks_.begin() + place.block);
    }
    return item;
}

/// The line is mostly in the block that was used last, and no line is missing before it.
inline std::optional<size_t> VLineMapBase::FindInRecentBlock(int64_t line) const {
    if (recent_block_ >= blocks_.size()) return std::nullopt;
    const Block& block = blocks_[recent_block_];
    // A line before the block wraps to a huge number, so the one comparison below rejects lines on
    // both sides.
    const auto offset = static_cast<size_t>(line - block.first);
    if (offset >= block.items.size() || block.LineOf(offset) != line) return std::nullopt;
    return offset;
}

VLineMapBase::Place VLineMapBase::Locate(int64_t line) const {
    if (const auto entry = FindInRecentBlock(line)) return {recent_block_, *entry};
    return Search(line);
}

VLineMapBase::Place VLineMapBase::Search(int64_t line) const {
    const auto covers = [&](size_t block) {
        return block < blocks_.size() && blocks_[block].first <= line &&
               (block + 1 == blocks_.size() || line < blocks_[block + 1].first);
    };
    if (!covers(recent_block_)) {
        // Filling in line order, without gaps, leaves every block full.
        recent_block_ = static_cast<size_t>(line - blocks_.front().first) / kBlockCapacity;
    }
    if (!covers(recent_block_)) {
        // The search starts at the second block, so a line before all items ends up in the first
        // one, at entry 0.
        const auto after = std::partition_point(blocks_.begin() + 1, blocks_.end(),
                                                [line](const Block& block) { return block.first <= line; });
        recent_block_ = after - blocks_.begin() - 1;
    }

    const Block& block = blocks_[recent_block_];
    const int64_t offset = line - block.first;
    if (offset <= 0) return {recent_block_, 0};
    if (line > block.LineOf(block.items.size() - 1)) return {recent_block_, block.items.size()};
    if (std::cmp_less(offset, block.items.size()) && block.LineOf(offset) == line)
        return {recent_block_, static_cast<size_t>(offset)};
    // Reached only with offsets: without them, the test above finds each line between the block's
    // first and last.
    const auto entry = std::ranges::lower_bound(block.offsets, offset);
    return {recent_block_, static_cast<size_t>(entry - block.offsets.begin())};
}

// The place may be one past the last item, or that of a later line, so both are tested.
bool VLineMapBase::Holds(Place place, int64_t line) const {
    const Block& block = blocks_[place.block];
    return place.entry < block.items.size() && block.LineOf(place.entry) == line;
}

VLineMapBase::Found VLineMapBase::At(Place place) const {
    const Block& block = blocks_[place.block];
    return {static_cast<int32_t>(block.LineOf(place.entry)), block.items[place.entry].get()};
}

void VLineMapBase::Add(Place place, int32_t line, std::unique_ptr<VObject> item) {
    // Filling in line order leaves every block full.
    if (place.entry == kBlockCapacity && place.block + 1 == blocks_.size())
        return AddBlock(line, std::move(item));
    if (blocks_[place.block].items.size() == kBlockCapacity) {
        // Comes before the split: if the insertion failed afterwards, the upper items would be
        // lost with `upper`.
        MakeRoomForOne(blocks_);
        Block upper = blocks_[place.block].SplitOff(kBlockCapacity / 2);
        blocks_.insert(blocks_.begin() + place.block + 1, std::move(upper));
        // After the split into 64 and 64 the line may belong to either half.
        place = Locate(line);
    }
    blocks_[place.block].Insert(place.entry, line, std::move(item));
    ++count_;
    recent_ = At(place);
}

/// Behind all others.
void VLineMapBase::AddBlock(int32_t line, std::unique_ptr<VObject> item) {
    Block block{.first = line};
    // A map that has filled one block is likely to fill another.
    if (!IsEmpty()) block.items.reserve(kBlockCapacity);
    block.Insert(0, line, std::move(item));
    blocks_.push_back(std::move(block));
    // Counted only once the block is stored, so a failed allocation leaves the count right.
    ++count_;
    recent_ = At({blocks_.size() - 1, 0});
}

void VLineMapBase::Shift(int64_t from, int64_t distance) {
    if (IsEmpty()) return;
    auto [block, entry] = Locate(from);
    // Only a block that `from` cuts in two needs its offsets changed. If `from` lies behind its
    // last item, this call does nothing and just the later blocks move.
    if (entry > 0) blocks_[block++].Shift(entry, distance);
    for (; block < blocks_.size(); ++block) blocks_[block].first += distance;
    // The same line may hold another item now, or none.
    recent_.item = LookUp(recent_.line);
}

}  // namespace oldpack
