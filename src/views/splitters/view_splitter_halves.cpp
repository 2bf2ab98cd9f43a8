// How a view splitter divides itself into two halves.
#include <utility>

#include "core/saturated.h"
#include "views/splitters/view_splitter.h"

namespace oldpack {
namespace {

/// A bar dragged nearer than this to an edge, or to a scroll bar there, removes its split.
constexpr int32_t kEdgeRoom = 16;

}  // namespace

bool VViewSplitter::Split(Axis axis, int32_t position) {
    if (IsSplit() || !scrolled_view_ || position < 0 || !HasRoomForSplit(axis, kSplitBarSize)) return false;
    const StKeepFocus focus(*this);
    if (const int32_t minimum = parts_.minimum_size[axis]; minimum != kNoMinimum) {
        // `HasRoomForSplit` has made sure that the lower limit does not exceed the upper, as
        // `std::clamp` demands. With a size of 205 and a minimum of 80, the position ends up
        // between 80 and 120.
        position = std::clamp(position, minimum, SizeOf(GetBounds(), axis) - minimum - kSplitBarSize);
    }
    CreateHalves();
    // The bar must come after the halves, or `TakeContentsOf` would hand it to the first half.
    // From here on `IsSplit` is true.
    split_bar_ = &MakeSubFrame<VSplitBar>(axis);
    PlaceHalves(position, RedrawMode::kInvalidate);
    // Moves the second view on by the length of the first half: a split at 120 scrolls it by 120.
    second_half_->ScrollByDelta(PointAlong(axis, position), RedrawMode::kInvalidate);
    first_half_->ActivateAll(IsActive());
    second_half_->ActivateAll(IsActive());
    return true;
}

void VViewSplitter::CreateHalves() {
    auto& first = MakeSubFrame<VViewSplitter>();
    first.TakeContentsOf(*this);
    first_half_ = &first;
    // The first half holds the original views and the second gets copies. Cloning `first` rather
    // than this splitter yields a plain `VViewSplitter`, where a `VSplittedPane` would clone
    // itself and join the list of panes.
    second_half_ = static_cast<VViewSplitter*>(first.Clone(this));
    first_half_->owner_ = second_half_->owner_ = this;
}

void VViewSplitter::TakeContentsOf(VViewSplitter& other) {
    for (VFrame* frame : other.GetSubFrames()) {
        // At a split the taker is itself a sub-frame of `other`, and must not become its own
        // parent.
        if (frame != this) frame->SetParent(this);
    }
    // The exchange leaves `other` with defaults, so a splitter that has just split has no minimum
    // size of its own; the halves carry it.
    parts_ = std::exchange(other.parts_, {});
    scrolled_view_ = std::exchange(other.scrolled_view_, {});
    bars_ = std::exchange(other.bars_, {});
    bar_wanted_ = other.bar_wanted_;
    split_bar_ = std::exchange(other.split_bar_, {});
    first_half_ = std::exchange(other.first_half_, {});
    second_half_ = std::exchange(other.second_half_, {});
    // When the kept half was split in turn, its halves move up a level and need this splitter as
    // their owner.
    if (IsSplit()) first_half_->owner_ = second_half_->owner_ = this;
}

void VViewSplitter::Unsplit(Half kept_half) {
    if (!IsSplit()) return;
    DeleteFrame(split_bar_);
    VViewSplitter* kept = GetHalf(kept_half);
    VViewSplitter* removed = kept == first_half_ ? second_half_ : first_half_;
    if (VScrolledView* heir = kept->GetScrolledView()) {
        const auto is_removed = [removed](const VFrame* frame) {
            return frame && removed->ContainsFrame(*frame, false);
        };
        // The default focus and the present focus can lie in different frames, so each is moved on
        // its own, and before the removed half is deleted.
        if (is_removed(GetDefaultFocus())) heir->MakeDefaultFocus();
        if (is_removed(GetFocusFrame())) heir->GainFocus();
    }
    DeleteFrame(removed);
    {
        // The guard's scope ends once the kept half is gone, so the focus returns to its frame in
        // the finished tree.
        const StKeepFocus focus(*this);
        TakeContentsOf(*kept);
        DeleteFrame(kept);
    }
    // Also fits nested halves into the whole area if the kept half was split.
    LayoutScrollBars(RedrawMode::kInvalidate);
    Invalidate(RedrawMode::kNow);
}

void VViewSplitter::MoveSplit(int32_t distance) {
    if (!IsSplit()) return;
    const Axis axis = split_bar_->GetAxis();
    const auto spare = [axis](const VViewSplitter& half) {
        // The inner `max` turns `kNoMinimum`, which is -1, into 0. The outer one keeps the clamp's
        // limits in order when a half is already below its minimum. Halves of 200 and 100 with a
        // minimum of 80 allow distances from -120 to 20.
        return std::max(SizeOf(half.GetBounds(), axis) - std::max(half.GetMinimumPaneSize(axis), 0), 0);
    };
    distance = std::clamp(distance, -spare(*first_half_), spare(*second_half_));
    PlaceHalves(StartOf(split_bar_->GetBounds(), axis) + distance, RedrawMode::kInvalidate);
    Invalidate(RedrawMode::kNow);
}

void VViewSplitter::PlaceHalves(int32_t position, RedrawMode mode) {
    const Axis axis = split_bar_->GetAxis();
    const VRect whole = GetLocalBounds();
    const int32_t second_start = AddPixels(position, kSplitBarSize);
    // In a width of 305, position 100 gives the first half 0 to 100, the bar 100 to 105 and the
    // second half the remaining 200.
    first_half_->SetBounds(WithSpan(whole, axis, 0, position), mode);
    split_bar_->SetBounds(WithSpan(whole, axis, position, kSplitBarSize), mode);
    second_half_->SetBounds(WithSpan(whole, axis, second_start, SizeOf(whole, axis) - second_start), mode);
}

void VViewSplitter::LayoutHalves(RedrawMode mode) {
    if (!first_half_ || !second_half_) return;
    at_size_box_ = false;
    const Axis axis = split_bar_->GetAxis();
    const int64_t first = SizeOf(first_half_->GetBounds(), axis);
    const int64_t old_size = first + kSplitBarSize + SizeOf(second_half_->GetBounds(), axis);
    // Keeps the first half's share: when 100 of 305 grows to 610, it becomes 100 + 305 * 100 / 305
    // = 200. The product is formed in 64 bits so that large sizes don't overflow.
    PlaceHalves(Saturated(first + (SizeOf(GetBounds(), axis) - old_size) * first / old_size), mode);
    if (IsVisible()) Invalidate(mode);
}

// Dragging

VSplitInsets VViewSplitter::GetSplitLimits(Axis axis) const {
    // The last leaf is the one at the far edge. A scroll bar showing there raises the room at the
    // end from 16 to 32.
    const VViewSplitter* last = this;
    while (last->IsSplit()) last = last->second_half_;
    return {kEdgeRoom, last->IsScrollBarVisible(Across(axis)) ? 2 * kEdgeRoom : kEdgeRoom};
}

bool VViewSplitter::TrackSplitArea(VSplitArea& area, const VClic& click) {
    if (!scrolled_view_) return false;
    const Axis axis = area.GetAxis();
    const int32_t last = EndOf(scrolled_view_->GetBounds(), axis) - kSplitBarSize;
    const int32_t distance =
        VSplitDragger::Drag(*this, area, click, axis, {StartOf(area.GetBounds(), axis), 0, last});
    // A drag of 5 or less makes no split. Beyond that, the distance itself serves as the position,
    // up to the place where the bar meets the view's end.
    return distance > kSplitBarSize && Split(axis, std::min(distance, last));
}

void VViewSplitter::TrackSplitBar(const VClic& click) {
    if (!IsSplit()) return;
    const Axis axis = split_bar_->GetAxis();
    const int32_t size = SizeOf(GetBounds(), axis);
    const int32_t start = StartOf(split_bar_->GetBounds(), axis);
    const int32_t distance =
        VSplitDragger::Drag(*this, *split_bar_, click, axis, {start, 0, size - kSplitBarSize});

    const VSplitInsets limits = GetSplitLimits(axis);
    // The room on the right is measured from the bar's left edge, the room below from its lower edge.
    const int32_t room_after = size - (start + distance) - (axis == Axis::kVertical ? kSplitBarSize : 0);
    // With a size of 300 and side by side halves, a bar dropped at 280 leaves 20: enough for a
    // limit of 16, but not for 32.
    if (start + distance < limits.start || room_after < limits.end) {
        // The half that the bar was dragged towards is the one that goes; a distance of 0 keeps
        // the first.
        Unsplit(distance < 0 ? Half::kSecond : Half::kFirst);
    } else {
        MoveSplit(distance);
    }
}

// The tree

const VViewSplitter& VViewSplitter::GetRootSplitter() const {
    // Only halves have an owner, so a `VSplittedPane` is the root of its own tree, and the edges
    // below are those of the pane.
    return owner_ ? owner_->GetRootSplitter() : *this;
}

void VViewSplitter::CollectLeaves(std::vector<VViewSplitter*>& leaves) {
    if (!IsSplit()) return leaves.push_back(this);
    first_half_->CollectLeaves(leaves);
    second_half_->CollectLeaves(leaves);
}

bool VViewSplitter::IsAtStart(Axis axis) const {
    // Bounds are compared in window coordinates because each half's own bounds are relative to its
    // parent.
    return !IsSplit() &&
           StartOf(GetWindowBounds(), axis) == StartOf(GetRootSplitter().GetWindowBounds(), axis);
}

bool VViewSplitter::IsAtEnd(Axis axis) const {
    return !IsSplit() && EndOf(GetWindowBounds(), axis) == EndOf(GetRootSplitter().GetWindowBounds(), axis);
}

}  // namespace oldpack
