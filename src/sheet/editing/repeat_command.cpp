/*
 * Styles the selection and runs the last repeatable command again. The sheet keeps that command,
 * and `StyleSelection` sets it on each run, repeated or not.
 */
#include "sheet/editing/repeat_command.h"

#include "sheet/area_command.h"
#include "sheet/editing/move_selection.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/locks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

void RepeatLastCommand(tsTessera& sheet) {
    // A copy, as `StyleSelection` takes the style by reference and replaces the sheet's repeat
    // command.
    const tsRepeatCommand repeat = sheet.GetRepeatCommand();
    if (!sheet.IsCommandEnabled(repeat.command)) return;
    switch (repeat.command) {
        case area_command::kMoveCells: MoveBlockToCurrentCell(sheet); break;
        case area_command::kColumnWidth: sheet.SetSelectedLinesSize(Axis::kColumns, repeat.size); break;
        case area_command::kRowHeight: sheet.SetSelectedLinesSize(Axis::kRows, repeat.size); break;
        default:
            // `StyleSelection` does not ask the gate about style sheets itself, so this has to
            // come first. Other commands skip the question.
            if (repeat.command != area_command::kStyleSheet ||
                MayEdit(sheet, tsEditGate(sheet).WhyNotGiveStyleSheet(sheet.GetSelection())))
                StyleSelection(sheet, repeat.command, repeat.style);
    }
}

void StyleSelection(tsTessera& sheet, CommandID command, const tsCellStyle& style) {
    const bool is_look = command == area_command::kStyleSheet;
    const tsCellStyle given = is_look ? tsLocks(sheet).KeepOpen(style) : style;
    sheet.Editor().StoreEntryBeforeLock(given);
    const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr());
    sheet.ApplyStyleToSelection(given);
    sheet.MarkChanged();
    // Keeps `style` rather than `given`, so that a repeat goes through `KeepOpen` again for the
    // selection of that time.
    sheet.SetRepeatCommand({.command = command, .style = style});
}
