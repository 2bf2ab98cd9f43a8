/*
 * Reads the selection as a list of ranges, to tell what it touches and which way it spans, and
 * replaces it with another list.
 */
#include <algorithm>

#include "sheet/gate/user_actions.h"
#include "sheet/tessera.h"

bool tsTessera::SelectionTouchesLinkedRange() const {
    const tsRange linked = GetLinkedExtent();
    if (linked.IsEmpty()) return false;
    // Whole rows count, so cells beside the linked range touch it too.
    const tsRange linked_rows = tsRange::OfLines(Axis::kRows, linked.top, linked.bottom);
    const VCellRangeList& selection = GetSelection();
    return std::any_of(selection.begin(), selection.end(), [&](const tsRange& range) {
        // A lone single cell never counts.
        return range.Intersects(linked_rows) && (selection.size() > 1 || !range.IsSingleCell());
    });
}

PerAxis<bool> tsTessera::GetSelectionSpans() const {
    PerAxis<bool> spans{};
    for (const tsRange& range : GetSelection()) {
        // Two ranges A1:B1 and A5:A6 set both flags, though neither spans both ways.
        spans[Axis::kColumns] |= range.right > range.left;
        spans[Axis::kRows] |= range.bottom > range.top;
    }
    return spans;
}

void tsTessera::SelectRanges(const tsRangeList& ranges) {
    if (ranges.IsEmpty()) return DeselectAll(kChooseCell, RedrawMode::kNow);
    const tsCellPosition first = IsCommandRunning() ? kChooseCell : FindShownCell(*this, ranges.GetRanges());
    SetSelectionList(ranges.GetRanges(), SelectionChange::kReplace, first, RedrawMode::kNow);
    ScrollToCurrentCell();
}
