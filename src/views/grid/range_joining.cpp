#include "views/grid/range_joining.h"

#include <algorithm>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>

#include "views/grid/rect_index.h"

namespace oldpack {
namespace {

bool EndsWithin(const VCellRange& range, VCellPosition grid_end) {
    return std::ranges::all_of(kBothAxes, [&](Axis axis) {
        return range.First(axis) <= grid_end[axis] &&
               (range.Last(axis) <= grid_end[axis] || range.Last(axis) == kEndOfSheet);
    });
}

/// A list of disjoint ranges that finds a range's neighbours by their corners.
class JoiningList {
public:
    explicit JoiningList(const VCellRangeList& ranges) {
        for (const VCellRange& range : ranges) Append(range);
    }

    /// The range overlaps none in the list.
    void Add(VCellRange range) {
        if (range.IsEmpty()) return;
        while (const std::optional<size_t> neighbour = FindNeighbour(range))
            range = range.Union(Take(*neighbour));
        Append(range);
    }

    [[nodiscard]] bool IsJoined() const {
        return std::ranges::none_of(
            ranges_, [&](const VCellRange& range) { return FindNeighbour(range).has_value(); });
    }

    /// False, with the list as it was, where a range would be cut short in its place and then have a
    /// neighbour, or where a piece would lie beyond `grid_end`.
    bool Remove(const VCellRange& range, VCellPosition grid_end) {
        const std::vector<size_t> met = FindIntersecting(range);
        VCellRangeList pieces;
        for (const size_t index : met) pieces.push_back(ranges_[index]);
        // What is left before this mark has kept its place in the list; the rest was appended.
        pieces.push_back({});
        range.RemoveFromRangeList(pieces);
        const auto mark = std::ranges::find(pieces, VCellRange{});
        if (!std::ranges::all_of(pieces,
                                 [&](const VCellRange& piece) { return EndsWithin(piece, grid_end); }))
            return false;
        if (mark != pieces.begin() && (met.size() > 1 || FindNeighbour(pieces.front()))) return false;

        for (const size_t index : met) Take(index);
        if (mark != pieces.begin()) PutAt(met.front(), pieces.front());
        for (const VCellRange& piece : std::ranges::subrange(mark, pieces.end())) Add(piece);
        return true;
    }

    [[nodiscard]] VCellRangeList Finish() && {
        std::erase(ranges_, VCellRange{});
        return std::move(ranges_);
    }

private:
    using Corners = std::unordered_map<VCellPosition, size_t, VCellPositionHash>;

    void Append(const VCellRange& range) {
        ranges_.emplace_back();
        PutAt(ranges_.size() - 1, range);
    }

    void PutAt(size_t index, const VCellRange& range) {
        top_lefts_[range.TopLeft()] = bottom_rights_[range.BottomRight()] = index;
        ranges_[index] = range;
        if (places_) places_->Add(range, index);
    }

    /// Indexes of the ranges in the list that meet the range, in ascending order.
    [[nodiscard]] std::vector<size_t> FindIntersecting(const VCellRange& range) {
        if (!places_) {
            places_.emplace();
            for (size_t index = 0; index < ranges_.size(); ++index) places_->Add(ranges_[index], index);
        }
        std::vector<size_t> met;
        places_->ForEachIntersecting(range, [&](const VCellRange&, size_t index) { met.push_back(index); });
        std::ranges::sort(met);
        return met;
    }

    VCellRange Take(size_t index) {
        if (places_) places_->Remove(ranges_[index], index);
        top_lefts_.erase(ranges_[index].TopLeft());
        bottom_rights_.erase(ranges_[index].BottomRight());
        return std::exchange(ranges_[index], {});
    }

    /// The first range in the list that makes one rectangle with the given one.
    [[nodiscard]] std::optional<size_t> FindNeighbour(const VCellRange& range) const {
        std::optional<size_t> first;
        for (const Axis axis : kBothAxes) {
            const Axis across = Across(axis);
            const auto consider = [&](const Corners& corners, int32_t along, int32_t side) {
                const auto found = corners.find(VCellPosition::Along(axis, along, side));
                if (found == corners.end() || (first && *first < found->second)) return;
                const VCellRange& listed = ranges_[found->second];
                if (listed.First(across) == range.First(across) &&
                    listed.Last(across) == range.Last(across)) {
                    first = found->second;
                }
            };
            if (range.First(axis) > INT32_MIN)
                consider(bottom_rights_, range.First(axis) - 1, range.Last(across));
            if (range.Last(axis) < kEndOfSheet)
                consider(top_lefts_, range.Last(axis) + 1, range.First(across));
        }
        return first;
    }

    VCellRangeList ranges_;  ///< One that was joined to another is all zero.
    Corners top_lefts_;
    Corners bottom_rights_;
    std::optional<VRectIndex<size_t>> places_;  ///< Built for the first removal.
};

}  // namespace

// Sweeps down the sheet, knowing only ranges that share no column.
bool AreDisjoint(VCellRangeList ranges) {
    std::erase_if(ranges, [](const VCellRange& range) { return range.IsEmpty(); });
    std::ranges::sort(ranges, {}, &VCellRange::top);
    std::map<int32_t, VCellRange> by_right;
    for (const VCellRange& range : ranges) {
        auto above = by_right.lower_bound(range.left);
        for (; above != by_right.end() && above->second.left <= range.right; above = by_right.erase(above)) {
            if (above->second.bottom >= range.top) return false;
        }
        by_right.emplace(range.right, range);
    }
    return true;
}

void AddAllToRangeList(std::span<const VCellRange> added, VCellRangeList& list) {
    const auto are_disjoint = [&] {
        VCellRangeList all = list;
        all.insert(all.end(), added.begin(), added.end());
        return AreDisjoint(std::move(all));
    };
    if (added.size() == 1 || !are_disjoint()) {
        for (const VCellRange& range : added) range.AddToRangeList(list);
        return;
    }
    JoiningList joining(list);
    for (const VCellRange& range : added) joining.Add(range);
    list = std::move(joining).Finish();
}

size_t RemoveSomeFromRangeList(std::span<const VCellRange> removed, VCellRangeList& list,
                               VCellPosition grid_end) {
    if (removed.empty()) return 0;
    JoiningList joining(list);
    if (!joining.IsJoined()) return 0;
    const auto is_plain = [](const VCellRange& range) {
        return !range.IsEmpty() && range.TopLeft().IsCell();
    };
    size_t count = 0;
    while (count < removed.size() && is_plain(removed[count]) && joining.Remove(removed[count], grid_end))
        ++count;
    list = std::move(joining).Finish();
    return count;
}

}  // namespace oldpack
