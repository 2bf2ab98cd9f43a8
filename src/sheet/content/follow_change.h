// Where things are after cells have gone to other positions.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "model/cells/range_list.h"
#include "model/cells/sheet_change.h"

class tsCellData;
class tsTessera;

/// Changes of a sheet, in the order in which they were made.
using tsSheetChanges = std::vector<tsSheetChange>;

/// Where a cell is after these changes. Nothing if it has been deleted.
[[nodiscard]] std::optional<tsCellPosition> PositionAfter(tsCellPosition cell,
                                                          std::span<const tsSheetChange> changes);

/// Where a cell is after these changes or, if it has been deleted, the cell that has taken its place.
[[nodiscard]] tsCellPosition PlaceAfter(tsCellPosition cell, std::span<const tsSheetChange> changes);

/// The lines that are inserted or deleted by a change; null for any other change.
[[nodiscard]] const tsLineSpan* LinesOf(const tsSheetChange& change);

/// Where a column or row is after these changes; 0 if it has been deleted. Line 0, the default, stays.
[[nodiscard]] int32_t LineAfter(Axis axis, int32_t line, std::span<const tsSheetChange> changes);

/// Where these cells are after a change, without those that have been deleted or have come among them.
[[nodiscard]] VCellRangeList RangesAfter(const VCellRangeList& ranges, const tsSheetChange& change);
[[nodiscard]] VCellRangeList RangesAfter(VCellRangeList ranges, std::span<const tsSheetChange> changes);

/// Where these lines are after a change, with lines that have come among them, or to the end of the list that
/// they are. The span is empty if all have been deleted.
[[nodiscard]] tsLineSpan SpanAfter(tsLineSpan lines, const tsSheetChange& change);

/// Where a block of cells is after columns or rows have been inserted or deleted, with those that have come
/// among its own. `change` must be of this kind.
[[nodiscard]] tsRange BlockAfter(const tsRange& block, const tsSheetChange& change);

/// Has a content that is kept outside the sheet follow columns or rows that come or go, as it would at
/// `cell`. Any other change leaves it alone.
void FollowInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell, const tsSheetChange& change);

/// Tells `ranges`, which have `InsertLines` and `DeleteLines`, of columns or rows that have come or gone. New
/// rows of a list are like its last one. Any other change leaves them alone.
template <typename Ranges>
void FollowLines(Ranges& ranges, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
        tsLineSpan lines = insertion->lines;
        if (insertion->list_start != 0 && lines.first > insertion->list_start) --lines.first;
        ranges.InsertLines(lines);
    }
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) ranges.DeleteLines(deletion->lines);
}
/// The same for ranges that know of a linked list without rows.
void FollowLines(tsRangeList& ranges, const tsSheetChange& change);
template <typename Ranges>
void FollowLines(Ranges& ranges, std::span<const tsSheetChange> changes) {
    for (const tsSheetChange& change : changes) FollowLines(ranges, change);
}
