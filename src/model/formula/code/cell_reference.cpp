#include "model/formula/code/cell_reference.h"

int32_t tsRefPart::LinkedRow(tsLinkedRows rows) const {
    if (value == kFirstLinkedRow) return rows.first;
    return value == kLastLinkedRow ? rows.last : 0;
}

std::optional<int32_t> tsRefPart::DesignatedLine(int32_t origin, tsLinkedRows linked_rows) const {
    if (IsPlain()) return Designated(origin);
    const bool is_linked_row = !dead && mode == tsRefMode::kLinkedRow;
    if (is_linked_row && (value == kFirstLinkedRow || value == kLastLinkedRow)) return LinkedRow(linked_rows);
    return std::nullopt;
}

tsDecodedReference DecodeReference(const tsTokenCellRef& reference, tsCellPosition origin,
                                   const tsSheetExtent& extent) {
    if (!reference.column.IsPlain()) return {.error = tsFormulaError::kInvalidReference};
    const int32_t column = reference.column.Designated(origin.column);
    if (column < 1 || column > extent.last_cell.column) return {.error = tsFormulaError::kOutsideSheet};

    const std::optional<int32_t> row = reference.row.DesignatedLine(origin.row, extent.linked_rows);
    if (!row) return {.error = tsFormulaError::kInvalidReference};
    if (*row < 1 || *row > extent.last_cell.row) return {.error = tsFormulaError::kOutsideSheet};
    return {.cell = {column, *row}};
}
