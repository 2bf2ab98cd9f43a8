/*
 * Keeps one scrolled view and up to two bars laid out in step, and turns scroll notices into moves
 * of the view's origin. Layout sizes the view before the bars, because the view works out the
 * ranges that they show. A step goes from `Notify` to `ScrollByDelta`, which limits it, advances
 * the bars and then marks the area for redrawing, copies pixels or paints anew. With
 * `redraw_on_scroll_` off, a gesture holds `tracking_painter_`; `BeginDraw` hands it out and
 * `EndDraw` leaves it open until `EndGesture`.
 */
#include "views/scrolling/view_scroller.h"

#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/picture.h"
#include "graphics/shapes/region.h"
#include "views/frames/end_draw.h"

namespace oldpack {

VViewScroller::VViewScroller(VView* parent, const VScrollerOptions& options)
    : VView(parent), small_bars_(options.small_bars), vertical_bar_on_left_(options.vertical_bar_on_left) {
    // The qualified name makes plain that no subclass override runs during construction. No layout
    // is needed yet, as there is no view.
    for (Axis axis : kBothAxes) VViewScroller::SetScrollBar(axis, options.bars[axis], Relayout::kNo);
}

VViewScroller::~VViewScroller() = default;

void VViewScroller::Shutdown() {
    // A held painter has to be given back before the base class shuts the frame down.
    EndGesture();
    // Sub-frames that go may ask for a layout, which has nothing to do without a view.
    scrolled_view_ = nullptr;
    VView::Shutdown();
}

void VViewScroller::SetScrolledView(VScrolledView* view, Relayout relayout) {
    VScrolledView* old_view = scrolled_view_;
    // The new view is in place before the old one goes, so a layout set off by the deletion no
    // longer reaches the old view. Passing the current view again deletes nothing.
    scrolled_view_ = view;
    if (old_view != view) DeleteFrame(old_view);
    if (view) view->SetParent(this);
    LayoutIf(relayout);
}

void VViewScroller::SetScrollBar(Axis axis, bool show, Relayout relayout) {
    if (!show) {
        DeleteFrame(bars_[axis]);
    } else if (!bars_[axis]) {
        bars_[axis] = new VScrollBar(this, axis, small_bars_);
    }
    bar_wanted_[axis] = show;
    LayoutIf(relayout);
}

void VViewScroller::EnableScrollBar(Axis axis, bool enabled, RedrawMode mode) {
    if (bars_[axis]) bars_[axis]->SetEnabled(enabled, mode);
}

// Layout

void VViewScroller::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // The base class resizes without drawing, because the layout that follows redraws with the
    // caller's mode once everything is in place.
    VView::SetSize(width, height, RedrawMode::kNone);
    LayoutScrollBars(mode);
}

void VViewScroller::LayoutIf(Relayout relayout) {
    if (relayout == Relayout::kYes) LayoutScrollBars(RedrawMode::kInvalidate);
}

// Does nothing without a view. A scroller 200 wide and 100 high with two bars 16 thick leaves the
// view 184 by 84.
void VViewScroller::LayoutScrollBars(RedrawMode mode) {
    if (!scrolled_view_) return;
    const int32_t bar_height = GetBarThickness(Axis::kHorizontal);
    const int32_t bar_width = GetBarThickness(Axis::kVertical);
    const int32_t reserve = CheckSizeBox() ? std::max(bar_height, bar_width) : 0;
    scrolled_view_->SetBounds({vertical_bar_on_left_ ? bar_width : 0, 0, std::max(GetWidth() - bar_width, 0),
                               std::max(GetHeight() - bar_height, 0)},
                              mode);
    // `UpdateScrollBar` depends on the view's size, so it must come after `SetBounds`. A maximum
    // of 0 means nothing to scroll, and the bar is then loaded with zeros and disabled.
    for (Axis axis : {Axis::kVertical, Axis::kHorizontal}) {
        const VScrollRange range = scrolled_view_->UpdateScrollBar(axis);
        PlaceScrollBar(axis, 0, reserve, range.maximum != 0 ? range : VScrollRange{}, mode);
    }
    if (IsVisible()) Invalidate(mode);
}

bool VViewScroller::CheckSizeBox() {
    at_size_box_ = IsAtSizeBox();
    // Two bars of equal thickness already leave the corner free by making way for each other. With
    // one bar of 16, the other thickness counts as 0, so the layout reserves 16 pixels.
    return at_size_box_ && GetBarThickness(Axis::kHorizontal) != GetBarThickness(Axis::kVertical);
}

void VViewScroller::PlaceScrollBar(Axis axis, int32_t start, int32_t reserve, const VScrollRange& range,
                                   RedrawMode mode) {
    VScrollBar* bar = bars_[axis];
    if (!bar) return;
    const Axis across = Across(axis);
    // Two bars overlap by a pixel, so that their borders coincide.
    const int32_t other_bar = bars_[across] ? GetBarThickness(across) - 1 : 0;
    // In a scroller 200 by 100 with two bars 16 thick, the vertical bar is 100 - 15 = 85 long and
    // the horizontal one begins at 84, which gives the shared pixel.
    const int32_t length = SizeOf(GetBounds(), axis) - other_bar - reserve - start;
    const bool on_left = axis == Axis::kVertical && vertical_bar_on_left_;
    const int32_t edge = on_left ? 0 : std::max(SizeOf(GetBounds(), across) - bar->GetThickness(), 0);
    bar->SetBounds(RectAlong(axis, start, length, edge, bar->GetThickness()), mode);
    bar->SetEnabled(range.maximum != 0, mode);
    bar->SetPageSize(range.page, mode);
    bar->SetMaximum(range.maximum, mode);
    // The value is loaded last, when the bar already has the page and maximum that belong to it.
    bar->SetValue(range.value, mode);
}

// Scrolling

bool VViewScroller::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (!GetParent()) return false;
    switch (code) {
        case notice::kScrollHorizontally: ScrollByDelta({argument.Number(), 0}, scroll_mode_); break;
        case notice::kScrollVertically: ScrollByDelta({0, argument.Number()}, scroll_mode_); break;
        case notice::kScrollBoth: ScrollByDelta({argument.Number(), argument.Second()}, scroll_mode_); break;
        // The argument carries the redraw mode as a number.
        case notice::kContentSizeChanged: LayoutScrollBars(static_cast<RedrawMode>(argument.Number())); break;
        case notice::kScrollBegins: BeginGesture(); break;
        case notice::kScrollEnds: EndGesture(); break;
        default: return VView::Notify(sender, code, argument);
    }
    return true;
}

// The bars advance by the allowed step, not the requested one, to agree with the view. With
// content of 200 in a view of 100 at origin 90, a step of 20 shrinks to 10 if no subclass adjusts
// it. The bars change without drawing, since the branches below take care of that.
void VViewScroller::ScrollByDelta(VPoint step, RedrawMode mode) {
    if (!scrolled_view_) return;
    PerAxis<int32_t> allowed;
    for (Axis axis : kBothAxes) {
        allowed[axis] = scrolled_view_->ConstrainScrollDelta(axis, Along(step, axis));
        if (VScrollBar* bar = bars_[axis])
            bar->SetValue(AddPixels(bar->GetValue(), allowed[axis]), RedrawMode::kNone);
    }
    step = {allowed.horizontal, allowed.vertical};

    if (mode != RedrawMode::kNow) {
        MoveContentOrigin(step);
        Invalidate(mode);
    } else if (copy_pixels_on_scroll_) {
        ScrollWithPixelCopy(step);
    } else {
        ScrollWithRedraw(step);
    }
}

void VViewScroller::MoveContentOrigin(VPoint step) {
    if (scrolled_view_) scrolled_view_->MoveOriginBy(step);
}

// Needs a view; `ScrollByDelta` has checked for one before control gets here.
void VViewScroller::ScrollContent(VPainter& painter, VPoint step) {
    ScrollPixelsOf(*scrolled_view_, painter, step);
}

void VViewScroller::ScrollPixelsOf(VScrolledView& view, VPainter& painter, VPoint step) {
    const StClip clip(painter, view.GetBounds());
    // The view still has its old scroll origin here, so the step is subtracted in advance to give
    // `ScrollBy` a painter in the new content coordinates. For a view at 0 scrolled to 40, a step
    // of 10 puts the painter's origin at -50, and content at 50 lands on the view's edge. The clip
    // comes first because the view's bounds are in the scroller's coordinates.
    const StOrigin origin(painter, view.GetPosition() - view.GetScrollOrigin() - step);
    view.ScrollBy(painter, step);
}

void VViewScroller::ScrollWithRedraw(VPoint step) {
    MoveContentOrigin(step);
    if (redraw_on_scroll_) return Invalidate(RedrawMode::kNow);
    DrawDirectly([this](VPainter& painter) {
        // A held painter was attached to this frame when the gesture began.
        if (!tracking_painter_) painter.AttachFrame(*this);
        DrawTrackingPicture(painter);
        DoDraw(painter);
    });
}

void VViewScroller::ScrollWithPixelCopy(VPoint step) {
    const bool drawn = DrawDirectly([&](VPainter& painter) {
        painter.SetLook(GetLook());
        // Scrolling runs overridable code that may delete the scroller, so the bars are touched
        // only while it still exists.
        const VWeakRef<VView> self(this);
        ScrollContent(painter, step);
        for (Axis axis : kBothAxes) {
            if (self && IsScrollBarVisible(axis)) DrawBar(painter, *bars_[axis]);
        }
    });
    // Without a painter `ScrollBy` has not run, so the origin is moved here; otherwise the view
    // would lag behind the bars, which have already advanced.
    if (!drawn) MoveContentOrigin(step);
}

// Drawing

void VViewScroller::Draw(VPainter& painter) {
    if (!IsTransparent()) {
        painter.SetFillColor(LookColor::kGrowBox);
        painter.SetFillPattern(Pattern::kSolid);
        painter.PaintRect(GetLocalBounds());
    }
    // Whoever handles the notice draws the size box, with the painter passed along.
    if (at_size_box_ && (bars_.horizontal || bars_.vertical)) Notify(this, notice::kDrawSizeBox, &painter);
}

VPainter* VViewScroller::BeginDraw() {
    return tracking_painter_ ? tracking_painter_ : VView::BeginDraw();
}

// Keeps nested drawing from ending the held painter; `EndGesture` calls the base class directly
// instead.
void VViewScroller::EndDraw() {
    if (!tracking_painter_) VView::EndDraw();
}

void VViewScroller::RedrawScrollBarNow(VScrollBar& bar) {
    if (!tracking_painter_) return bar.Invalidate(RedrawMode::kNow);
    // Only the bar's rectangle is flushed, and the buffer stays for the rest of the gesture.
    DrawBar(*tracking_painter_, bar);
    tracking_painter_->FlushOffscreenRect(bar.GetBounds(), AfterFlush::kKeepBuffer);
}

void VViewScroller::DrawBar(VPainter& painter, VScrollBar& bar) {
    const StOrigin origin(painter, bar.GetPosition());
    const StLook look(painter, GetLook());
    bar.DoDraw(painter);
}

bool VViewScroller::DrawDirectly(const std::function<void(VPainter&)>& draw) {
    VPainter* painter = BeginDraw();
    if (!painter) return false;
    const StEndDraw end(*this);
    // The held painter was clipped when the gesture began, and its buffer is kept for the next
    // step.
    if (tracking_painter_) {
        draw(*painter);
        painter->FlushOffscreen(AfterFlush::kKeepBuffer);
        return true;
    }
    VRegion visible;
    GetVisibleRegion(visible);
    // Declared after `end`, so the old clip is restored before drawing ends.
    const StClip clip(*painter);
    painter->SetClipRegion(visible, ClipMode::kReplace);
    draw(*painter);
    painter->FlushOffscreen(AfterFlush::kEndBuffer);
    return true;
}

void VViewScroller::BeginGesture() {
    if (redraw_on_scroll_) return;
    // A repeated start keeps the painter already held. When none can be had, the gesture goes on
    // without one and the hook below receives null.
    if (!tracking_painter_ && (tracking_painter_ = VView::BeginDraw())) {
        tracking_painter_->SaveClip();
        tracking_painter_->ClipToFrame(*this, nullptr, ClipMode::kIntersect);
        tracking_painter_->AttachFrame(*this);
    }
    tracking_picture_ = CreateTrackingPicture(tracking_painter_);
}

void VViewScroller::EndGesture() {
    if (redraw_on_scroll_) return;
    // The member is cleared first, so later calls to `BeginDraw` get a painter from the base class
    // again. The calls below undo those in `BeginGesture`. Without a held painter only the picture
    // is released, which lets `Shutdown` call this at a time when no gesture runs.
    if (VPainter* painter = std::exchange(tracking_painter_, nullptr)) {
        painter->EndDraw();
        painter->RestoreClip();
        VView::EndDraw();
    }
    tracking_picture_.reset();
    TrackingPictureReleased();
}

std::unique_ptr<VPicture> VViewScroller::CreateTrackingPicture(VPainter*) {
    return nullptr;
}

void VViewScroller::DrawTrackingPicture(VPainter& painter) {
    if (!tracking_picture_) return;
    tracking_picture_->SetBoundsFrom(GetLocalBounds());
    painter.DrawPicture(*tracking_picture_);
}

}  // namespace oldpack
