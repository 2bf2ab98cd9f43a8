// The grid's panes: their headers and footers, their scrolling, and the views attached in them.
#include <utility>

#include "views/grid/cell_view.h"

namespace oldpack {
namespace {

// Sends everything but the two headers to the bottom band, so `kCells` must be sorted out before
// the call, as `GetPartView` does.
Band BandOf(PanePart part) {
    return part == PanePart::kColumnHeader ? Band::kTop
           : part == PanePart::kRowHeader  ? Band::kLeft
                                           : Band::kBottom;
}

/// The axis along which a band's thickness is measured.
Axis ThicknessAxisOf(PanePart band) {
    return band == PanePart::kRowHeader ? Axis::kHorizontal : Axis::kVertical;
}

void SetThickness(VCellScrolledView& band, int32_t thickness) {
    band.SetBounds(WithSpan(band.GetBounds(), ThicknessAxisOf(band.GetPart()), 0, thickness),
                   RedrawMode::kInvalidate);
}

/// The scroll position that brings a cell into a view that now shows `view`.
int32_t PlaceInView(const VRect& cell, const VRect& view, Axis axis, ScrollPlacement placement) {
    // Each axis is placed by itself. Centred, a cell of 80 that starts at 500 in a view of 300
    // gives 500 - 110 = 390.
    const int32_t start = StartOf(cell, axis);
    if (placement == ScrollPlacement::kTopLeft) return start;
    if (placement == ScrollPlacement::kCentered)
        return start - HalfOf(SizeOf(view, axis) - SizeOf(cell, axis));
    if (start < StartOf(view, axis)) return start;
    // A cell that ends past the view is aligned by its far edge: one from 280 to 360 in a view
    // from 0 to 300 gives 60. A cell larger than the view would lose its beginning that way, so
    // the smaller value wins: one from 100 to 500 gives 100, not 200.
    if (EndOf(cell, axis) > EndOf(view, axis)) return std::min(EndOf(cell, axis) - SizeOf(view, axis), start);
    return StartOf(view, axis);
}

bool StartsWithin(const VRect& cell, const VRect& view) {
    return cell.left >= view.left && cell.top >= view.top;
}

bool EndsWithin(const VRect& cell, const VRect& view, int32_t tolerance) {
    return cell.Right() - tolerance <= view.Right() && cell.Bottom() - tolerance <= view.Bottom();
}

}  // namespace

// Null covers several cases at once: no pane, no such band in the pane, or a view there of another
// class. Callers test the result instead of asking the pane first.
VCellScrolledView* VCellView::GetPartView(const VSplittedPane* pane, PanePart part) {
    if (!pane) return nullptr;
    return dynamic_cast<VCellScrolledView*>(part == PanePart::kCells ? pane->GetScrolledView()
                                                                     : pane->GetBand(BandOf(part)));
}

std::vector<VSplittedPane*> VCellView::GetPanesIn(PaneScope scope) const {
    std::vector<VSplittedPane*> panes;
    for (VSplittedPane* pane : GetPanes()) {
        // For the current pane both sides must be true; for the remaining scope both must be
        // false, which picks the other panes.
        if (scope == PaneScope::kAll || IsCurrentPane(*pane) == (scope == PaneScope::kCurrent))
            panes.push_back(pane);
    }
    return panes;
}

// Headers and footers

std::vector<VSplittedPane*> VCellView::GetPanesWithBand(PanePart band) const {
    // Headers sit in the first panes along the axis of their thickness, the footer in the last row
    // of panes. With two rows of panes, index 1 has the column header and index 2 the footer.
    return GetPanesAt(ThicknessAxisOf(band), band == PanePart::kColumnFooter ? GetPaneCount(Axis::kRows) : 1);
}

int32_t VCellView::GetBandSize(PanePart band, Zoom zoom) const {
    return Columns().Zoomed(bands_[static_cast<size_t>(band)].size, zoom);
}

void VCellView::SetBandSize(PanePart band, int32_t size) {
    StateOf(band).size = static_cast<uint16_t>(size);
    for (VSplittedPane* pane : GetPanes()) {
        if (VCellScrolledView* view = GetPartView(pane, band)) {
            SetThickness(*view, StateOf(band).size);
            pane->LayoutScrollBars(RedrawMode::kInvalidate);
        }
    }
}

void VCellView::ShowBand(PanePart band, bool show, bool force) {
    // `force` goes through the panes even when the flag agrees, which gives a band to panes that
    // lack one.
    if (show == IsBandShown(band) && !force) return;
    for (VSplittedPane* pane : GetPanesWithBand(band)) {
        // The view is made at the first showing and kept when hidden. It gets its thickness before
        // `SetBand` asks for a relayout.
        if (show && !pane->GetBand(BandOf(band))) {
            auto& view = pane->MakeSubFrame<VCellScrolledView>(*this, band);
            SetThickness(view, GetBandSize(band, Zoom::kZoomed));
            pane->SetBand(BandOf(band), &view, Relayout::kYes);
            UpdateBandView(view);
        }
        pane->ShowBand(BandOf(band), show, Relayout::kYes);
    }
    StateOf(band).shown = show;
}

bool VCellView::IsBandVisible(PanePart band) const {
    const std::vector<VSplittedPane*> panes = GetPanesWithBand(band);
    return !panes.empty() && panes.front()->IsBandVisible(BandOf(band));
}

VSplitInsets VCellView::GetPaneInsets(Axis axis, int32_t index) const {
    VSplitInsets insets = VPaneSplitter::GetPaneInsets(axis, index);
    // The header that takes room along an axis is the one of the other axis: the row header
    // narrows the first column of panes, the column header the first row.
    const PanePart header = HeaderOf(Across(axis));
    if (index == 1 && IsBandShown(header)) insets.start += GetBandSize(header, Zoom::kUnzoomed);
    return insets;
}

// What the panes show

int32_t VCellView::GetFirstShownLine(Axis axis, int32_t pane_index) const {
    const VCellScrolledView* view = GetPartView(FindPane(VPaneIndex::Along(axis, pane_index, 1)));
    return view ? Lines(axis).LineAt(view->GetScrollPosition(axis), Zoom::kUnzoomed) : 0;
}

int32_t VCellView::GetLastShownLine(Axis axis, int32_t pane_index) const {
    const VCellScrolledView* view = GetPartView(FindPane(VPaneIndex::Along(axis, pane_index, 1)));
    return view ? Lines(axis).LineAt(EndOf(view->GetVisibleContent(), axis), Zoom::kUnzoomed) : 0;
}

bool VCellView::IsCellVisible(const VSplittedPane* pane, VCellPosition cell,
                              CellVisibility visibility) const {
    const VCellScrolledView* view = GetPartView(pane);
    if (!view) return false;
    const VRect rect = GetCellRect(cell, Zoom::kZoomed);
    const VRect visible = view->GetVisibleContent();
    // The last pixel of a cell is its grid line, which need not show.
    return StartsWithin(rect, visible) &&
           (visibility == CellVisibility::kTopLeftOnly || EndsWithin(rect, visible, 1));
}

VCellPosition VCellView::GetCellAtPoint(VPoint point) const {
    for (const VSplittedPane* pane : GetPanes()) {
        for (PanePart part :
             {PanePart::kCells, PanePart::kColumnHeader, PanePart::kRowHeader, PanePart::kColumnFooter}) {
            const VCellScrolledView* view = GetPartView(pane, part);
            if (!view || !view->IsShown() || !view->ContainsParentPoint(point - pane->GetPosition()))
                continue;
            const VPoint content = point - view->GetContentOrigin();
            // An axis that the part does not show answers 0, and so does a position past the last
            // line. `kNoCell` is left for points that hit no part.
            return {ShowsLines(part, Axis::kColumns) ? GetColumnAt(content.x, Zoom::kZoomed) : 0,
                    ShowsLines(part, Axis::kRows) ? GetRowAt(content.y, Zoom::kZoomed) : 0};
        }
    }
    return kNoCell;
}

// Scrolling

int32_t VCellView::GetScrollStep(const VCellScrolledView& view, Axis axis, int32_t delta) const {
    const VGridLines& lines = Lines(axis);
    const int32_t position = view.GetScrollPosition(axis);
    const int32_t first = lines.LineAt(delta > 0 ? position : position - 1, Zoom::kZoomed);
    if (delta == 0 || first == 0) return 0;

    if (delta < 0) {
        const int32_t from = lines.GetEnd(first, Zoom::kZoomed);
        return lines.GetStart(lines.LineAtClamped(from + delta, Zoom::kZoomed), Zoom::kZoomed) - from;
    }
    const int32_t from = lines.GetStart(first, Zoom::kZoomed);
    const int32_t last = lines.LineAt(AddPixels(from, delta - 1), Zoom::kZoomed);
    if (last == 0) return lines.GetExtent(Zoom::kZoomed) - from;
    return (options_.scroll_by_cells ? lines.GetEnd(last, Zoom::kZoomed)
                                     : lines.GetStart(last, Zoom::kZoomed)) -
           from;
}

void VCellView::ScrollToCurrentCell(ScrollPlacement placement, bool force, RedrawMode mode) {
    // In a frozen grid the pane follows from the cell, so it must be chosen before the current
    // pane is read.
    if (IsFrozen()) ChoosePaneOfCurrentCell();
    const VSplittedPane* pane = GetCurrentPane();
    const VCellScrolledView* view = GetPartView(pane);
    // A view implies a pane, because `GetPartView` answers null for a null one, so the lock tests
    // must come after `!view`. A lock on either axis stops the scroll on both.
    if (!HasCurrentCell() || !view || pane->IsScrollLocked(Axis::kHorizontal) ||
        pane->IsScrollLocked(Axis::kVertical)) {
        return;
    }
    const VRect cell = GetCellRect(current_cell_, Zoom::kZoomed);
    const VRect visible = view->GetVisibleContent();
    if (!force && StartsWithin(cell, visible) && EndsWithin(cell, visible, 0)) return;

    const VPoint origin{PlaceInView(cell, visible, Axis::kHorizontal, placement),
                        PlaceInView(cell, visible, Axis::kVertical, placement)};
    if (origin != visible.Position()) ScrollPanes(origin - visible.Position(), pane->GetIndex(), mode);
}

// Views over cells

void VCellView::AttachCellView(VCellPosition cell, VFrame* view, PaneScope scope, Disposal old_view,
                               RedrawMode mode) {
    bool first = true;
    for (const VSplittedPane* pane : GetPanesIn(scope)) {
        VCellScrolledView* part = GetPartView(pane);
        if (!part) continue;
        // The first pane gets the caller's view itself and each later one a clone, as a frame has
        // one parent. A null view is not cloned and goes on to remove what each pane has.
        if (view && !std::exchange(first, false)) view = view->Clone(part);
        AttachViewInPart(*part, cell, view, old_view, mode);
    }
}

void VCellView::AttachViewInPart(VCellScrolledView& part, VCellPosition place, VFrame* view,
                                 Disposal old_view, RedrawMode mode) {
    // Looked up before the new view is laid, since that one is recorded at the same place.
    VFrame* const replaced = GetAttachedView(place, &part);
    if (view == replaced) return;
    if (view) LayViewInPart(part, place, *view, mode);
    if (!replaced) return;
    // Either way the part loses a sub-frame, and has it detached.
    if (old_view == Disposal::kDispose) return DeleteFrame(replaced);
    replaced->SetVisible(false);
    replaced->SetParent(nullptr);
}

void VCellView::LayViewInPart(VCellScrolledView& part, VCellPosition place, VFrame& view, RedrawMode mode) {
    // The view may come from another place, so its old record goes first: a view has one place at
    // a time.
    DetachViewFromRecords(view);
    view.SetParent(&part);
    attached_views_.Add(view, MakeObjectAt(place), place);
    view.SetBounds(GetPlaceRect(place), mode);
}

VFrame* VCellView::GetAttachedView(VCellPosition place, const VCellScrolledView* part) const {
    const VCell* object = GetObjectAt(place);
    return object ? object->FindAttachedView(part ? part : GetPartView(GetCurrentPane())) : nullptr;
}

VCellPosition VCellView::FindCellOfAttachedView(const VFrame* view) const {
    const VCellPosition place = attached_views_.GetPlace(view);
    return place.IsCell() ? place : kNoCell;
}

void VCellView::DetachViewFromRecords(VFrame& view) {
    // `LayViewInPart` may have made the object just to carry the view, so the place is handed to
    // `PurgeCell` once the view has left it.
    if (const VCellPosition place = attached_views_.Remove(view); place != kNoCell) PurgeCell(place);
}

VRect VCellView::GetPlaceRect(VCellPosition place) const {
    const VRect rect = GetCellRect(place, Zoom::kZoomed);
    if (place.IsCell())
        return WithSpan(rect, Axis::kColumns, GetColumnPosition(place, Zoom::kZoomed),
                        GetColumnSize(place, Zoom::kZoomed));
    // The mark in one coordinate tells the band, and the other names the line. The column is
    // tested first, so a place with the header mark in both belongs to the row header.
    const PanePart band = place.column == kHeaderMark ? PanePart::kRowHeader
                          : place.row == kHeaderMark  ? PanePart::kColumnHeader
                                                      : PanePart::kColumnFooter;
    return WithSpan(rect, ThicknessAxisOf(band), 0, GetBandSize(band, Zoom::kUnzoomed));
}

void VCellView::MoveAttachedViews(Axis axis, RedrawMode mode) {
    // A view may answer its move by attaching or deleting others.
    std::vector<VWeakRef<VFrame>> views;
    for (const auto& [view, attachment] : attached_views_.GetAll()) views.emplace_back(view);

    const VGridLines& lines = Lines(axis);
    for (VFrame* view : views) {
        // The place is read afresh for each view, since the move of an earlier one may have
        // changed it. Below 1 it names no line on this axis that the view could follow.
        const int32_t line = attached_views_.GetPlace(view)[axis];
        if (line < 1) continue;
        view->SetBounds(WithSpan(view->GetBounds(), axis, lines.GetStart(line, Zoom::kZoomed),
                                 lines.GetSize(line, Zoom::kZoomed)),
                        mode);
    }
}

}  // namespace oldpack
