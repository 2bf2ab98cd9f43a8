/*
 * Shows a window onto content that may be larger than the view, by keeping an origin, the content
 * point at the view's corner. Input points gain the origin on their way in, and drawing and
 * invalidation subtract it on their way out, so subclasses and sub-frames work in content
 * coordinates. Keys do not move the origin here: they become step notices to the parent. The
 * scroller and the view meet in UpdateScrollBar, which settles size and position and reports the
 * bar's numbers. Relayout::kNo keeps a change from asking for another layout.
 */
#include "views/scrolling/scrolled_view.h"

#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/region.h"
#include "views/dragging/dragger.h"
#include "views/frames/end_draw.h"
#include "views/frames/redraw_now_param.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

constexpr int32_t kLineStep = 20;
/// What stays in view of one page when the next is shown.
constexpr int32_t kPageOverlap = 10;

enum class Stride { kLine, kPage, kAll };

struct ScrollKey {
    KeyCode key;
    Axis axis;
    ScrollDirection direction;
    Stride stride;
};

// Home, End and the page keys act on the vertical axis only.
constexpr ScrollKey kScrollKeys[] = {
    {key::kHome, Axis::kVertical, ScrollDirection::kBackward, Stride::kAll},
    {key::kEnd, Axis::kVertical, ScrollDirection::kForward, Stride::kAll},
    {key::kPageUp, Axis::kVertical, ScrollDirection::kBackward, Stride::kPage},
    {key::kPageDown, Axis::kVertical, ScrollDirection::kForward, Stride::kPage},
    {key::kLeft, Axis::kHorizontal, ScrollDirection::kBackward, Stride::kLine},
    {key::kRight, Axis::kHorizontal, ScrollDirection::kForward, Stride::kLine},
    {key::kUp, Axis::kVertical, ScrollDirection::kBackward, Stride::kLine},
    {key::kDown, Axis::kVertical, ScrollDirection::kForward, Stride::kLine},
};

// For Home and End the step is the whole content size, which is not limited here.
int32_t StepOf(const VScrolledView& view, const ScrollKey& key) {
    const int32_t size = key.stride == Stride::kLine   ? view.GetLineStep(key.axis, key.direction)
                         : key.stride == Stride::kPage ? view.GetPageStep(key.axis, key.direction)
                                                       : view.GetContentSize(key.axis);
    return key.direction == ScrollDirection::kBackward ? -size : size;
}

}  // namespace

// The content's size

void VScrolledView::SetContentSize(int32_t width, int32_t height, Relayout relayout, RedrawMode mode) {
    // On an axis that fits the view the size comes from the view, and elsewhere a negative size
    // becomes 0. Only Relayout::kYes changes which axes fit: in a view 300 wide, asking for
    // kFitView by 1000 marks the horizontal axis and stores 300 by 1000.
    PerAxis<int32_t> size{width, height};
    if (size == content_size_) return;
    for (Axis axis : kBothAxes) {
        if (relayout == Relayout::kYes) fits_view_[axis] = size[axis] == kFitView;
        size[axis] = fits_view_[axis] ? GetViewSize(axis) : std::max(size[axis], 0);
    }
    // A fitting axis may resolve to the size it already had. Then no notice goes out, though the
    // fit flags above may have changed.
    if (size == content_size_) return;
    content_size_ = size;
    if (GetParent() && relayout == Relayout::kYes) {
        Notify(this, notice::kContentSizeChanged, static_cast<int32_t>(mode));
    }
}

void VScrolledView::SetContentSizeAlong(Axis axis, int32_t size, Relayout relayout, RedrawMode mode) {
    if (size == content_size_[axis]) return;
    // The other axis has to be passed as kFitView if it fits. Passing its present size in pixels
    // would end the fit under Relayout::kYes.
    PerAxis<int32_t> sizes = GetRequestedContentSize();
    sizes[axis] = size;
    SetContentSize(sizes.horizontal, sizes.vertical, relayout, mode);
}

// The content size is not touched here; it follows the view when UpdateScrollBar next handles a
// fitting axis.
void VScrolledView::SetFitsView(Axis axis, bool fits, RedrawMode mode) {
    if (fits == fits_view_[axis]) return;
    fits_view_[axis] = fits;
    if (VViewScroller* scroller = GetScroller()) scroller->LayoutScrollBars(mode);
}

// The base class resizes first, then the same request is made again: fixed axes keep their size
// and fitting ones are measured anew.
void VScrolledView::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    VView::SetSize(width, height, mode);
    const PerAxis<int32_t> sizes = GetRequestedContentSize();
    SetContentSize(sizes.horizontal, sizes.vertical, Relayout::kYes, RedrawMode::kNone);
}

PerAxis<int32_t> VScrolledView::GetRequestedContentSize() const {
    return {fits_view_.horizontal ? kFitView : content_size_.horizontal,
            fits_view_.vertical ? kFitView : content_size_.vertical};
}

// Moving the origin

void VScrolledView::ScrollTo(VPoint origin, Relayout relayout, RedrawMode mode) {
    const PerAxis<int32_t> old_origin = origin_;
    for (Axis axis : kBothAxes) {
        // The minimum is applied last and wins if it exceeds the content size. The upper limit is
        // the content size and not the last scroll position, so the origin can lie beyond that
        // position.
        origin_[axis] = std::max(std::min(Along(origin, axis), content_size_[axis]), minimum_origin_[axis]);
    }
    if (origin_ == old_origin) return;
    UpdateWindowOrigin();
    if (VViewScroller* scroller = GetScroller(); scroller && relayout == Relayout::kYes) {
        scroller->LayoutScrollBars(mode);
    }
    OriginChanged();
}

void VScrolledView::ScrollAlongTo(Axis axis, int32_t position, Relayout relayout, RedrawMode mode) {
    ScrollTo(PointAlong(axis, position, origin_[Across(axis)]), relayout, mode);
}

// Unlike ScrollTo, this sets no upper limit and lays out no scroll bars, so the caller has to pass
// a step that is already limited.
void VScrolledView::MoveOriginBy(VPoint step) {
    AddToOrigin(step);
    UpdateWindowOrigin();
    OriginChanged();
}

void VScrolledView::ScrollBy(VPainter& painter, VPoint step) {
    if (step == VPoint{}) return;
    MoveOriginBy(step);
    // DoDraw subtracts the scroll origin itself. Adding it here first, after the move, makes the
    // two cancel out.
    const StOrigin frame_corner(painter, GetScrollOrigin());
    DoDraw(painter);
}

// Leaves the window origin as it was, in contrast to MoveOriginBy.
void VScrolledView::ShiftOrigin(VPoint step) {
    AddToOrigin(step);
    OriginChanged();
}

void VScrolledView::AddToOrigin(VPoint step) {
    for (Axis axis : kBothAxes) {
        origin_[axis] = std::max(AddPixels(origin_[axis], Along(step, axis)), minimum_origin_[axis]);
    }
}

void VScrolledView::SetScrollMinimum(Axis axis, int32_t minimum) {
    minimum_origin_[axis] = minimum;
    // Scrolling to the present position applies the new minimum at once: an origin of 0 becomes 10
    // when the minimum rises to 10.
    ScrollAlongTo(axis, origin_[axis], Relayout::kNo, RedrawMode::kInvalidate);
}

// Steps

bool VScrolledView::HandleScrollCommand(const VKeySwitch& key) {
    // A key from the table counts as handled even if the step cannot move the view any further.
    if (!GetParent()) return false;
    for (const ScrollKey& scroll_key : kScrollKeys) {
        if (scroll_key.key != key.GetKey()) continue;
        GetParent()->Notify(this, ScrollNotice(scroll_key.axis), StepOf(*this, scroll_key));
        return true;
    }
    return false;
}

int32_t VScrolledView::GetLineStep(Axis, ScrollDirection) const {
    return kLineStep;
}

// A view 200 high pages by 190. In one of 10 or less the step is still 1, so paging never stalls
// or turns round.
int32_t VScrolledView::GetPageStep(Axis axis, ScrollDirection) const {
    return std::max(GetViewSize(axis) - kPageOverlap, 1);
}

// Limits a step and lets AdjustScrollDelta change it. Beyond the last position a forward step is
// dropped: with origin 750, last position 700 and step 20, ClampScrollDelta would answer -50, a
// jump back.
int32_t VScrolledView::ConstrainScrollDelta(Axis axis, int32_t step) const {
    if (step == 0) return 0;
    if (origin_[axis] <= GetLastPosition(axis)) {
        step = LimitStep(axis, step);
    } else {
        step = step > 0 ? 0 : std::max(step, SubtractPixels(minimum_origin_[axis], origin_[axis]));
    }
    // The adjusted step may overshoot again, so the ends are checked after it.
    return StopAtEnds(axis, AdjustScrollDelta(axis, step));
}

int32_t VScrolledView::ClampScrollDelta(Axis axis, int32_t step) const {
    return step == 0 ? 0 : StopAtEnds(axis, LimitStep(axis, step));
}

// With origin 100, last position 700 and minimum 0, a step of 900 becomes 600 and one of -300
// becomes -100.
int32_t VScrolledView::LimitStep(Axis axis, int32_t step) const {
    const int32_t to_end = SubtractPixels(GetLastPosition(axis), origin_[axis]);
    return step > to_end ? to_end : std::max(step, SubtractPixels(minimum_origin_[axis], origin_[axis]));
}

// Holds the resulting position between 0 and the last one, even where the minimum origin is
// negative. From 690 with a last position of 700, a step of 20 becomes 10.
int32_t VScrolledView::StopAtEnds(Axis axis, int32_t step) const {
    const int32_t position = origin_[axis];
    const int32_t last = std::max(GetLastPosition(axis), 0);
    if (step == 0 || (step < 0 ? position <= 0 : position >= last)) return 0;
    return SubtractPixels(std::clamp(AddPixels(position, step), 0, last), position);
}

// The fitting size is settled first, because the last position depends on it. Then the origin is
// pulled into range: if the last position has dropped to 200, an origin of 700 becomes 200. Both
// calls use Relayout::kNo, since with kYes they could start a layout from within this one.
VScrollRange VScrolledView::UpdateScrollBar(Axis axis) {
    if (fits_view_[axis])
        SetContentSizeAlong(axis, GetViewSize(axis), Relayout::kNo, RedrawMode::kInvalidate);
    const int32_t last = std::max(GetLastPosition(axis), 0);
    const int32_t position = std::clamp(origin_[axis], 0, last);
    ScrollAlongTo(axis, position, Relayout::kNo, RedrawMode::kInvalidate);
    return {position, last, GetViewSize(axis)};
}

// Copying

VFrame* VScrolledView::Clone(VView* parent) const {
    return CloneAs<VScrolledView>(parent);
}

// The cast is unchecked, so the model must be a VScrolledView.
void VScrolledView::CopyFrom(const VFrame& model) {
    CopyScrollState(static_cast<const VScrolledView&>(model));
    VView::CopyFrom(model);
}

// Writes the fields directly, so no notice is sent and no scroll bars are laid out.
void VScrolledView::CopyScrollState(const VScrolledView& model) {
    fits_view_ = model.fits_view_;
    origin_ = model.origin_;
    content_size_ = model.content_size_;
}

// Null when there is no parent or it is not a VViewScroller, so callers have to check.
VViewScroller* VScrolledView::GetScroller() const {
    return dynamic_cast<VViewScroller*>(GetParent());
}

// Drawing

void VScrolledView::DoDraw(VPainter& painter) {
    if (!NeedsDrawing(painter)) return;
    {
        // The clip is set before the origin moves, because the local bounds do not scroll with the
        // content.
        const StClip clip(painter, GetLocalBounds());
        const StOrigin origin(painter, -GetScrollOrigin());
        painter.SetLook(GetLook());
        const LookKind look = painter.GetLook();
        // Draw may destroy this view, so nothing of it may be used afterwards until the reference
        // has been tested.
        const VWeakRef<VView> self(this);
        Draw(painter);
        if (self) DrawSubFrames(painter, look);
        if (!self) return;
    }
    if (VDragger* dragger = GetActiveDragger()) dragger->DrawFeedback(painter);
}

// Callers get a painter in content coordinates. DoDraw applies the origin itself and must not be
// given this one, which would shift the content twice.
VPainter* VScrolledView::BeginDraw() {
    VPainter* painter = VView::BeginDraw();
    if (painter) painter->PushOrigin(-origin_.horizontal, -origin_.vertical);
    return painter;
}

// The base class reports the uncovered region relative to the frame. With a vertical origin of
// 100, a strip at 280 is handed on as 380.
void VScrolledView::ScrollPixels(int32_t dx, int32_t dy, VRegion& uncovered) {
    VView::ScrollPixels(dx, dy, uncovered);
    uncovered.MoveBy(origin_.horizontal, origin_.vertical);
}

void VScrolledView::Invalidate(RedrawMode mode) {
    if (mode == RedrawMode::kLater) {
        InvalidateFrameLater(*this);
    } else {
        // The local bounds are not in content coordinates, so this goes past the override below,
        // which would subtract the origin.
        VView::InvalidateRect(GetLocalBounds(), mode);
    }
}

// Takes a rectangle in content coordinates. With the window origin at 40 and the scroll origin at
// 100, a top edge of 150 lands at 90 in the window.
void VScrolledView::InvalidateRect(const VRect& rect, RedrawMode mode) {
    if (mode == RedrawMode::kNone || !GetParent()) return;
    const VRect window_rect =
        GetVisibleContent().Intersect(rect).MovedBy(GetWindowOrigin() - GetScrollOrigin());
    if (window_rect.IsEmpty() || !GetNativeWindow()) return;
    if (mode == RedrawMode::kLater) return GetParent()->InvalidateRectLater(window_rect);

    bool drawn = false;
    if (mode == RedrawMode::kNow) {
        VRegion visible;
        GetVisibleRegion(visible);
        visible.IntersectRect(window_rect);
        if (visible.IsEmpty()) return;
        drawn = DrawRectNow(window_rect, visible);
    }
    InvalidateInWindow(GetNativeWindow(), window_rect, drawn);
}

bool VScrolledView::DrawRectNow(const VRect& window_rect, const VRegion& visible) {
    VPainter* painter = VView::BeginDraw();
    if (!painter) return false;
    // Without a scroller, or with one that redraws on scroll, the drawing is left to whoever
    // receives the notice, and the painter is released before that.
    if (const VViewScroller* scroller = GetScroller(); !scroller || scroller->RedrawsOnScroll()) {
        EndDraw();
        VRedrawNowParam request{.rect = window_rect};
        Notify(this, notice::kRedrawNow, &request);
        return true;
    }
    // Declared before the clip, so that it is destroyed after it and the clip is restored while
    // the painter is still open.
    const StEndDraw end(*this);
    const StClip clip(*painter);
    painter->SetClipRegion(visible, ClipMode::kReplace);
    painter->AttachFrame(*this);
    DoDraw(*painter);
    painter->FlushOffscreen(AfterFlush::kEndBuffer);
    return true;
}

// The mouse

void VScrolledView::MoveIntoContent(VClic& click) const {
    click.MoveBy(origin_.horizontal, origin_.vertical);
}

bool VScrolledView::DispatchClick(VClic& click) {
    // Read before the dispatch, because a handler may scroll the view and the click must go back
    // by the distance it came.
    const VPoint origin = GetScrollOrigin();
    MoveIntoContent(click);
    if (VView::DispatchClick(click)) return true;
    // The parent offers the click to its other sub-frames.
    click.MoveBy(-origin.x, -origin.y);
    return false;
}

void VScrolledView::DispatchMouseWheel(VClic& click) {
    MoveIntoContent(click);
    VView::DispatchMouseWheel(click);
}

void VScrolledView::DispatchMouseMoved(VClic& click, bool entered) {
    MoveIntoContent(click);
    VView::DispatchMouseMoved(click, entered);
}

void VScrolledView::DispatchMouseDrag(VClic& click) {
    MoveIntoContent(click);
    MouseDrag(click);
}

// In content coordinates, like the clicks, so a tracking loop can compare the two directly.
VPoint VScrolledView::GetMousePosition() const {
    return VView::GetMousePosition() + GetScrollOrigin();
}

// The view's own bounds are tested with the unscrolled point. With an origin of 500, a point at 50
// becomes 550, which may lie outside a view 200 high, so a miss in the base class still means the
// view itself.
VFrame* VScrolledView::HitTest(const VPoint& point) {
    if (!IsVisible() || !ContainsPoint(point)) return nullptr;
    VFrame* hit = VView::HitTest(point + GetScrollOrigin());
    return hit ? hit : this;
}

VFrame* VScrolledView::FindFrameAt(const VPoint& point, bool mouse_enabled_only) {
    return VView::FindFrameAt(point + GetScrollOrigin(), mouse_enabled_only);
}

VFrame* VScrolledView::FindDropFrame(VDragDropDragger& drag, const VPoint& point) {
    // Sub-frames lie in the content, but the view's own rectangle does not scroll.
    VFrame* found = ContainsPoint(point) ? VView::FindDropFrame(drag, point + GetScrollOrigin()) : nullptr;
    // The view itself is tried as a target with the unscrolled point.
    return found && found != this ? found : VFrame::FindDropFrame(drag, point);
}

void VScrolledView::PopUpMenu(VResourceFile_base* file, int16_t menu_id, const VPoint& point,
                              bool small_font) {
    // The point arrives in content coordinates, so the origin is taken off again for the base
    // class.
    VView::PopUpMenu(file, menu_id, point - GetScrollOrigin(), small_font);
}

}  // namespace oldpack
