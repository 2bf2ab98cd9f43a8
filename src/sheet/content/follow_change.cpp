/*
 * Works out where cells, ranges and lines are after insertions, deletions, reorderings and block
 * moves. Functions that take several changes apply each to the result of the one before, so the
 * changes must come in the order in which they were made. RangesAfter leaves inserted lines out of
 * a range, while SpanAfter and BlockAfter take in those that come inside.
 */
#include "sheet/content/follow_change.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "model/cells/cell_data.h"
#include "model/cells/cell_move.h"
#include "model/sheet_access.h"

namespace {

/// Of lines that have changed places, neighbours stay together.
void AddReordered(const tsRange& range, const tsReordering& change, VCellRangeList& parts) {
    const auto& [axis, reordered, places] = change;
    const tsRange inside = range.Intersection(reordered);
    if (inside.IsEmpty()) return;
    // A range with all the reordered lines has the same lines afterwards, whatever their order, so
    // it stays in one piece.
    const bool has_all_lines =
        inside.First(axis) == reordered.First(axis) && inside.Last(axis) == reordered.Last(axis);
    if (has_all_lines) return parts.push_back(inside);
    std::vector<int32_t> lines;
    // An entry of places is the new offset of the line that had this offset before, both counted
    // from the first reordered line.
    for (int32_t line = inside.First(axis); line <= inside.Last(axis); ++line)
        lines.push_back(reordered.First(axis) + (*places)[line - reordered.First(axis)]);
    std::ranges::sort(lines);
    for (auto first = lines.begin(), next = first; first != lines.end(); first = next) {
        while (next != lines.end() && *next - *first == next - first) ++next;
        parts.push_back(inside.WithSpan(axis, *first, *std::prev(next)));
    }
}

}  // namespace

std::optional<tsCellPosition> PositionAfter(tsCellPosition cell, std::span<const tsSheetChange> changes) {
    std::optional<tsCellPosition> after = cell;
    for (const tsSheetChange& change : changes) {
        if (after) after = PositionAfter(*after, change);
    }
    return after;
}

tsCellPosition PlaceAfter(tsCellPosition cell, std::span<const tsSheetChange> changes) {
    for (const tsSheetChange& change : changes) {
        const tsLineSpan* lines = LinesOf(change);
        if (const auto after = PositionAfter(cell, change)) {
            cell = *after;
        } else if (lines) {
            // The line behind the deletion moves up to its first line: with rows 4 to 6 deleted, a
            // cell of row 5 ends in row 4. A cell lost to a change without lines keeps its
            // position.
            cell[lines->axis] = lines->first;
        }
    }
    return cell;
}

// The pointer leads into the change itself and is valid only as long as that lives.
const tsLineSpan* LinesOf(const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) return &insertion->lines;
    const auto* deletion = std::get_if<tsDeletion>(&change);
    return deletion ? &deletion->lines : nullptr;
}

int32_t LineAfter(Axis axis, int32_t line, std::span<const tsSheetChange> changes) {
    for (const tsSheetChange& change : changes) {
        const tsLineSpan* lines = LinesOf(change);
        // A deleted line has become 0, and this test keeps later insertions from moving it.
        // Reorderings and block moves have no lines here and leave the number alone.
        if (line != 0 && lines && lines->axis == axis)
            line = PositionAfter(tsCellPosition::Along(axis, line, 1), change).value_or(kNoCell)[axis];
    }
    return line;
}

VCellRangeList RangesAfter(const VCellRangeList& ranges, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
        const tsLineSpan& lines = insertion->lines;
        VCellRangeList pushed;
        for (const tsRange& range : ranges)
            pushed.push_back(
                tsRange::Between(CellAfter(range.TopLeft(), lines), CellAfter(range.BottomRight(), lines)));
        // Moving the corners has stretched a range around the new lines, which are now cut out.
        // With two rows inserted at row 5, rows 3 to 6 become 3 to 8, and then 3 to 4 and 7 to 8.
        return Difference(std::move(pushed), {tsRange::OfLines(lines.axis, lines.first, lines.Last())});
    }
    VCellRangeList after;
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        for (tsRange range : ranges) {
            DeleteFromRange(range, deletion->lines);
            if (!range.IsEmpty()) after.push_back(range);
        }
    } else if (const auto* reordering = std::get_if<tsReordering>(&change)) {
        after = Difference(ranges, {reordering->range});
        for (const tsRange& range : ranges) AddReordered(range, *reordering, after);
    } else {
        const auto& move = std::get<tsBlockMove>(change);
        // The cells at all three places have left or been overwritten, so they go first. What a
        // range had of the source then comes back, shifted by the distance between the top left
        // corners.
        after = Difference(ranges, {move.source, move.destination, move.overwritten});
        for (const tsRange& range : ranges) {
            tsRange moved = range.Intersection(move.source);
            moved.Offset(move.destination.left - move.source.left, move.destination.top - move.source.top);
            if (!range.Intersection(move.source).IsEmpty()) after.push_back(moved);
        }
    }
    return after;
}

VCellRangeList RangesAfter(VCellRangeList ranges, std::span<const tsSheetChange> changes) {
    for (const tsSheetChange& change : changes) ranges = RangesAfter(ranges, change);
    return ranges;
}

tsLineSpan SpanAfter(tsLineSpan lines, const tsSheetChange& change) {
    if (!LinesOf(change) || LinesOf(change)->axis != lines.axis) return lines;
    const tsLineSpan& changed = *LinesOf(change);
    if (std::holds_alternative<tsDeletion>(change)) {
        // Zero or less if the spans do not meet. For rows 5 to 9 with 3 to 6 deleted it is 6 - 5 +
        // 1 = 2, so three rows are left, and they start at max(5 - 4, 3) = 3.
        const int32_t common =
            std::min(lines.Last(), changed.Last()) - std::max(lines.first, changed.first) + 1;
        lines.count -= std::max(common, 0);
        if (changed.first < lines.first) lines.first = std::max(lines.first - changed.count, changed.first);
    } else if (changed.first <= lines.first) {
        // Lines that come right at the first one push the whole span on without making it longer.
        lines.first = MovedBound(lines.first, changed.count);
    } else if (changed.first <= lines.Last() || (changed.first == lines.Last() + 1 &&
                                                 std::get<tsInsertion>(change).list_start == lines.first)) {
        // Two rows inserted at row 7 turn rows 5 to 9 into 5 to 11. Inserted at row 10, they do so
        // only if list_start is 5.
        lines.count += changed.count;
    }
    return lines;
}

tsRange BlockAfter(const tsRange& block, const tsSheetChange& change) {
    const Axis axis = LinesOf(change)->axis;
    const int32_t count = block.Last(axis) - block.First(axis) + 1;
    const tsLineSpan lines = SpanAfter({axis, block.First(axis), count}, change);
    return block.WithSpan(axis, lines.first, lines.Last());
}

void FollowLines(tsRangeList& ranges, const tsSheetChange& change) {
    const auto* insertion = std::get_if<tsInsertion>(&change);
    const auto* deletion = std::get_if<tsDeletion>(&change);
    // Has to happen before the deletion, while the ranges still hold these rows. Taking rows in
    // waits, in turn, until they have been inserted.
    if (deletion && deletion->list_start == deletion->lines.first) ranges.LeaveLinkedRows(deletion->lines);
    // The explicit argument selects the template; a plain call would choose this very overload and
    // never end.
    FollowLines<tsRangeList>(ranges, change);
    if (insertion && insertion->list_start == insertion->lines.first)
        ranges.TakeInLinkedRows(insertion->lines);
}

void FollowInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell,
                     const tsSheetChange& change) {
    const auto* insertion = std::get_if<tsInsertion>(&change);
    if (!insertion ||
        insertion->lines.Last() != sheet_access::GetExtent(sheet).last_cell[insertion->lines.axis])
        return content.Follow(sheet, cell, change);
    // A formula would take these for appended lines, which push nothing on. The grid had another end when the
    // content was in it.
    tsInsertion longer = *insertion;
    // Inserts one line too many and deletes it again, which adds up to the real change. For rows 9
    // to 10 at the end of the grid, the content follows an insertion of 9 to 11, at the position
    // it has with the spare row 9 still there, and then the deletion of that row, at its final
    // position.
    ++longer.lines.count;
    const tsDeletion spare{{longer.lines.axis, longer.lines.first, 1}, longer.list_start};
    content.Follow(sheet, PositionBefore(cell, spare), longer);
    content.Follow(sheet, cell, spare);
}
