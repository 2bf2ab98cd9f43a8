/*
 * Keeps the value, range and page size of one scroll bar, works out from them where the arrows,
 * track and thumb lie, and paints them. The geometry is computed along the bar's axis, so one set
 * of code serves both directions. Setters that affect the thumb's size run ComputeThumb, which
 * stores the length and travel that GetThumbBounds later combines with the current value. Hit
 * testing and drawing both start from those bounds, so a change to the thumb's geometry reaches
 * both.
 */
#include "views/scrolling/scroll_bar.h"

#include "core/saturated.h"
#include "graphics/looks/look_handler.h"
#include "graphics/looks/look_table.h"
#include "graphics/painter/painter.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

// The constructor passes this for both sides, and SetSize replaces the side across the bar with
// the look's thickness.
constexpr int32_t kInitialLength = 100;

constexpr PerAxis<LookPart> kFirstArrows{LookPart::kArrowLeft, LookPart::kArrowUp};
constexpr PerAxis<LookPart> kSecondArrows{LookPart::kArrowRight, LookPart::kArrowDown};
constexpr PerAxis<LookPart> kTracks{LookPart::kScrollTrackH, LookPart::kScrollTrackV};
constexpr PerAxis<LookPart> kThumbs{LookPart::kScrollThumbH, LookPart::kScrollThumbV};

}  // namespace

// A new bar takes no clicks: it starts disabled, with a maximum of 0. SetSize reads the axis and
// the small flag, so both must be set before the body runs.
VScrollBar::VScrollBar(VViewScroller* parent, Axis axis, bool is_small)
    : VFrame(parent, kOutOfSight), axis_(axis), small_(is_small), color_(GetLookColor(LookColor::kFace)) {
    VScrollBar::SetSize(kInitialLength, kInitialLength, RedrawMode::kNone);
}

// With a maximum of 100, a value of 250 is stored as 100, so a larger maximum has to be set before
// the value that needs it.
void VScrollBar::SetValue(int32_t value, RedrawMode mode) {
    value_ = std::clamp(value, 0, maximum_);
    Invalidate(mode);
}

// A negative maximum becomes 0, which keeps the range in SetValue's clamp valid. The thumb is
// recomputed because its length depends on the maximum.
void VScrollBar::SetMaximum(int32_t maximum, RedrawMode mode) {
    if (maximum == maximum_) return;
    maximum_ = std::max(maximum, 0);
    ComputeThumb();
    Invalidate(mode);
}

void VScrollBar::SetPageSize(int32_t page_size, RedrawMode mode) {
    if (page_size == page_size_) return;
    page_size_ = page_size;
    ComputeThumb();
    Invalidate(mode);
}

void VScrollBar::SetEnabled(bool enabled, RedrawMode mode) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    Invalidate(mode);
}

void VScrollBar::SetLocked(bool locked) {
    if (locked == locked_) return;
    locked_ = locked;
    Invalidate();
}

void VScrollBar::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    const int32_t thickness =
        GetLookHandler().GetMetric(small_ ? LookMetric::kSmallScrollBarWidth : LookMetric::kScrollBarWidth);
    const VRect size = WithSpan({0, 0, width, height}, Across(axis_), 0, thickness);
    VFrame::SetSize(size.width, size.height, RedrawMode::kNone);
    ComputeThumb();
    Invalidate(mode);
}

// Thickness and thumb metrics belong to the look, so the bar is sized again even though its length
// stays the same.
void VScrollBar::SetLook(LookKind look) {
    VFrame::SetLook(look);
    SetSize(GetWidth(), GetHeight(), RedrawMode::kInvalidate);
}

// GetPartState tests the lock before the active state, so a locked bar looks the same either way
// and needs no redraw.
void VScrollBar::ActivateChanged(bool) {
    if (!locked_) Invalidate();
}

// The cast is unchecked and relies on the parent being the VViewScroller that the constructor
// demands.
VViewScroller& VScrollBar::GetScroller() const {
    return static_cast<VViewScroller&>(*GetParent());
}

// Geometry

VRect VScrollBar::Stretch(int32_t start, int32_t size) const {
    return RectAlong(axis_, start, size, 0, GetThickness());
}

// With length 200, thickness 17, page size 100 and maximum 300, the track is 168 and the thumb's
// share 168 * 100 / 400 = 42, unless the look's minimum is larger. That leaves a travel of 126.
void VScrollBar::ComputeThumb() {
    const VLookHandler& look = GetLookHandler();
    // The track overlaps each arrow by a pixel.
    const int32_t track = GetLength() - 2 * (GetThickness() - 1);
    thumb_length_ = look.GetMetric(LookMetric::kScrollThumbMin);
    // A page size above 0 also keeps the divisor below from being 0.
    if (page_size_ > 0 && look.GetMetric(LookMetric::kProportionalThumb) == 1) {
        const int64_t share = int64_t{track} * page_size_ / (int64_t{page_size_} + maximum_);
        thumb_length_ = std::max(thumb_length_, Saturated(share));
    }
    thumb_travel_ = track - thumb_length_;
    arrows_together_ = look.GetMetric(LookMetric::kScrollArrowsTogether) != 0;
}

// Continuing the numbers of ComputeThumb, value 150 gives 126 * 150 / 300 = 63 pixels travelled.
// With an arrow at each end the thumb then starts at 63 + 16 = 79.
VRect VScrollBar::GetThumbBounds() const {
    const int32_t thickness = GetThickness();
    if (!IsUsable()) return Stretch(arrows_together_ ? 0 : thickness, GetLength() - 2 * thickness);
    const int32_t travelled = maximum_ > 0 ? Saturated(int64_t{thumb_travel_} * value_ / maximum_) : 0;
    return Stretch(AddPixels(travelled, arrows_together_ ? 0 : thickness - 1), thumb_length_);
}

bool VScrollBar::ThumbFits() const {
    return GetLength() >= SizeOf(GetThumbBounds(), axis_) + 2 * GetThickness();
}

// The edges count as inside. The second arrow is tested first, so with both arrows together,
// length 200 and thickness 17, positions from 183 are the second arrow and 166 to 182 the first.
VScrollBar::Part VScrollBar::HitTestPart(VPoint point) const {
    if (point.x < 0 || point.y < 0 || point.x > GetWidth() || point.y > GetHeight()) return Part::kNone;
    const int32_t position = Along(point, axis_);
    const int32_t thickness = GetThickness();
    if (position >= GetLength() - thickness) return Part::kSecondArrow;
    if (arrows_together_ ? position >= GetLength() - 2 * thickness : position <= thickness)
        return Part::kFirstArrow;
    const VRect thumb = GetThumbBounds();
    if (position < StartOf(thumb, axis_)) return Part::kPageBefore;
    return position <= EndOf(thumb, axis_) ? Part::kThumb : Part::kPageAfter;
}

// Drawing

void VScrollBar::Draw(VPainter& painter) {
    if (painter.GetLookHandler().GetMetric(LookMetric::kThemed) != 0)
        return DrawBarPart(painter, Part::kWholeBar);
    // When the bar is not usable, the thumb's rectangle fills the space between the arrows, so the
    // page areas have nothing to add.
    if (IsUsable()) {
        DrawBarPart(painter, Part::kPageBefore);
        DrawBarPart(painter, Part::kPageAfter);
    }
    // At the ends of its travel the thumb overlaps an arrow by a pixel, so the arrows are painted
    // after it.
    for (Part part : {Part::kThumb, Part::kFirstArrow, Part::kSecondArrow, Part::kFrame})
        DrawBarPart(painter, part);
}

void VScrollBar::DrawBarPart(VPainter& painter, Part part) {
    const LookState state = GetPartState(part);
    LookExtra extra;
    if (part == Part::kWholeBar) {
        extra.scroll_bar = {0, maximum_, value_, page_size_, static_cast<int32_t>(pressed_part_)};
        if (maximum_ < 1) enabled_ = false;
    }
    painter.DrawPart(GetLookPart(part, state), state, GetPartRect(part, state), nullptr, extra);
}

// The order decides: a lock hides the inactive look, and the inactive look hides the disabled and
// pressed ones. A bar drawn whole looks pressed when any part is.
LookState VScrollBar::GetPartState(Part part) const {
    if (locked_) return LookState::kDisabled;
    if (!IsActive()) return LookState::kInactive;
    if (!enabled_) return LookState::kDisabled;
    const bool pressed = part == Part::kWholeBar ? pressed_part_ != Part::kNone : part == pressed_part_;
    return pressed ? LookState::kPressed : LookState::kNormal;
}

LookPart VScrollBar::GetLookPart(Part part, LookState state) const {
    switch (part) {
        case Part::kFirstArrow: return kFirstArrows[axis_];
        case Part::kSecondArrow: return kSecondArrows[axis_];
        case Part::kThumb: return state == LookState::kDisabled ? kTracks[axis_] : kThumbs[axis_];
        case Part::kFrame: return LookPart::kScrollCorner;
        case Part::kWholeBar: return LookPart::kScrollBar;
        default: return kTracks[axis_];
    }
}

VRect VScrollBar::GetPartRect(Part part, LookState state) const {
    const int32_t thickness = GetThickness();
    const int32_t second_arrow = GetLength() - thickness;
    // The two arrows share a pixel: with length 200 and thickness 17 the second starts at 183 and
    // the first at 167, where the track ends.
    const int32_t first_arrow = arrows_together_ ? second_arrow - thickness + 1 : 0;
    const int32_t track_start = arrows_together_ ? 0 : thickness;
    const int32_t track_end = arrows_together_ ? first_arrow : second_arrow;
    const VRect thumb = GetThumbBounds();
    switch (part) {
        case Part::kFirstArrow: return Stretch(first_arrow, thickness);
        case Part::kSecondArrow: return Stretch(second_arrow, thickness);
        case Part::kPageBefore: return Stretch(track_start, StartOf(thumb, axis_) - track_start);
        case Part::kPageAfter: return Stretch(EndOf(thumb, axis_), track_end - EndOf(thumb, axis_));
        case Part::kThumb:
            return state == LookState::kDisabled ? Stretch(track_start, track_end - track_start) : thumb;
        default: return GetLocalBounds();
    }
}

}  // namespace oldpack
