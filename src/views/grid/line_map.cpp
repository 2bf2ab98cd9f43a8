#include "views/grid/line_map.h"

#include <algorithm>
#include <utility>

namespace oldpack {
namespace {

constexpr size_t kBlockCapacity = 128;

}  // namespace

void VLineMapBase::Block::StartAt(int64_t line) {
    if (line == first) return;
    for (Entry& entry : entries) entry.offset = static_cast<uint32_t>(first + entry.offset - line);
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

    // The items die only once the map is whole again: their destructors may look into it.
    std::vector<Entry> deleted;
    for (size_t index = from.block; index <= to.block; ++index) {
        Block& block = blocks_[index];
        const auto begin = block.entries.begin() + (index == from.block ? from.entry : 0);
        const auto stop = index == to.block ? block.entries.begin() + to.entry : block.entries.end();
        std::move(begin, stop, std::back_inserter(deleted));
        block.entries.erase(begin, stop);
        if (!block.entries.empty()) block.StartAt(block.LineOf(0));
    }
    std::erase_if(blocks_, [](const Block& block) { return block.entries.empty(); });
    count_ -= deleted.size();
    Shift(end, -int64_t{count});
}

VObject* VLineMapBase::LookUp(int32_t line) const {
    const Place place = Locate(line);
    return Holds(place, line) ? At(place).item : nullptr;
}

VLineMapBase::Found VLineMapBase::FindAtOrAfter(int64_t line) const {
    if (IsEmpty()) return {};
    const Place place = Locate(line);
    if (place.entry < blocks_[place.block].entries.size()) return At(place);
    return place.block + 1 < blocks_.size() ? At({place.block + 1, 0}) : Found{};
}

VLineMapBase::Found VLineMapBase::FindBefore(int64_t line) const {
    if (IsEmpty()) return {};
    const Place place = Locate(line);
    if (place.entry > 0) return At({place.block, place.entry - 1});
    return place.block > 0 ? At({place.block - 1, blocks_[place.block - 1].entries.size() - 1}) : Found{};
}

std::unique_ptr<VObject> VLineMapBase::Exchange(int32_t line, std::unique_ptr<VObject> item) {
    if (IsEmpty()) {
        if (!item) return nullptr;
        blocks_.push_back({line, {}});
    }
    const Place place = Locate(line);
    if (!Holds(place, line)) {
        if (item) Add(place, line, std::move(item));
        return nullptr;
    }

    Block& block = blocks_[place.block];
    const bool removing = item == nullptr;
    recent_ = {line, item.get()};
    block.entries[place.entry].item.swap(item);
    if (removing) {
        --count_;
        block.entries.erase(block.entries.begin() + place.entry);
        if (block.entries.empty()) {
            blocks_.erase(blocks_.begin() + place.block);
        } else {
            block.StartAt(block.LineOf(0));
        }
    }
    return item;
}

VLineMapBase::Place VLineMapBase::Locate(int64_t line) const {
    // Mostly the line is in the block that was used last, and no line is missing before it.
    if (recent_block_ < blocks_.size()) {
        const Block& block = blocks_[recent_block_];
        const auto offset = static_cast<size_t>(line - block.first);
        if (offset < block.entries.size() && block.entries[offset].offset == offset)
            return {recent_block_, offset};
    }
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
        const auto after = std::partition_point(blocks_.begin() + 1, blocks_.end(),
                                                [line](const Block& block) { return block.first <= line; });
        recent_block_ = after - blocks_.begin() - 1;
    }

    const std::vector<Entry>& entries = blocks_[recent_block_].entries;
    const int64_t offset = line - blocks_[recent_block_].first;
    if (offset <= 0) return {recent_block_, 0};
    if (offset > entries.back().offset) return {recent_block_, entries.size()};
    if (std::cmp_less(offset, entries.size()) && entries[offset].offset == offset)
        return {recent_block_, static_cast<size_t>(offset)};
    const auto entry = std::partition_point(entries.begin(), entries.end(),
                                            [offset](const Entry& other) { return other.offset < offset; });
    return {recent_block_, static_cast<size_t>(entry - entries.begin())};
}

bool VLineMapBase::Holds(Place place, int64_t line) const {
    const Block& block = blocks_[place.block];
    return place.entry < block.entries.size() && block.LineOf(place.entry) == line;
}

VLineMapBase::Found VLineMapBase::At(Place place) const {
    const Block& block = blocks_[place.block];
    return {static_cast<int32_t>(block.LineOf(place.entry)), block.entries[place.entry].item.get()};
}

void VLineMapBase::Add(Place place, int32_t line, std::unique_ptr<VObject> item) {
    if (place.entry == kBlockCapacity && place.block + 1 == blocks_.size()) {
        // Filling in line order leaves every block full.
        blocks_.push_back({line, {}});
        blocks_.back().entries.reserve(kBlockCapacity);
        place = {place.block + 1, 0};
    } else if (blocks_[place.block].entries.size() == kBlockCapacity) {
        SplitBlock(place.block, kBlockCapacity / 2);
        place = Locate(line);
    }
    Block& block = blocks_[place.block];
    if (line < block.first) block.StartAt(line);
    block.entries.insert(block.entries.begin() + place.entry,
                         Entry{static_cast<uint32_t>(line - block.first), std::move(item)});
    ++count_;
    recent_ = At(place);
}

void VLineMapBase::SplitBlock(size_t block, size_t kept) {
    std::vector<Entry>& entries = blocks_[block].entries;
    Block upper{blocks_[block].first,
                {std::make_move_iterator(entries.begin() + kept), std::make_move_iterator(entries.end())}};
    upper.StartAt(upper.LineOf(0));
    entries.resize(kept);
    entries.shrink_to_fit();
    blocks_.insert(blocks_.begin() + block + 1, std::move(upper));
}

void VLineMapBase::Shift(int64_t from, int64_t distance) {
    if (IsEmpty()) return;
    auto [block, entry] = Locate(from);
    if (entry > 0) {
        for (std::vector<Entry>& entries = blocks_[block++].entries; entry < entries.size(); ++entry) {
            entries[entry].offset = static_cast<uint32_t>(entries[entry].offset + distance);
        }
    }
    for (; block < blocks_.size(); ++block) blocks_[block].first += distance;
    recent_.item = LookUp(recent_.line);
}

}  // namespace oldpack
