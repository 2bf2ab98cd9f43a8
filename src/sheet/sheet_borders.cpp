#include "model/borders/edge_list.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

void tsTessera::ApplyBordersToSelection(const tsBorders& borders) {
    settings_.current_borders = borders;
    const StRecorded<tsUndoBorder> recorded(*undo_, GetSelection());
    for (const tsRange& range : GetSelection()) ApplyBordersToRange(range, borders);
    MarkChanged();
}

void tsTessera::ApplyBordersToRange(const tsRange& range, const tsBorders& borders) {
    // The lines that close the range are those of the cells behind it, which may be older.
    if (const tsRange cells = ClipToGrid(range); !cells.IsEmpty()) edges_->ApplyBorders(cells, borders);
    MarkChanged();
}

tsBorders tsTessera::GetSelectionBorders() const {
    VCellRangeList ranges = GetSelection();
    for (tsRange& range : ranges) range = ClipToGrid(range);
    return edges_->CollectBorders(ranges);
}
