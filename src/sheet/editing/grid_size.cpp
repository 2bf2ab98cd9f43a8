#include "sheet/editing/grid_size.h"

#include <algorithm>

#include "sheet/content/open_document.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/links/rows_in_use.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/former_list.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Without a step. The history gives the rows back to the steps that need them.
void CutRows(tsTessera& sheet, int32_t count) {
    const tsListGrowth growth(kGridRows, count - sheet.GetRowCount());
    const StUndoSuspension unrecorded(sheet.UndoMgr());
    sheet.UndoMgr().FollowList(growth, [&] { sheet.SetRowCount(count); });
}

[[nodiscard]] bool HasListBelow(const tsTessera& sheet, int32_t row) {
    return std::ranges::any_of(sheet.Links().GetLists(),
                               [&](const tsListRows& list) { return list.rows.Last() > row; });
}

/// For a program that answers an Undo or a Redo with this. A step of its own would end the other one's
/// history.
void CutLinesAfterStep(tsTessera& sheet, Axis axis, int32_t count) {
    const int32_t present = sheet.Lines(axis).GetCount();
    const bool are_idle = axis == Axis::kRows && count < present && !HasListBelow(sheet, count) &&
                          CountRowsInUse(sheet, {axis, count + 1, present - count}, 0) == 0;
    are_idle ? CutRows(sheet, count) : sheet.SetLineCount(axis, count);
}

}  // namespace

void ChangeLineCount(tsTessera& sheet, Axis axis, int32_t count) {
    sheet.EndEditing(tsEditEnd::kStore);
    std::optional<StUndoSuspension> unrecorded;
    const int32_t present = sheet.Lines(axis).GetCount();
    if (count < present && sheet.UndoMgr().IsRunning()) {
        // The grid may have other rows for as long as a step runs, and the last ones may not be the last.
        return sheet.UndoMgr().CallAfterStep([&sheet, axis, count, document = tsOpenDocument(sheet)] {
            if (document.IsStillOpen()) CutLinesAfterStep(sheet, axis, count);
        });
    }
    if (sheet.IsCommandRunning()) {
        const bool has_history = sheet.UndoMgr().CanUndo() || sheet.UndoMgr().CanRedo();
        if (!has_history) unrecorded.emplace(sheet.UndoMgr());
    } else if (count < present) {
        // Blank cells that are locked would come back without their lock.
        const tsLineSpan last{axis, count + 1, present - count};
        if (!MayEdit(sheet, tsEditGate(sheet).WhyNotDelete(last))) return;
    }
    // In the midst of a step, that would have to be parted.
    const bool is_unrecorded_cut = axis == Axis::kRows && count < present && sheet.UndoMgr().IsSuspended() &&
                                   !sheet.UndoMgr().IsInStep() && !HasListBelow(sheet, count);
    is_unrecorded_cut ? CutRows(sheet, count) : sheet.SetLineCount(axis, count);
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
