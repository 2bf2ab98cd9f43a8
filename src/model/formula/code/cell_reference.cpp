/*
 * Turns a stored reference into a cell of the sheet, or into an error. DecodeReference settles the
 * column first, then takes the row from DesignatedRow, which handles plain rows and leaves linked
 * ones to LinkedRow.
 */
#include "model/formula/code/cell_reference.h"

int32_t tsRefPart::LinkedRow(tsLinkedRows rows) const {
    if (value == kFirstLinkedRow) return rows.first;
    return value == kLastLinkedRow ? rows.last : 0;
}

std::optional<int32_t> tsTokenCellRef::DesignatedRow(int32_t origin, tsLinkedRows linked_rows) const {
    if (row.IsPlain()) return row.Designated(origin);
    // LinkedRow gives 0 for an unknown value as for a missing row. This test keeps them apart: the
    // first ends as kInvalidReference, the second as kOutsideSheet.
    if (IsLinkedRow() && (row.value == kFirstLinkedRow || row.value == kLastLinkedRow)) {
        return row.LinkedRow(linked_rows);
    }
    return std::nullopt;
}

tsDecodedReference DecodeReference(const tsTokenCellRef& reference, tsCellPosition origin,
                                   const tsSheetExtent& extent) {
    if (!reference.column.IsPlain()) return {.error = tsFormulaError::kInvalidReference};
    const int32_t column = reference.column.Designated(origin.column);
    if (column < 1 || column > extent.last_cell.column) return {.error = tsFormulaError::kOutsideSheet};

    const std::optional<int32_t> row = reference.DesignatedRow(origin.row, extent.linked_rows);
    if (!row) return {.error = tsFormulaError::kInvalidReference};
    if (*row < 1 || *row > extent.last_cell.row) return {.error = tsFormulaError::kOutsideSheet};
    return {.cell = {column, *row}};
}
