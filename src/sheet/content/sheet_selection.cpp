/*
 * Answers questions about the selection and replaces it by a list of ranges.
 */
#include <algorithm>

#include "sheet/tessera.h"

bool tsTessera::SelectionTouchesLinkedRange() const {
    const tsRange linked = GetLinkedExtent();
    if (linked.IsEmpty()) return false;
    const tsRange linked_rows = tsRange::OfLines(Axis::kRows, linked.top, linked.bottom);
    const VCellRangeList& selection = GetSelection();
    // With linked rows 3 to 8, F5:G5 beside the list counts and F5 alone does not, but F5 together
    // with another range does.
    return std::any_of(selection.begin(), selection.end(), [&](const tsRange& range) {
        return range.Intersects(linked_rows) && (selection.size() > 1 || !range.IsSingleCell());
    });
}

PerAxis<bool> tsTessera::GetSelectionSpans() const {
    PerAxis<bool> spans{};
    for (const tsRange& range : GetSelection()) {
        // B2:D2 spans columns only; two single cells, even one above the other, span neither.
        spans[Axis::kColumns] |= range.right > range.left;
        spans[Axis::kRows] |= range.bottom > range.top;
    }
    return spans;
}

void tsTessera::SelectRanges(const tsRangeList& ranges) {
    DeselectAll(kChooseCell, RedrawMode::kNow);
    // An empty list ends with the deselection, without scrolling.
    if (ranges.IsEmpty()) return;
    // A host method that hears of the selection may change the list.
    for (const tsRange& range : std::vector(ranges.GetRanges())) {
        SetSelection(range, SelectionChange::kAdd, kChooseCell, RedrawMode::kNow);
    }
    ScrollToCurrentCell();
}
