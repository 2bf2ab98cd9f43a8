#include "sheet/content/stored_records.h"

#include "model/cells/cell_data.h"

std::vector<tsCellPosition> ListFormulaCells(const tsTessera& sheet) {
    std::vector<tsCellPosition> formulas;
    for (auto [position, cell] : sheet.AllCells()) {
        if (cell->IsFormula()) formulas.push_back(position);
    }
    return formulas;
}

void ShowHiddenRecords(tsTessera& sheet, Axis axis, int32_t first) {
    sheet.SuspendRefresh();
    for (auto [line, record] : sheet.Lines(axis).GetRecords().Between(first, VGridLines::GetCapacity())) {
        if (!record->IsShown()) sheet.SetLineShown(axis, line, true);
    }
    sheet.ResumeRefresh();
    if (!sheet.IsRefreshSuspended()) sheet.LineSizesChanged(axis);
}
