#pragma once

#include <cstdint>
#include <optional>

#include "core/framework.h"
#include "core/saturated.h"
#include "model/cells/range.h"
#include "model/formula/formula_error.h"

/// What the value of a reference's column or row means. The numbers are stored in documents.
enum class tsRefMode : uint8_t {
    kAbsolute = 1,   ///< The column or row itself: `$A`, `$1`.
    kRelative = 2,   ///< Its distance from the formula's own cell: `A`, `1`.
    kBracketed = 3,  ///< The same distance, written as a number: `C[-1]`, `R[2]`.
    kLinkedRow = 4,  ///< `kFirstLinkedRow` or `kLastLinkedRow`: `{1}`, `{N}`.
};

inline constexpr int32_t kFirstLinkedRow = 1;
inline constexpr int32_t kLastLinkedRow = 'N';

/// The rows in which a sheet shows its linked range. `first` is 0 without one, `last` without records.
struct tsLinkedRows {
    int32_t first = 0;
    int32_t last = 0;
    int32_t end = 0;  ///< The last one that awaits a record, or else `last`.

    /// What a range from the first to the last record takes in: notes count also where a record is awaited.
    [[nodiscard]] tsLinkedRows OfRange() const { return {first, end, end}; }

    friend bool operator==(const tsLinkedRows&, const tsLinkedRows&) = default;
};

/// What references into a sheet are checked against.
struct tsSheetExtent {
    tsCellPosition last_cell;
    tsLinkedRows linked_rows;

    friend bool operator==(const tsSheetExtent&, const tsSheetExtent&) = default;
};

/// The column or the row of a reference.
struct tsRefPart {
    int32_t value = 0;
    tsRefMode mode = tsRefMode::kRelative;
    bool dead = false;  ///< What it designated was deleted.

    [[nodiscard]] bool IsOffset() const {
        return mode == tsRefMode::kRelative || mode == tsRefMode::kBracketed;
    }
    /// Whether it is alive and names a column or row by number or by distance.
    [[nodiscard]] bool IsPlain() const { return !dead && (IsOffset() || mode == tsRefMode::kAbsolute); }

    /// The column or row that a plain part designates for a formula in column or row `origin`.
    [[nodiscard]] int32_t Designated(int32_t origin) const {
        return IsOffset() ? Saturated(int64_t{origin} + value) : value;
    }
    /// Makes a plain part designate `target` for a formula in `origin`.
    void Designate(int64_t target, int32_t origin) {
        value = Saturated(IsOffset() ? target - origin : target);
    }
    /// The row that a linked-row part designates; 0 for none.
    [[nodiscard]] int32_t LinkedRow(tsLinkedRows rows) const;

    friend bool operator==(const tsRefPart&, const tsRefPart&) = default;
};

/// A reference to a cell as a formula stores it.
struct tsTokenCellRef {
    tsRefPart column;
    tsRefPart row;

    tsRefPart& operator[](Axis axis) { return axis == Axis::kColumns ? column : row; }
    const tsRefPart& operator[](Axis axis) const { return axis == Axis::kColumns ? column : row; }

    [[nodiscard]] bool IsDead() const { return column.dead || row.dead; }
    [[nodiscard]] bool IsPlain() const { return column.IsPlain() && row.IsPlain(); }
    [[nodiscard]] bool IsLinkedRow() const { return !row.dead && row.mode == tsRefMode::kLinkedRow; }

    /// The cell that a reference of plain parts designates for a formula at `origin`.
    [[nodiscard]] tsCellPosition Designated(tsCellPosition origin) const {
        return {column.Designated(origin.column), row.Designated(origin.row)};
    }
    /// The row it designates for a formula in row `origin`; none when the row is dead or of no known mode.
    [[nodiscard]] std::optional<int32_t> DesignatedRow(int32_t origin, tsLinkedRows linked_rows) const;

    friend bool operator==(const tsTokenCellRef&, const tsTokenCellRef&) = default;
};

/// The cell that a reference designates, or why there is none.
struct tsDecodedReference {
    tsCellPosition cell;
    tsFormulaError error = tsFormulaError::kNone;
};

/// Decodes a reference for a formula at `origin`. An error of the column wins over one of the row.
[[nodiscard]] tsDecodedReference DecodeReference(const tsTokenCellRef& reference, tsCellPosition origin,
                                                 const tsSheetExtent& extent);

[[nodiscard]] inline bool IsReferenceOnSheet(const tsTokenCellRef& reference, tsCellPosition origin,
                                             const tsSheetExtent& extent) {
    return DecodeReference(reference, origin, extent).error == tsFormulaError::kNone;
}
