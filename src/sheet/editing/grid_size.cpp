#include "sheet/editing/grid_size.h"

#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

void ChangeLineCount(tsTessera& sheet, Axis axis, int32_t count) {
    sheet.EndEditing(tsEditEnd::kStore);
    const StUndoSuspension unrecorded(sheet.UndoMgr());
    sheet.SetLineCount(axis, count);
}
