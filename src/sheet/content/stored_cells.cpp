/*
 * Finds out about a sheet's cells and shows its hidden lines by walking what the sheet stores
 * instead of its whole grid.
 */
#include "sheet/content/stored_cells.h"

#include "sheet/content/resize_lines.h"

bool IsRangeEmpty(tsTessera& sheet, const tsRange& range) {
    return sheet.GetValueBounds(range).IsEmpty();
}

std::vector<tsCellPosition> ListFormulaCells(const tsTessera& sheet) {
    std::vector<tsCellPosition> formulas;
    for (const auto [position, cell] : sheet.AllCells()) {
        if (cell->IsFormula()) formulas.push_back(position);
    }
    return formulas;
}

void ShowHiddenLines(tsTessera& sheet, Axis axis, int32_t first) {
    // It outlives the loop, so that the lines shown one after another all fall within one batch.
    const StResizeLines batch(sheet, axis);
    for (const auto [line, stored] : sheet.Lines(axis).GetStoredLines().Between(first, kEndOfSheet)) {
        if (!stored->IsShown()) sheet.ShowLine(axis, line, true, tsFrozenLayout::kLeave);
    }
}
