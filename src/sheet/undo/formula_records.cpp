#include "sheet/undo/formula_records.h"

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/tessera.h"

void tsUndoInvalidateRefsInFormula::Undo(tsTessera& sheet) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell_));
    if (!formula) return;
    formula->SetPendingRevivals(revivals_);
    sheet.Dependencies().NoteRevival(cell_);
}
