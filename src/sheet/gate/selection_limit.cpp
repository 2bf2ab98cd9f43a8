/*
 * Holds a person's selection to what the selection mode allows, while a running command may select
 * anything. `LimitSelection` gives back what `MaySelect` accepts, and otherwise tries to make one
 * cell or one whole line of it.
 */
#include "sheet/gate/selection_limit.h"

#include <algorithm>

#include "sheet/gate/user_actions.h"
#include "sheet/tessera.h"

bool MaySelect(const tsTessera& sheet, const VCellRangeList& cells) {
    if (sheet.IsCommandRunning()) return true;
    const SelectionKind mode = sheet.Options().selection_mode;
    if (const std::optional<Axis> lines = LineAxisOf(mode)) {
        const auto is_allowed = [&](const tsRange& range) { return range.IsWholeLines(*lines); };
        // Where only lines can be selected, one range that is not made of whole lines spoils the
        // selection, however many others are.
        if (!std::ranges::all_of(cells, is_allowed)) return false;
    }
    const auto is_one = [&](Axis axis) {
        return cells.empty() || (cells.size() == 1 && cells[0].First(axis) == cells[0].Last(axis));
    };
    switch (mode) {
        using enum SelectionKind;
        case kNothing: return cells.empty();
        case kOneRow: return is_one(Axis::kRows);
        case kOneColumn: return is_one(Axis::kColumns);
        case kOneCell: return is_one(Axis::kRows) && is_one(Axis::kColumns);
        case kRowBlock:
        case kColumnBlock:
        case kBlock: return cells.size() <= 1;
        default: return true;
    }
}

std::optional<VCellRangeList> LimitSelection(const tsTessera& sheet, VCellRangeList cells,
                                             tsCellPosition current) {
    if (MaySelect(sheet, cells)) return cells;
    const SelectionKind mode = sheet.Options().selection_mode;
    // Without a current cell, the first shown cell of the ranges takes its place. If that is
    // missing too, there is nothing to build on.
    const tsCellPosition cell = current.IsCell() ? current : FindShownCell(sheet, cells);
    if (mode == SelectionKind::kNothing || !cell.IsCell()) return std::nullopt;
    if (mode == SelectionKind::kOneCell) return VCellRangeList{tsRange::OfCell(cell)};
    // Who goes to a cell selects its whole line where only lines can be selected.
    const std::optional<Axis> axis = LineAxisOf(mode);
    if (!axis || cells.size() != 1 || !cells.front().IsSingleCell()) return std::nullopt;
    // The line runs through `cell`, so a given `current` decides which one it is.
    return VCellRangeList{tsRange::OfLines(*axis, cell[*axis], cell[*axis])};
}
