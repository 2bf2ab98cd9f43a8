/*
 * Decides whether an edit may touch cells, and tells of the obstacle if it may not. Each `WhyNot`
 * function tests in order and answers the first obstacle it meets, so the order also decides which
 * message appears. Tests for locks and titles come from `tsLocks` and depend on `is_person_`; some
 * rules on records depend on the wider `IsPersonsAct()`, which also covers the host's menus.
 * `MayEdit` then turns the obstacle into an error or an alert.
 */
#include "sheet/gate/edit_gate.h"

#include <algorithm>

#include "model/cells/cell_move.h"
#include "sheet/gate/user_messages.h"
#include "views/grid/range_joining.h"

namespace {

TSLanguageErrorKind ErrorOf(tsObstacle obstacle) {
    return obstacle == tsObstacle::kLinkedCells ? kErrorCellIsLinked : kErrorTouchesLinkedRange;
}

// `kLockedCells` takes the default, and so would a new obstacle without a case of its own.
tsMessage MessageOf(tsObstacle obstacle) {
    switch (obstacle) {
        case tsObstacle::kLinkedCells: return tsMessage::kCellsShowRecords;
        case tsObstacle::kLinkedRows: return tsMessage::kRowsShowRecords;
        case tsObstacle::kFilledCells: return tsMessage::kLinksWouldCoverCells;
        case tsObstacle::kEndOfList: return tsMessage::kListEndsBefore;
        default: return tsMessage::kCellsAreLocked;
    }
}

tsObstacle ObstacleIf(bool in_the_way, tsObstacle obstacle) {
    return in_the_way ? obstacle : tsObstacle::kNone;
}

}  // namespace

// Linked cells are passed over, as what they show is the host's. `counts` is asked last and sees
// only cells that exist and are filled; `WhyNotSortRecords` needs this, as its test uses the
// cell's data without a check for null.
bool tsEditGate::HasShownContent(const tsRange& cells,
                                 const std::function<bool(tsCellPosition)>& counts) const {
    for (const auto [position, cell] : sheet_.CellsIn(cells)) {
        if (cell->IsFilled(sheet_) && !sheet_.IsLinkedCell(position) && (!counts || counts(position)))
            return true;
    }
    return false;
}

// `Hold` is false for a program, so a program gets `kNone` here whatever the styles say.
tsObstacle tsEditGate::WhyNotChange(const VCellRangeList& cells) const {
    return ObstacleIf(Hold(cells), tsObstacle::kLockedCells);
}

tsObstacle tsEditGate::WhyNotGiveStyleSheet(const VCellRangeList& cells) const {
    // A style sheet that says whether cells are locked says so of the titles too.
    return is_person_ && HasLockedStyle(cells) ? tsObstacle::kLockedCells
                                               : WhyNotChange(WithoutTitles(cells));
}

tsObstacle tsEditGate::WhyNotEnter(const VCellRangeList& cells) const {
    // This also lets in an action from the host's menus. For that, the tests on records hold,
    // while `WhyNotChange` at the end answers `kNone` if the locks do not.
    if (!IsPersonsAct()) return tsObstacle::kNone;
    for (const tsRange& range : cells) {
        if (const tsObstacle obstacle = WhyNotReachOver(range); obstacle != tsObstacle::kNone)
            return obstacle;
    }
    // Where a record is awaited, the host has no place yet for what would be entered.
    const tsRange linked = sheet_.GetLinkedExtent();
    // With linked rows 2 to 10 and the last record in row 6, rows 7 to 10 are waiting. With the
    // last record in row 10, the span would be 11 to 10, which has no rows.
    const tsRange waiting = linked.WithSpan(Axis::kRows, sheet_.GetRecordRows().Last() + 1, linked.bottom);
    const bool would_lose = !linked.IsEmpty() && std::ranges::any_of(cells, [&](const tsRange& range) {
        return sheet_.HasLinkedCellsIn(range.Intersection(waiting));
    });
    return would_lose ? tsObstacle::kLinkedCells : WhyNotChange(cells);
}

// With the last record in row 6, an entry over rows 5 to 8 of a linked column is refused. One over
// rows 7 to 8 passes, since no row of it is a record's.
tsObstacle tsEditGate::WhyNotReachOver(const tsRange& cells) const {
    const int32_t last_record = sheet_.GetRecordRows().Last();
    // What lands there looks like more records, and stands where a total did.
    return ObstacleIf(IsPersonsAct() && cells.bottom > last_record &&
                          sheet_.HasLinkedCellsIn(cells.WithSpan(Axis::kRows, cells.top, last_record)),
                      tsObstacle::kEndOfList);
}

tsObstacle tsEditGate::WhyNotStore(const tsRange& cells) const {
    if (sheet_.HasLinkedCellsIn(cells)) return tsObstacle::kLinkedCells;
    // A single cell is its own bottom right corner, so `WhyNotGrowTo` asks for its lock below, and
    // asking here would do so twice. A larger range needs both: its corner may lie beyond the
    // grid, where the range's own test does not look.
    if (!is_person_) return tsObstacle::kNone;
    // An Undo asks for each of its cells.
    const tsObstacle obstacle = cells.IsSingleCell() ? tsObstacle::kNone : WhyNotChange({cells});
    return obstacle == tsObstacle::kNone ? WhyNotGrowTo(cells.BottomRight()) : obstacle;
}

tsObstacle tsEditGate::WhyNotGrowTo(tsCellPosition cell) const {
    // Asked for alone: of a range, only the part within the grid counts.
    return cell.IsCell() ? WhyNotChange({tsRange::OfCell(cell)}) : tsObstacle::kNone;
}

tsObstacle tsEditGate::WhyNotSort(const tsRange& cells) const {
    if (cells.IsEmpty()) return tsObstacle::kNone;
    const tsRange linked = sheet_.GetLinkedExtent();
    // Only rows are compared, so a block beside the linked columns meets the records too. That
    // alone stops a person; a program is stopped only if the block has linked cells and contents
    // of its own.
    const bool meets_records = cells.top <= linked.bottom && cells.bottom >= linked.top;
    if (IsPersonsAct()) return meets_records ? tsObstacle::kLinkedRows : WhyNotChange({cells});
    // The records would stay, and what stands beside them would not.
    return ObstacleIf(meets_records && sheet_.HasLinkedCellsIn(cells) && HasShownContent(cells),
                      tsObstacle::kLinkedRows);
}

tsObstacle tsEditGate::WhyNotSortRecords(bool are_elements) const {
    const tsRange linked = sheet_.GetLinkedExtent();
    if (linked.IsEmpty()) return tsObstacle::kNone;
    // A program may have put formulas beside its records, which go by their rows.
    const auto counts = [&](tsCellPosition cell) {
        // For a person all contents beside the list count, for a program all but formulas.
        return is_person_ || !sheet_.GetCellData(cell)->IsFormula();
    };
    const tsRange rows = tsRange::OfLines(Axis::kRows, linked.top, linked.bottom);
    const tsCellPosition edited = sheet_.GetEditedCell();
    // A cell in edit in these rows stops the sort even if nothing is stored in it yet, unless it
    // shows the host's data.
    const bool has_entry = rows.Contains(edited) && !sheet_.ShowsHostData(edited);
    if (has_entry || HasShownContent(rows, counts)) return tsObstacle::kLinkedRows;
    const bool would_part = are_elements ? HasLockedElements(linked) : HasLockedRecords(linked);
    return ObstacleIf(is_person_ && would_part, tsObstacle::kLockedCells);
}

// Each column is compared by itself: one that is locked from top to bottom guards the same cells
// after a sort. `kNotSet` in the common style means that its cells differ.
bool tsEditGate::HasLockedRecords(const tsRange& list) const {
    for (int32_t column = list.left; column <= list.right; ++column) {
        const tsCellStyle common = sheet_.GetCommonStyle({list.WithSpan(Axis::kColumns, column, column)});
        if (common.locked == tsFlag::kNotSet || common.hidden == tsFlag::kNotSet) return true;
    }
    return false;
}

bool tsEditGate::HasLockedElements(const tsRange& list) const {
    const tsDocumentStyles& styles = sheet_.Styles();
    std::vector<tsRange> parts;
    styles.range_styles.ForEachPart(list, [&](const tsRange& part, const tsCellStyle* style) {
        // A part without a range style has a null `style`, and then the default style alone
        // decides.
        if (IsLocked(styles.ResolveCellStyle(style ? *style : tsCellStyle(), styles.default_cell)))
            parts.push_back(part);
        return false;
    });
    const VCellRangeList locked = JoinRanges(parts);
    // Each locked part is stretched over all rows of the list, and what no locked part covers is
    // left. In a list of rows 2 to 10, a lock on rows 2 to 5 of a column leaves 6 to 10, so the
    // answer is true. The parts are joined first, so two that together fill the column leave
    // nothing.
    return std::ranges::any_of(locked, [&](const tsRange& part) {
        return !Difference({part.WithSpan(Axis::kRows, list.top, list.bottom)}, locked).empty();
    });
}

tsObstacle tsEditGate::WhyNotMove(const tsBlockMove& move) const {
    const tsRange linked = sheet_.GetLinkedExtent();
    if (IsPersonsAct()) {
        VCellRangeList touched;
        for (const tsRange& range : {move.source, move.destination, move.overwritten}) {
            if (!range.IsEmpty()) touched.push_back(range);
        }
        const auto has_records = [&](const tsRange& range) { return sheet_.HasLinkedCellsIn(range); };
        const auto parts_rows = [&] {
            // The source's rows that run beside the records: rows 1 to 4 with linked rows 3 to 10
            // give 3 to 4. If they do not meet, the first row comes after the last and the range
            // is empty.
            const tsRange beside = move.source.WithSpan(Axis::kRows, std::max(move.source.top, linked.top),
                                                        std::min(move.source.bottom, linked.bottom));
            return !beside.IsEmpty() && HasShownContent(beside);
        };
        if (std::ranges::any_of(touched, has_records) || (move.shift == Axis::kRows && parts_rows()))
            return tsObstacle::kLinkedRows;
        if (const tsObstacle obstacle = WhyNotChange(touched); obstacle != tsObstacle::kNone) return obstacle;
    }
    // Nothing must come to lie beneath linked cells.
    const tsCellPosition distance{move.destination.left - move.source.left,
                                  move.destination.top - move.source.top};
    // The linked area where the block would land is carried back to the cells that would land
    // there. If a block moves from row 2 to row 12, linked rows 15 to 20 stand for its rows 5 to
    // 10. This test binds programs too.
    tsRange hiding = linked.Intersection(move.destination);
    if (hiding.IsEmpty()) return tsObstacle::kNone;
    hiding.Offset(-distance.column, -distance.row);
    // The extent alone does not decide: a cell vanishes only if the very place it moves to is
    // linked.
    const auto vanishes = [&](tsCellPosition cell) { return sheet_.IsLinkedCell(MovedCell(cell, distance)); };
    return ObstacleIf(HasShownContent(hiding, vanishes), tsObstacle::kLinkedRows);
}

tsObstacle tsEditGate::WhyNotInsert(const tsLineSpan& lines) const {
    const tsRange linked = sheet_.GetLinkedExtent();
    // The records would stay in their rows, and what stands beside them would not. Before the first one, all
    // of it moves.
    if (lines.axis == Axis::kRows && lines.first > linked.top && lines.first <= linked.bottom)
        return tsObstacle::kLinkedRows;
    // With two title rows, a person may insert before row 3 but not before row 1 or 2.
    return ObstacleIf(is_person_ && lines.first <= CountTitleLines(lines.axis), tsObstacle::kLockedCells);
}

tsObstacle tsEditGate::WhyNotDelete(const tsLineSpan& lines) const {
    // The host still has the records, which would take the next rows.
    const tsLineSpan records = sheet_.GetRecordRows();
    // The spans overlap if the later start is not after the earlier end: rows 5 to 7 and records
    // in 2 to 5 meet in row 5. Linked rows that still await a record do not count.
    if (lines.axis == Axis::kRows &&
        std::max(lines.first, records.first) <= std::min(lines.Last(), records.Last()))
        return tsObstacle::kLinkedRows;
    return WhyNotTakeAway(lines.axis, tsRange::OfLines(lines.axis, lines.first, lines.Last()));
}

tsObstacle tsEditGate::WhyNotTakeAway(Axis axis, const tsRange& cells) const {
    if (!is_person_) return tsObstacle::kNone;
    // Blank cells among the titles of the other axis are no reason to keep a line.
    const tsRange titles = cells.Intersection(cells.WithSpan(Across(axis), 1, CountTitleLines(Across(axis))));
    // The styles are asked without `Hold`, since a whole column crosses the title rows and `Hold`
    // would refuse it even where these are blank.
    return ObstacleIf(
        cells.First(axis) <= CountTitleLines(axis) || HasShownContent(titles) || HasLockedStyle({cells}),
        tsObstacle::kLockedCells);
}

tsObstacle tsEditGate::WhyNotLink(const tsRange& cells) const {
    if (!is_person_) return tsObstacle::kNone;
    return HasShownContent(cells) ? tsObstacle::kFilledCells : WhyNotChange({cells});
}

// Linked cells below the last record only await one, and are none.
bool tsEditGate::IsRecord(tsCellPosition cell) const {
    return sheet_.IsLinkedCell(cell) && cell.row <= sheet_.GetRecordRows().Last();
}

bool MayEdit(tsTessera& sheet, tsObstacle obstacle) {
    if (obstacle == tsObstacle::kNone) return true;
    // `RequireEdit` drops the answer, so for a program this error is all that stops the command.
    if (!sheet.Turn().IsPersonTold()) sheet.RaiseError(ErrorOf(obstacle));
    std::wstring text = MessageText(MessageOf(obstacle));
    // The number of records is put right after the text, so this message must end where a number
    // can follow.
    if (obstacle == tsObstacle::kEndOfList) text += std::to_wstring(sheet.GetRecordRows().count);
    AlertUser(sheet, text);
    return false;
}
