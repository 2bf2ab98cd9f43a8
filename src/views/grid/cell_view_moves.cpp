// How Tab and Return walk the current cell.
#include <algorithm>

#include "views/grid/cell_view.h"
#include "views/grid/next_cell.h"

namespace oldpack {
namespace {

/// Steps through the cells of a grid in one order and one direction.
class CellStepper {
public:
    CellStepper(const VGridGeometry& grid, const VCellMove& move, int32_t step)
        : grid_(grid), move_(move), step_(step) {}

    /// The corner of a range where a walk through it starts.
    [[nodiscard]] VCellPosition StartOf(const VCellRange& range) const {
        return {FirstIn(range, Axis::kColumns), FirstIn(range, Axis::kRows)};
    }

    /// The line where a walk through the whole grid starts; 0 when there is none.
    [[nodiscard]] int32_t FirstLine(Axis axis) const {
        const int32_t line = SkipHidden(axis, StartOf(VCellRange::WholeSheet(), axis));
        return IsWithin(VCellRange::WholeSheet(), axis, line) ? line : 0;
    }

    [[nodiscard]] VCellPosition NextInGrid(VCellPosition cell) const {
        const VCellRange whole = VCellRange::WholeSheet();
        if (Advance(cell, whole, move_.axis)) return cell;
        cell[move_.axis] = FirstIn(whole, move_.axis);
        const Axis across = Across(move_.axis);
        if (!Advance(cell, whole, across)) cell[across] = FirstIn(whole, across);
        return cell;
    }

    [[nodiscard]] VCellPosition NextInRanges(VCellPosition cell, VCellRangeList ranges) const {
        if (step_ < 0) std::ranges::reverse(ranges);
        const auto holder =
            std::ranges::find_if(ranges, [cell](const VCellRange& range) { return range.Contains(cell); });
        const VCellRange& range = holder != ranges.end() ? *holder : ranges.front();
        if (Advance(cell, range, move_.axis)) return cell;
        cell[move_.axis] = FirstIn(range, move_.axis);
        if (Advance(cell, range, Across(move_.axis))) return cell;
        std::ranges::rotate(ranges, holder != ranges.end() ? holder + 1 : ranges.begin());
        const auto shown =
            std::ranges::find_if(ranges, [this](const VCellRange& next) { return Shows(next); });
        return StartOf(shown != ranges.end() ? *shown : ranges.front());
    }

private:
    [[nodiscard]] int32_t LastOf(const VCellRange& range, Axis axis) const {
        return std::min(range.Last(axis), grid_.Lines(axis).GetShownCount());
    }
    [[nodiscard]] int32_t StartOf(const VCellRange& range, Axis axis) const {
        return step_ > 0 ? range.First(axis) : LastOf(range, axis);
    }
    /// The first line of the range that is not hidden, unless all of them are: what is typed into a hidden
    /// line would land unseen.
    [[nodiscard]] int32_t FirstIn(const VCellRange& range, Axis axis) const {
        const int32_t start = StartOf(range, axis);
        const int32_t line = SkipHidden(axis, start);
        return IsWithin(range, axis, line) ? line : start;
    }
    [[nodiscard]] bool Shows(const VCellRange& range) const {
        return std::ranges::all_of(kBothAxes, [&](Axis axis) {
            return IsWithin(range, axis, SkipHidden(axis, StartOf(range, axis)));
        });
    }
    [[nodiscard]] bool IsWithin(const VCellRange& range, Axis axis, int32_t line) const {
        return line >= range.First(axis) && line <= LastOf(range, axis);
    }
    [[nodiscard]] int32_t SkipHidden(Axis axis, int32_t line) const {
        return move_.skip_hidden ? grid_.Lines(axis).SkipHidden(line, step_) : line;
    }

    /// False when the step leaves the range.
    bool Advance(VCellPosition& cell, const VCellRange& range, Axis axis) const {
        cell[axis] = SkipHidden(axis, std::min(cell[axis], kEndOfSheet - 1) + step_);
        return IsWithin(range, axis, cell[axis]);
    }

    const VGridGeometry& grid_;
    VCellMove move_;
    int32_t step_;
};

/// Whether Tab and Return walk through the whole grid, and not the selection. The current cell lies outside
/// the selection when the selected lines have been hidden.
bool WalksWholeGrid(const VCellView& grid) {
    const VCellPosition cell = grid.GetCurrentCell();
    return grid.GetSelection() == VCellRangeList{VCellRange::OfCell(cell)} || !grid.IsCellSelected(cell);
}

}  // namespace

VCellPosition FindNextCell(const VCellView& grid, const VCellMove& move, int32_t step) {
    if (!grid.HasCurrentCell()) return kNoCell;
    const CellStepper stepper(grid, move, step);
    const VCellPosition cell = grid.GetCurrentCell();
    return WalksWholeGrid(grid) ? stepper.NextInGrid(cell) : stepper.NextInRanges(cell, grid.GetSelection());
}

void VCellView::MoveCurrentCell(const VCellMove& move, int32_t step, RedrawMode mode) {
    const CellStepper stepper(*this, move, step);
    if (selection_.empty()) {
        SelectStart({stepper.FirstLine(Axis::kColumns), stepper.FirstLine(Axis::kRows)}, mode);
    } else if (!HasCurrentCell()) {
        ChangeCurrentCell(kChooseCell, mode);
    } else if (const std::optional<Axis> lines = LineAxisOf(options_.selection_mode);
               lines && !IsCellSelected(current_cell_)) {
        // The current cell's line has been hidden or taken out of the selection. A single cell cannot be
        // selected there.
        const VCellPosition next = stepper.NextInGrid(current_cell_);
        SelectLines(*lines, next[*lines], 1, SelectionChange::kReplace, next, mode);
    } else if (const VCellPosition next = FindNextCell(*this, move, step); WalksWholeGrid(*this)) {
        SetCurrentCell(next, ScrollIntoView::kNo, mode);
    } else {
        if (IsFrozen()) ChoosePaneShowing(next);
        ChangeCurrentCell(next, mode);
    }
    if (move.scroll == ScrollIntoView::kYes) ScrollToCurrentCell();
}

/// Selects the cell, or its row or column, as the selection mode has it.
void VCellView::SelectStart(VCellPosition start, RedrawMode mode) {
    if (const std::optional<Axis> axis = LineAxisOf(options_.selection_mode)) {
        if (start[*axis] != 0)
            SelectLines(*axis, start[*axis], 1, SelectionChange::kReplace, kChooseCell, mode);
    } else if (options_.selection_mode != SelectionKind::kNothing && start.IsCell()) {
        SelectCell(start, SelectionChange::kReplace, start, mode);
    }
}

void VCellView::ChoosePaneShowing(VCellPosition cell) {
    if (IsCellVisible(GetCurrentPane(), cell)) return;
    for (VSplittedPane* pane : GetPanes()) {
        if (IsCellVisible(pane, cell)) return SetCurrentPane(*pane);
    }
}

}  // namespace oldpack
