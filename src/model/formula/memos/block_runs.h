#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <optional>
#include <vector>

/// Remembers something of blocks in line, numbered from 0, and of aligned runs of 2, 4, 8 ... of them.
/// `Value::Add` joins what belongs to two neighbours.
template <typename Value>
class tsBlockRuns {
public:
    /// The length of the longest run from `first` on that ends by `end`.
    [[nodiscard]] static int32_t LongestFrom(int32_t first, int32_t end) {
        const auto room = static_cast<int32_t>(std::bit_floor(static_cast<uint32_t>(end - first)));
        return first == 0 ? room : std::min(room, first & -first);
    }

    /// What belongs to a run of that length. Asks `value_of(block)` for what it does not know, and answers
    /// null where that has none.
    template <typename Source>
    const Value* Find(int32_t first, int32_t length, Source&& value_of) {
        const int level = std::countr_zero(static_cast<uint32_t>(length));
        const size_t index = first / length;
        if (const std::optional<Value>& known = At(level, index)) return &*known;

        std::optional<Value> value;
        if (length == 1) {
            value = value_of(first);
        } else if (const Value* half = Find(first, length / 2, value_of)) {
            value = *half;
            half = Find(first + length / 2, length / 2, value_of);
            if (!half) return nullptr;
            value->Add(*half);
        }
        return value ? &At(level, index).emplace(*value) : nullptr;
    }

    void Forget(int32_t block) {
        for (std::vector<std::optional<Value>>& runs : levels_) {
            // A run is known only when its halves are.
            if (static_cast<size_t>(block) >= runs.size() || !runs[block]) return;
            runs[block].reset();
            block /= 2;
        }
    }

private:
    std::optional<Value>& At(size_t level, size_t index) {
        if (level >= levels_.size()) levels_.resize(level + 1);
        if (index >= levels_[level].size()) levels_[level].resize(index + 1);
        return levels_[level][index];
    }

    std::vector<std::vector<std::optional<Value>>>
        levels_;  ///< Each has runs twice as long as the one before.
};
