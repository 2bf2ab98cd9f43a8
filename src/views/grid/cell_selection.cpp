/*
 * Answers questions about the selected ranges and the current cell without changing either. The
 * queries build on each other: `ClassifySelection` asks `IsLinesOnlySelection` about both axes,
 * and `ResolveCell` uses `IsCellSelected`. `IsRangeSelected` adds up cell counts, so it depends on
 * the ranges staying disjoint.
 */
#include "views/grid/cell_selection.h"

#include <algorithm>

namespace oldpack {

std::optional<Axis> LineAxisOf(SelectionKind kind) {
    // Relies on the numeric order of the kinds: 1 to 3 are rows and 4 to 6 columns. Reordering the
    // enumeration breaks these tests.
    if (kind >= SelectionKind::kOneRow && kind <= SelectionKind::kRowBlocks) return Axis::kRows;
    if (kind >= SelectionKind::kOneColumn && kind <= SelectionKind::kColumnBlocks) return Axis::kColumns;
    return std::nullopt;
}

std::optional<VCellEdges> GetCellEdges(VCellPosition cell, const VCellRange& range) {
    if (!range.Contains(cell)) return std::nullopt;
    // Several edges can hold at once; in a range of one cell all four do.
    return VCellEdges{cell.column == range.left, cell.column == range.right, cell.row == range.top,
                      cell.row == range.bottom};
}

std::optional<VCellRange> VCellSelection::GetSelectionRange(int32_t index) const {
    if (index < 1 || index > std::ssize(selection_)) return std::nullopt;
    return selection_[index - 1];
}

VSelectionBounds VCellSelection::GetSelectionBounds() const {
    VSelectionBounds bounds;
    // One index in the four lists belongs to one range: of three ranges, index 0 holds the bounds
    // of `GetSelectionRange(3)`.
    for (auto range = selection_.rbegin(); range != selection_.rend(); ++range) {
        bounds.lefts.push_back(range->left);
        bounds.tops.push_back(range->top);
        bounds.rights.push_back(range->right);
        bounds.bottoms.push_back(range->bottom);
    }
    return bounds;
}

SelectionKind VCellSelection::ClassifySelection() const {
    using enum SelectionKind;
    if (selection_.empty()) return kNothing;
    const bool columns = IsLinesOnlySelection(Axis::kColumns);
    const bool rows = IsLinesOnlySelection(Axis::kRows);
    if (selection_.size() > 1) return columns ? kColumnBlocks : rows ? kRowBlocks : kBlocks;

    const VCellRange& range = selection_.front();
    // Tested before the lines, because the whole sheet passes as whole columns and as whole rows.
    if (range.IsWholeSheet()) return kWholeSheet;
    if (columns) return range.left == range.right ? kOneColumn : kColumnBlock;
    if (rows) return range.top == range.bottom ? kOneRow : kRowBlock;
    return range.IsSingleCell() ? kOneCell : kBlock;
}

bool VCellSelection::IsCellSelected(VCellPosition cell) const {
    return std::ranges::any_of(selection_, [cell](const VCellRange& range) { return range.Contains(cell); });
}

bool VCellSelection::IsRangeSelected(const VCellRange& range) const {
    // No cell is counted twice, since the ranges are disjoint.
    uint64_t selected = 0;
    for (const VCellRange& listed : selection_) selected += CellCount(listed.Intersection(range));
    // For 8 cells in {1, 1, 4, 2}, selected ranges {1, 1, 2, 9} and {3, 1, 4, 2} add 4 each and
    // cover it. The test against 0 keeps a range without cells from counting as selected.
    return selected > 0 && selected == CellCount(range);
}

bool VCellSelection::HasLineSelection(Axis axis) const {
    // Only the far end counts: {2, 5, 3, `kEndOfSheet`} is a column selection here, but not for
    // `IsLinesOnlySelection`, which also wants row 1.
    return std::ranges::any_of(
        selection_, [axis](const VCellRange& range) { return range.Last(Across(axis)) == kEndOfSheet; });
}

bool VCellSelection::IsLinesOnlySelection(Axis axis) const {
    // `all_of` holds for an empty list, hence the first test.
    return HasSelection() && std::ranges::all_of(selection_, [axis](const VCellRange& range) {
               return range.IsWholeLines(axis);
           });
}

VCellRange VCellSelection::GetSelectionExtent() const {
    if (selection_.empty()) return {};
    VCellRange extent = selection_.front();
    for (const VCellRange& range : selection_) extent = extent.Union(range);
    return extent;
}

std::optional<VCellRange> VCellSelection::GetCurrentRange() const {
    if (!HasCurrentCell()) return std::nullopt;
    if (selection_.empty()) return VCellRange::OfCell(current_cell_);
    for (const VCellRange& range : selection_) {
        if (range.Contains(current_cell_)) return range;
    }
    // The current cell may lie outside a selection that is not empty.
    return std::nullopt;
}

VCellPosition VCellSelection::ResolveCell(VCellPosition cell) const {
    if (cell != kChooseCell) return cell;
    if (HasCurrentCell() && IsCellSelected(current_cell_)) return current_cell_;
    if (selection_.empty()) return kNoCell;
    // The sum is taken in 64 bits so that large bounds cannot overflow. Corners {5, 1} and {2, 3}
    // give 6 and 5, so the second wins; on a tie the earlier range does.
    const auto distance = [](const VCellRange& range) { return int64_t{range.left} + range.top; };
    return std::ranges::min_element(selection_, {}, distance)->TopLeft();
}

}  // namespace oldpack
