/*
 * Finds how far a sheet is in use, and checks and enlarges its grid for a cell that needs room.
 */
#include "sheet/editing/grid_size.h"

#include <algorithm>

#include "model/cells/cell_names.h"
#include "sheet/content/work_limit.h"
#include "sheet/tessera.h"

int32_t GetLastUsedLine(const tsTessera& sheet, Axis axis) {
    int32_t last = sheet.GetContentExtent().value_or(kNoCell)[axis];
    // Formulas may read a named cell that is still blank.
    for (const tsCellName& name : sheet.CellNames().GetNamesIn({sheet.ClipToGrid(tsRange::WholeSheet())}))
        last = std::max(last, name.cell[axis]);
    return last;
}

void RequirePossibleCell(tsCellPosition cell) {
    for (const Axis axis : kBothAxes) RequireDirectly(cell[axis] <= kMostLines, OutsideErrorOf(axis));
}

void GrowGridToHold(tsTessera& sheet, tsCellPosition cell) {
    for (const Axis axis : kBothAxes) {
        // The grid only grows here: with 10 rows, a cell in row 12 sets the count to 12, and one
        // in row 8 changes nothing.
        if (cell[axis] > sheet.Lines(axis).GetCount()) sheet.SetLineCount(axis, cell[axis]);
    }
}
