#include "sheet/undo/changed_places.h"

#include <algorithm>
#include <tuple>

#include "core/is_one_of.h"
#include "sheet/undo/follow_change.h"

namespace {

/// Widens `block` if the two together are a rectangle.
bool Join(tsRange& block, const tsRange& range) {
    if (block.IsEmpty() || range.ContainsRange(block)) {
        block = range;
        return true;
    }
    for (const Axis axis : kBothAxes) {
        const bool is_in_line = block.First(Across(axis)) == range.First(Across(axis)) &&
                                block.Last(Across(axis)) == range.Last(Across(axis));
        if (is_in_line && range.First(axis) <= MovedBound(block.Last(axis), 1) &&
            block.First(axis) <= MovedBound(range.Last(axis), 1)) {
            block = block.Union(range);
            return true;
        }
    }
    return block.ContainsRange(range);
}

}  // namespace

bool tsChangedPlaces::IsEmpty() const {
    return std::ranges::all_of(latest_, [](const tsRange& range) { return range.IsEmpty(); });
}

bool tsChangedPlaces::Meet(tsAspect aspect, const tsRange& range) const {
    if (!Has(aspect) || range.IsEmpty()) return false;
    if (range.Intersects(latest_[IndexOf(aspect)]) || range.Intersects(block_[IndexOf(aspect)])) return true;
    bool meet = false;
    others_.ForEachIntersecting(range, [&](const tsRange&, tsAspect other) { meet |= other == aspect; });
    return meet;
}

bool tsChangedPlaces::Meet(const tsReach& reach) const {
    for (size_t index = 0; index < kAspectCount; ++index) {
        if (const auto aspect = static_cast<tsAspect>(index); Meet(aspect, reach[aspect])) return true;
    }
    return false;
}

void tsChangedPlaces::Add(tsAspect aspect, const tsRange& range) {
    if (range.IsEmpty()) return;
    tsRange& latest = latest_[IndexOf(aspect)];
    if (Join(latest, range)) return;
    tsRange& block = block_[IndexOf(aspect)];
    if (!Join(block, latest)) {
        others_.Add(block, aspect);
        block = latest;
    }
    latest = range;
}

tsChangedPlaces tsChangedPlaces::After(const tsSheetChange& change) const {
    if (const auto* move = std::get_if<tsBlockMove>(&change)) {
        const auto& [from, to] = std::tie(move->source, move->destination);
        return AfterMove(from, {to.left - from.left, to.top - from.top});
    }
    if (const auto* reordering = std::get_if<tsReordering>(&change)) return AfterSort(*reordering);
    const auto* insertion = std::get_if<tsInsertion>(&change);
    const tsLineSpan& lines = insertion ? insertion->lines : std::get<tsDeletion>(change).lines;
    tsCellPosition distance;
    distance[lines.axis] = insertion ? lines.count : -lines.count;
    const int32_t first = insertion ? lines.first : MovedBound(lines.Last(), 1);
    tsChangedPlaces moved = AfterMove(tsRange::OfLines(lines.axis, first, kEndOfSheet), distance);
    if (!insertion || !Has(tsAspect::kLockChanges)) return moved;
    ForEach([&](tsAspect aspect, const tsRange& range) {
        const int32_t start = range.First(lines.axis);
        const int32_t last = range.Last(lines.axis);
        // Nothing can begin before the first line.
        const bool has_line_before = start < first || start == 1;
        if (aspect == tsAspect::kLockChanges && has_line_before && last >= first)
            moved.Add(aspect, range.WithSpan(lines.axis, start, MovedBound(last, lines.count)));
    });
    return moved;
}

tsChangedPlaces tsChangedPlaces::AfterMove(const tsRange& cells, tsCellPosition distance) const {
    const bool are_lines = cells.IsWholeLines(Axis::kColumns) || cells.IsWholeLines(Axis::kRows);
    tsRange target = cells;
    target.Offset(distance.column, distance.row);
    tsChangedPlaces moved;
    ForEach([&](tsAspect aspect, const tsRange& range) {
        const bool is_of_lines = IsOneOf(
            aspect, {tsAspect::kColumns, tsAspect::kRows, tsAspect::kColumnSizes, tsAspect::kRowSizes});
        const bool stays =
            IsOneOf(aspect, {tsAspect::kFontNames, tsAspect::kStyleLists}) || (!are_lines && is_of_lines);
        if (stays) return moved.Add(aspect, range);
        for (const tsRange& part : PartsOutside(range, cells)) {
            for (const tsRange& rest : PartsOutside(part, target)) moved.Add(aspect, rest);
        }
        if (tsRange inside = range.Intersection(cells); !inside.IsEmpty()) {
            inside.Offset(distance.column, distance.row);
            moved.Add(aspect, inside);
        }
    });
    return moved;
}

tsChangedPlaces tsChangedPlaces::AfterSort(const tsReordering& sort) const {
    tsChangedPlaces moved;
    ForEach([&](tsAspect aspect, const tsRange& range) {
        const bool goes_along = IsOneOf(aspect, {tsAspect::kContents, tsAspect::kStyles, tsAspect::kLocks,
                                                 tsAspect::kNewLocks, tsAspect::kRescued});
        if (!goes_along) return moved.Add(aspect, range);
        for (const tsRange& part : RangesAfter({range}, sort)) moved.Add(aspect, part);
    });
    return moved;
}
