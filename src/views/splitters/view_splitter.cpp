// A view splitter's bands, split areas and notices.
#include "views/splitters/view_splitter.h"

#include <utility>

#include "graphics/painter/painter_guards.h"

namespace oldpack {
namespace {

size_t IndexOf(Band band) {
    return static_cast<size_t>(band);
}

// Relies on the four corners standing together in `Band`, from `kTopLeft` on: `kBottomLeft` gives
// 6 - 4 = 2. A band before them wraps to a huge index, which `at()` rejects in the callers.
size_t CornerIndexOf(Band corner) {
    return IndexOf(corner) - IndexOf(Band::kTopLeft);
}

}  // namespace

VViewSplitter::VViewSplitter(VView* parent, PerAxis<bool> bars, PerAxis<bool> split_areas)
    : VViewScroller(parent, {.bars = bars}) {
    for (Axis axis : kBothAxes) VViewSplitter::SetSplitArea(axis, split_areas[axis], Relayout::kNo);
}

VFrame* VViewSplitter::Clone(VView* parent) const {
    const PerAxis<bool> bars{bars_.horizontal != nullptr, bars_.vertical != nullptr};
    return CloneAs<VViewSplitter>(parent, bars, parts_.area_wanted);
}

void VViewSplitter::CopyFrom(const VFrame& model) {
    const auto& splitter = static_cast<const VViewSplitter&>(model);
    VFrame::CopyFrom(model);
    // Fills the slots without deleting what they held, so it expects a frame that has no bands
    // yet. Cloning with `this` as parent makes each band a sub-frame of the copy.
    for (size_t band = 0; band < kBandCount; ++band) {
        if (const VFrame* view = splitter.parts_.bands[band]) parts_.bands[band] = view->Clone(this);
    }
    if (const VScrolledView* view = splitter.scrolled_view_) {
        scrolled_view_ = static_cast<VScrolledView*>(view->Clone(this));
    }
    copy_pixels_on_scroll_ = splitter.copy_pixels_on_scroll_;
    parts_.minimum_size = splitter.parts_.minimum_size;
    parts_.area_wanted = splitter.parts_.area_wanted;
    parts_.corner_modes = splitter.parts_.corner_modes;
}

// Bands

void VViewSplitter::SetBand(Band band, VFrame* view, Relayout relayout) {
    // A view passed while the splitter is split is not adopted, and stays the caller's to keep.
    if (IsSplit()) return;
    // The slot is emptied first and the pointers are compared, so setting the band that is already
    // there does not delete it.
    if (VFrame* old_view = TakeBand(band, Relayout::kNo); old_view != view) DeleteFrame(old_view);
    parts_.bands[IndexOf(band)] = view;
    if (view) view->SetParent(this);
    LayoutIf(relayout);
}

VFrame* VViewSplitter::TakeBand(Band band, Relayout relayout) {
    VFrame* view = std::exchange(parts_.bands[IndexOf(band)], nullptr);
    if (view) LayoutIf(relayout);
    return view;
}

void VViewSplitter::ShowBand(Band band, bool show, Relayout relayout) {
    VFrame* view = GetBand(band);
    if (!view) return;
    view->SetVisible(show);
    // Layout asks for the user flag through `IsBandShown`, so a band with it off takes no room.
    view->SetUserVisible(show);
    LayoutIf(relayout);
}

CornerMode VViewSplitter::GetCornerMode(Band corner) const {
    return parts_.corner_modes.at(CornerIndexOf(corner));
}

void VViewSplitter::SetCornerMode(Band corner, CornerMode mode) {
    if (std::exchange(parts_.corner_modes.at(CornerIndexOf(corner)), mode) != mode) LayoutIf(Relayout::kYes);
}

// Scroll bars and split areas

void VViewSplitter::SetScrollBar(Axis axis, bool show, Relayout relayout) {
    if (IsSplit()) {
        first_half_->SetScrollBar(axis, show, relayout);
        second_half_->SetScrollBar(axis, show, relayout);
        return;
    }
    // The base class must not lay out yet: the split area still has to follow its bar, and one
    // layout then serves both.
    VViewScroller::SetScrollBar(axis, show, Relayout::kNo);
    UpdateSplitArea(axis);
    LayoutIf(relayout);
}

void VViewSplitter::SetSplitArea(Axis axis, bool show, Relayout relayout) {
    if (IsSplit()) {
        first_half_->SetSplitArea(axis, show, relayout);
        second_half_->SetSplitArea(axis, show, relayout);
    } else if (show != parts_.area_wanted[axis]) {
        parts_.area_wanted[axis] = show;
        UpdateSplitArea(axis);
        LayoutIf(relayout);
    }
}

void VViewSplitter::UpdateSplitArea(Axis axis) {
    // The wish outlives the bar: an area whose bar is taken away is deleted, but comes back with
    // the bar as long as `area_wanted` stays set.
    if (!parts_.area_wanted[axis] || !bars_[axis]) {
        DeleteFrame(parts_.areas[axis]);
    } else if (!parts_.areas[axis]) {
        parts_.areas[axis] = &MakeSubFrame<VSplitArea>(axis);
    }
}

bool VViewSplitter::HasRoomForSplit(Axis axis, int32_t bar_size) const {
    const int32_t minimum = parts_.minimum_size[axis];
    // With a size of 205 and a bar of 5, each pane can have (205 - 5) / 2 = 100, so a minimum of
    // 100 fits and 101 does not.
    return minimum == kNoMinimum || minimum <= (SizeOf(GetBounds(), axis) - bar_size) / 2;
}

// Scrolling

std::array<VScrolledView*, 2> VViewSplitter::GetScrollingBands(Axis axis) const {
    // The cast gives null for an empty slot and also for a band that is no scrolled view, so
    // callers must test each entry.
    const auto scrolling = [this](Band band) { return dynamic_cast<VScrolledView*>(GetBand(band)); };
    if (axis == Axis::kHorizontal) return {scrolling(Band::kTop), scrolling(Band::kBottom)};
    return {scrolling(Band::kLeft), scrolling(Band::kRight)};
}

void VViewSplitter::MoveContentOrigin(VPoint step) {
    if (!scrolled_view_) return;
    const VPoint old_origin = scrolled_view_->GetScrollOrigin();
    VViewScroller::MoveContentOrigin(step);
    // The view may have stopped at its scroll minimum.
    step = scrolled_view_->GetScrollOrigin() - old_origin;
    // The bands follow the distance really moved: if the view was asked for 30 and went 10, they
    // go 10. Each takes only the part of the step along its own axis.
    for (Axis axis : kBothAxes) {
        for (VScrolledView* band : GetScrollingBands(axis)) {
            if (band && Along(step, axis) != 0) band->MoveOriginBy(PointAlong(axis, Along(step, axis)));
        }
    }
}

void VViewSplitter::ScrollContent(VPainter& painter, VPoint step) {
    const auto scroll = [&painter](VScrolledView& view, VPoint view_step) {
        if (view_step == VPoint{}) return;
        // A hidden view has no pixels to move, but its origin must keep pace for when it is shown
        // again.
        if (!view.IsVisible()) return view.MoveOriginBy(view_step);
        const StLook look(painter, LookKind::kInherited);
        ScrollPixelsOf(view, painter, view_step);
    };
    // Drawing a cell may run a method that deletes this splitter.
    const VWeakRef<VView> self(this);
    scroll(*scrolled_view_, step);
    for (Axis axis : kBothAxes) {
        // `self` is tested before any member is touched, and the bands are fetched anew on each
        // turn, because drawing the previous view may have deleted either.
        for (size_t side = 0; self && side < 2; ++side) {
            if (VScrolledView* band = GetScrollingBands(axis)[side])
                scroll(*band, PointAlong(axis, Along(step, axis)));
        }
    }
}

// Notices

bool VViewSplitter::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (!GetParent()) return false;
    switch (code) {
        case notice::kContentSizeChanged:
        case notice::kGetFocusedPane: SpreadNotice(sender, code, argument); return true;
        case notice::kSplitAreaPressed:
            // The sender must be a split area and the argument a click, as neither cast is
            // checked. The answer is false when no split came of the press.
            return TrackSplitArea(static_cast<VSplitArea&>(*sender), *argument.As<VClic>());
        case notice::kSplitBarPressed: TrackSplitBar(*argument.As<VClic>()); return true;
        // The argument names the half that stays, so here the first one goes.
        case notice::kRemoveSplit: Unsplit(Half::kSecond); return true;
        default: return VViewScroller::Notify(sender, code, argument);
    }
}

/// Sends a notice up to the root of the tree of halves, and from there down to every leaf.
void VViewSplitter::SpreadNotice(VObject* sender, int32_t code, VNoticeArgument argument) {
    // The sender tells the direction: a notice from the owner is going down, and one from anywhere
    // else climbs on. It climbs through the virtual `Notify`, so that a subclass such as
    // `VSplittedPane` can take it further up.
    if (owner_ && sender != owner_) {
        owner_->Notify(sender, code, argument);
    } else if (IsSplit()) {
        // Passing `this` as sender, which is the halves' owner, is what stops them from sending
        // the notice back up.
        first_half_->Notify(this, code, argument);
        second_half_->Notify(this, code, argument);
    } else if (code == notice::kContentSizeChanged) {
        LayoutScrollBars(RedrawMode::kInvalidate);
    } else if (scrolled_view_ && scrolled_view_->HasFocus()) {
        argument.Answer(scrolled_view_.Get());
    }
}

VScrolledView* VViewSplitter::GetFocusedView() {
    VScrolledView* view = nullptr;
    // The sender is not the owner, so the search climbs to the root first and covers the whole
    // tree. `view` stays null if no leaf has the focus.
    Notify(this, notice::kGetFocusedPane, &view);
    return view;
}

VScrolledView* VViewSplitter::GetScrolledView() const {
    // The bar alone decides `IsSplit`, while the halves are weak references of their own, hence
    // the second test.
    return IsSplit() && first_half_ ? first_half_->GetScrolledView() : scrolled_view_.Get();
}

}  // namespace oldpack
