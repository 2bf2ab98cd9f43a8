#pragma once

#include <unordered_map>
#include <variant>

#include "model/cells/range.h"
#include "model/formula/dependencies/read_depth.h"
#include "views/grid/rect_index.h"
#include "views/grid/sorted_blocks.h"

/// The same as a `VRectIndex`, for ranges that many readers have in common: it lists each range once. Changes
/// below the depth down to which a reader reads the range do not find it.
template <typename Reader>
class tsSharedRanges {
public:
    void Add(const tsRange& range, const Reader& reader, tsReadDepth depth) {
        if (range.IsEmpty()) return;
        const auto [entry, is_new] = readers_.try_emplace(range);
        if (is_new) places_.Add(range, {});
        const Reading reading{depth, reader};
        if (!entry->second.Contains(reading)) entry->second.Insert(reading);
    }

    /// As it was added.
    void Remove(const tsRange& range, const Reader& reader, tsReadDepth depth) {
        RemoveForNow(range, reader, depth);
        const auto entry = readers_.find(range);
        if (entry == readers_.end() || !entry->second.IsEmpty()) return;
        places_.Remove(range, {});
        readers_.erase(entry);
    }
    /// For a reader that will come back: keeps the range listed, though it may have no readers left. To be
    /// followed by `Remove` or `Add`.
    void RemoveForNow(const tsRange& range, const Reader& reader, tsReadDepth depth) {
        const auto entry = readers_.find(range);
        if (entry != readers_.end()) entry->second.Erase({depth, reader});
    }

    /// Calls `visit(range, reader)` for the readers of ranges that meet `block`, in no useful order. Those
    /// that read less deep than `least` are left out.
    template <typename Visitor>
    void ForEachIntersecting(const tsRange& block, tsReadDepth least, Visitor&& visit) const {
        places_.ForEachIntersecting(block, [&](const tsRange& range, std::monostate) {
            readers_.at(range).VisitFrom(least, [&](const Reading& reading) {
                visit(range, reading.reader);
                return true;
            });
        });
    }

private:
    struct Reading {
        tsReadDepth depth;
        Reader reader;

        friend auto operator<=>(const Reading&, const Reading&) = default;
        bool operator<(tsReadDepth other) const { return depth < other; }
    };

    struct Hash {
        size_t operator()(const tsRange& range) const noexcept {
            return VCellPositionHash()(range.TopLeft()) * 31 + VCellPositionHash()(range.BottomRight());
        }
    };

    std::unordered_map<tsRange, VSortedBlocks<Reading>, Hash> readers_;
    VRectIndex<std::monostate> places_;
};
