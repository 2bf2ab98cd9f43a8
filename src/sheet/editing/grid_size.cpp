#include "sheet/editing/grid_size.h"

#include "sheet/content/work_limit.h"
#include "sheet/tessera.h"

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
