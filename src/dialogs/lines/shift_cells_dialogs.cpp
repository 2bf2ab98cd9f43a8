/*
 * Preselects "r1" and turns a click on either button into the axis that it stands for.
 */
#include "dialogs/lines/shift_cells_dialogs.h"

bool tsShiftCellsDialog::InitDialog() {
    SetObjectValue("r1", 1);
    SetObjectValue("r2", 0);
    return true;
}

void tsShiftCellsDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "r1") axis_ = Axis::kRows;
    if (name == "r2") axis_ = Axis::kColumns;
}
