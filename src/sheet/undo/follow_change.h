// How what undo records keep goes along with a change of the sheet's structure that left no record.
#pragma once

#include <optional>
#include <vector>

#include "model/formula/reference_adjustment.h"
#include "sheet/undo/list_growth.h"
#include "sheet/undo/undo.h"

class tsCellData;
class tsTessera;

/// Where the lists were before the changes.
[[nodiscard]] tsListPlaces PlacesBefore(const tsListPlaces& lists, const tsSheetChanges& changes);

/// What gives the lists back the rows that they had before they have grown so.
[[nodiscard]] tsSheetChanges TakeBack(const tsListGrowth& growth, tsListPlaces lists);

/// What the changes would have been before the lists have grown so: in parts, where cells have crossed rows
/// that have come or gone since. What has gone to a new row would have gone on to where that row's own cells
/// have gone, or is lost if lines have been sorted. Nothing if new rows themselves have come or gone, or if
/// their cells have gone over older ones. `lists` are where they are after all of the changes.
[[nodiscard]] std::optional<tsSheetChanges> ChangesBefore(const tsSheetChanges& changes, tsListPlaces lists,
                                                          const tsListGrowth& growth);

/// Whether some of its lines have gone.
[[nodiscard]] bool LosesLines(const tsReordering& sort);

/// Where a column or row is then; 0 for one that has gone. Line 0, the default, stays.
[[nodiscard]] int32_t LineAfter(Axis axis, int32_t line, const tsSheetChange& change);

/// Where these cells are then, without those that have gone or have come among them.
[[nodiscard]] VCellRangeList RangesAfter(const VCellRangeList& ranges, const tsSheetChange& change);

/// Those that the change takes elsewhere, or that others come over.
[[nodiscard]] VCellRangeList CellsMovedBy(const tsSheetChange& change);

/// For a selection, which grows with what comes into it. A range that has gone stays where it was.
void FollowInSelection(VCellRangeList& ranges, const tsSheetChange& change);

/// For the content of the cell that is at `cell` then.
void FollowInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell, const tsSheetChange& change);

/// For the references of a formula at `cell`, which goes along: to `kNoCell` when it has gone.
void FollowInReferences(tsTessera& sheet, tsReferenceList& references, tsCellPosition& cell,
                        const tsSheetChange& change);

/// For what follows lines by itself, and no block of cells.
template <typename Ranges>
void FollowLines(Ranges& ranges, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) ranges.InsertLines(insertion->lines);
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) ranges.DeleteLines(deletion->lines);
}

[[nodiscard]] tsMoveKind KindOf(const tsBlockMove& move);

/// A move that has followed a change, and what that would have been without the move.
struct tsFollowingMove {
    tsBlockMove move;
    tsSheetChanges beyond;
};

/// For a move that an undo record makes and takes back. The change came before it, or after it for one that
/// is undone next. Nothing if what changes lies in the way, so that nobody can tell what it would have been.
[[nodiscard]] std::optional<tsFollowingMove> MoveAfter(const tsBlockMove& move, const tsSheetChange& change,
                                                       tsWay way);

/// Adds one that comes after the others. Blocks that go side by side become one: each would part what comes
/// across it on the way through older steps.
void AddChange(tsSheetChanges& changes, const tsSheetChange& change);

/// The same for a block, or the parts of one. They become as many as the change leaves whole or takes along,
/// so that it would have been the same without them. Each runs over none that comes later. Nothing if some
/// have lost the place to which they go when the record runs `way`.
[[nodiscard]] std::optional<std::vector<tsBlockMove>> PartsAfter(const std::vector<tsBlockMove>& parts,
                                                                 const tsSheetChange& change, tsWay way);

/// The parts of a block that move one after the other, as one move: a range goes along though its ends are in
/// different parts. Any other changes stay as they are.
[[nodiscard]] tsSheetChanges InOne(tsSheetChanges parts);

/// Takes out of the parts what comes from these places or has gone there. Nothing, and they stay as they are,
/// if the others would not come back without it.
[[nodiscard]] std::optional<std::vector<tsBlockMove>> TakePart(std::vector<tsBlockMove>& parts,
                                                               const VCellRangeList& places);

// A change beside lines that an undo record takes away and brings back. Each can come first.

/// Null where lines neither come nor go.
[[nodiscard]] const tsLineSpan* LinesOf(const tsSheetChange& change);
/// What gives a list as many rows, at its end.
[[nodiscard]] tsSheetChange ResizeOf(const tsLineSpan& list, int32_t count);
/// Where the lines are once it has been made while they are there. What comes among them is one of them.
[[nodiscard]] tsLineSpan SpanAfter(tsLineSpan lines, const tsSheetChange& change);
/// The same for the columns or rows of a block.
[[nodiscard]] tsRange BlockAfter(const tsRange& block, const tsSheetChange& change);
/// What it would have been with these lines, which were not there. They come back before the same line.
[[nodiscard]] tsSheetChanges WithLines(const tsSheetChange& change, const tsLineSpan& absent);
/// What it would have been without these lines, which were there. Nothing for cells that move in them.
[[nodiscard]] std::optional<tsSheetChanges> WithoutLines(const tsSheetChange& change,
                                                         const tsLineSpan& present);
/// For each line in a sorted range its new place, once `count` others have come before `first`, which stay.
/// All count from 0.
[[nodiscard]] std::vector<int32_t> PlacesAround(const std::vector<int32_t>& places, int32_t first,
                                                int32_t count);
