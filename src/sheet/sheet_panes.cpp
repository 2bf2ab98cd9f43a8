// Splitting, scrolling and zooming the sheet's panes.
#include <cmath>

#include "sheet/controls/cell_list.h"
#include "sheet/input/key_scrolling.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/sheet_freezing.h"
#include "sheet/tessera.h"

namespace {

constexpr int32_t kSmallestZoom = 25;
constexpr int32_t kLargestZoom = 1000;
constexpr double kPercent = 100;

}  // namespace

bool tsTessera::CreateSplit(Axis axis, int32_t index, int32_t offset, VSplitOptions options) {
    StoreEntry();
    // The pane after the split starts with the line that the split cuts, not with the next one.
    Options().scroll_by_cells = false;
    const bool made = VCellView::CreateSplit(axis, index, offset, options);
    Options().scroll_by_cells = true;
    if (!made) return false;

    // The pane before the split began as a copy of the other, with the editor of whoever is typing.
    if (editor_->GetInputBox())
        AttachCellView(editor_->GetCell(), nullptr, PaneScope::kOthers, Disposal::kDispose);
    for (const Axis titled : kBothAxes) ShowBand(HeaderOf(titled), IsBandShown(HeaderOf(titled)), true);
    MarkChanged();
    return true;
}

void tsTessera::RemoveSplit(Axis axis, int32_t index) {
    StoreEntry();
    // Whoever types while a program does this goes on in the pane that always stays.
    if (IsEditing()) {
        VCellView::SetCurrentPane(*FindPane(kFirstPane));
        editor_->LayOverCell();
    }
    MoveCellListToFirstPane(*this);
    VCellView::RemoveSplit(axis, index);
    if (IsFrozen()) FollowRemovedSplit(axis);
}

// The current cell leaves and comes back, so that its frame moves to the new pane.
void tsTessera::SetCurrentPane(VSplittedPane& pane) {
    // A formula stays in its pane while references are picked in the others.
    if (editor_->IsPointing()) return;
    const tsCellPosition cell = GetCurrentCell();
    const VPaneIndex index = pane.GetIndex();
    SetCurrentCell(kNoCell, ScrollIntoView::kNo, RedrawMode::kNow);
    // The host has heard of that, and may have removed the pane.
    if (VSplittedPane* remaining = FindPane(index)) VCellView::SetCurrentPane(*remaining);
    SetCurrentCell(cell, ScrollIntoView::kNo, RedrawMode::kNow);
}

void tsTessera::ChoosePaneOfCurrentCell() {
    FollowIntoPaneOfCell(*this);
}

void tsTessera::ScrollPanes(VPoint step, VPaneIndex index, RedrawMode mode, PerAxis<bool> constrain) {
    const VCellScrolledView* cells = GetPartView(FindPane(index));
    const VPoint before = cells ? cells->GetScrollOrigin() : VPoint{};
    VCellView::ScrollPanes(step, index, mode, constrain);
    // Two sheets whose methods follow each other would never stop.
    if (cells && cells->GetScrollOrigin() == before) return;
    PaneHasMoved(index);
}

void tsTessera::PaneHasMoved(VPaneIndex index) {
    editor_->FollowScroll();
    StoreCellListOutOfSight(*this);
    CallHostAreaEvent(tsHostEvent::kScrolled, index);
}

void tsTessera::SetZoom(int32_t percent) {
    percent = std::clamp(percent, kSmallestZoom, kLargestZoom);
    if (percent == GetZoomPercent()) return;
    const PerAxis<std::vector<int32_t>> first_lines{GetFirstLines(*this, Axis::kHorizontal),
                                                    GetFirstLines(*this, Axis::kVertical)};
    SetZoomFactor(percent / kPercent);

    const VExtent headers = GetHeaderSizes(GetZoomFactor());
    SetBandSize(PanePart::kColumnHeader, headers.height);
    SetBandSize(PanePart::kRowHeader, headers.width);
    for (const Axis axis : kBothAxes) LineSizesChanged(axis);
    for (const Axis axis : kBothAxes) {
        StartPanesWith(*this, axis, first_lines[axis]);
        UpdateFrozenArea(axis);
    }
}

int32_t tsTessera::GetZoomPercent() const {
    return static_cast<int32_t>(std::lround(GetZoomFactor() * kPercent));
}

void tsTessera::SetGridSize(int32_t columns, int32_t rows) {
    SetShownLineCount(Axis::kColumns, columns);
    SetShownLineCount(Axis::kRows, rows);
    for (const Axis axis : kBothAxes) LineSizesChanged(axis);
}
