/*
 * Keeps changed rectangles for each aspect and works out which parts of given ranges they leave
 * untouched. Add passes places on from the latest run to a block of whole runs, and from there to
 * an index that the aspects share. Meet and LeftOf therefore consult these three, and After
 * carries their places over into a new object.
 */
#include "sheet/undo/changed_places.h"

#include <algorithm>

#include "core/is_one_of.h"
#include "model/borders/edge_list.h"
#include "sheet/undo/follow_change.h"

namespace {

/// Widens `block` if the two together are a rectangle.
bool Join(tsRange& block, const tsRange& range) {
    // An empty block becomes the range. Otherwise both need the same span across one axis and must
    // touch or overlap along it: columns 1-3 of row 5 take in those of row 6, but not of row 7.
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

/// With the cells that these lines close.
tsRange WithCellsBefore(const tsRange& lines) {
    return {std::max(lines.left - 1, 1), std::max(lines.top - 1, 1), lines.right, lines.bottom};
}

/// Adds the parts of a range that lie in none of these places, which all meet it. There may be a great many.
void AddOutside(const tsRange& range, VCellRangeList places, VCellRangeList& parts) {
    // Goes down the range in bands of rows that the same places cross, and adds the gaps between
    // them. For columns 1-5 of rows 1-3 with a place at columns 2-3 of row 2, that gives row 1,
    // columns 1 and 4-5 of row 2, and row 3.
    std::ranges::sort(places, {}, &tsRange::top);
    auto next = places.begin();
    VCellRangeList beside;  // Those in the rows from `top` to `bottom`.
    for (int32_t bottom = range.top - 1; bottom < range.bottom;) {
        const int32_t top = bottom + 1;
        std::erase_if(beside, [&](const tsRange& place) { return place.bottom < top; });
        while (next != places.end() && next->top <= top) beside.push_back(*next++);
        // A band ends before the next place begins or where one beside it ends. A place that ended
        // above the range would pull this back over its first row.
        bottom = next == places.end() ? range.bottom : next->top - 1;
        for (const tsRange& place : beside) bottom = std::min(bottom, place.bottom);
        std::ranges::sort(beside, {}, &tsRange::left);
        int32_t done = range.left - 1;
        for (const tsRange& place : beside) {
            if (done < place.left - 1) parts.push_back({done + 1, top, place.left - 1, bottom});
            // Places may overlap, so a narrow one within a wider one must not set this back.
            done = std::max(done, place.right);
        }
        if (done < range.right) parts.push_back({done + 1, top, range.right, bottom});
    }
}

/// Whether what has changed stays in its place while cells move.
bool StaysIn(tsAspect aspect, const tsSheetChange& change) {
    using enum tsAspect;
    if (IsOneOf(aspect, {kFontNames, kStyleLists})) return true;
    if (std::holds_alternative<tsReordering>(change))
        return !IsOneOf(aspect, {kContents, kStyles, kLocks, kNewLocks, kRescued});
    // Moved cells leave columns, rows and their sizes behind, but whole lines take them along.
    const auto* move = std::get_if<tsBlockMove>(&change);
    const bool are_cells =
        move && !std::ranges::any_of(kBothAxes, [&](Axis axis) { return move->source.IsWholeLines(axis); });
    return are_cells && IsOneOf(aspect, {kColumns, kRows, kColumnSizes, kRowSizes});
}

}  // namespace

bool tsChangedPlaces::IsEmpty() const {
    // A range leaves `latest_` only when another replaces it, so if that is empty, the block and
    // the index hold nothing of the aspect either.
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

VCellRangeList tsChangedPlaces::LeftOf(tsAspect aspect, const VCellRangeList& ranges) const {
    VCellRangeList left;
    for (const tsRange& range : ranges) {
        // Borders are looked up by lines but subtracted by cells: a place of lines from column 6
        // also counts for column 5.
        const tsRange reach = aspect == tsAspect::kBorders ? WithClosingLines(range) : range;
        VCellRangeList changed;
        const auto note = [&](const tsRange& place, tsAspect other) {
            if (other == aspect && place.Intersects(reach))
                changed.push_back(aspect == tsAspect::kBorders ? WithCellsBefore(place) : place);
        };
        note(latest_[IndexOf(aspect)], aspect);
        note(block_[IndexOf(aspect)], aspect);
        others_.ForEachIntersecting(reach, note);
        AddOutside(range, std::move(changed), left);
    }
    return left;
}

void tsChangedPlaces::Add(tsAspect aspect, const tsRange& range) {
    if (range.IsEmpty()) return;
    tsRange& latest = latest_[IndexOf(aspect)];
    if (Join(latest, range)) return;
    tsRange& block = block_[IndexOf(aspect)];
    // When columns 1-3 are written row by row, the first cell of row 2 cannot join row 1, which
    // becomes the block; row 2 joins that once row 3 begins. A run that does not fit sends the old
    // block to the index.
    if (!Join(block, latest)) {
        others_.Add(block, aspect);
        block = latest;
    }
    latest = range;
}

tsChangedPlaces tsChangedPlaces::After(const tsSheetChange& change) const {
    // What has changed in cells that a move closes up still counts there.
    const auto* move = std::get_if<tsBlockMove>(&change);
    const tsSheetChange moving = move ? tsBlockMove{move->source, move->destination, {}} : change;
    const auto* insertion = std::get_if<tsInsertion>(&change);
    tsChangedPlaces moved;
    ForEach([&](tsAspect aspect, const tsRange& range) {
        if (StaysIn(aspect, change)) return moved.Add(aspect, range);
        for (const tsRange& part : RangesAfter({range}, moving)) moved.Add(aspect, part);
        if (!insertion || aspect != tsAspect::kLockChanges) return;
        const auto& [axis, first, count] = insertion->lines;
        const int32_t start = range.First(axis);
        // Nothing can begin before the first line.
        const bool has_line_before = start < first || start == 1;
        if (has_line_before && range.Last(axis) >= first)
            moved.Add(aspect, range.WithSpan(axis, start, MovedBound(range.Last(axis), count)));
    });
    return moved;
}
