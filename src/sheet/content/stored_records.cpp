/*
 * Tests a range for values, lists formula cells and shows hidden lines, from what the sheet holds
 * instead of position by position.
 */
#include "sheet/content/stored_records.h"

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

void ShowHiddenRecords(tsTessera& sheet, Axis axis, int32_t first) {
    const StResizeLines batch(sheet, axis);
    // A line without a record is never met here, so it is left as it is.
    for (const auto [line, record] : sheet.Lines(axis).GetRecords().Between(first, kEndOfSheet)) {
        if (!record->IsShown()) sheet.ShowLine(axis, line, true, tsFrozenLayout::kLeave);
    }
}
