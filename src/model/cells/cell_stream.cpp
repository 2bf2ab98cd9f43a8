#include "model/cells/cell_stream.h"

#include "model/cells/cell_empty.h"
#include "model/cells/cell_value.h"
#include "model/formula/formula_cell.h"

std::unique_ptr<tsCellData> ReadCellOfKind(OSType code, tsCellPosition position, VStream& stream) {
    switch (code) {
        case kValueCellCode: return std::make_unique<tsCellValue>(stream);
        case kEmptyCellCode: return std::make_unique<tsCellEmpty>(stream);
        case kFormulaCellCode: return std::make_unique<tsCellFormula>(position, stream);
        // TODO: read the cells that are bound to a variable or a field.
        default: return nullptr;
    }
}
