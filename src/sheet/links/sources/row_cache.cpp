/*
 * Holds fetched blocks ordered by their last record, so that one search finds a record's block and
 * one walk finds a window's gaps.
 */
#include "sheet/links/sources/row_cache.h"

#include <algorithm>

std::shared_ptr<tsRowBlock> tsRowCache::Find(int32_t record) const {
    // Only the first block that ends at or after the record can hold it.
    const auto found = blocks_.lower_bound(record);
    return found != blocks_.end() && found->second->records.Contains(record) ? found->second : nullptr;
}

std::vector<tsRecordSpan> tsRowCache::MoveWindow(const void* pane, tsRecordSpan window) {
    windows_[pane] = window;
    std::erase_if(blocks_, [&](const auto& entry) {
        return std::none_of(windows_.begin(), windows_.end(),
                            [&](const auto& shown) { return shown.second.Meets(entry.second->records); });
    });

    std::vector<tsRecordSpan> gaps;
    // With blocks 1 to 10 and 21 to 30, a window of 5 to 40 has the gaps 11 to 20 and 31 to 40.
    int32_t next = window.first;
    for (const auto& [last, block] : blocks_) {
        if (!block->records.Meets(window)) continue;
        if (block->records.first > next) gaps.push_back({next, block->records.first - 1});
        next = last + 1;
    }
    if (next <= window.last) gaps.push_back({next, window.last});
    return gaps;
}

void tsRowCache::Add(std::shared_ptr<tsRowBlock> block) {
    const int32_t last = block->records.last;
    blocks_[last] = std::move(block);
}

void tsRowCache::Clear() {
    blocks_.clear();
    windows_.clear();
    ++generation_;
}
