/*
 * Turns a kind code into the matching cell object, whose constructor takes its data from the
 * stream.
 */
#include "sheet/links/cell_stream.h"

#include "model/cells/cell_empty.h"
#include "model/cells/cell_value.h"
#include "model/formula/formula_cell.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/cell_variable.h"

std::unique_ptr<tsCellData> ReadCellOfKind(OSType code, tsCellPosition position, VStream& stream) {
    switch (code) {
        case kValueCellCode: return std::make_unique<tsCellValue>(stream);
        case kEmptyCellCode: return std::make_unique<tsCellEmpty>(stream);
        case kFormulaCellCode: return std::make_unique<tsCellFormula>(position, stream);
        case kVariableCellCode: return std::make_unique<tsCellVariable>(stream);
        case kFieldCellCode: return std::make_unique<tsCellField>(stream);
        // An unknown code reads nothing here, so the stream still stands right after the code when
        // the caller gets null.
        default: return nullptr;
    }
}
