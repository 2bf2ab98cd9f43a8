#pragma once

#include <algorithm>
#include <bit>
#include <tuple>
#include <vector>

#include "views/grid/cell_range.h"
#include "views/grid/sorted_blocks.h"

namespace oldpack {

/// Finds the ranges that meet a cell or a block. The ranges may overlap and may be of any size; each
/// carries an ordered `Key` that tells equal ranges apart. Adding and removing take logarithmic time.
///
/// Ranges are grouped by the powers of two just above their width and height. Each group lays a grid of
/// tiles of that size over the sheet and files a range under the tile of its top left corner, so a range
/// reaches at most one tile further on each axis and a search visits only the tiles next to its block.
template <typename Key>
class VRectIndex {
public:
    /// Ranges without cells are ignored, and so is a pair that is already there.
    void Add(const VCellRange& range, const Key& key) {
        if (range.right < range.left || range.bottom < range.top) return;
        const Scale scale = ScaleOf(range);
        const Entry entry{TileOf(range.TopLeft(), scale), key, range};
        const auto found = std::ranges::find(groups_, scale, &Group::scale);
        Group& group = found != groups_.end() ? *found : groups_.emplace_back(Group{scale, range});
        if (!group.entries.Contains(entry)) group.entries.Insert(entry);
        group.hull = {std::min(group.hull.left, range.left), std::min(group.hull.top, range.top),
                      std::max(group.hull.right, range.right), std::max(group.hull.bottom, range.bottom)};
    }

    void Remove(const VCellRange& range, const Key& key) {
        const auto group = std::ranges::find(groups_, ScaleOf(range), &Group::scale);
        if (group == groups_.end()) return;
        group->entries.Erase({TileOf(range.TopLeft(), group->scale), key, range});
        if (group->entries.IsEmpty()) groups_.erase(group);
    }

    void Clear() { groups_.clear(); }
    [[nodiscard]] bool IsEmpty() const { return groups_.empty(); }

    /// Calls `visit(range, key)` for each range that meets `block`, in no useful order.
    /// `visit` must not change the index.
    template <typename Visitor>
    void ForEachIntersecting(const VCellRange& block, Visitor&& visit) const {
        for (const Group& group : groups_) {
            if (group.hull.Intersects(block)) Search(group.entries, group.scale, block, visit);
        }
    }

private:
    using Scale = std::pair<int, int>;  ///< The logarithms of a tile's width and height.
    using Tile = VCellPosition;

    struct Entry {
        Tile tile;
        Key key;
        VCellRange range;

        [[nodiscard]] auto Fields() const {
            return std::tie(tile, key, range.left, range.top, range.right, range.bottom);
        }
        bool operator==(const Entry& other) const { return Fields() == other.Fields(); }
        bool operator<(const Entry& other) const { return Fields() < other.Fields(); }
        bool operator<(Tile other) const { return tile < other; }
    };

    struct Group {
        Scale scale;
        VCellRange hull;  ///< Of all the ranges that it has ever held.
        VSortedBlocks<Entry> entries;
    };

    template <typename Visitor>
    static void Search(const VSortedBlocks<Entry>& entries, Scale scale, const VCellRange& block,
                       Visitor& visit) {
        const Tile corner = TileOf(block.TopLeft(), scale);
        const Tile last = TileOf(block.BottomRight(), scale);
        const VCellRange tiles{FirstTile(corner.column, scale.first), FirstTile(corner.row, scale.second),
                               last.column, last.row};
        ForEachInBlock(entries, tiles, &Entry::tile, [&](const Entry& entry) {
            if (entry.range.Intersects(block)) visit(entry.range, entry.key);
        });
    }

    static Scale ScaleOf(const VCellRange& range) {
        const auto logarithm = [](uint32_t first, uint32_t last) -> int {
            return std::bit_width(last - first);
        };
        return {logarithm(range.left, range.right), logarithm(range.top, range.bottom)};
    }

    static Tile TileOf(VCellPosition cell, Scale scale) {
        return {static_cast<int32_t>(int64_t{cell.column} >> scale.first),
                static_cast<int32_t>(int64_t{cell.row} >> scale.second)};
    }

    /// The first tile from which a range can reach `tile`. Ranges of one line stay in their own.
    static int32_t FirstTile(int32_t tile, int scale) {
        return scale == 0 ? tile : std::clamp(tile, INT32_MIN + 1, kEndOfSheet - 1) - 1;
    }

    std::vector<Group> groups_;
};

}  // namespace oldpack
