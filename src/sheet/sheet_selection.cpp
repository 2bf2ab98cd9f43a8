#include <algorithm>

#include "sheet/gate/user_actions.h"
#include "sheet/tessera.h"

bool tsTessera::SelectionTouchesLinkedRange() const {
    const tsRange linked = GetLinkedExtent();
    if (linked.IsEmpty()) return false;
    const tsRange linked_rows = tsRange::OfLines(Axis::kRows, linked.top, linked.bottom);
    const VCellRangeList& selection = GetSelection();
    return std::any_of(selection.begin(), selection.end(), [&](const tsRange& range) {
        return range.Intersects(linked_rows) && (selection.size() > 1 || !range.IsSingleCell());
    });
}

PerAxis<bool> tsTessera::GetSelectionSpans() const {
    PerAxis<bool> spans{};
    for (const tsRange& range : GetSelection()) {
        spans[Axis::kColumns] |= range.right > range.left;
        spans[Axis::kRows] |= range.bottom > range.top;
    }
    return spans;
}

bool tsTessera::MayPersonSelect(const VCellRangeList& ranges) const {
    const SelectionKind mode = Options().selection_mode;
    if (const std::optional<Axis> lines = LineAxisOf(mode)) {
        const auto is_allowed = [&](const tsRange& range) { return range.IsWholeLines(*lines); };
        if (!std::ranges::all_of(ranges, is_allowed)) return false;
    }
    const auto is_one = [&](Axis axis) {
        return ranges.empty() || (ranges.size() == 1 && ranges[0].First(axis) == ranges[0].Last(axis));
    };
    switch (mode) {
        using enum SelectionKind;
        case kNothing: return ranges.empty();
        case kOneRow: return is_one(Axis::kRows);
        case kOneColumn: return is_one(Axis::kColumns);
        case kOneCell: return is_one(Axis::kRows) && is_one(Axis::kColumns);
        case kRowBlock:
        case kColumnBlock:
        case kBlock: return ranges.size() <= 1;
        default: return true;
    }
}

void tsTessera::SelectRanges(const tsRangeList& ranges) {
    if (ranges.IsEmpty()) return DeselectAll(kChooseCell, RedrawMode::kNow);
    const tsCellPosition first = IsCommandRunning() ? kChooseCell : FindShownCell(*this, ranges.GetRanges());
    SetSelectionList(ranges.GetRanges(), SelectionChange::kReplace, first, RedrawMode::kNow);
    ScrollToCurrentCell();
}
