// Frozen panes: the first pane column and pane row stop scrolling, and show their lines like titles.
#include "sheet/sheet_freezing.h"

#include "sheet/tessera.h"

namespace {

bool IsSplit(const tsTessera& sheet, Axis axis) {
    return sheet.GetPaneCount(axis) > 1;
}

int32_t ScrollPositionOf(const tsTessera& sheet, Axis axis, int32_t pane_index) {
    const VScrolledView* view =
        VCellView::GetPartView(sheet.FindPane(VPaneIndex::Along(axis, pane_index, 1)));
    return view ? view->GetScrollPosition(axis) : 0;
}

/// The lines that end before the last split or under its bar, and at least the first one that shows.
int32_t CountLinesBeforeSplit(const tsTessera& sheet, Axis axis, int32_t bar_size) {
    const VGridLines& lines = sheet.Lines(axis);
    const int32_t before_split = sheet.GetPaneCount(axis) - 1;
    const int32_t origin = ScrollPositionOf(sheet, axis, before_split);
    const int32_t after_bar = sheet.GetSplitBar().GetSplit(axis, before_split) + bar_size;
    const int32_t first_scrolling = lines.LineAt(after_bar - HeaderRoom(sheet, axis) + origin, Zoom::kZoomed);
    return std::max(first_scrolling - 1, lines.LineAt(ScrollPositionOf(sheet, axis, 1), Zoom::kZoomed));
}

/// Moves a pane column or row, with its headers, to a position, and keeps it from going before `minimum`.
void PlacePanes(const tsTessera& sheet, Axis axis, int32_t pane_index, int32_t position, int32_t minimum) {
    for (VSplittedPane* pane : sheet.GetPanesAt(axis, pane_index)) {
        VScrolledView& view = *pane->GetScrolledView();
        view.SetScrollMinimum(axis, 0);
        pane->MoveContentOrigin(PointAlong(axis, position - view.GetScrollPosition(axis)));
        view.SetScrollMinimum(axis, minimum);
        if (VScrollBar* bar = pane->GetScrollBar(axis)) bar->Limits().minimum = std::max(minimum - 1, 0);
        pane->LayoutScrollBars(RedrawMode::kInvalidate);
    }
}

int32_t FrozenEnd(const tsTessera& sheet, Axis axis) {
    const int32_t last_line =
        std::min(sheet.Settings().frozen[axis].count, sheet.Lines(axis).GetShownCount());
    return last_line > 0 ? sheet.Lines(axis).GetEnd(last_line, Zoom::kZoomed) : 0;
}

/// Lets the split follow the end of the frozen lines. The last pane starts `scrolled` pixels after them.
void LayOutFrozenLines(tsTessera& sheet, Axis axis, int32_t scrolled) {
    tsFrozenLines& frozen = sheet.Settings().frozen[axis];
    const int32_t end = FrozenEnd(sheet, axis);
    frozen.extent = std::max(end - 1, 0);

    const int32_t before_split = sheet.GetPaneCount(axis) - 1;
    const tsFrozenStrip strip = GetFrozenStrip(sheet, axis);
    if (strip.origin != ScrollPositionOf(sheet, axis, before_split))
        PlacePanes(sheet, axis, before_split, strip.origin, 0);

    VMultiSplitBar& bar = sheet.GetSplitBar();
    bar.MoveSplit(axis, bar.GetSplit(axis, before_split), strip.size);
    sheet.LayoutPanes();
    PlacePanes(sheet, axis, before_split + 1, AddPixels(end, scrolled), end);
}

/// The frozen bar covers the last pixel of the titles, where their border is. A wider one begins after it.
void UncoverTitles(tsTessera& sheet, Axis axis) {
    if (!IsSplit(sheet, axis)) return;
    VMultiSplitBar& bar = sheet.GetSplitBar();
    const int32_t split = bar.GetSplit(axis, 1);
    bar.MoveSplit(axis, split, std::min(split + kFrozenBarSize, VPaneSplitter::kLastSplitPosition));
    sheet.LayoutPanes();
}

/// Lets the last pane scroll over all the lines again.
void ReleaseLines(tsTessera& sheet, Axis axis) {
    sheet.Settings().frozen[axis].count = sheet.Settings().frozen[axis].extent = 0;
    const int32_t last = sheet.GetPaneCount(axis);
    PlacePanes(sheet, axis, last, ScrollPositionOf(sheet, axis, last), 0);
}

/// While frozen, the panes before a split do not scroll towards it, and no pane can be split.
void ApplyFrozenPaneLocks(tsTessera& sheet) {
    for (const Axis axis : kBothAxes) {
        sheet.LockPaneScrolling(axis, 1, sheet.IsFrozen() && IsSplit(sheet, axis));
        for (VSplittedPane* pane : sheet.GetPanes())
            pane->SetSplitArea(axis, !sheet.IsFrozen(), Relayout::kYes);
    }
}

}  // namespace

int32_t HeaderRoom(const tsTessera& sheet, Axis axis) {
    const PanePart header = HeaderOf(Across(axis));
    return sheet.IsBandShown(header) ? sheet.GetBandSize(header, Zoom::kUnzoomed) : 0;
}

tsFrozenStrip GetFrozenStrip(const tsTessera& sheet, Axis axis) {
    const int32_t extent = sheet.Settings().frozen[axis].extent;
    int32_t origin = ScrollPositionOf(sheet, axis, sheet.GetPaneCount(axis) - 1);
    // The frozen lines cannot be scrolled, so they must not shrink out of their pane.
    if (origin > extent) origin = 0;
    return {origin, std::min(HeaderRoom(sheet, axis) + extent - origin, VPaneSplitter::kLastSplitPosition)};
}

std::vector<int32_t> GetFirstLines(const tsTessera& sheet, Axis axis) {
    std::vector<int32_t> lines;
    for (int32_t pane = 1; pane <= sheet.GetPaneCount(axis); ++pane)
        lines.push_back(sheet.Lines(axis).LineAtClamped(ScrollPositionOf(sheet, axis, pane), Zoom::kZoomed));
    return lines;
}

void StartPanesWith(const tsTessera& sheet, Axis axis, const std::vector<int32_t>& lines) {
    const auto last = static_cast<int32_t>(lines.size());
    for (int32_t pane = 1; pane <= last; ++pane) {
        PlacePanes(sheet, axis, pane, sheet.Lines(axis).GetStart(lines[pane - 1], Zoom::kZoomed),
                   pane == last ? FrozenEnd(sheet, axis) : 0);
    }
}

bool tsTessera::HasMoreThanFourPanes() const {
    return GetPaneCount(Axis::kColumns) > 2 || GetPaneCount(Axis::kRows) > 2;
}

void tsTessera::FreezePanes(bool restrict_editing) {
    SetFreezeOption(restrict_editing);
    if (IsFrozen()) return;
    SetFrozen(true);
    const int32_t bar_size = GetSplitBarSize();
    SetSplitBarSize(kFrozenBarSize);
    ApplyFrozenPaneLocks(*this);
    for (const Axis axis : kBothAxes) {
        ++settings_.frozen[axis].freezing;
        settings_.frozen[axis].count =
            IsSplit(*this, axis) ? CountLinesBeforeSplit(*this, axis, bar_size) : 0;
        if (IsSplit(*this, axis)) LayOutFrozenLines(*this, axis, 0);
    }
    // Last, as what somebody types in a cell that is a title now must not replace what that holds.
    StoreEntry();
    // Only there does the current cell have its frame.
    ChoosePaneOfCurrentCell();
}

void tsTessera::UnfreezePanes() {
    SetFreezeOption(false);
    if (!IsFrozen()) return;
    StoreEntry();
    SetFrozen(false);
    SetSplitBarSize(kSplitBarSize);
    ApplyFrozenPaneLocks(*this);
    for (const Axis axis : kBothAxes) {
        UncoverTitles(*this, axis);
        ReleaseLines(*this, axis);
    }
}

void tsTessera::UpdateFrozenArea(Axis axis) {
    if (!IsFrozen() || !IsSplit(*this, axis)) return;
    const VScrolledView& view = *GetLastPane()->GetScrolledView();
    LayOutFrozenLines(*this, axis, view.GetScrollPosition(axis) - view.GetScrollMinimum(axis));
    const VPaneIndex last = GetLastPane()->GetIndex();
    VCellView::ScrollPanes({0, 0}, last, RedrawMode::kInvalidate);
    PaneHasMoved(last);
}

void tsTessera::FollowRemovedSplit(Axis axis) {
    if (GetPanes().Count() == 1) return UnfreezePanes();
    ApplyFrozenPaneLocks(*this);
    if (!IsSplit(*this, axis)) ReleaseLines(*this, axis);
}
