/*
 * Carries out what follows a move of the current cell: a command update of the area, then the
 * pane's check, then the loading of the row's record, and last the editor if the settings open it
 * on arrival.
 */
#include "sheet/input/arrival.h"

#include "sheet/events/host_hooks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

bool ArriveAtCurrentCell(tsTessera& sheet) {
    if (tsSheetOwner* area = sheet.GetArea()) area->RequestCommandUpdate();
    // Where the pane allows no editing, the row's record is not loaded either.
    if (!sheet.Editor().CanEditInPane(sheet.GetCurrentPane())) return false;
    sheet.Links().LoadRecordOfRow(sheet.GetCurrentCell().row);
    return !sheet.HostHooks().entry_refused;
}

void CurrentCellMoved(tsTessera& sheet) {
    if (!ArriveAtCurrentCell(sheet)) return;
    tsSheetEditor& editor = sheet.Editor();
    const bool opens = (sheet.Settings().edit_start_actions & edit_start::kArrival) != 0;
    // An input box that is already open is left as it is.
    if (opens && !editor.GetInputBox() && editor.IsCurrentCellEditable()) {
        editor.StartEditingCurrentCell(tsEditStart::kWithContent);
    }
}
