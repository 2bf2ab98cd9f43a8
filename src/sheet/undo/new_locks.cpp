/*
 * Notes for the undo history where locks change, where cells are locked or hidden, and where that
 * is new. The entry points for styles and style sheets hand a test of the given style to one walk
 * over the range, which splits each part into the cells that pass and those that do not. NoteLocks
 * reads the former styles from the sheet, so it has to come before the cells get the new one,
 * while NoteLocksOfStyleSheets expects the new style sheets in place.
 */
#include "sheet/undo/new_locks.h"

#include <functional>
#include <span>
#include <vector>

#include "sheet/content/given_style.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

bool IsLocked(const tsCellStyle& style) {
    return style.locked == tsFlag::kOn || style.hidden == tsFlag::kOn;
}

void NoteNewLocks(tsTessera& sheet, const tsRange& cells) {
    // The gaps that NoteNewLocksBetween finds between neighbouring cells come out empty, and are
    // not to reach the history.
    if (cells.IsEmpty()) return;
    for (const tsAspect aspect : {tsAspect::kLocks, tsAspect::kNewLocks})
        sheet.UndoMgr().NoteChange(aspect, cells);
}

/// Notes a range without some of its cells, which come column by column.
void NoteNewLocksBetween(tsTessera& sheet, const tsRange& range, std::span<const tsCellPosition> others) {
    // In columns 1 to 4 and rows 1 to 5 with only column 2, row 3 left out, this notes column 1,
    // then rows 1 to 2 and 4 to 5 of column 2, then columns 3 to 4. Were a cell of column 3 to
    // come before one of column 2, the span up to column 2 would take in the cell to be left out.
    int32_t next_column = range.left;
    for (auto other = others.begin(); other != others.end();) {
        const int32_t column = other->column;
        NoteNewLocks(sheet, range.WithSpan(Axis::kColumns, next_column, column - 1));
        int32_t next_row = range.top;
        for (; other != others.end() && other->column == column; ++other) {
            NoteNewLocks(sheet, {column, next_row, column, other->row - 1});
            next_row = other->row + 1;
        }
        NoteNewLocks(sheet, {column, next_row, column, range.bottom});
        next_column = column + 1;
    }
    NoteNewLocks(sheet, range.WithSpan(Axis::kColumns, next_column, range.right));
}

/// Notes those cells of the range of which the given style passes the test, and no other: a lock that is not
/// new must keep nobody from an Undo.
void NoteNewLocks(tsTessera& sheet, const tsRange& range,
                  const std::function<bool(const tsCellStyle&)>& is_new) {
    sheet.Styles().range_styles.ForEachPart(range, [&](const tsRange& part, const tsCellStyle* style) {
        // Cells without a style of their own share the answer for the range style, so only those
        // that answer otherwise need listing.
        const bool are_most_new = is_new(style ? *style : tsCellStyle());
        std::vector<tsCellPosition> others;
        for (const auto [position, cell] : sheet.CellsIn(part)) {
            if (OwnStyleOf(cell) && is_new(GetGivenStyle(sheet, position)) != are_most_new)
                others.push_back(position);
        }
        if (are_most_new) {
            NoteNewLocksBetween(sheet, part, others);
        } else {
            for (const tsCellPosition cell : others) NoteNewLocks(sheet, tsRange::OfCell(cell));
        }
        return false;
    });
}

}  // namespace

tsCellStyle LocksIn(const tsDocumentStyles& styles, const tsCellStyle& style) {
    const tsCellStyle given =
        styles.ResolveCellStyle(style, style.style_sheet == kIdNotSet ? tsCellStyle() : styles.default_cell);
    // Just the two flags are kept, so that NoteLocks can tell by an empty result that the style
    // leaves locks alone.
    return {.locked = given.locked, .hidden = given.hidden};
}

bool LocksCells(const tsDocumentStyles& styles, const tsCellStyle& style) {
    return IsLocked(LocksIn(styles, style));
}

void NoteLocks(tsTessera& sheet, const tsRange& cells, const tsCellStyle& style) {
    const tsDocumentStyles& styles = sheet.Styles();
    if (!sheet.UndoMgr().HearsOfChanges()) return;
    const tsCellStyle locks = LocksIn(styles, style);
    if (CellStyleIsEmpty(locks)) return;
    // Comes before the test for a lock, since a style that opens cells changes their locks too.
    sheet.UndoMgr().NoteChange(tsAspect::kLockChanges, cells);
    if (!IsLocked(locks)) return;
    sheet.UndoMgr().NoteChange(tsAspect::kLocks, cells);
    // Cells that are locked or hidden already drop out here, though the note for kLocks has them
    // all.
    NoteNewLocks(sheet, cells, [&](const tsCellStyle& given) {
        return !IsLocked(styles.ResolveCellStyle(given, styles.default_cell));
    });
}

void NoteLocksOfStyleSheets(tsTessera& sheet, const tsDocumentStyles& former) {
    if (!sheet.UndoMgr().HearsOfChanges()) return;
    const tsDocumentStyles& styles = sheet.Styles();
    NoteNewLocks(sheet, tsRange::WholeSheet(), [&](const tsCellStyle& given) {
        const tsCellStyle then = former.ResolveCellStyle(given, former.default_cell);
        const tsCellStyle now = styles.ResolveCellStyle(given, styles.default_cell);
        return IsLocked(now) && (now.locked != then.locked || now.hidden != then.hidden);
    });
}

void NoteLocksOfTitles(tsTessera& sheet) {
    for (const Axis axis : kBothAxes) {
        const int32_t count = sheet.Settings().frozen[axis].count;
        if (count > 0) NoteNewLocks(sheet, tsRange::OfLines(axis, 1, count));
    }
}
