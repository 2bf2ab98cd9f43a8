// Making, moving and removing a pane splitter's splits.
#include <array>

#include "views/splitters/pane_splitter.h"

namespace oldpack {
namespace {

using EdgeBands = std::array<Band, 4>;
using EdgeViews = std::array<VFrame*, 4>;

/// The bands that only the first, or only the last, pane along an axis carries.
constexpr PerAxis<EdgeBands> kFirstPaneBands{
    {Band::kTopLeft, Band::kLeft, Band::kBottomLeft, Band::kHorizontalBar},
    {Band::kTopLeft, Band::kTop, Band::kTopRight, Band::kVerticalBar}};
// Corners belong to two edges and so appear under both axes: `kTopRight` is with the last pane
// column here and with the first pane row above.
constexpr PerAxis<EdgeBands> kLastPaneBands{
    {Band::kTopRight, Band::kRight, Band::kBottomRight, Band::kVerticalBar},
    {Band::kBottomLeft, Band::kBottom, Band::kBottomRight, Band::kHorizontalBar}};

// The result matches `bands` by position, so `GiveBands` needs the same list. A band that the pane
// lacks gives null.
EdgeViews TakeBands(VSplittedPane& pane, const EdgeBands& bands) {
    EdgeViews views{};
    for (size_t index = 0; index < bands.size(); ++index)
        views[index] = pane.TakeBand(bands[index], Relayout::kNo);
    return views;
}

void GiveBands(VSplittedPane& pane, const EdgeBands& bands, const EdgeViews& views) {
    for (size_t index = 0; index < bands.size(); ++index) {
        // Skipping null keeps a band that the receiving pane already has.
        if (views[index]) pane.SetBand(bands[index], views[index], Relayout::kNo);
    }
}

}  // namespace

bool VPaneSplitter::CreateSplit(Axis axis, int32_t index, int32_t offset, VSplitOptions options) {
    if (options.constrain) offset = ConstrainSplitPosition(axis, index, offset);
    // All refusals come before the first change, so false means that nothing was touched.
    if (!CanSplit(axis, index, offset)) return false;

    const StKeepFocus focus(*this);
    // Must precede the renumbering, while `index` still names the pane to be cut. Splits count
    // from the splitter's edge: a pane that starts at 105, cut at 50, gets a split at 155.
    split_bar_.AddSplit(axis, StartOf(FindFirstPaneAt(axis, index)->GetBounds(), axis) + offset,
                        options.fixed);
    rebuilding_ = true;
    // Opens a gap at `index` for the new panes. Cutting column 2 of 3 turns columns 2 and 3 into 3
    // and 4, and a current pane among them stays current.
    RenumberPanes(axis, index, 1);
    for (int32_t across = 1; across <= pane_counts_[Across(axis)]; ++across) {
        CutPane(*FindPane(VPaneIndex::Along(axis, index + 1, across)), axis, offset);
    }
    rebuilding_ = false;
    LayoutPanes();
    return true;
}

bool VPaneSplitter::CanSplit(Axis axis, int32_t index, int32_t offset) const {
    const VSplittedPane* pane = FindFirstPaneAt(axis, index);
    if (!pane || pane_counts_[axis] >= kMostPanesPerAxis) return false;
    // Subtracting the start from the limit avoids an overflow in start plus offset. For a pane
    // that starts at 100 the largest offset is 32667.
    if (offset < 1 || offset > kLastSplitPosition - StartOf(pane->GetBounds(), axis)) return false;
    if (offset > SizeOf(pane->GetBounds(), axis) && !frozen_ && !restoring_) return false;
    return pane->HasRoomForSplit(axis, bar_size_);
}

/// Adds `distance` to the pane count and to every index from `from` on.
void VPaneSplitter::RenumberPanes(Axis axis, int32_t from, int32_t distance) {
    for (VSplittedPane* pane : panes_) {
        if (pane->index_[axis] >= from) pane->index_[axis] += distance;
    }
    // When a split is removed, a current pane behind it passes its role to the pane before the
    // split, which then has that index.
    if (current_pane_[axis] >= from) current_pane_[axis] += distance;
    pane_counts_[axis] += distance;
}

/// Gives the first `offset` pixels of a pane to a new one, and scrolls the rest so that it stays in place.
void VPaneSplitter::CutPane(VSplittedPane& pane, Axis axis, int32_t offset) {
    const VRect bounds = pane.GetBounds();
    const Band header = axis == Axis::kColumns ? Band::kLeft : Band::kTop;
    // Measured before the band is taken away, because the scroll step at the end needs it.
    const int32_t header_size =
        pane.IsBandShown(header) ? SizeOf(pane.GetBand(header)->GetBounds(), axis) : 0;

    // Outer bands leave the pane before it is cloned, so the clone does not start out with copies
    // of them.
    const EdgeViews first_bands = TakeBands(pane, kFirstPaneBands[axis]);
    const EdgeViews last_bands = TakeBands(pane, kLastPaneBands[axis]);
    auto& first = static_cast<VSplittedPane&>(*pane.Clone(this));
    // The clone has the index of the pane that was cut, and moves into the gap just before it.
    --first.index_[axis];
    first.SetScrollBar(axis, pane.GetScrollBar(axis) != nullptr, Relayout::kNo);
    GiveBands(first, kFirstPaneBands[axis], first_bands);
    GiveBands(pane, kLastPaneBands[axis], last_bands);

    first.SetBounds(WithSpan(bounds, axis, StartOf(bounds, axis), offset), RedrawMode::kInvalidate);
    first.ActivateAll(IsActive());
    const int32_t taken = offset + bar_size_;
    pane.SetBounds(WithSpan(bounds, axis, StartOf(bounds, axis) + taken, SizeOf(bounds, axis) - taken),
                   RedrawMode::kInvalidate);
    // The remaining pane has no header any more, so its content starts at its edge. With a header
    // of 20, an offset of 100 and a bar of 5, the pixel at 105 showed content 85, which is the
    // step needed.
    pane.ScrollByDelta(PointAlong(axis, taken - header_size), RedrawMode::kInvalidate);
}

void VPaneSplitter::RemoveSplit(Axis axis, int32_t index) {
    const int32_t count = pane_counts_[axis];
    if (count < 2 || index < 1 || index > count) return;
    const int32_t split = std::min(index, count - 1);

    rebuilding_ = true;
    split_bar_.RemoveSplit(axis, split);
    // The panes on both sides keep their old indexes until all pairs are merged; renumbering
    // earlier would give two panes the same index.
    for (VSplittedPane* removed : GetPanesAt(axis, split + 1)) {
        MergePanes(*FindPane(VPaneIndex::Along(axis, split, removed->index_[Across(axis)])), *removed, axis);
    }
    RenumberPanes(axis, split + 1, -1);
    rebuilding_ = false;
    LayoutPanes();
}

/// Deletes a pane, leaving its outer bands and its scroll bar to the one before it.
void VPaneSplitter::MergePanes(VSplittedPane& kept, VSplittedPane& removed, Axis axis) {
    if (kept.index_[axis] == 1)
        GiveBands(kept, kFirstPaneBands[axis], TakeBands(removed, kFirstPaneBands[axis]));
    // The bands must be out of the removed pane before it is deleted.
    GiveBands(kept, kLastPaneBands[axis], TakeBands(removed, kLastPaneBands[axis]));

    const Axis across = Across(axis);
    const bool had_bar = removed.GetScrollBar(across) != nullptr;
    // Off the list first, so that no lookup finds the pane while it is being deleted.
    panes_.Remove(&removed);
    DeleteFrame(&removed);
    if (!had_bar) return;
    kept.SetScrollBar(across, true, Relayout::kNo);
    if (const VScrolledView* view = kept.GetScrolledView()) {
        // The limit is one below the first pixel that scrolls, as `MoveScrollBar` expects: a view
        // that scrolls from 41 gives 40.
        kept.GetScrollBar(across)->Limits().minimum = view->GetScrollMinimum(across) - 1;
    }
}

VSplitInsets VPaneSplitter::GetPaneInsets(Axis axis, int32_t index) const {
    // With a margin of 10 and a visible scroll bar of 16, the last pane gets 10 and 26, the others
    // 10 and 10.
    return {pane_margin_, pane_margin_ + (index == pane_counts_[axis] ? GetScrollBarRoom(axis) : 0)};
}

bool VPaneSplitter::TrackSplitArea(VSplitArea& area, const VClic& click) {
    const auto& pane = static_cast<const VSplittedPane&>(*area.GetParent());
    const Axis axis = area.GetAxis();
    const int32_t index = pane.index_[axis];
    const VSplitInsets insets = GetPaneInsets(axis, index);
    const int32_t pane_start = StartOf(pane.GetBounds(), axis);
    const int32_t pane_end = EndOf(pane.GetBounds(), axis);
    // The area's bounds are relative to its pane, while the drag runs in the splitter's
    // coordinates.
    const int32_t start = pane_start + StartOf(area.GetBounds(), axis);

    const int32_t distance =
        VSplitDragger::Drag(*this, area, click, axis, {start, pane_start, pane_end - bar_size_});
    // A press without movement gives the distance 0, which makes no split even with a margin of 0.
    return distance > insets.start && start + distance < pane_end - insets.end &&
           CreateSplit(axis, index, distance);
}

void VPaneSplitter::MoveSplitBar(VMultiSplitBar::Bar bar, int32_t distance) {
    const auto [axis, number] = bar;
    const VBandDragger::Travel travel = split_bar_.GetTravel(axis, number);
    const VSplitInsets insets = GetPaneInsets(axis, number);
    const int32_t previous = number > 1 ? split_bar_.GetSplit(axis, number - 1) : 0;
    const int32_t position = ConstrainSplitPosition(axis, number, AddPixels(travel.start, distance));
    if (position != travel.start) {
        // Dropping a bar close to the previous split or to the end of its travel removes it. With
        // the previous split at 100 and a margin of 10, 105 removes it and 110 does not.
        if (position < previous + insets.start || position > travel.maximum - insets.end) {
            RemoveSplit(axis, number);
        } else {
            split_bar_.MoveSplit(axis, travel.start, position);
            LayoutPanes();
        }
    }
    // Also reached when the bar was removed or ended up where it began.
    SplitsChanged();
}

}  // namespace oldpack
