#include "sheet/undo/formula_records.h"

#include "model/formula/formula_cell.h"
#include "sheet/tessera.h"

void tsUndoInvalidateRefsInFormula::Undo(tsTessera& sheet) {
    if (tsCellFormula* formula = AsFormula(sheet.GetCellData(cell_))) formula->SetPendingRevivals(revivals_);
}
