#pragma once

#include <optional>
#include <vector>

#include "views/grid/cell_range.h"

namespace oldpack {

/// The shape of a selection and, as a selection mode, what the user may select.
enum class SelectionKind : uint16_t {
    kNothing = 0,
    kOneRow = 1,
    kRowBlock = 2,
    kRowBlocks = 3,
    kOneColumn = 4,
    kColumnBlock = 5,
    kColumnBlocks = 6,
    kOneCell = 7,
    kBlock = 8,
    kBlocks = 9,
    kWholeSheet = 10,  ///< As a mode: `kBlocks`, where Ctrl also takes cells out.
};

/// The axis whose whole lines a kind is made of; none for the kinds made of cells.
[[nodiscard]] std::optional<Axis> LineAxisOf(SelectionKind kind);

enum class SelectionChange { kReplace = 0, kAdd = 1, kRemove = 2 };

/// In place of a new current cell: keep the present one if it is selected, else take the top left corner
/// of the range nearest to the sheet's own, else none.
inline constexpr VCellPosition kChooseCell{-1, -1};

/// Which edges of a range a cell lies on.
struct VCellEdges {
    bool left;
    bool right;
    bool top;
    bool bottom;
};

/// None when the cell is outside the range.
[[nodiscard]] std::optional<VCellEdges> GetCellEdges(VCellPosition cell, const VCellRange& range);

/// The bounds of the selected ranges, the last range first.
struct VSelectionBounds {
    std::vector<int32_t> lefts;
    std::vector<int32_t> tops;
    std::vector<int32_t> rights;
    std::vector<int32_t> bottoms;
};

/// What is selected in a grid, and its current cell. Changes go through `VCellView`, which shows them.
class VCellSelection {
public:
    /// Disjoint ranges. Copy the list before walking it with code that may change the selection.
    [[nodiscard]] const VCellRangeList& GetSelection() const { return selection_; }
    [[nodiscard]] bool HasSelection() const { return !selection_.empty(); }
    /// `index` counts from 1.
    [[nodiscard]] std::optional<VCellRange> GetSelectionRange(int32_t index) const;
    [[nodiscard]] VSelectionBounds GetSelectionBounds() const;
    [[nodiscard]] SelectionKind ClassifySelection() const;

    /// Whether the ranges together cover the cells.
    [[nodiscard]] bool IsCellSelected(VCellPosition cell) const;
    [[nodiscard]] bool IsRangeSelected(const VCellRange& range) const;
    [[nodiscard]] bool IsLineSelected(Axis axis, int32_t line) const {
        return IsRangeSelected(VCellRange::OfLines(axis, line, line));
    }
    [[nodiscard]] bool IsColumnSelected(int32_t column) const {
        return IsLineSelected(Axis::kColumns, column);
    }
    [[nodiscard]] bool IsRowSelected(int32_t row) const { return IsLineSelected(Axis::kRows, row); }

    /// Whether the columns (or rows) of some range reach the end of the sheet.
    [[nodiscard]] bool HasLineSelection(Axis axis) const;
    [[nodiscard]] bool HasColumnSelection() const { return HasLineSelection(Axis::kColumns); }
    [[nodiscard]] bool HasRowSelection() const { return HasLineSelection(Axis::kRows); }
    /// Whether there is a selection and every range of it is whole columns (or rows).
    [[nodiscard]] bool IsLinesOnlySelection(Axis axis) const;
    /// The smallest range around the selection; all 0 without one.
    [[nodiscard]] VCellRange GetSelectionExtent() const;

    /// `kNoCell` when there is none.
    [[nodiscard]] VCellPosition GetCurrentCell() const { return current_cell_; }
    [[nodiscard]] bool HasCurrentCell() const { return current_cell_.column != 0 && current_cell_.row != 0; }
    [[nodiscard]] bool IsCurrentCell(VCellPosition cell) const { return cell == current_cell_; }
    /// The selected range that holds the current cell; that cell alone when nothing is selected.
    [[nodiscard]] std::optional<VCellRange> GetCurrentRange() const;

protected:
    /// What `kChooseCell` stands for; any other cell is itself.
    [[nodiscard]] VCellPosition ResolveCell(VCellPosition cell) const;

    VCellRangeList selection_;
    VCellPosition current_cell_;
};

}  // namespace oldpack
