#pragma once

#include <unordered_map>
#include <variant>

#include "model/cells/range.h"
#include "views/grid/rect_index.h"
#include "views/grid/sorted_blocks.h"

/// The same as a `VRectIndex`, for ranges that many readers have in common: it lists each range once.
template <typename Reader>
class tsSharedRanges {
public:
    void Add(const tsRange& range, const Reader& reader) {
        if (range.IsEmpty()) return;
        const auto [entry, is_new] = readers_.try_emplace(range);
        if (is_new) places_.Add(range, {});
        if (!entry->second.Contains(reader)) entry->second.Insert(reader);
    }

    void Remove(const tsRange& range, const Reader& reader) {
        RemoveForNow(range, reader);
        const auto entry = readers_.find(range);
        if (entry == readers_.end() || !entry->second.IsEmpty()) return;
        places_.Remove(range, {});
        readers_.erase(entry);
    }
    /// For a reader that will come back: keeps the range listed, though it may have no readers left. To be
    /// followed by `Remove` or `Add`.
    void RemoveForNow(const tsRange& range, const Reader& reader) {
        if (const auto entry = readers_.find(range); entry != readers_.end()) entry->second.Erase(reader);
    }

    /// Calls `visit(range, reader)` for all readers of ranges that meet `block`, in no useful order.
    template <typename Visitor>
    void ForEachIntersecting(const tsRange& block, Visitor&& visit) const {
        places_.ForEachIntersecting(block, [&](const tsRange& range, std::monostate) {
            readers_.at(range).VisitFrom(Reader(), [&](const Reader& reader) {
                visit(range, reader);
                return true;
            });
        });
    }

private:
    struct Hash {
        size_t operator()(const tsRange& range) const noexcept {
            return VCellPositionHash()(range.TopLeft()) * 31 + VCellPositionHash()(range.BottomRight());
        }
    };

    std::unordered_map<tsRange, VSortedBlocks<Reader>, Hash> readers_;
    VRectIndex<std::monostate> places_;
};
