/*
 * Tells the undo history which cells become locked or hidden through a style, changed style sheets
 * or frozen titles. The first two compare what each part of a range was given with what holds
 * after the change, and note as new just the parts where the lock is new. For a style this has to
 * run while the cells still have their former one; for style sheets it runs once the sheet has the
 * new ones.
 */
#include "sheet/undo/lock_notes.h"

#include <functional>

#include "sheet/content/given_style.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Calls `visit` with what the cells of the range were given: for those that have styles of their own one by
/// one, and for the others with these in between.
void ForEachGivenStyle(const tsTessera& sheet, const tsRange& range,
                       const std::function<void(const tsRange&, const tsCellStyle&)>& visit) {
    sheet.Styles().range_styles.ForEachPart(range, [&](const tsRange& part, const tsCellStyle* style) {
        uint64_t styled_cells = 0;
        for (const auto [position, cell] : sheet.CellsIn(part)) {
            if (!OwnStyleOf(cell)) continue;
            ++styled_cells;
            visit(tsRange::OfCell(position), GetGivenStyle(sheet, position));
        }
        // Where each cell of the part has a style of its own, the range style shows nowhere and is
        // not visited: 6 styled cells out of 6 skip it, 5 out of 6 do not.
        if (styled_cells < CellCount(part)) visit(part, style ? *style : tsCellStyle());
        return false;
    });
}

bool IsLocked(const tsCellStyle& style) {
    return style.locked == tsFlag::kOn || style.hidden == tsFlag::kOn;
}

void NoteNewLocks(tsTessera& sheet, const tsRange& cells) {
    for (const tsAspect aspect : {tsAspect::kLocks, tsAspect::kNewLocks})
        sheet.UndoMgr().NoteChange(aspect, cells);
}

}  // namespace

// Without a style sheet the style resolves against an empty one, so a lock that only the default
// has does not count.
bool LocksCells(const tsDocumentStyles& styles, const tsCellStyle& style) {
    return IsLocked(
        styles.ResolveCellStyle(style, style.style_sheet == kIdNotSet ? tsCellStyle() : styles.default_cell));
}

void NoteLocks(tsTessera& sheet, const tsRange& cells, const tsCellStyle& style) {
    const tsDocumentStyles& styles = sheet.Styles();
    if (!sheet.UndoMgr().HearsOfChanges() || !LocksCells(styles, style)) return;
    sheet.UndoMgr().NoteChange(tsAspect::kLocks, cells);
    ForEachGivenStyle(sheet, cells, [&](const tsRange& part, const tsCellStyle& given) {
        if (!IsLocked(styles.ResolveCellStyle(given, styles.default_cell))) NoteNewLocks(sheet, part);
    });
}

void NoteLocksOfStyleSheets(tsTessera& sheet, const tsDocumentStyles& former) {
    if (!sheet.UndoMgr().HearsOfChanges()) return;
    const tsDocumentStyles& styles = sheet.Styles();
    ForEachGivenStyle(sheet, tsRange::WholeSheet(), [&](const tsRange& part, const tsCellStyle& given) {
        const tsCellStyle then = former.ResolveCellStyle(given, former.default_cell);
        const tsCellStyle now = styles.ResolveCellStyle(given, styles.default_cell);
        // Going from locked to locked and hidden counts as new; keeping the same two flags does
        // not.
        if (IsLocked(now) && (now.locked != then.locked || now.hidden != then.hidden))
            NoteNewLocks(sheet, part);
    });
}

void NoteLocksOfTitles(tsTessera& sheet) {
    for (const Axis axis : kBothAxes) {
        const int32_t count = sheet.Settings().frozen[axis].count;
        if (count > 0) NoteNewLocks(sheet, tsRange::OfLines(axis, 1, count));
    }
}
