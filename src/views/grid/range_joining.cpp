#include "views/grid/range_joining.h"

#include <algorithm>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>

namespace oldpack {
namespace {

/// Sweeps down the sheet, knowing only ranges that share no column.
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

    [[nodiscard]] VCellRangeList Finish() && {
        std::erase(ranges_, VCellRange{});
        return std::move(ranges_);
    }

private:
    using Corners = std::unordered_map<VCellPosition, size_t, VCellPositionHash>;

    void Append(const VCellRange& range) {
        top_lefts_[range.TopLeft()] = bottom_rights_[range.BottomRight()] = ranges_.size();
        ranges_.push_back(range);
    }

    VCellRange Take(size_t index) {
        top_lefts_.erase(ranges_[index].TopLeft());
        bottom_rights_.erase(ranges_[index].BottomRight());
        return std::exchange(ranges_[index], {});
    }

    /// The first in the list that makes one rectangle with the range.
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
};

}  // namespace

void AddAllToRangeList(std::span<const VCellRange> added, VCellRangeList& list) {
    VCellRangeList all = list;
    all.insert(all.end(), added.begin(), added.end());
    if (!AreDisjoint(std::move(all))) {
        for (const VCellRange& range : added) range.AddToRangeList(list);
        return;
    }
    JoiningList joining(list);
    for (const VCellRange& range : added) joining.Add(range);
    list = std::move(joining).Finish();
}

}  // namespace oldpack
