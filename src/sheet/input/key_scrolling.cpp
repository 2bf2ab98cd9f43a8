/*
 * Scrolls panes to an end, by a page or back to the origin, and finds the pane that shows the
 * current cell when lines are frozen. Each scroll works out a target that may lie outside the
 * content and leaves it to `ScrollTo` to limit it.
 */
#include "sheet/input/key_scrolling.h"

#include "sheet/gate/user_actions.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

/// The cells of the current pane; null when that is a frozen one.
const VCellScrolledView* GetScrollingView(const tsTessera& sheet) {
    const VSplittedPane* pane = sheet.GetCurrentPane();
    return sheet.IsFrozen() && pane != sheet.GetLastPane() ? nullptr : VCellView::GetPartView(pane);
}

/// With the other panes of its pane column or row, unless the program has locked them.
MAY_RUN_HOST void ScrollTo(tsTessera& sheet, const VCellScrolledView& view, Axis axis, int32_t position) {
    if (view.GetPane().IsScrollLocked(axis)) return;
    // With a minimum of 40 and a present position of 100, a target of 0 asks for a step of 40 -
    // 100 = -60.
    const int32_t minimum = view.GetScrollMinimum(axis);
    const int32_t present = view.GetScrollPosition(axis);
    // Lines that fit the pane below frozen ones end above its minimum.
    const int32_t step =
        std::max(view.ClampScrollDelta(axis, std::max(position, minimum) - present), minimum - present);
    if (step == 0) return;
    sheet.ScrollPanes(axis == Axis::kHorizontal ? VPoint{step, 0} : VPoint{0, step},
                      view.GetPane().GetIndex(), RedrawMode::kInvalidate, {false, false});
}

}  // namespace

void ScrollRowsTo(tsTessera& sheet, tsSheetEnd end) {
    if (const VCellScrolledView* view = GetScrollingView(sheet)) {
        ScrollTo(sheet, *view, Axis::kVertical, end == tsSheetEnd::kFirst ? 0 : view->GetContentHeight());
    }
}

void ScrollToOrigin(tsTessera& sheet) {
    for (const Axis axis : kBothAxes) {
        // Looked up again for each axis, as the host may run during the first scroll and change
        // the panes.
        const VCellScrolledView* view = VCellView::GetPartView(sheet.GetCurrentPane());
        if (view) ScrollTo(sheet, *view, axis, 0);
    }
}

void ScrollPageTowards(tsTessera& sheet, tsSheetEnd end) {
    const VCellScrolledView* view = GetScrollingView(sheet);
    if (!view) return;
    const int32_t page = end == tsSheetEnd::kFirst ? -view->GetHeight() : view->GetHeight();
    // From position 300 in a pane 200 high, the target is 500 one way and 100 the other. The pane
    // then goes to the start of the row found there, not to the target itself.
    const int32_t row =
        sheet.Rows().LineAt(std::max(view->GetScrollPosition(Axis::kVertical) + page, 0), Zoom::kZoomed);
    if (row != 0) ScrollTo(sheet, *view, Axis::kVertical, sheet.Rows().GetStart(row, Zoom::kZoomed));
}

void GoToLastUsedCell(tsTessera& sheet) {
    if (!GetScrollingView(sheet) || !sheet.GetGridEnd().IsCell()) return;
    sheet.SetCurrentCell(FindLastCell(sheet), ScrollIntoView::kYes, RedrawMode::kNow);
    sheet.Links().LoadRecordOf(sheet.GetCurrentCell());
}

bool IsFrozenLine(const tsTessera& sheet, Axis axis, int32_t line) {
    return sheet.IsFrozen() && sheet.GetPaneCount(axis) > 1 && line <= sheet.Settings().frozen[axis].count;
}

void FollowIntoPaneOfCell(tsTessera& sheet) {
    if (!sheet.HasCurrentCell()) return;
    VPaneIndex index = sheet.GetCurrentPane()->GetIndex();
    // Index 1 is the frozen pane of an axis, the highest index the scrolling one. Without frozen
    // panes this would pick the last pane, so call it for a frozen sheet only.
    for (const Axis axis : kBothAxes)
        index[axis] = IsFrozenLine(sheet, axis, sheet.GetCurrentCell()[axis]) ? 1 : sheet.GetPaneCount(axis);
    if (index != sheet.GetCurrentPane()->GetIndex()) sheet.SetCurrentPane(*sheet.FindPane(index));
}
