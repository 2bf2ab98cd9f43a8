/*
 * Judges edits by what they would do to the linked range and to contents that could end up beneath
 * it. Each question compares the cells or lines of an edit with the linked ones and answers with
 * an obstacle. `MayEdit` then turns that into an error for a program or a message for a person.
 * Sorting also depends on who asks, as a person is refused more than a program.
 */
#include "sheet/editing/edit_gate.h"

#include "model/cells/cell_move.h"
#include "sheet/editing/user_messages.h"
#include "sheet/events/language_errors.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"

namespace {

// Treats whatever is not `kLinkedCells` as a matter of the linked range, so `kNone` has to be
// dealt with before, as in `MayEdit`.
TSLanguageErrorKind ErrorOf(tsObstacle obstacle) {
    return obstacle == tsObstacle::kLinkedCells ? kErrorCellIsLinked : kErrorTouchesLinkedRange;
}

tsObstacle LinkedRowsIf(bool in_the_way) {
    return in_the_way ? tsObstacle::kLinkedRows : tsObstacle::kNone;
}

}  // namespace

tsEditGate::tsEditGate(const tsTessera& sheet) : tsEditGate(sheet, GetAsker(sheet)) {}

bool tsEditGate::HasUncoveredContent(const tsRange& cells,
                                     const std::function<bool(tsCellPosition)>& counts) const {
    for (const auto [position, cell] : sheet_.CellsIn(cells)) {
        // Contents beneath a linked cell do not count: they are out of sight already, so the edit
        // hides nothing more.
        if (IsWorthRecording(sheet_, *static_cast<const tsCellData*>(cell)) &&
            !sheet_.IsLinkedCell(position) && counts(position))
            return true;
    }
    return false;
}

tsObstacle tsEditGate::WhyNotStore(const tsRange& cells) const {
    return sheet_.Links().HasCellsIn(cells) ? tsObstacle::kLinkedCells : tsObstacle::kNone;
}

tsObstacle tsEditGate::WhyNotSort(Axis axis, const tsRange& cells) const {
    const tsRange linked = sheet_.GetLinkedExtent();
    // Only rows are compared here, so cells beside the linked range count too. If it takes up rows
    // 5 to 9, a person cannot sort rows 9 to 12 in any column, but can sort rows 10 to 12.
    if (cells.IsEmpty() || cells.top > linked.bottom || cells.bottom < linked.top) return tsObstacle::kNone;
    if (asker_ == tsAsker::kPerson) return tsObstacle::kLinkedRows;
    // A line that changes places with a linked one would leave its cells beneath that.
    const auto may_vanish = [&](tsCellPosition cell) {
        // Say column 2 is linked in rows 3 to 6. A program's sort of rows 3 to 8 across that
        // column is refused if row 8 has contents in column 2, as they could land in rows 3 to 6.
        return axis == Axis::kRows ? sheet_.IsLinkedColumn(cell.column) : sheet_.IsLinkedRow(cell.row);
    };
    return LinkedRowsIf(sheet_.Links().HasCellsIn(cells) && HasUncoveredContent(cells, may_vanish));
}

tsObstacle tsEditGate::WhyNotMove(const tsBlockMove& move) const {
    const tsCellPosition distance{move.destination.left - move.source.left,
                                  move.destination.top - move.source.top};
    tsRange hiding = sheet_.GetLinkedExtent().Intersection(move.destination);
    if (hiding.IsEmpty()) return tsObstacle::kNone;
    // The contents are still at the source, so the covered part of the destination is shifted back
    // there. For a block that goes from column 1 to column 4, the distance is 3, and a linked
    // column 5 leads to column 2.
    hiding.Offset(-distance.column, -distance.row);
    // The extent is one rectangle, so the target of each cell is checked by itself.
    return LinkedRowsIf(HasUncoveredContent(
        hiding, [&](tsCellPosition cell) { return sheet_.IsLinkedCell(MovedCell(cell, distance)); }));
}

// New lines go in before `first`, so that line alone decides, however many are inserted.
tsObstacle tsEditGate::WhyNotInsert(const tsLineSpan& lines) const {
    return LinkedRowsIf(lines.axis == Axis::kColumns ? sheet_.IsLinkedColumn(lines.first)
                                                     : sheet_.IsLinkedRow(lines.first));
}

tsObstacle tsEditGate::WhyNotDelete(const tsLineSpan& lines) const {
    return LinkedRowsIf(lines.axis == Axis::kColumns ? sheet_.IsLinkedColumn(lines.first)
                                                     : sheet_.Links().CountRowsTakenIn(lines) > 0);
}

tsAsker GetAsker(const tsTessera& sheet) {
    return sheet.IsCommandRunning() ? tsAsker::kProgram : tsAsker::kPerson;
}

bool MayEdit(tsTessera& sheet, tsObstacle obstacle) {
    if (obstacle == tsObstacle::kNone) return true;
    if (GetAsker(sheet) == tsAsker::kProgram) sheet.RaiseError(ErrorOf(obstacle));
    AlertUser(sheet, LanguageErrorText(ErrorOf(obstacle)));
    return false;
}
