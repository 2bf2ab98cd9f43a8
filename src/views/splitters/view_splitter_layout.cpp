// Where an unsplit view splitter puts its view, bars and bands.
#include "graphics/looks/look_handler.h"
#include "views/splitters/view_splitter.h"

namespace oldpack {
namespace {

/// The two bands that meet in a corner.
struct Corner {
    Band corner;
    // Left or right; its width becomes the corner's width.
    Band side;
    // Top or bottom; its height becomes the corner's height.
    Band end;
};

// Must hold every corner, since `GetCornerSize` uses the result of its search unchecked.
constexpr Corner kCorners[] = {
    {Band::kTopLeft, Band::kLeft, Band::kTop},
    {Band::kTopRight, Band::kRight, Band::kTop},
    {Band::kBottomLeft, Band::kLeft, Band::kBottom},
    {Band::kBottomRight, Band::kRight, Band::kBottom},
};

/// A band that runs along an axis, with the corners at its two ends.
struct SideBand {
    Band band;
    // At the left or top end of the band; `last_corner` is at the right or bottom end.
    Band first_corner;
    Band last_corner;
};

/// By the axis that they run along: the band before the view, and the one after it.
constexpr PerAxis<SideBand> kLeadingBands{{Band::kTop, Band::kTopLeft, Band::kTopRight},
                                          {Band::kLeft, Band::kTopLeft, Band::kBottomLeft}};
// Indexing with `Across(axis)` instead gives the bands that cross the ends: for the horizontal
// axis, left and right.
constexpr PerAxis<SideBand> kTrailingBands{{Band::kBottom, Band::kBottomLeft, Band::kBottomRight},
                                           {Band::kRight, Band::kTopRight, Band::kBottomRight}};
constexpr PerAxis<Band> kBarBands{Band::kHorizontalBar, Band::kVerticalBar};

bool CornerShows(CornerMode mode, bool side, bool end) {
    switch (mode) {
        case CornerMode::kWithEndBand: return end;
        case CornerMode::kWithSideBand: return side;
        case CornerMode::kWithEndBandAlone: return end && !side;
        case CornerMode::kWithSideBandAlone: return side && !end;
        case CornerMode::kWithEitherBand: return side || end;
        case CornerMode::kWithBothBands: return side && end;
    }
    return false;
}

// An empty rectangle moves the frame out of sight and leaves its visibility flags alone, so the
// next layout can bring it back by its bounds.
void PlaceOrHide(VFrame* frame, const VRect& bounds, RedrawMode mode) {
    if (frame) frame->SetBounds(bounds.IsEmpty() ? kOutOfSight : bounds, mode);
}

}  // namespace

void VViewSplitter::UpdateWindowOrigin() {
    VViewScroller::UpdateWindowOrigin();
    LayoutScrollBars(RedrawMode::kInvalidate);
}

void VViewSplitter::LayoutScrollBars(RedrawMode mode) {
    if (IsSplit()) return LayoutHalves(mode);
    if (!scrolled_view_) return;

    const int32_t reserve = CheckSizeBox() ? GetLookHandler().GetMetric(LookMetric::kScrollBarWidth) : 0;
    // The view goes first, because the bars take their range from it and the side bands its far
    // edge and scroll position. Bands keep their thickness throughout, as that is what the layout
    // is computed from.
    LayoutScrolledView(mode);
    for (Axis axis : {Axis::kVertical, Axis::kHorizontal}) LayoutScrollBar(axis, reserve, mode);
    LayoutCorners(mode);
    for (Axis axis : kBothAxes) LayoutSideBands(axis, mode);
    if (IsVisible()) Invalidate(mode);
}

int32_t VViewSplitter::GetBandSize(Band band, Axis axis) const {
    return IsBandShown(band) ? SizeOf(GetBand(band)->GetBounds(), axis) : 0;
}

VExtent VViewSplitter::GetCornerSize(Band corner) const {
    if (!IsBandShown(corner)) return {};
    const Corner& bands = *std::ranges::find(kCorners, corner, &Corner::corner);
    const int32_t width = GetBandSize(bands.side, Axis::kHorizontal);
    const int32_t height = GetBandSize(bands.end, Axis::kVertical);
    // The mode decides by the bands' sizes, so a band that is hidden or has no thickness counts as
    // missing.
    if (!CornerShows(GetCornerMode(corner), width != 0, height != 0)) return {};
    // A left band 40 wide and a top band 20 high give 40 by 20. With the top band alone, a mode
    // that still shows the corner makes it 20 by 20.
    return {width != 0 ? width : height, height != 0 ? height : width};
}

/// What a band leaves free at one end: the size of the band that crosses there, else of the corner.
int32_t VViewSplitter::GetRoomAtEnd(Axis axis, Band crossing, Band corner) const {
    const int32_t size = GetBandSize(crossing, axis);
    // If a top band 20 high has no left band beside it but its corner shows, the band starts at
    // 20, after the square corner.
    return size != 0 ? size : Along(GetCornerSize(corner), axis);
}

void VViewSplitter::LayoutScrolledView(RedrawMode mode) {
    VRect bounds;
    for (Axis axis : kBothAxes) {
        // The bands that take room along an axis are those that run across it. In a width of 400,
        // a left band of 40 and a vertical scroll bar of 16 leave the view 344, starting at 40.
        const int32_t before = GetBandSize(kLeadingBands[Across(axis)].band, axis);
        const int32_t after =
            GetBandSize(kTrailingBands[Across(axis)].band, axis) + GetBarThickness(Across(axis));
        bounds = WithSpan(bounds, axis, before, SizeOf(GetBounds(), axis) - before - after);
    }
    scrolled_view_->SetBounds(bounds, mode);
}

void VViewSplitter::LayoutScrollBar(Axis axis, int32_t reserve, RedrawMode mode) {
    const VScrollRange range = scrolled_view_->UpdateScrollBar(axis);
    const int32_t thickness = GetBarThickness(axis);
    const int32_t edge = SizeOf(GetBounds(), Across(axis)) - thickness;

    // A band that is switched off keeps its size for when it is shown again.
    const int32_t band_size = GetBandSize(kBarBands[axis], axis);
    if (band_size != 0) {
        // Without a scroll bar the band moves out of sight at its full length, since the next
        // layout reads that length back from its bounds.
        GetBand(kBarBands[axis])
            ->SetBounds(RectAlong(axis, 0, band_size, bars_[axis] ? edge : kOutOfSight.top, thickness), mode);
    }

    const int32_t minimum = parts_.minimum_size[axis];
    // With a minimum of 100, a size of 200 hides the split area, as 200 / 2 is not above 100,
    // while 202 shows it.
    const bool too_small = minimum != kNoMinimum && SizeOf(GetBounds(), axis) / 2 <= minimum;
    const int32_t area_size = parts_.areas[axis] && !too_small ? kSplitBarSize : 0;
    PlaceOrHide(parts_.areas[axis], RectAlong(axis, band_size, area_size, edge, thickness), mode);
    // Band, split area and scroll bar follow one another from the start of the edge; a part that
    // is missing has length 0 and the rest moves up.
    PlaceScrollBar(axis, band_size + area_size, reserve, range, mode);
}

void VViewSplitter::LayoutCorners(RedrawMode mode) {
    const VExtent bars{GetBarThickness(Axis::kVertical), GetBarThickness(Axis::kHorizontal)};
    // The point where the two scroll bars meet. Without one of the bars the rectangle is empty,
    // and the frame between them goes out of sight.
    const VPoint inner{GetWidth() - bars.width, GetHeight() - bars.height};
    PlaceOrHide(GetBand(Band::kScrollBarCorner), {inner, bars}, mode);
    for (const auto& [corner, side, end] : kCorners) {
        if (!IsBandShown(corner)) continue;
        const VExtent size = GetCornerSize(corner);
        // Right and bottom corners end where the scroll bars begin, not at the splitter's edge.
        const VPoint position{side == Band::kLeft ? 0 : inner.x - size.width,
                              end == Band::kTop ? 0 : inner.y - size.height};
        PlaceOrHide(GetBand(corner), {position, size}, mode);
    }
}

void VViewSplitter::LayoutSideBands(Axis axis, RedrawMode mode) {
    const Axis across = Across(axis);
    const auto place = [&](const SideBand& side, int32_t edge) {
        // A hidden band keeps its old bounds, and with them the thickness needed when it shows
        // again.
        if (!IsBandShown(side.band)) return;
        const int32_t start = GetRoomAtEnd(axis, kLeadingBands[across].band, side.first_corner);
        const int32_t end = SizeOf(GetBounds(), axis) - GetBarThickness(across) -
                            GetRoomAtEnd(axis, kTrailingBands[across].band, side.last_corner);
        GetBand(side.band)->SetBounds(
            RectAlong(axis, start, end - start, edge, GetBandSize(side.band, across)),
            RedrawMode::kInvalidate);
    };
    place(kLeadingBands[axis], 0);
    // The trailing band starts where the view ends, which leaves the scroll bar outside it.
    place(kTrailingBands[axis], EndOf(scrolled_view_->GetBounds(), across));

    // Hidden bands are brought into step too. The content size is set before the position, so that
    // the position is applied to the band's new extent, and neither call asks for another layout.
    for (VScrolledView* band : GetScrollingBands(axis)) {
        if (!band) continue;
        band->SetContentSizeAlong(axis, scrolled_view_->GetContentSize(axis), Relayout::kNo, mode);
        band->ScrollAlongTo(axis, scrolled_view_->GetScrollPosition(axis), Relayout::kNo, mode);
    }
}

}  // namespace oldpack
