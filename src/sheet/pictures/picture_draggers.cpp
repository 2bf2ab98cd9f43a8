/*
 * Shows where pictures would go during a drag by inverting dotted frames on the view. Each step of
 * the mouse or of the scrolling takes the frames away, adds the step to one running distance, has
 * `Follow` work out every frame anew and draws them again. The pictures stay untouched throughout;
 * the distance and the frames are what a caller reads once tracking has ended.
 */
#include "sheet/pictures/picture_draggers.h"

#include "graphics/painter/painter_guards.h"
#include "views/scrolling/scrolled_view.h"

namespace {

// The base class gets the click relative to the scroll origin: with the origin at y = 300, a click
// at y = 320 in the content becomes 20.
VClic InViewCoordinates(const VScrolledView& view, VClic click) {
    click.SetPoint(click - view.GetScrollOrigin());
    return click;
}

}  // namespace

tsPictureDragger::tsPictureDragger(VScrolledView& view, const VClic& click, std::vector<VRect> outlines)
    : VDragger(view, InViewCoordinates(view, click)), outlines_(std::move(outlines)) {}

void tsPictureDragger::ShowFeedback(bool) {
    if (!GetView()) return;
    const VDrawScope scope(*GetView());
    if (!scope) return;
    VPainter& painter = *scope;
    const StPenMode mode(painter, PenMode::kInvert);
    painter.SetPenSize(1);
    painter.SetPenColor(LookColor::kBlack);
    painter.SetPenPattern(Pattern::kGray);
    for (const VRect& outline : outlines_) painter.FrameRect(outline);
    painter.SetPenPattern(Pattern::kSolid);
}

void tsPictureDragger::BeginTracking(DragDropInfo&) {
    ShowFeedback(true);
}

void tsPictureDragger::TrackMouse(VFrame*, VFrame*, int32_t dx, int32_t dy, DragDropInfo&) {
    ShowFeedback(false);
    Advance({dx, dy});
    ShowFeedback(true);
}

void tsPictureDragger::AutoScroll(int32_t dx, int32_t dy) {
    const VWeakRef<VScrolledView> view = GetAutoScrollView();
    if (!view) return;
    const VPoint origin = view->GetScrollOrigin();
    ShowFeedback(false);
    VDragger::AutoScroll(dx, dy);
    // The distance is measured from the origin before and after, since the content may scroll less
    // than was asked. The view is checked again because it may have gone during the scrolling.
    if (view) Advance(view->GetScrollOrigin() - origin);
    ShowFeedback(true);
}

void tsPictureDragger::Advance(VPoint step) {
    distance_.MoveBy(step.x, step.y);
    for (VRect& outline : outlines_) outline = Follow(outline, step);
}

void tsPictureDragger::EndTracking(VFrame*, DragDropInfo&) {
    ShowFeedback(false);
}

tsPictSizer::tsPictSizer(VScrolledView& view, const VClic& click, const VRect& picture,
                         tsPictureHandle handle)
    : tsPictureDragger(view, click, {picture}), start_rect_(picture), start_point_(click), handle_(handle) {
    SetWatchedKeys({.shift = true});
}

// Ignores the previous outline and step, and works from the start with the whole distance.
// Rounding thus never adds up, and Shift can be pressed or let go halfway.
VRect tsPictSizer::Follow(const VRect&, VPoint) const {
    return ResizeByHandle(start_rect_, handle_, start_point_ + GetDistance(),
                          KeyModifiers::Current().shift ? tsProportions::kKept : tsProportions::kFree);
}
