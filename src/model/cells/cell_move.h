// The geometry of moving cells.
#pragma once

#include "model/cells/range.h"

/// `cell` moved by so many columns and rows, without overflow.
[[nodiscard]] inline tsCellPosition MovedCell(tsCellPosition cell, tsCellPosition distance) {
    return {MovedBound(cell.column, distance.column), MovedBound(cell.row, distance.row)};
}

/// Where a column or row stands once lines have been inserted.
[[nodiscard]] inline int32_t LineAfter(Axis axis, int32_t line, const tsLineSpan& inserted) {
    return axis == inserted.axis && line >= inserted.first ? MovedBound(line, inserted.count) : line;
}

[[nodiscard]] inline tsCellPosition CellAfter(tsCellPosition cell, const tsLineSpan& inserted) {
    return {LineAfter(Axis::kColumns, cell.column, inserted), LineAfter(Axis::kRows, cell.row, inserted)};
}

/// The axis along which the cells of a shift move.
[[nodiscard]] constexpr Axis ShiftAxisOf(tsMoveKind kind) {
    const bool sideways = kind == tsMoveKind::kDeleteShiftLeft || kind == tsMoveKind::kInsertShiftRight;
    return sideways ? Axis::kColumns : Axis::kRows;
}

/// The cells that a block overruns when it closes the gap of a deletion; none for other moves.
[[nodiscard]] inline tsRange DeletedStrip(const tsRange& source, tsCellPosition destination,
                                          tsMoveKind kind) {
    if (kind != tsMoveKind::kDeleteShiftLeft && kind != tsMoveKind::kDeleteShiftUp) return {};
    const Axis axis = ShiftAxisOf(kind);
    return source.WithSpan(axis, destination[axis], source.First(axis) - 1);
}
