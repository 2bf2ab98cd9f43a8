/*
 * Turns mouse movement into the position of a band along one axis. Tracking registers the dragger
 * with its view, a changed position redraws the view at once, and the end of tracking unregisters
 * it and redraws once more.
 */
#include "views/splitters/band_dragger.h"

#include "graphics/painter/painter_guards.h"

namespace oldpack {

VBandDragger::VBandDragger(VFrame& view, const VClic& click, Axis axis, const Travel& travel,
                           int32_t thickness, int32_t lead)
    : VDragger(view, click),
      axis_(axis),
      travel_(travel),
      thickness_(thickness),
      lead_(lead),
      position_(travel.start) {}

void VBandDragger::DrawFeedback(VPainter& painter) {
    const StPenMode mode(painter, PenMode::kCopy);
    PaintBand(painter);
}

// The argument is ignored, because inverting the same band twice restores the pixels; calls must
// therefore come in pairs at one position.
void VBandDragger::ShowFeedback(bool) {
    if (!GetView()) return;
    if (const VDrawScope painter{*GetView()}) {
        const StPenMode mode(*painter, PenMode::kInvert);
        PaintBand(*painter);
    }
}

void VBandDragger::MoveLimitsBy(int32_t distance) {
    travel_.minimum = AddPixels(travel_.minimum, distance);
    travel_.maximum = AddPixels(travel_.maximum, distance);
}

void VBandDragger::BeginTracking(DragDropInfo&) {
    SetActive(true);
}

// The distance is summed without limits. From 50 with a maximum of 80, moving 40 gives 80, and
// moving back 5 still gives 80. Should the limits cross, the minimum wins.
void VBandDragger::TrackMouse(VFrame*, VFrame*, int32_t dx, int32_t dy, DragDropInfo&) {
    distance_ = AddPixels(distance_, Along(VPoint{dx, dy}, axis_));
    const int32_t position =
        std::max(std::min(AddPixels(travel_.start, distance_), travel_.maximum), travel_.minimum);
    if (position == position_) return;
    position_ = position;
    if (GetView()) GetView()->Invalidate(RedrawMode::kNow);
}

void VBandDragger::EndTracking(VFrame*, DragDropInfo&) {
    SetActive(false);
}

void VBandDragger::PaintBand(VPainter& painter) const {
    painter.SetFillColor(LookColor::kBlack);
    painter.SetFillPattern(Pattern::kGray);
    painter.PaintRect(WithSpan(GetView()->GetLocalBounds(), axis_, position_ - lead_, thickness_));
    painter.SetFillPattern(Pattern::kSolid);
}

void VBandDragger::SetActive(bool active) {
    if (VFrame* view = GetView()) {
        // Clearing the pointer keeps the view from using the dragger after tracking.
        view->SetActiveDragger(active ? this : nullptr);
        view->Invalidate(RedrawMode::kNow);
    }
}

}  // namespace oldpack
