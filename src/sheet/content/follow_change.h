// Where things are after cells have gone to other positions.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "model/cells/sheet_change.h"

class tsCellData;
class tsTessera;

/// One after the other.
using tsSheetChanges = std::vector<tsSheetChange>;

/// Where a cell is then. Nothing for one that has been deleted.
[[nodiscard]] std::optional<tsCellPosition> PositionAfter(tsCellPosition cell,
                                                          std::span<const tsSheetChange> changes);

/// The same, but for a cell that has been deleted the one that has come there.
[[nodiscard]] tsCellPosition PlaceAfter(tsCellPosition cell, std::span<const tsSheetChange> changes);

/// Null where lines neither come nor go.
[[nodiscard]] const tsLineSpan* LinesOf(const tsSheetChange& change);

/// Where a column or row is then; 0 for one that has gone. Line 0, the default, stays.
[[nodiscard]] int32_t LineAfter(Axis axis, int32_t line, std::span<const tsSheetChange> changes);

/// Where these cells are then, without those that have gone or have come among them.
[[nodiscard]] VCellRangeList RangesAfter(const VCellRangeList& ranges, const tsSheetChange& change);
[[nodiscard]] VCellRangeList RangesAfter(VCellRangeList ranges, std::span<const tsSheetChange> changes);

/// The same for lines, with those that have come among them, or to the end of the list that they are.
[[nodiscard]] tsLineSpan SpanAfter(tsLineSpan lines, const tsSheetChange& change);

/// The same for the columns or rows of a block, where lines come or go.
[[nodiscard]] tsRange BlockAfter(const tsRange& block, const tsSheetChange& change);

/// For a content that is kept elsewhere, and belongs to the cell that is at `cell` then. Only lines count.
void FollowInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell, const tsSheetChange& change);

/// For what follows lines by itself, and no block of cells. New rows of a list are like its last one.
template <typename Ranges>
void FollowLines(Ranges& ranges, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
        tsLineSpan lines = insertion->lines;
        if (insertion->list_start != 0 && lines.first > insertion->list_start) --lines.first;
        ranges.InsertLines(lines);
    }
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) ranges.DeleteLines(deletion->lines);
}
template <typename Ranges>
void FollowLines(Ranges& ranges, std::span<const tsSheetChange> changes) {
    for (const tsSheetChange& change : changes) FollowLines(ranges, change);
}
