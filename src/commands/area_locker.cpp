/*
 * Finds the sheet behind an area reference when a command starts, holds a program's turn on the
 * area while the command runs, and checks the lines and cells that the command names. Each check
 * either hands its argument back, so that it can wrap a value where it is used, or raises an error
 * through the sheet.
 */
#include "commands/area_locker.h"

#include "sheet/gate/edit_gate.h"

namespace {

tsPlugIn& FindAreaWithSheet(uint32_t reference) {
    tsPlugIn* area = tsPlugIn::Find(reference);
    // Raised directly, since there is no sheet yet to raise it through.
    RequireDirectly(area && area->GetSheet(), kErrorNoSuchArea);
    return *area;
}

}  // namespace

tsAreaLocker::tsAreaLocker(uint32_t reference)
    : area_(FindAreaWithSheet(reference)), sheet_(*area_.GetSheet()), turn_(area_, tsActor::kProgram) {
    sheet_.SetError(kErrorNone);
}

int32_t tsAreaLocker::CheckedLine(Axis axis, int32_t line) const {
    Require(AreLinesInGrid(sheet_, axis, line, 1), OutsideErrorOf(axis));
    return line;
}

tsCellPosition tsAreaLocker::CheckedRun(tsCellPosition start, Axis along, int32_t count) const {
    for (const Axis axis : kBothAxes) {
        // Across the run, one line is enough. A run of 3 from row 9 in a grid of 10 rows fails, as
        // 9 + 3 - 1 = 11.
        Require(AreLinesInGrid(sheet_, axis, start[axis], axis == along ? count : 1), OutsideErrorOf(axis));
    }
    return start;
}

tsCellPosition tsAreaLocker::CheckedCellOrEnd(tsCellPosition cell) const {
    for (const Axis axis : kBothAxes) sheet_.CheckLine(axis, cell[axis]);
    return cell;
}

tsCellPosition tsAreaLocker::CheckedUnlinkedCell(tsCellPosition cell) const {
    sheet_.CheckCellBounds(cell);
    RequireEdit(sheet_, tsEditGate(sheet_).WhyNotStore(tsRange::OfCell(cell)));
    return cell;
}

void tsAreaLocker::Refresh() const {
    UpdateCommands();
    sheet_.RequestRedraw();
}
