#pragma once

#include <vector>

#include "views/grid/cell_position.h"

namespace oldpack {

struct VCellRange;

/// Ranges that `AddToRangeList` and `RemoveFromRangeList` keep disjoint.
using VCellRangeList = std::vector<VCellRange>;

/// A rectangle of cells. The bounds are inclusive and counted from 1; a `right` or `bottom` of
/// `kEndOfSheet` reaches the end of the sheet, and keeps doing so when the range is moved.
struct VCellRange {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;

    [[nodiscard]] static constexpr VCellRange WholeSheet() { return {1, 1, kEndOfSheet, kEndOfSheet}; }
    [[nodiscard]] static constexpr VCellRange OfCell(VCellPosition cell) {
        return {cell.column, cell.row, cell.column, cell.row};
    }
    /// The whole columns or whole rows `first` to `last`.
    [[nodiscard]] static constexpr VCellRange OfLines(Axis axis, int32_t first, int32_t last) {
        return WholeSheet().WithSpan(axis, first, last);
    }
    /// The block that has the two cells at opposite corners.
    [[nodiscard]] static VCellRange Between(VCellPosition corner, VCellPosition opposite);

    constexpr void Set(int32_t new_left, int32_t new_top, int32_t new_right, int32_t new_bottom) {
        *this = {new_left, new_top, new_right, new_bottom};
    }

    constexpr int32_t& First(Axis axis) { return axis == Axis::kColumns ? left : top; }
    constexpr int32_t& Last(Axis axis) { return axis == Axis::kColumns ? right : bottom; }
    [[nodiscard]] constexpr int32_t First(Axis axis) const { return axis == Axis::kColumns ? left : top; }
    [[nodiscard]] constexpr int32_t Last(Axis axis) const { return axis == Axis::kColumns ? right : bottom; }
    [[nodiscard]] constexpr VCellPosition TopLeft() const { return {left, top}; }
    [[nodiscard]] constexpr VCellPosition BottomRight() const { return {right, bottom}; }

    /// A copy with other bounds on one axis.
    [[nodiscard]] constexpr VCellRange WithSpan(Axis axis, int32_t first, int32_t last) const {
        VCellRange range = *this;
        range.First(axis) = first;
        range.Last(axis) = last;
        return range;
    }

    [[nodiscard]] constexpr bool IsEmpty() const {
        return right == 0 || bottom == 0 || right < left || bottom < top;
    }
    [[nodiscard]] constexpr bool IsSingleCell() const { return left == right && top == bottom; }
    [[nodiscard]] constexpr bool IsWholeSheet() const { return *this == WholeSheet(); }
    /// Whether the range is made of whole columns (`Axis::kColumns`) or of whole rows.
    [[nodiscard]] constexpr bool IsWholeLines(Axis axis) const {
        return First(Across(axis)) == 1 && Last(Across(axis)) == kEndOfSheet;
    }

    [[nodiscard]] constexpr bool Contains(VCellPosition cell) const {
        return left <= cell.column && cell.column <= right && top <= cell.row && cell.row <= bottom;
    }
    [[nodiscard]] constexpr bool ContainsRange(const VCellRange& other) const {
        return left <= other.left && top <= other.top && right >= other.right && bottom >= other.bottom;
    }
    [[nodiscard]] constexpr bool Intersects(const VCellRange& other) const {
        return left <= other.right && top <= other.bottom && right >= other.left && bottom >= other.top;
    }

    /// The common part; all bounds are 0 when there is none.
    [[nodiscard]] VCellRange Intersection(const VCellRange& other) const;
    void IntersectWith(const VCellRange& other) { *this = Intersection(other); }
    /// The smallest range that covers both.
    [[nodiscard]] VCellRange Union(const VCellRange& other) const;

    void Offset(int32_t columns, int32_t rows);

    /// Follows the insertion of `count` columns or rows before the one numbered `before`. A range
    /// around that place grows only when at least `count` of its lines lie after `before`.
    void AdjustForInserted(Axis axis, int32_t before, int32_t count);
    /// Follows the deletion of `count` columns or rows from `first_deleted` on. The range becomes empty
    /// when all of it is deleted.
    void AdjustForDeleted(Axis axis, int32_t first_deleted, int32_t count);

    /// Adds these cells to a list of disjoint ranges, merging with neighbours of the same extent.
    void AddToRangeList(VCellRangeList& list) const;
    /// Takes these cells out of a list of disjoint ranges, splitting the ranges they cut.
    void RemoveFromRangeList(VCellRangeList& list) const;

    friend constexpr bool operator==(const VCellRange&, const VCellRange&) = default;
};

/// The number of cells, counting `kEndOfSheet` as a bound like any other.
[[nodiscard]] uint64_t CellCount(const VCellRange& range);

/// The cells of `ranges` that are not in `removed`.
[[nodiscard]] VCellRangeList Difference(VCellRangeList ranges, const VCellRangeList& removed);
/// The cells that are in one of the lists but not in both.
[[nodiscard]] VCellRangeList SymmetricDifference(const VCellRangeList& one, const VCellRangeList& other);

}  // namespace oldpack
