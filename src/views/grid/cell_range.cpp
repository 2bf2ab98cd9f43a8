#include "views/grid/cell_range.h"

#include <algorithm>
#include <array>

#include "core/saturated.h"

namespace oldpack {
namespace {

using Strips = std::array<VCellRange, 4>;

int32_t Shifted(int32_t bound, int64_t distance) {
    return Saturated(bound + distance);
}

int32_t ShiftedLast(int32_t last, int64_t distance) {
    return last == kEndOfSheet ? last : Shifted(last, distance);
}

/// The part of `range` that lies before `other` on the axis; may be empty.
VCellRange PartBefore(const VCellRange& range, const VCellRange& other, Axis axis) {
    if (other.First(axis) <= range.First(axis)) return {};
    return range.WithSpan(axis, range.First(axis), other.First(axis) - 1);
}

/// The part of `range` that lies after `other` on the axis; may be empty.
VCellRange PartAfter(const VCellRange& range, const VCellRange& other, Axis axis) {
    if (other.Last(axis) >= range.Last(axis)) return {};
    return range.WithSpan(axis, other.Last(axis) + 1, range.Last(axis));
}

/// What is left of `outer` without `hole`: the strips left of it, above, below and right of it.
Strips StripsAround(const VCellRange& outer, const VCellRange& hole) {
    const VCellRange middle = outer.WithSpan(Axis::kColumns, hole.left, hole.right);
    return {PartBefore(outer, hole, Axis::kColumns), PartBefore(middle, hole, Axis::kRows),
            PartAfter(middle, hole, Axis::kRows), PartAfter(outer, hole, Axis::kColumns)};
}

bool HaveSameSpan(const VCellRange& one, const VCellRange& other, Axis axis) {
    return one.First(axis) == other.First(axis) && one.Last(axis) == other.Last(axis);
}

/// Whether the two make one rectangle, lying side by side or overlapping along the axis.
bool JoinAlong(const VCellRange& one, const VCellRange& other, Axis axis) {
    return HaveSameSpan(one, other, Across(axis)) && int64_t{one.First(axis)} - 1 <= other.Last(axis) &&
           int64_t{other.First(axis)} - 1 <= one.Last(axis);
}

/// Work still to do on a list, last in first out, so that pieces are handled depth first.
class PendingRanges {
public:
    explicit PendingRanges(const VCellRange& first) { Push(first); }

    void Push(const VCellRange& range) {
        if (!range.IsEmpty()) ranges_.push_back(range);
    }
    void Push(const Strips& in_order) {
        std::for_each(in_order.rbegin(), in_order.rend(), [this](const VCellRange& strip) { Push(strip); });
    }

    [[nodiscard]] bool IsEmpty() const { return ranges_.empty(); }
    VCellRange Pop() {
        const VCellRange range = ranges_.back();
        ranges_.pop_back();
        return range;
    }

private:
    VCellRangeList ranges_;
};

/// Adds `added` to the list, or leaves in `pending` what must be added in its place.
void AddPiece(const VCellRange& added, VCellRangeList& list, PendingRanges& pending) {
    std::erase_if(list, [&](const VCellRange& listed) { return added.ContainsRange(listed); });
    for (auto listed = list.begin(); listed != list.end(); ++listed) {
        if (listed->ContainsRange(added)) return;
        if (JoinAlong(added, *listed, Axis::kColumns) || JoinAlong(added, *listed, Axis::kRows)) {
            pending.Push(listed->Union(added));
            list.erase(listed);
            return;
        }
        if (added.Intersects(*listed)) {
            // The strips overlap at the corners; adding them one by one absorbs that.
            pending.Push(
                Strips{PartBefore(added, *listed, Axis::kColumns), PartBefore(added, *listed, Axis::kRows),
                       PartAfter(added, *listed, Axis::kColumns), PartAfter(added, *listed, Axis::kRows)});
            return;
        }
    }
    list.push_back(added);
}

/// For two ranges that share their span across `axis` and overlap in part: takes the overlap from both.
void CutOverlap(VCellRange& removed, VCellRange& listed, Axis axis) {
    const VCellRange whole = listed;
    if (removed.First(axis) < whole.First(axis)) {
        listed = PartAfter(whole, removed, axis);
        removed = PartBefore(removed, whole, axis);
    } else {
        listed = PartBefore(whole, removed, axis);
        removed = PartAfter(removed, whole, axis);
    }
}

/// Takes `removed` out of the list, leaving in `pending` the parts that need a pass of their own.
void RemovePiece(VCellRange removed, VCellRangeList& list, PendingRanges& pending) {
    for (auto place = list.begin(); place != list.end(); ++place) {
        const VCellRange listed = *place;
        if (!removed.Intersects(listed)) continue;
        if (removed.ContainsRange(listed)) {
            list.erase(place);
            pending.Push(StripsAround(removed, listed));
            return;
        }
        if (listed.ContainsRange(removed)) {
            list.erase(place);
            for (const VCellRange& strip : StripsAround(listed, removed)) {
                if (!strip.IsEmpty()) list.push_back(strip);
            }
            return;
        }
        if (HaveSameSpan(removed, listed, Axis::kRows)) {
            CutOverlap(removed, *place, Axis::kColumns);
        } else if (HaveSameSpan(removed, listed, Axis::kColumns)) {
            CutOverlap(removed, *place, Axis::kRows);
        } else {
            const VCellRange common = removed.Intersection(listed);
            pending.Push(StripsAround(removed, common));
            pending.Push(common);
            return;
        }
    }
}

}  // namespace

VCellRange VCellRange::Between(VCellPosition corner, VCellPosition opposite) {
    return OfCell(corner).Union(OfCell(opposite));
}

VCellRange VCellRange::Intersection(const VCellRange& other) const {
    const VCellRange common{std::max(left, other.left), std::max(top, other.top),
                            std::min(right, other.right), std::min(bottom, other.bottom)};
    return common.IsEmpty() ? VCellRange{} : common;
}

VCellRange VCellRange::Union(const VCellRange& other) const {
    return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
            std::max(bottom, other.bottom)};
}

void VCellRange::Offset(int32_t columns, int32_t rows) {
    Set(Shifted(left, columns), Shifted(top, rows), ShiftedLast(right, columns), ShiftedLast(bottom, rows));
}

void VCellRange::AdjustForInserted(Axis axis, int32_t before, int32_t count) {
    int32_t& first = First(axis);
    int32_t& last = Last(axis);
    if (first >= before) {
        first = Shifted(first, count);
        last = ShiftedLast(last, count);
    } else if (last >= int64_t{before} + count) {
        last = ShiftedLast(last, count);
    }
}

void VCellRange::AdjustForDeleted(Axis axis, int32_t first_deleted, int32_t count) {
    int32_t& first = First(axis);
    int32_t& last = Last(axis);
    const int64_t end = int64_t{first_deleted} + count;
    if (last >= end || last == kEndOfSheet) {
        first = first >= end ? Shifted(first, -int64_t{count}) : std::min(first, first_deleted);
        last = ShiftedLast(last, -int64_t{count});
    } else if (first >= first_deleted) {
        first = last = 0;
    } else if (last >= first_deleted) {
        last = first_deleted - 1;
    }
}

void VCellRange::AddToRangeList(VCellRangeList& list) const {
    for (PendingRanges pending(*this); !pending.IsEmpty();) AddPiece(pending.Pop(), list, pending);
}

void VCellRange::RemoveFromRangeList(VCellRangeList& list) const {
    // Cutting this range into strips around each of many others would cost the square of their number.
    if (std::ranges::all_of(list, [this](const VCellRange& listed) { return ContainsRange(listed); })) {
        return list.clear();
    }
    for (PendingRanges pending(*this); !pending.IsEmpty();) RemovePiece(pending.Pop(), list, pending);
}

uint64_t CellCount(const VCellRange& range) {
    if (range.IsEmpty()) return 0;
    const auto length = [&](Axis axis) -> uint64_t {
        return int64_t{range.Last(axis)} - range.First(axis) + 1;
    };
    return length(Axis::kColumns) * length(Axis::kRows);
}

VCellRangeList Difference(VCellRangeList ranges, const VCellRangeList& removed) {
    for (const VCellRange& range : removed) {
        if (ranges.empty()) break;
        range.RemoveFromRangeList(ranges);
    }
    return ranges;
}

VCellRangeList SymmetricDifference(const VCellRangeList& one, const VCellRangeList& other) {
    VCellRangeList ranges = Difference(one, other);
    const VCellRangeList gained = Difference(other, one);
    ranges.insert(ranges.end(), gained.begin(), gained.end());
    return ranges;
}

}  // namespace oldpack
