#pragma once

#include <algorithm>
#include <bit>
#include <map>
#include <set>
#include <tuple>

#include "model/cells/range.h"

/// Finds the ranges that meet a cell or a block. The ranges may overlap and may be of any size; each
/// carries an ordered `Key` that tells equal ranges apart. Adding and removing take logarithmic time.
///
/// Ranges are grouped by the powers of two just above their width and height. Each group lays a grid of
/// tiles of that size over the sheet and files a range under the tile of its top left corner, so a range
/// reaches at most one tile further on each axis and a search visits only the tiles next to its block.
template <typename Key>
class tsRectIndex {
public:
    /// Ranges without cells are ignored, and so is a pair that is already there.
    void Add(const tsRange& range, const Key& key) {
        if (range.right < range.left || range.bottom < range.top) return;
        const Scale scale = ScaleOf(range);
        groups_[scale].insert({TileOf(range.TopLeft(), scale), key, range});
    }

    void Remove(const tsRange& range, const Key& key) {
        const auto group = groups_.find(ScaleOf(range));
        if (group == groups_.end()) return;
        group->second.erase(Entry{TileOf(range.TopLeft(), group->first), key, range});
        if (group->second.empty()) groups_.erase(group);
    }

    void Clear() { groups_.clear(); }
    [[nodiscard]] bool IsEmpty() const { return groups_.empty(); }

    /// Calls `visit(range, key)` for each range that meets `block`, in no useful order.
    /// `visit` must not change the index.
    template <typename Visitor>
    void ForEachIntersecting(const tsRange& block, Visitor&& visit) const {
        for (const auto& [scale, entries] : groups_) {
            const Tile corner = TileOf(block.TopLeft(), scale);
            const Tile first{TileBefore(corner.column), TileBefore(corner.row)};
            const Tile last = TileOf(block.BottomRight(), scale);

            auto entry = entries.lower_bound(first);
            while (entry != entries.end() && entry->tile.column <= last.column) {
                if (entry->tile.row < first.row) {
                    entry = entries.lower_bound(Tile{entry->tile.column, first.row});
                } else if (entry->tile.row > last.row) {
                    if (entry->tile.column == last.column) break;
                    entry = entries.lower_bound(Tile{entry->tile.column + 1, first.row});
                } else {
                    if (entry->range.Intersects(block)) visit(entry->range, entry->key);
                    ++entry;
                }
            }
        }
    }

private:
    using Scale = std::pair<int, int>;  ///< The logarithms of a tile's width and height.
    using Tile = tsCellPosition;

    struct Entry {
        Tile tile;
        Key key;
        tsRange range;
    };

    struct Order {
        using is_transparent = void;

        static auto Fields(const Entry& e) {
            return std::tie(e.tile, e.key, e.range.left, e.range.top, e.range.right, e.range.bottom);
        }
        bool operator()(const Entry& a, const Entry& b) const { return Fields(a) < Fields(b); }
        bool operator()(const Entry& entry, Tile tile) const { return entry.tile < tile; }
    };

    static Scale ScaleOf(const tsRange& range) {
        const auto logarithm = [](uint32_t first, uint32_t last) -> int {
            return std::bit_width(last - first);
        };
        return {logarithm(range.left, range.right), logarithm(range.top, range.bottom)};
    }

    static Tile TileOf(tsCellPosition cell, Scale scale) {
        return {static_cast<int32_t>(int64_t{cell.column} >> scale.first),
                static_cast<int32_t>(int64_t{cell.row} >> scale.second)};
    }

    static int32_t TileBefore(int32_t tile) { return MovedBound(std::min(tile, kEndOfSheet - 1), -1); }

    std::map<Scale, std::set<Entry, Order>> groups_;
};
