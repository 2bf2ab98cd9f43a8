#include "sheet/editing/grid_size.h"

#include <algorithm>

#include "sheet/content/work_limit.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

void ChangeLineCount(tsTessera& sheet, Axis axis, int32_t count) {
    sheet.EndEditing(tsEditEnd::kStore);
    std::optional<StUndoSuspension> unrecorded;
    const int32_t present = sheet.Lines(axis).GetCount();
    if (sheet.IsCommandRunning()) {
        const bool has_history = sheet.UndoMgr().CanUndo() || sheet.UndoMgr().CanRedo();
        if (!has_history) unrecorded.emplace(sheet.UndoMgr());
    } else if (count < present) {
        // Blank cells that are locked would come back without their lock.
        const tsLineSpan last{axis, count + 1, present - count};
        if (!MayEdit(sheet, tsEditGate(sheet).WhyNotDelete(last))) return;
    }
    sheet.SetLineCount(axis, count);
}

int32_t GetLastUsedLine(const tsTessera& sheet, Axis axis) {
    return sheet.GetContentExtent().value_or(kNoCell)[axis];
}

void RequirePossibleCell(tsCellPosition cell) {
    for (const Axis axis : kBothAxes) RequireDirectly(cell[axis] <= kMostLines, OutsideErrorOf(axis));
}

void GrowGridToHold(tsTessera& sheet, tsCellPosition cell) {
    for (const Axis axis : kBothAxes) {
        if (cell[axis] > sheet.Lines(axis).GetCount()) sheet.SetLineCount(axis, cell[axis]);
    }
}
