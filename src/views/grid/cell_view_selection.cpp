// Changes of the selection and of the current cell.
#include <algorithm>
#include <utility>

#include "views/grid/cell_view.h"
#include "views/grid/range_joining.h"

namespace oldpack {
namespace {

/// The titles that the ranges highlight along an axis, as ranges of whole lines.
VCellRangeList TitlesOf(const VCellRangeList& ranges, Axis axis) {
    // A range highlights titles when it runs to the end of the sheet across the axis. Columns 2 to
    // 4 over all rows give the column titles 2 to 4; a bounded block of cells gives none.
    VCellRangeList titles;
    for (const VCellRange& range : ranges) {
        if (range.Last(Across(axis)) != kEndOfSheet) continue;
        titles.push_back(VCellRange::OfLines(axis, range.First(axis), range.Last(axis)));
    }
    return titles;
}

// Replacing changes the titles that are highlighted before or after, but not both: columns 2 to 4
// giving way to 3 to 5 change 2 and 5. Adding and removing answer all titles of the range, changed
// or not.
VCellRangeList ChangingTitles(const VCellRangeList& selection, const VCellRange& range,
                              SelectionChange change, Axis axis) {
    const VCellRangeList titles = TitlesOf({range}, axis);
    return change == SelectionChange::kReplace ? SymmetricDifference(TitlesOf(selection, axis), titles)
                                               : titles;
}

/// The ranges of which some pane shows a cell. Comparing only those keeps the cost of drawing a change to
/// that of the visible cells.
VCellRangeList RangesInSight(const VCellView& grid, VCellRangeList ranges) {
    VCellRangeList sights;
    for (const VSplittedPane* pane : grid.GetPanes()) {
        if (const VCellScrolledView* view = VCellView::GetPartView(pane))
            sights.push_back(view->GetVisibleRange());
    }
    // Keeps or drops each range whole, without clipping it to what is seen. With no view in any
    // pane, nothing is kept.
    std::erase_if(ranges, [&](const VCellRange& range) {
        return std::ranges::none_of(sights, [&](const VCellRange& sight) { return sight.Intersects(range); });
    });
    return ranges;
}

/// The cells whose selection has changed. Ranges that no pane shows may be missing.
VCellRangeList ChangesSince(const VCellView& grid, const VCellRangeList& old_selection) {
    // Reads the grid's selection as it is now, so it must run after the change, with a copy taken
    // before it.
    return SymmetricDifference(RangesInSight(grid, old_selection), RangesInSight(grid, grid.GetSelection()));
}

}  // namespace

void VCellView::SetSelection(const VCellRange& given, SelectionChange change, VCellPosition current,
                             RedrawMode mode) {
    const VCellRange range = given;  // The argument may be one of the selected ranges.
    PerAxis<VCellRangeList> titles;
    // The titles compare the old selection with the new range, so they are collected before the
    // switch changes `selection_` and drawn after it.
    for (Axis axis : kBothAxes) {
        if (mode == RedrawMode::kNow && options_.highlight_header_titles && IsBandShown(HeaderOf(axis))) {
            titles[axis] = ChangingTitles(selection_, range, change, axis);
        }
    }

    const bool draw = mode == RedrawMode::kNow && selection_shown_;
    switch (change) {
        case SelectionChange::kReplace: ReplaceSelection(range, current, draw); break;
        case SelectionChange::kAdd: AddToSelection(range, current, draw); break;
        case SelectionChange::kRemove: RemoveFromSelection(range, current, draw); break;
    }

    RedrawRanges(titles.horizontal, {.cells = false, .column_headers = true}, PaneScope::kAll);
    RedrawRanges(titles.vertical, {.cells = false, .row_headers = true}, PaneScope::kAll);
}

void VCellView::ReplaceSelection(const VCellRange& range, VCellPosition current, bool draw) {
    const VCellRangeList old_selection = std::exchange(selection_, {});
    if (!draw || old_selection.empty()) return AddToSelection(range, current, draw);

    const VCellPosition old_cell = current_cell_;
    range.AddToRangeList(selection_);
    // Cells in both selections are not drawn again: rows 1 to 5 replaced by 3 to 7 redraw 1, 2, 6
    // and 7.
    const VCellRangeList changed = ChangesSince(*this, old_selection);
    ChooseCurrentCell(current);
    RedrawSelectionChange(changed, old_cell);
}

void VCellView::AddToSelection(const VCellRange& range, VCellPosition current, bool draw) {
    const VCellPosition old_cell = current_cell_;
    // Taken before the range goes in, while the difference still holds the cells that are newly
    // selected.
    const VCellRangeList changed =
        draw ? Difference({range}, RangesInSight(*this, selection_)) : VCellRangeList{};
    // A drawn change stores a named cell first; a cell can be chosen only once the range is in.
    const bool cell_first = draw && current != kChooseCell;
    if (cell_first) ChooseCurrentCell(current);
    range.AddToRangeList(selection_);
    if (!cell_first) ChooseCurrentCell(current);
    if (draw) RedrawSelectionChange(changed, old_cell);
    ClipSelectionToGrid();
}

void VCellView::RemoveFromSelection(const VCellRange& range, VCellPosition current, bool draw) {
    const VCellPosition old_cell = current_cell_;
    VCellRangeList changed;
    // Only what was selected can change, so the shared parts are noted while the ranges are still
    // whole.
    for (const VCellRange& selected : selection_) {
        if (selected.Intersects(range)) changed.push_back(selected.Intersection(range));
    }
    range.RemoveFromRangeList(selection_);
    ChooseCurrentCell(current);
    if (draw) RedrawSelectionChange(changed, old_cell);
    MergeSelection();
    ClipSelectionToGrid();
}

/// Joins neighbouring ranges and drops empty ones.
void VCellView::MergeSelection() {
    selection_ = JoinRanges(selection_);
}

void VCellView::ClipSelectionToGrid() {
    for (Axis axis : kBothAxes) {
        const int32_t count = Lines(axis).GetCount();
        // With 10 columns, a range of 12 to 15 goes and one of 8 to 15 ends at 10. `kEndOfSheet`
        // is kept, because it marks a selection of whole lines, which `TitlesOf` looks for.
        std::erase_if(selection_, [=](const VCellRange& range) { return range.First(axis) > count; });
        for (VCellRange& range : selection_) {
            if (range.Last(axis) != kEndOfSheet) range.Last(axis) = std::min(range.Last(axis), count);
        }
    }
}

void VCellView::SetSelectionList(VCellRangeList ranges, SelectionChange change, VCellPosition current,
                                 RedrawMode mode) {
    const VCellPosition old_cell = current_cell_;
    // The changes below are made without drawing, so the whole list needs one comparison with this
    // copy at the end.
    const VCellRangeList old_selection = selection_;
    if (change == SelectionChange::kReplace) selection_.clear();
    const auto in_grid = [this](const VCellRange& range) { return IsRangeInGrid(range); };
    if (change == SelectionChange::kRemove) {
        for (std::span<const VCellRange> rest = ranges; !rest.empty();) {
            // The first remaining range takes the full path, then `RemoveSomeFromRangeList` tells
            // how many of the next ones to skip. Even if it answers 0 the list has shrunk by one,
            // so the loop ends.
            RemoveFromSelection(rest.front(), kNoCell, false);
            rest = rest.subspan(1);
            rest = rest.subspan(RemoveSomeFromRangeList(rest, selection_, {GetColumnCount(), GetRowCount()}));
        }
    } else if (ranges.size() > 1 && std::ranges::all_of(ranges, in_grid)) {
        // The first clears the current cell; the others need no clipping between them.
        AddToSelection(ranges.front(), kNoCell, false);
        AddAllToRangeList(std::span(ranges).subspan(1), selection_);
        ClipSelectionToGrid();
    } else {
        // A single range, or a list with one outside the grid, is clipped after each addition. An
        // empty list adds nothing, so replacing with it clears the selection.
        for (const VCellRange& range : ranges) AddToSelection(range, kNoCell, false);
    }
    ChooseCurrentCell(current);
    if (mode == RedrawMode::kNow) RedrawSelectionChange(ChangesSince(*this, old_selection), old_cell);
}

void VCellView::SelectLines(Axis axis, int32_t first, int32_t count, SelectionChange change,
                            VCellPosition current, RedrawMode mode) {
    const auto last = static_cast<int32_t>(std::clamp<int64_t>(int64_t{first} + count - 1, 0, kEndOfSheet));
    SetSelection(VCellRange::OfLines(axis, first, last), change, current, mode);
}

void VCellView::SelectAll(VCellPosition current, RedrawMode mode) {
    SetCurrentCell(kNoCell, ScrollIntoView::kNo, mode);
    SetSelection(VCellRange::WholeSheet(), SelectionChange::kReplace, current, mode);
}

void VCellView::DeselectAll(VCellPosition current, RedrawMode mode) {
    SetCurrentCell(kNoCell, ScrollIntoView::kNo, mode);
    SetSelection(VCellRange::WholeSheet(), SelectionChange::kRemove, current, mode);
    if (mode == RedrawMode::kNow) Invalidate();
}

int32_t VCellView::GetLastSelectedLine(Axis axis) const {
    const int32_t last = GetSelectionExtent().Last(axis);
    // A selected column runs to `kEndOfSheet` along the rows; in a grid of 50 rows that is
    // answered as 50.
    return last == kEndOfSheet ? Lines(axis).GetCount() : last;
}

void VCellView::SetSelectionShown(bool show, RedrawMode mode) {
    if (std::exchange(selection_shown_, show) != show) Invalidate(mode);
}

// The current cell

void VCellView::ChooseCurrentCell(VCellPosition cell) {
    // Draws nothing. Callers that draw note the old cell beforehand and pass it to
    // `RedrawSelectionChange`.
    cell = ResolveCell(cell);
    if (cell != current_cell_) StoreCurrentCell(cell);
}

/// Moves the current cell without touching the selection.
void VCellView::ChangeCurrentCell(VCellPosition cell, RedrawMode mode) {
    const VCellPosition old_cell = current_cell_;
    ChooseCurrentCell(cell);
    if (mode != RedrawMode::kNone) RedrawSelectionChange({}, old_cell, PaneScope::kCurrent);
}

void VCellView::SetCurrentCell(VCellPosition cell, ScrollIntoView scroll, RedrawMode mode) {
    cell = ResolveCell(cell);
    if (cell != current_cell_) {
        if (current_cell_.IsCell()) PurgeCell(current_cell_);
        // A new current cell outside the selection becomes the selection; `kNoCell` or a cell
        // already selected leaves the selection as it is.
        if (cell != kNoCell && !IsCellSelected(cell)) {
            SelectCell(cell, SelectionChange::kReplace, cell, mode);
        } else {
            ChangeCurrentCell(cell, mode);
        }
    }
    if (scroll == ScrollIntoView::kYes) ScrollToCurrentCell();
}

void VCellView::SetCurrentCellShown(bool show, ScrollIntoView scroll) {
    if (show == current_cell_shown_) return;
    if (!HasCurrentCell()) {
        current_cell_shown_ = show;
        return;
    }
    // The frame comes and goes as a move of the current cell from, or to, nowhere.
    const VCellPosition cell = current_cell_;
    // The drawn half must run while the flag is set: hiding draws the cell's departure before
    // clearing it, and showing draws the arrival after setting it. The other half runs without
    // drawing.
    ChangeCurrentCell(kNoCell, show ? RedrawMode::kNone : RedrawMode::kNow);
    current_cell_shown_ = show;
    ChangeCurrentCell(cell, show ? RedrawMode::kNow : RedrawMode::kNone);
    if (show && scroll == ScrollIntoView::kYes) ScrollToCurrentCell();
}

}  // namespace oldpack
