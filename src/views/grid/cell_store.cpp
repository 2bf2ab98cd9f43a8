/*
 * Finds, stores and removes the cells and data objects of a sparse grid, where only lines that
 * were made exist in memory. Columns own their cells, keyed by row, and their footer object, while
 * a line of either axis owns its own data object. A place with a mark in it leads to a data
 * object, and lookup, storing and purging must all read it the same way. Walks over a range
 * restart from a position at each step, so they hold no iterator that a change could spoil.
 */
#include "views/grid/cell_store.h"

#include <utility>

namespace oldpack {
namespace {

// The cast is unchecked: only lines taken from the column axis may come here.
VCellColumn& AsColumn(VCellLine* stored) {
    return *static_cast<VCellColumn*>(stored);
}

/// The axis whose line holds the object at a place.
Axis OwningAxis(VCellPosition place) {
    // For example {kHeaderMark, 7} belongs to row 7, while {3, 7}, {3, kHeaderMark} and {3,
    // kFooterMark} all belong to column 3.
    return place.column == kHeaderMark ? Axis::kRows : Axis::kColumns;
}

bool IsLineData(VCellPosition place) {
    return place.column == kHeaderMark || place.row == kHeaderMark;
}

}  // namespace

VStoredCell VCellStore::FindCellLeftInRow(VCellPosition from) const {
    const VLineMap<VCellLine>& columns = Columns().GetStoredLines();
    for (auto next = columns.FindPrevious(from.column); next.item; next = columns.FindPrevious(next.line)) {
        if (VCell* cell = AsColumn(next.item).GetCell(from.row)) return {{next.line, from.row}, cell};
    }
    return {};
}

VStoredCell VCellStore::FindCellRightInRow(VCellPosition from) const {
    // No column follows the last one, so the end is ruled out before one is added.
    if (from.column == kEndOfSheet) return {};
    return *CellsIn({from.column + 1, from.row, kEndOfSheet, from.row});
}

VCell* VCellStore::GetLineData(Axis axis, int32_t line) const {
    const VCellLine* stored = Lines(axis).GetStoredLine(line);
    return stored ? stored->GetData() : nullptr;
}

VCell* VCellStore::GetColumnFooterData(int32_t column) const {
    const VCellColumn* stored = GetColumnRecord(column);
    return stored ? stored->GetFooterData() : nullptr;
}

VCell* VCellStore::GetObjectAt(VCellPosition place) const {
    if (IsLineData(place)) return GetLineData(OwningAxis(place), place[OwningAxis(place)]);
    return place.row == kFooterMark ? GetColumnFooterData(place.column) : GetCell(place);
}

std::unique_ptr<VCell> VCellStore::PutObjectAt(VCellPosition place, std::unique_ptr<VCell> object) {
    if (IsLineData(place)) {
        const Axis axis = OwningAxis(place);
        // The line is made even for a null object, so clearing a place can leave an empty line
        // until it is purged.
        return std::exchange(MutableLines(axis).MakeLine(place[axis]).data_, std::move(object));
    }
    VCellColumn& stored = AsColumn(&MutableLines(Axis::kColumns).MakeLine(place.column));
    if (place.row == kFooterMark) return std::exchange(stored.footer_data_, std::move(object));
    return stored.cells_.Put(place.row, std::move(object));
}

void VCellStore::PurgeCell(VCellPosition place) {
    if (const VCell* object = GetObjectAt(place)) {
        // A line that holds something stays.
        if (!object->IsDisposable() || object->HasAttachedViews()) return;
        // The object handed back is dropped here, which deletes it. Its leaving hooks are not
        // called.
        PutObjectAt(place, nullptr);
    }
    PurgeLine(OwningAxis(place), place[OwningAxis(place)]);
}

void VCellStore::InsertStored(Axis axis, int32_t before, int32_t count) {
    MutableLines(axis).InsertStored(before, count);
    if (axis == Axis::kColumns) return;
    // Cells move along with their column, but their rows are keys inside each column and must be
    // shifted there.
    for (auto [column, stored] : Columns().GetStoredLines())
        AsColumn(stored).cells_.InsertLines(before, count);
}

void VCellStore::DeleteStored(Axis axis, int32_t first, int32_t count) {
    if (axis == Axis::kRows) {
        for (auto [column, stored] : Columns().GetStoredLines())
            AsColumn(stored).cells_.DeleteLines(first, count);
    }
    MutableLines(axis).DeleteStored(first, count);
}

// Inlined at each link, or a walk would wait at every step for the answer to get to memory and back.
[[gnu::always_inline]] VStoredCell VCellStore::FindCellFrom(int32_t column, int64_t row,
                                                            const VCellRange& range) const {
    // `after` is exclusive. A step from row 5 passes 6 and searches after 5; the 64 bits let the
    // row go one past the largest without overflow.
    const auto find_in = [&range](const VCellColumn& stored, int32_t line, int64_t after) -> VStoredCell {
        const auto [found, cell] = stored.cells_.FindNext(static_cast<int32_t>(after));
        if (!cell || found > range.bottom) return {};
        return {{line, found}, cell};
    };
    if (column > range.right) return {};
    // Mostly the next cell is in the same column.
    if (const VCellColumn* stored = GetColumnRecord(column)) {
        if (const VStoredCell next = find_in(*stored, column, row - 1); next.cell) return next;
    }
    if (column == range.right) return {};
    // Later columns start again at the top of the range, and columns that are not stored cost
    // nothing.
    for (auto [line, stored] : Columns().GetStoredLines().Between(column + 1, range.right)) {
        if (const VStoredCell next = find_in(AsColumn(stored), line, int64_t{range.top} - 1); next.cell)
            return next;
    }
    return {};
}

}  // namespace oldpack
